#pragma once

#include "engine/scene/object.h"
#include "model/track.h"
#include "race_engine/tracks/track_props.h"

namespace Engine {
class Random;
class Spline;
}

namespace Tavren::Services {

struct RoadPartInfo;
struct TrackElements;

// Something to run into, and the surface that it belongs to.
class RoadPropMaterial final : public Engine::Behaviour {
public:
    VALUE(Models::SurfaceType, Type, Models::SurfaceType::Plain);
    TEMPLATE_FIELD(TrackProps, Prefab);
};

// Puts props along the edges of a race's road, the same ones for each race on it.
class TrackPropsGenerator final : public Engine::Behaviour {
public:
    void BuildTrackProps(const TrackElements& elements,
                         const std::vector<std::shared_ptr<RoadPartInfo>>& roadPartsInfos);

private:
    void PlaceProps(const TrackElements& elements, const RoadPartInfo& part, Engine::Random& random);

    LIST_FIELD(RoadPropMaterial, _props);
    VALUE(float, minZOffset, 6.0f);  // from one to the next, along the road
    VALUE(float, maxZOffset, 16.0f);
    VALUE(float, yOffset, 0.0f);
    VALUE(float, _roadWidth, 1.2f);  // from the middle to where they stand
    VALUE(float, _clearance, 6.0f);  // at both ends of a surface, where cars start, change and arrive
};

}
