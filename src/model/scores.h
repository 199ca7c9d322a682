#pragma once

#include "model/pilot.h"
#include "model/race_time.h"

namespace Tavren::Models {

// What the slices of a car on a track add up to.
class Cars {
public:
    static constexpr float DefaultTrackLength = 240.0f;  // world units; what every track's spline should have
    static constexpr float DefaultPercentStep = 0.05f;

    // The base factor needs nothing but the slices; the times need a pilot.
    explicit Cars(Shared<Surfaces> surfaces, std::optional<PilotCoreValues> pilotCoreValues = {},
                  Shared<Track> track = {}, const RoadData* roadData = nullptr);

    float BaseFactor() const { return _baseFactor; }  // share of the track's time that the boosts save
    float TrackTime() const { return _trackTime; }    // seconds; 0 without a pilot
    // The same car with another pilot. Only for one that has a pilot.
    float TrackTimeOf(PilotCoreValues pilotCoreValues) const;

    // The planned race: where the car is when. Raises an invalid operation without a pilot.
    std::vector<CheckPoint> AsCheckPointsTime(float percentStep = DefaultPercentStep) const;

    static float AsBaseCarFactor(const std::vector<SurfaceTime>& surfacesTime);

private:
    float AsSplineLength() const;
    SliceDrive DriveOf(const SurfaceTime& slice, PilotCoreValues pilotCoreValues) const;

    Shared<Surfaces> _surfaces;
    std::optional<PilotCoreValues> _pilotCoreValues;
    Shared<Track> _track;
    const RoadData* _roadData;
    float _baseFactor;
    float _splineLen = 0.0f;  // of the raced track, in world units
    float _trackTime = 0.0f;
};

// How strong a pilot with a car level is on a track. Rivals are chosen by it, and races worked out.
class Scores {
public:
    // Raises an argument error for a level that the parameters have no score for.
    Scores(const Surfaces& surfaces, const Pilot& pilot, const CarLevel& carLevel, const Base& values);

    float BaseMetaScore() const { return _baseMetaScore; }      // of the pilot
    float ResultMetaScore() const { return _resultMetaScore; }  // with the car on the track

private:
    float _baseMetaScore;
    float _resultMetaScore;
};

namespace SurfaceTimeExtensions {
// Where a result meta score comes from, as rich text for the developer's console.
std::string AsResultMetaScoreLog(const Surfaces& surfaces, const Pilot& pilot, const CarLevel& carLevel,
                                 const Base& values);
}

}
