/*
 * Splits the parts of a car's way where its boost sets in, changes or ends, and gives each piece a
 * speed, a buff mark and a factor. Plan goes through the parts in list order, spends the level's
 * uses on those of the car's own surface, and has them cut by SimplePieces or AccumulatorPieces;
 * Infinity boosts them whole. ShiftBorders and ArrowsOf read the buff marks that Plan sets, so
 * they belong after it.
 */
#include "race_screens/preview/car_run.h"

#include <cmath>
#include <limits>

#include "engine/core/error.h"

namespace Tavren::Ui {

using namespace Models;

namespace {

constexpr float NormalBuffFactor = 0.0f;    // of what is left of a span behind the boost
constexpr float WholeSpanReserve = 0.051f;  // a rest shorter than this isn't worth a change of form

struct AccumulateSegment {
    float StartsAt = 0.0f;  // from the span's start
    float EndsAt = std::numeric_limits<float>::max();
    float Speed = 0.0f;  // more than the default one
};

// One segment starts at 0, one at each step and one at UseDistanceFactor, where the boost ends;
// each ends where the next starts, so the steps have to ascend. The last one has no extra speed
// and no end of its own. Steps at 0.1 and 0.2 with a UseDistanceFactor of 0.3 give starts 0, 0.1,
// 0.2 and 0.3; with a start buff of 2 and a step buff of 1, the extra speeds are 2, 3, 4 and 0.
std::vector<AccumulateSegment> AsSegments(const CarLevel& level, const CarRunSettings& settings) {
    std::vector<AccumulateSegment> segments(1);
    for (const Accumulate& step : level.AccumulateSteps)
        segments.push_back({.StartsAt = step.StartsAt});
    segments.push_back({.StartsAt = level.UseDistanceFactor});
    for (std::size_t i = 0; i + 1 < segments.size(); ++i) {
        segments[i].EndsAt = segments[i + 1].StartsAt;
        segments[i].Speed = settings.AccumulatorStartBuff + settings.AccumulatorStepBuff * float(i);
    }
    return segments;
}

// Keeps 0.01 away from the thresholds, so that ArrowsOf doesn't have to compare equal floats:
// pieces 0, 1 and 2 get one, two and three arrows if they are buffed. From the fourth piece on,
// the factor is 0 and there are none.
float FactorOf(std::size_t piece, const CarRunSettings& settings) {
    switch (piece) {
        case 0:
            return settings.DoubleBuffThresholdFactor - 0.01f;
        case 1:
            return settings.DoubleBuffThresholdFactor + 0.01f;
        case 2:
            return settings.TripleBuffThresholdFactor + 0.01f;
        default:
            return 0.0f;
    }
}

// The boosted head of a span, and the rest.
std::vector<SequencePart> SimplePieces(SequencePart part, const CarLevel& level, const CarRunSettings& settings) {
    part.Buffed = true;
    part.Speed = settings.BuffedSpeed;
    // With a UseDistanceFactor of 0.2, a span of 0.25 is boosted whole, as 0.251 covers it; one of
    // 0.3 is cut into 0.2 with boost and 0.1 without.
    if (level.UseDistanceFactor + WholeSpanReserve >= part.Len()) return {part};
    SequencePart rest = part;
    part.RoadEndPercent = rest.RoadStartPercent = part.RoadStartPercent + level.UseDistanceFactor;
    rest.Buffed = false;
    rest.Speed = settings.DefaultSpeed;
    rest.Factor = NormalBuffFactor;
    return {part, rest};
}

std::vector<SequencePart> AccumulatorPieces(const SequencePart& part, const std::vector<AccumulateSegment>& segments,
                                            const CarRunSettings& settings) {
    std::vector<SequencePart> pieces;
    for (const AccumulateSegment& segment : segments) {
        if (segment.StartsAt >= part.Len()) break;
        SequencePart piece = part;
        piece.RoadStartPercent = part.RoadStartPercent + segment.StartsAt;
        // Cut at the span's end, which also bounds the last segment: a span of 0.15 with segments
        // from 0, 0.1 and 0.2 gives pieces of 0.1 and 0.05, and the third is never reached.
        piece.RoadEndPercent = std::min(part.RoadStartPercent + segment.EndsAt, part.RoadEndPercent);
        piece.Speed = settings.DefaultSpeed + segment.Speed;
        piece.Buffed = std::fabs(segment.Speed) > 0.001f;
        piece.Factor = FactorOf(pieces.size(), settings);
        pieces.push_back(piece);
    }
    return pieces;
}

}

std::vector<SequencePart> CarRun::Plan(std::vector<SequencePart> parts, const CarLevel& level, SurfaceType carSurface,
                                       const CarRunSettings& settings) {
    const MechanicsType mechanics = level.MechanicsType;
    if (mechanics != MechanicsType::Simple && mechanics != MechanicsType::Accumulator &&
        mechanics != MechanicsType::Infinity)
        throw Engine::ArgumentOutOfRangeException("MechanicsType");

    const std::vector<AccumulateSegment> segments = AsSegments(level, settings);
    std::vector<SequencePart> planned;
    int usesLeft = level.UseCount;
    for (SequencePart part : parts) {
        const bool isHome = part.RoadType == carSurface;
        // The order of the tests matters: usesLeft goes down only for a part on the car's own
        // surface, and not at all for Infinity. With a UseCount of 1 and two such parts, the first
        // is boosted and the second stays whole.
        const bool isUsed = isHome && (mechanics == MechanicsType::Infinity || usesLeft-- > 0);
        // A Simple part without a use keeps the factor it came with. For a used Accumulator part,
        // AccumulatorPieces later replaces this one.
        if (isUsed || mechanics != MechanicsType::Simple)
            part.Factor = CarExtensions::AsSurfaceFactor(level, part.RoadType);
        std::vector<SequencePart> pieces{part};
        if (isUsed && mechanics == MechanicsType::Simple) pieces = SimplePieces(part, level, settings);
        if (isUsed && mechanics == MechanicsType::Accumulator) pieces = AccumulatorPieces(part, segments, settings);
        if (isUsed && mechanics == MechanicsType::Infinity) {
            pieces.front().Buffed = true;
            pieces.front().Speed = settings.BuffedSpeed;
        }
        planned.insert(planned.end(), pieces.begin(), pieces.end());
    }
    return planned;
}

// Works in place and looks only at the next part's mark and surface, not at its percents, which
// are still unmoved. The start of the first part and the end of the last one stay as they are.
void CarRun::ShiftBorders(std::vector<SequencePart>& parts, SurfaceType carSurface, const CarRunSettings& settings) {
    for (std::size_t i = 0; i < parts.size(); ++i) {
        SequencePart& part = parts[i];
        const bool isFirst = i == 0;
        const SequencePart* next = i + 1 < parts.size() ? &parts[i + 1] : nullptr;
        // A border is stored twice, so the end of the part before gets the same enter shift in its
        // own pass. It wraps at a full round: 0.98 with a shift of 0.05 becomes 0.03.
        if (!isFirst && part.Buffed)
            part.RoadStartPercent = std::fmod(part.RoadStartPercent + settings.BuffEnterShift, 1.0f);
        if (!isFirst && !part.Buffed && next && next->RoadType == carSurface)
            part.RoadEndPercent += settings.BuffExitShift;
        if (next && next->Buffed) part.RoadEndPercent = std::fmod(part.RoadEndPercent + settings.BuffEnterShift, 1.0f);
        if (!isFirst && next && !next->Buffed && part.RoadType == carSurface)
            part.RoadStartPercent += settings.BuffExitShift;
    }
}

int CarRun::ArrowsOf(const SequencePart& part, const CarLevel& level, const CarRunSettings& settings) {
    if (!part.Buffed || !CarExtensions::IsAccumulator(level) || part.Factor < 0.001f) return 0;
    // The higher threshold is tested first, since what reaches it passes the lower one, too. With
    // thresholds of 0.5 and 0.8, factors of 0.49, 0.51 and 0.81 give 1, 2 and 3.
    if (part.Factor >= settings.TripleBuffThresholdFactor) return 3;
    return part.Factor >= settings.DoubleBuffThresholdFactor ? 2 : 1;
}

}
