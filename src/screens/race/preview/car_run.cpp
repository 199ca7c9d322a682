/*
 * Works out how a car runs over the spans of a track preview: where it is boosted, how fast it is
 * and how many arrows it gets. Plan goes through the spans in order, boosts those of the car's own
 * surface while uses last, and cuts them into pieces by mechanics. ShiftBorders moves the borders
 * of such pieces in place, going by their Buffed flags. ArrowsOf turns a piece's factor into a
 * count.
 */
#include "screens/race/preview/car_run.h"

#include <cmath>

#include "engine/core/error.h"
#include "model/race_time.h"

namespace Tavren::Ui {

using namespace Models;

namespace {

constexpr float NormalBuffFactor = 0.0f;    // of what is left of a span behind the boost
constexpr float WholeSpanReserve = 0.051f;  // a rest shorter than this isn't worth a change of form

// Lands just beside the thresholds so that ArrowsOf counts up with the pieces: with 0.5 and 0.8,
// pieces 0, 1 and 2 get 0.49, 0.51 and 0.81, hence 1, 2 and 3 arrows. Later pieces get 0 and no
// arrows.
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
    // With a use distance of 0.2, a span of 0.25 is boosted whole, since 0.251 covers it. A span
    // from 0.3 to 0.8 is cut at 0.5.
    if (level.UseDistanceFactor + WholeSpanReserve >= part.Len()) return {part};
    SequencePart rest = part;
    part.RoadEndPercent = rest.RoadStartPercent = part.RoadStartPercent + level.UseDistanceFactor;
    rest.Buffed = false;
    rest.Speed = settings.DefaultSpeed;
    rest.Factor = NormalBuffFactor;
    return {part, rest};
}

// As long as it lasts, each step of an accumulator is faster than the one before.
std::vector<SequencePart> AccumulatorPieces(const SequencePart& part, const std::vector<AccumulateSegment>& segments,
                                            const CarRunSettings& settings) {
    std::vector<SequencePart> pieces;
    // Segment places count from the span's start, so those that would start at or behind its end
    // are left out.
    for (std::size_t i = 0; i < segments.size() && segments[i].StartsAt < part.Len(); ++i) {
        const bool isBehind = i + 1 == segments.size();
        // The last segment lies behind the boost and runs at default speed. With a start of 0.2
        // and a step of 0.1, four segments gain 0.2, 0.3, 0.4 and 0.
        const float gain = isBehind ? 0.0f : settings.AccumulatorStartBuff + settings.AccumulatorStepBuff * float(i);
        SequencePart piece = part;
        piece.RoadStartPercent = part.RoadStartPercent + segments[i].StartsAt;
        piece.RoadEndPercent = std::min(part.RoadStartPercent + segments[i].EndsAt, part.RoadEndPercent);
        piece.Speed = settings.DefaultSpeed + gain;
        piece.Buffed = std::fabs(gain) > 0.001f;
        piece.Factor = FactorOf(i, settings);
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

    const std::vector<AccumulateSegment> segments =
        AccumulateSegmentExtensions::AsSegments(level.AccumulateSteps, 0.0f, level.UseDistanceFactor);
    std::vector<SequencePart> planned;
    int usesLeft = level.UseCount;
    for (SequencePart part : parts) {
        const bool isHome = part.RoadType == carSurface;
        // With a UseCount of 1 and two spans of the car's surface, the second stays unboosted.
        // Other surfaces and Infinity don't reach the decrement, so they cost no use.
        const bool isUsed = isHome && (mechanics == MechanicsType::Infinity || usesLeft-- > 0);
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

void CarRun::ShiftBorders(std::vector<SequencePart>& parts, SurfaceType carSurface, const CarRunSettings& settings) {
    for (std::size_t i = 0; i < parts.size(); ++i) {
        SequencePart& part = parts[i];
        // The start of the first piece and the end of the last stay where they are; the conditions
        // below see to it.
        const bool isFirst = i == 0;
        const SequencePart* next = i + 1 < parts.size() ? &parts[i + 1] : nullptr;
        // The piece before gets the same enter shift at its end: a border at 0.4 with a shift of
        // 0.02 moves to 0.42 on both sides, before any exit shift. The fmod wraps a place past 1
        // round to the road's start.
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
    if (part.Factor >= settings.TripleBuffThresholdFactor) return 3;
    return part.Factor >= settings.DoubleBuffThresholdFactor ? 2 : 1;
}

}
