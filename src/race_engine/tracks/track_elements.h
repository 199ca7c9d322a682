#pragma once

#include "engine/splines/spline_behaviour.h"
#include "race_engine/tracks/road_attributes.h"
#include "race_engine/tracks/track_assets_service.h"

namespace Tavren::Services {

// The closed spline of a road.
class TrackSpline final : public Engine::Behaviour {
public:
    // Turns its direction round; the first point stays the first.
    void SetReverse(bool reverseTrack);

    FIELD(Engine::SplineBehaviour, Spline);
    // On the minimap: the whole, before and after its road is made, the road, and what stands on it.
    VALUE(float, PreScaleMul, 1.090909f);
    VALUE(float, PostScaleMul, 1.1f);
    VALUE(Engine::Vector3, MeshScaleMul, Engine::Vector3::One());
    VALUE(float, MinimapCarsScaleMul, 6.0f);
    VALUE(float, MinimapStartFinishLineScaleMul, 3.0f);
};

enum class DayTime { Day, Night, Cloudy, Sunset };
ENUM_NAMES(DayTime, Day, Night, Cloudy, Sunset)

// The scenery, with the light of its time of day.
class TrackVisual final : public Engine::Behaviour {
public:
    void DisablePreview();
    const Engine::Spline& Road() const;  // raises an invalid operation for scenery without one
    const RoadLimits& Limits() const;    // the same; only for scenery that shows them

    VALUE(DayTime, dayTime, DayTime::Day);
    OPTIONAL_FIELD(Engine::SceneObject, RoadPreview);  // a plain road, until the real one is built

private:
    void OnWake() override;

    OPTIONAL_FIELD(TrackSpline, _road);  // what the scenery stands along
    OPTIONAL_FIELD(RoadAttributes, _attributes);
    // Of these, the one for the time of day is switched on.
    OPTIONAL_FIELD(Engine::SceneObject, _day);
    OPTIONAL_FIELD(Engine::SceneObject, _night);
    OPTIONAL_FIELD(Engine::SceneObject, _cloudy);
    OPTIONAL_FIELD(Engine::SceneObject, _sunset);
};

// One track in a scene.
struct TrackElements {
    Engine::Ref<TrackSpline> Spline;
    Engine::Ref<RoadAttributes> Attributes;
    Engine::Ref<TrackVisual> Visual;
};

// One track with its name, made of the parts that there are; for tools.
struct TrackConstructConfig : TrackElements {
    TrackConstructConfig(std::string trackId, const TrackObjectResources& resources);
    std::string Name;
};

// Follows a car along the middle of its road.
class CarSplineProjector final : public Engine::SplineProjector {
public:
    // Goes on to the place nearest to the car, and gives the way from there to it.
    Engine::Vector3 Project();
};

}
