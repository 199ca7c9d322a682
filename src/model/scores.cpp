/*
 * Adds up the slices of a car on a track, once as time and once as strength. Cars works out its
 * results on construction: the base factor from the base times, then, given a pilot, the spline
 * length and the track time from the result times. Scores weighs pilot skill and car boost by the
 * length of each base slice. AsResultMetaScoreLog walks the same slices with the same formula, but
 * keeps the two parts separate to show where a score comes from.
 */
#include "model/scores.h"

#include "engine/core/format.h"
#include "engine/core/log.h"

namespace Tavren::Models {

// --- Cars

Cars::Cars(Shared<Surfaces> surfaces, std::optional<PilotCoreValues> pilotCoreValues, Shared<Track> track,
           const RoadData* roadData)
    : _surfaces(std::move(surfaces)),
      _pilotCoreValues(pilotCoreValues),
      _track(std::move(track)),
      _roadData(roadData),
      _baseFactor(AsBaseCarFactor(_surfaces->BaseTimes())) {
    // The base factor is already set here, read from the member _surfaces because the parameter
    // has been moved from; _surfaces must therefore stay declared before _baseFactor. The spline
    // length has to come before the track time, since DriveOf hands it to every slice.
    if (!_pilotCoreValues) return;
    _splineLen = AsSplineLength();
    _trackTime = TrackTimeOf(*_pilotCoreValues);
}

// Uses the given values instead of the stored ones, but relies on the stored spline length, which
// is still 0 in an object made without a pilot.
float Cars::TrackTimeOf(PilotCoreValues pilotCoreValues) const {
    float time = 0.0f;
    for (const SurfaceTime& slice : _surfaces->ResultTimes())
        time += slice.Time(DriveOf(slice, pilotCoreValues));
    return time;
}

// Positive when the car is faster than the default, negative when it is slower, and 0 for no
// slices. A default time of 1 and a car time of 0.93456 give 0.0654.
float Cars::AsBaseCarFactor(const std::vector<SurfaceTime>& surfacesTime) {
    float defaultTime = 0.0f;
    float carTime = 0.0f;
    // The slices of one span are summed up first.
    for (std::size_t i = 0; i < surfacesTime.size();) {
        float spanDefaultTime = 0.0f;
        float spanCarTime = 0.0f;
        // The first slice is taken without looking at BeginsSpan, so every pass moves on by at
        // least one and the loop ends whatever the flags say. Adding floats in another grouping
        // can change the last digits of the sums.
        do {
            spanDefaultTime += surfacesTime[i].DefaultTime();
            spanCarTime += surfacesTime[i].CarTime();
        } while (++i < surfacesTime.size() && !surfacesTime[i].BeginsSpan);
        defaultTime += spanDefaultTime;
        carTime += spanCarTime;
    }
    // Four decimals, with ties going to the even digit.
    return float(Engine::RoundHalfEven(double(defaultTime - carTime) * 10000.0) / 10000.0);
}

// Road data that is missing or reports a length of 0 counts as a spline of the default length.
float Cars::AsSplineLength() const {
    const float length =
        _roadData && _roadData->SplineLenght() != 0.0f ? _roadData->SplineLenght() : DefaultTrackLength;
    // Only a warning: 244 passes silently, 246 is logged, and both are used as they are.
    if (std::fabs(length - DefaultTrackLength) > 5.0f)
        Engine::Log::Warning(Engine::Format("Spline length is not +-240: {0:F2}", length));
    // A track that races half of a 240 spline gives 120; without a track the whole spline counts.
    return length * (_track ? _track->TrackLength : 1.0f);
}

// Only the speed depends on the slice, through its surface. The road data isn't owned, so it must
// outlive every later call that gets here.
SliceDrive Cars::DriveOf(const SurfaceTime& slice, PilotCoreValues pilotCoreValues) const {
    return {PilotCoreValuesExtensions::AsPilotSpeed(pilotCoreValues, slice.Type), _splineLen, _track.get(), _roadData};
}

std::vector<CheckPoint> Cars::AsCheckPointsTime(float percentStep) const {
    if (!_pilotCoreValues) throw Engine::InvalidOperationException("Without a pilot there are no check points.");
    // Written as a negation so that NaN is refused along with zero and negative steps.
    if (!(percentStep > 0.0f)) throw Engine::ArgumentOutOfRangeException("percentStep");
    std::vector<CheckPoint> points;
    // An estimate that spares reallocations: a step of 0.05 and 12 slices reserve 20 + 12 + 1 = 33
    // points.
    points.reserve(std::size_t(1.0f / percentStep) + _surfaces->ResultTimes().size() + 1);
    float time = 0.0f;
    for (const SurfaceTime& slice : _surfaces->ResultTimes())
        slice.AppendCheckPoints(points, time, percentStep, DriveOf(slice, *_pilotCoreValues));
    return points;
}

// --- Scores

namespace {
// What a boost of factor 1 over the whole track is worth.
float CarMetaScore(const CarLevel& carLevel, const Base& values) {
    // Levels count from 1 and the list from 0. Level 0 needs the first test, as it would pass the
    // second and then index before the start.
    if (carLevel.Level < 1 || std::size_t(carLevel.Level) > values.MetaScoreByLevel.size())
        throw Engine::ArgumentOutOfRangeException(
            "carLevel",
            "There is no meta score for level " + std::to_string(carLevel.Level) + " of " + carLevel.Id + ".");
    // A level score of 300 and a baseline of 100 give (300 + 100) * 0.25 = 100.
    return float(values.MetaScoreByLevel[std::size_t(carLevel.Level) - 1] + values.BaselineMetaScore) * 0.25f;
}
}

// A slice of length 0.5 with skill 200, car score 100 and factor 0.4 adds 0.5 * (200 + 40) = 120.
// The level is checked even if no slice has a factor.
Scores::Scores(const Surfaces& surfaces, const Pilot& pilot, const CarLevel& carLevel, const Base& values)
    : _baseMetaScore(PilotExtensions::BaseMetaScore(pilot)), _resultMetaScore(0.0f) {
    const float carScore = CarMetaScore(carLevel, values);
    for (const SurfaceTime& slice : surfaces.BaseTimes()) {
        const float length = slice.Length();
        const float skill = PilotExtensions::SurfaceMetaScore(pilot, slice.Type);
        _resultMetaScore +=
            slice.SurfaceFactor != 0.0f ? length * (skill + carScore * slice.SurfaceFactor) : skill * length;
    }
}

std::string SurfaceTimeExtensions::AsResultMetaScoreLog(const Surfaces& surfaces, const Pilot& pilot,
                                                        const CarLevel& carLevel, const Base& values) {
    using Engine::Format;
    // Must stay in step with the constructor of Scores, or the log explains another number than
    // the game uses. The sums are grouped differently, so the last digits may differ.
    const float carScore = CarMetaScore(carLevel, values);
    std::string log = Format("<color=yellow>\nRMS for Pilot with {0:F2} aveBMS on {1}_{2:D}\n\n</color>",
                             PilotExtensions::BaseMetaScore(pilot), carLevel.Id, carLevel.Level);
    float pilotSum = 0.0f;
    float carSum = 0.0f;
    for (const SurfaceTime& slice : surfaces.BaseTimes()) {
        const float length = slice.Length();
        const float skill = PilotExtensions::SurfaceMetaScore(pilot, slice.Type);
        std::string name = slice.Type == SurfaceType::OffRoad ? "Dirt" : Engine::EnumText(slice.Type);
        // Pads short names to eight characters to line up the columns; the maximum keeps longer
        // names from being cut.
        name.resize(std::max<std::size_t>(name.size(), 8), ' ');
        const float pilotPart = skill * length;
        pilotSum += pilotPart;
        if (slice.SurfaceFactor != 0.0f) {
            const float carPart = carScore * length * slice.SurfaceFactor;
            carSum += carPart;
            log += Format("<color=lime>{0}</color>:\t{1:F2}% of {2}", slice.SurfaceFactor > 0.0f ? "Buff" : "Debuff",
                          length * 100.0f, name);
            // A negative number brings its own minus, so only the plus is added by hand.
            log += Format("\t<color=yellow>{0} {1:000.0}</color>\t", pilotPart + carPart >= 0.0f ? "+" : "",
                          pilotPart + carPart);
            log += Format("= p: {0:0.0} + <color=lime>c: {1:0.0}</color>\t", pilotPart, carPart);
            log += Format("= ({0:F2} * {1:000.00}) + ", length, skill);
            log += Format("<color=lime>({0:F2} * {1:F2} * {2:F2})</color>;\n", length, carScore, slice.SurfaceFactor);
        } else {
            // Without a factor the pilot's part is the whole score, which is why one argument is
            // printed twice.
            log += Format("Norm:\t{0:F2}% of {1}\t<color=yellow>+ {2:000.0}</color>\t= p: {2:0.0}   \t",
                          length * 100.0f, name, pilotPart);
            log += Format("= ({0:F2} * {1:000.00});\n", length, skill);
        }
    }
    const float sum = pilotSum + carSum;
    log += Format("\nResult Meta Score:\t<color=yellow>= {0:000.0}</color>", sum);
    log += Format(" = p: {0:0.0} + <color=lime>c: {1:0.0}</color>", pilotSum, carSum);
    // A debuff makes the car's share negative and the pilot's more than 100: parts of 200 and -40
    // show as 125% and -25%.
    log += Format(" = p: {0:F0}% + <color=lime>c: {1:F0}%</color>\n", pilotSum / sum * 100.0f, carSum / sum * 100.0f);
    return log;
}

}
