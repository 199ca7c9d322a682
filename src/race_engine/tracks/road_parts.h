#pragma once

#include <memory>
#include <vector>

#include "model/track.h"

namespace Tavren::Services {

// One span of the road's surface. At first in shares of the race, later of the spline.
struct RoadPartInfo {
    Models::SurfaceType RoadType = Models::SurfaceType::Plain;
    float RoadStartPercent = 0.0f;
    float RoadEndPercent = 0.0f;

    float Len() const { return RoadEndPercent - RoadStartPercent; }
};
using RoadPartInfos = std::vector<std::shared_ptr<RoadPartInfo>>;

namespace RoadPartInfoExtensions {
// Of a track, by their starts; without ends.
RoadPartInfos AsRoadParts(const Models::Track& track);
// Each ends where the next one begins, and the last one where the first does.
RoadPartInfos AsWithCalculatedEnds(RoadPartInfos roadPartsInfos);
// From shares of the race to places between start and finish on the closed spline, by their new starts.
RoadPartInfos AsInterpolatedParts(const RoadPartInfos& roadPartsInfos, float startPercent, float finishPercent);
// For a road with two ends: what runs over the finish becomes one part at each of them.
RoadPartInfos AsCutAtFinish(const RoadPartInfos& roadPartsInfos);
}

// The road of one race.
class RoadPartsHolder {
public:
    explicit RoadPartsHolder(Tavren::Services::RoadPartInfos roadPartInfos) : _parts(std::move(roadPartInfos)) {}
    const Tavren::Services::RoadPartInfos& RoadPartInfos() const { return _parts; }

    void CalculateEnds();
    void InterpolateRoad(float startPercent, float finishPercent);

private:
    Tavren::Services::RoadPartInfos _parts;
};

}
