/*
 * Works out how long a car takes over a track. The constructor of Surfaces puts the track's spans
 * in driving order and has a Cutter divide them into slices of one speed, first without buff and
 * grid offset, then with both. The Cutter has to meet the spans in order, because the uses left,
 * the charge and the speed of the slice before carry over from one to the next. A slice then gives
 * its own time: an acceleration, followed by a straight part at the speed the road allows. The two
 * logs print finished slices as text.
 */
#include "model/race_time.h"

#include <algorithm>
#include <limits>

#include "engine/core/format.h"

namespace Tavren::Models {

RECORD(CheckPoint, "Tavren.Models.Engine.CheckPoint, Tavren.Models") {
    type.Field("percent", &CheckPoint::Percent).Field("time", &CheckPoint::Time);
}

// Each span goes in behind those that start no later, so the lists need no order of their own.
// Spans with the same start keep the order of the appends below: plain, off-road, icy, rainy.
std::vector<RawSurface> RawSurfaceExtensions::AsOrderedSurfaces(const Track& track) {
    std::vector<RawSurface> ordered;
    ordered.reserve(track.PlainSurfaces.size() + track.OffRoadSurfaces.size() + track.IcySurfaces.size() +
                    track.RainySurfaces.size());
    const auto append = [&ordered](const std::vector<TrackSurface>& surfaces, SurfaceType type) {
        for (const TrackSurface& surface : surfaces) {
            const auto place = std::ranges::upper_bound(ordered, surface.StartsAt, {}, &RawSurface::StartsAt);
            ordered.insert(place, {surface.StartsAt, surface.EndsAt, type});
        }
    };
    append(track.PlainSurfaces, SurfaceType::Plain);
    append(track.OffRoadSurfaces, SurfaceType::OffRoad);
    append(track.IcySurfaces, SurfaceType::Icy);
    append(track.RainySurfaces, SurfaceType::Rainy);
    return ordered;
}

// --- one slice

float SurfaceTime::AccelerationPercent(const SliceDrive& drive) const {
    const float time = FullAccelerationTime();
    const float target = Speed() * drive.PilotSpeed;
    const float entry = PreviousSpeed ? *PreviousSpeed * drive.PilotSpeed : 0.0f;
    // The mean of entry and target speed, held for the acceleration time. With a pilot speed of
    // 20, going from relative speed 1 to 1.5 covers 20 * 0.25 + 10 * 0.125 = 6.25 units, or
    // 0.00625 of a spline of 1000. The first slice starts from a standstill.
    const float distance = entry * time + (target - entry) / time * time * time * 0.5f;
    return distance / drive.SplineLen;
}

float SurfaceTime::StraightTime(const SliceDrive& drive, float start, float end) const {
    const float allowed =
        drive.Road && drive.RacedTrack
            ? drive.Road->GetSegmentAvgSpeed(start, end, drive.RacedTrack->TrackLength, drive.RacedTrack->StartsAt)
            : 1.0f;
    // With the start behind the end this turns negative, which Time needs for short slices.
    return (end - start) * drive.SplineLen / (allowed * (Speed() * drive.PilotSpeed));
}

// A slice shorter than its acceleration has a straight part of negative length, which counts as it is.
float SurfaceTime::Time(const SliceDrive& drive) const {
    // A first slice 0.024 long, at speed 30 on a spline of 500, needs 0.03 to accelerate: 1 -
    // 0.006 * 500 / 30 = 0.9 seconds.
    return FullAccelerationTime() + StraightTime(drive, StartsAt + AccelerationPercent(drive), EndsAt);
}

void SurfaceTime::AppendCheckPoints(std::vector<CheckPoint>& points, float& accumulatedTime, float percentStep,
                                    const SliceDrive& drive) const {
    // The road's average is bounded for each piece by itself, so the pieces can add up to a
    // slightly different time than one call of Time.
    const float acceleration = FullAccelerationTime();
    float from = StartsAt + AccelerationPercent(drive);
    float sum = 0.0f;
    // Stops half a step before the end, so that no point crowds the one placed there. A slice from
    // 0 to 0.1 with a step of 0.03 gets points at 0.03, 0.06 and 0.1. If the acceleration reaches
    // past the first step, the first point lies where it ends. The step has to be above zero, as
    // nothing else moves the loop on.
    for (float to = std::max(StartsAt + percentStep, from); to < EndsAt - percentStep * 0.5f; to += percentStep) {
        const float time = StraightTime(drive, from, to);
        points.push_back({to, accumulatedTime + acceleration + sum + time});
        sum += time;
        from = to;
    }
    const float time = StraightTime(drive, from, EndsAt);
    // Handed back to the caller, so that the next slice counts on from the end of this one.
    accumulatedTime = accumulatedTime + acceleration + sum + time;
    points.push_back({EndsAt, accumulatedTime});
}

// --- cutting spans into slices

std::vector<AccumulateSegment> AccumulateSegmentExtensions::AsSegments(const std::vector<Accumulate>& steps,
                                                                       float baseCarFactor, float useDistance) {
    // A base factor of 0.1, a step to 0.3 at 0.2 and a use distance of 0.5 give 0.1 up to 0.2, 0.3
    // up to 0.5 and 0 from there on. A step's factor replaces the one before it and is not added.
    // The steps have to be listed by ascending start, since each segment ends where the next
    // begins.
    std::vector<AccumulateSegment> segments;
    segments.reserve(steps.size() + 2);
    segments.push_back({0.0f, 0.0f, baseCarFactor});
    for (const Accumulate& step : steps)
        segments.push_back({step.StartsAt, 0.0f, step.AppendFactor});
    segments.push_back({useDistance, 0.0f, 0.0f});
    for (std::size_t i = 0; i + 1 < segments.size(); ++i)
        segments[i].EndsAt = segments[i + 1].StartsAt;
    segments.back().EndsAt = std::numeric_limits<float>::max();
    return segments;
}

namespace {

// Turns the spans of one run into slices. It holds the level by reference, so the level has to
// outlive it, and a new run needs a new Cutter with its uses and charge untouched.
class Cutter {
public:
    Cutter(const CarLevel& level, float buffRatio) : _level(level), _buffRatio(buffRatio), _usesLeft(level.UseCount) {}

    std::vector<SurfaceTime> Slices;

    void Cut(const RawSurface& span) {
        const float factor = CarExtensions::AsSurfaceFactor(_level, span.Type);
        switch (_level.MechanicsType) {
            case MechanicsType::Simple:
                return factor > 0.0f && _usesLeft > 0 ? Boost(span, factor)
                                                      : Add(span, span.StartsAt, span.EndsAt, 0.0f);
            case MechanicsType::Charger:
                if (factor > 0.0f) {
                    // Only spans that the car can boost on add charge, and the one that fills it
                    // is not boosted itself. With 0.3 needed and spans of 0.2, the first two
                    // charge and the third is boosted. The charge is not spent, so later spans are
                    // boosted as long as uses remain.
                    if (_charged >= _level.ChargeDistanceFactor && _usesLeft > 0) return Boost(span, factor);
                    _charged += span.Length();
                }
                return Add(span, span.StartsAt, span.EndsAt, 0.0f);
            case MechanicsType::Infinity:
                // Boosts the whole span and takes no use.
                return Add(span, span.StartsAt, span.EndsAt, factor);
            case MechanicsType::Accumulator:
                if (factor > 0.0f && _usesLeft > 0 && Accumulate(span, factor)) return;
                return Add(span, span.StartsAt, span.EndsAt, 0.0f);
        }
        throw Engine::ArgumentOutOfRangeException("mechanicsType");
    }

private:
    void Add(const RawSurface& span, float startsAt, float endsAt, float factor, bool beginsSpan = true) {
        // Empty for the first slice alone, which makes it accelerate from a standstill over the
        // longer start time.
        const std::optional<float> previous = Slices.empty() ? std::nullopt : std::optional(Slices.back().Speed());
        Slices.push_back({.StartsAt = startsAt,
                          .EndsAt = endsAt,
                          .Type = span.Type,
                          .SurfaceFactor = factor,
                          .BuffRatio = _buffRatio,
                          .BeginsSpan = beginsSpan,
                          .PreviousSpeed = previous});
    }

    // The boost holds for the use distance; a short rest still belongs to it.
    void Boost(const RawSurface& span, float factor) {
        --_usesLeft;
        const float length = span.Length();
        const float boosted = std::min(length, _level.UseDistanceFactor);
        const float rest = std::max(length - _level.UseDistanceFactor, 0.0f);
        Add(span, span.StartsAt, span.StartsAt + boosted, factor);
        // A rest too short for a slice is covered when AsSurfacesTime stretches the boosted slice
        // to the next span. A span of 0.3 with a use distance of 0.2 gives two slices, 0.2 boosted
        // and 0.1 plain.
        if (rest > Surfaces::MinSurfaceLength)
            Add(span, span.StartsAt + boosted, span.StartsAt + boosted + rest, 0.0f, false);
    }

    // False when every piece is too short to count.
    bool Accumulate(const RawSurface& span, float factor) {
        const float length = span.Length();
        bool beginsSpan = true;
        for (const AccumulateSegment& segment :
             AccumulateSegmentExtensions::AsSegments(_level.AccumulateSteps, factor, _level.UseDistanceFactor)) {
            if (length <= segment.StartsAt) break;
            const float piece = (length >= segment.EndsAt ? segment.EndsAt : length) - segment.StartsAt;
            if (piece <= Surfaces::MinSurfaceLength) continue;
            const float startsAt = span.StartsAt + segment.StartsAt;
            // Only the first piece that is kept begins the span; AsLightLog and the stretching in
            // AsSurfacesTime group slices by this flag.
            Add(span, startsAt, startsAt + piece, segment.SurfaceFactor, std::exchange(beginsSpan, false));
        }
        // One use pays for the whole span, however many pieces it has. Without a piece none is
        // spent, and Cut adds the span unboosted.
        if (!beginsSpan) --_usesLeft;
        return !beginsSpan;
    }

    const CarLevel& _level;
    float _buffRatio;
    int _usesLeft;
    float _charged = 0.0f;
};

std::vector<SurfaceTime> AsSurfacesTime(const CarLevel& level, const std::vector<RawSurface>& spans, float buffRatio,
                                        float startOffset) {
    Cutter cutter(level, buffRatio);
    cutter.Slices.reserve(spans.size() * 2);
    for (std::size_t i = 0; i < spans.size(); ++i) {
        RawSurface span = spans[i];
        if (i == 0) span.StartsAt += startOffset;
        if (span.Length() < Surfaces::MinSurfaceLength) continue;
        cutter.Cut(span);
        // Cut adds at least one slice or throws, so the front one exists and belongs to this span.
        // If the first span was dropped, the offset is recorded nowhere.
        if (i == 0) cutter.Slices.front().StartOffset = startOffset;
    }
    // Whatever was dropped belongs to the slice before it.
    std::vector<SurfaceTime>& slices = cutter.Slices;
    // Only the last slice of a span is stretched, up to the next kept span or to the finish at 1.
    // If a span from 0.5 to 0.51 was dropped, the slice that ended at 0.5 now ends at 0.51. The
    // maximum keeps overlapping spans from being shortened.
    for (std::size_t i = 0; i < slices.size(); ++i) {
        const bool isLast = i + 1 == slices.size();
        if (!isLast && !slices[i + 1].BeginsSpan) continue;
        slices[i].EndsAt = std::max(slices[i].EndsAt, isLast ? 1.0f : slices[i + 1].StartsAt);
    }
    // The name is a reference, so a plain return would copy the vector.
    return std::move(slices);
}

}

Surfaces::Surfaces(const CarLevel& level, const Track& track, float baseBuffFactor, float startOffset) {
    const std::vector<RawSurface> spans = RawSurfaceExtensions::AsOrderedSurfaces(track);
    if (spans.empty()) throw Engine::ArgumentOutOfRangeException("track", track.TrackId() + " has no surfaces.");
    // The uses and charge of this run do not touch the next one, as each call makes its own
    // Cutter.
    _baseTimes = AsSurfacesTime(level, spans, 1.0f, 0.0f);
    _resultTimes = AsSurfacesTime(level, spans, baseBuffFactor, startOffset);
}

// --- the developer's console

namespace SurfaceTimeExtensions {

namespace {
// The places are shares and are printed as percent. Both times come from DefaultTime and CarTime,
// which know neither pilot nor road.
std::string Line(SurfaceType type, float startsAt, float endsAt, float defaultTime, float carTime) {
    return Engine::Format("Type: {0}\tStart: {1:F2}%\tEnd: {2:F2}%\tLen: {3:F2}%\tDef: {4:F3} s\tCar: {5:F3} s", type,
                          startsAt * 100.0f, endsAt * 100.0f, (endsAt - startsAt) * 100.0f, defaultTime, carTime);
}
}

std::string AsLightLog(const std::vector<SurfaceTime>& surfacesTime) {
    std::string log;
    for (std::size_t first = 0; first < surfacesTime.size();) {
        float defaultTime = 0.0f;
        float carTime = 0.0f;
        std::size_t next = first;
        // Takes one slice before it looks at the flag, so the outer loop moves on even if the list
        // starts in the middle of a span.
        do {
            defaultTime += surfacesTime[next].DefaultTime();
            carTime += surfacesTime[next].CarTime();
        } while (++next < surfacesTime.size() && !surfacesTime[next].BeginsSpan);
        log += Line(surfacesTime[first].Type, surfacesTime[first].StartsAt, surfacesTime[next - 1].EndsAt, defaultTime,
                    carTime) +
               "\t\n";
        first = next;
    }
    return log;
}

std::string AsDeepLog(const std::vector<SurfaceTime>& surfacesTime, bool logPrevious) {
    std::string log;
    const SurfaceTime* previous = nullptr;
    for (const SurfaceTime& slice : surfacesTime) {
        log += Line(slice.Type, slice.StartsAt, slice.EndsAt, slice.DefaultTime(), slice.CarTime());
        if (logPrevious)
            log += "\n\tPrev: {" +
                   (previous ? Engine::Format("Type: {0}\tStart: {1:F2}%\tEnd: {2:F2}%", previous->Type,
                                              previous->StartsAt * 100.0f, previous->EndsAt * 100.0f)
                             : "null") +
                   "}\t";
        log += "\n";
        previous = &slice;
    }
    return log;
}

}

}
