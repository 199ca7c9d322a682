/*
 * Turns the surface lists of a track into spans along its spline. Starts are gathered and sorted,
 * each end is taken from the next start, and both are then mapped from shares of the race to
 * places on the spline, so the ends must be calculated before the mapping. An end on the seam is
 * written as 1, not 0, because an end below its start marks a part that runs through the seam.
 */
#include "race_engine/tracks/road_parts.h"

#include "engine/core/math.h"

namespace Tavren::Services {

using namespace Engine;
using Models::SurfaceType;

RoadPartInfos RoadPartInfoExtensions::AsRoadParts(const Models::Track& track) {
    Services::RoadPartInfos parts;
    const auto add = [&parts](const std::vector<Models::TrackSurface>& surfaces, SurfaceType type) {
        for (const Models::TrackSurface& surface : surfaces)
            parts.push_back(std::make_shared<RoadPartInfo>(RoadPartInfo{type, surface.StartsAt, 0.0f}));
    };
    add(track.PlainSurfaces, SurfaceType::Plain);
    add(track.OffRoadSurfaces, SurfaceType::OffRoad);
    add(track.IcySurfaces, SurfaceType::Icy);
    add(track.RainySurfaces, SurfaceType::Rainy);
    // Stable, so surfaces with equal starts stay in the order in which they were added.
    std::ranges::stable_sort(parts, {}, &RoadPartInfo::RoadStartPercent);
    return parts;
}

RoadPartInfos RoadPartInfoExtensions::AsWithCalculatedEnds(Services::RoadPartInfos roadPartsInfos) {
    for (std::size_t i = 0; i < roadPartsInfos.size(); ++i) {
        // Starts 0 and 0.3 get the ends 0.3 and 1. The list is a copy, but its parts are shared,
        // so the caller's parts change too.
        const float end = roadPartsInfos[(i + 1) % roadPartsInfos.size()]->RoadStartPercent;
        roadPartsInfos[i]->RoadEndPercent = end == 0.0f ? 1.0f : end;
    }
    return roadPartsInfos;
}

RoadPartInfos RoadPartInfoExtensions::AsInterpolatedParts(const Services::RoadPartInfos& roadPartsInfos,
                                                          float startPercent, float finishPercent) {
    // Over a whole lap, both ends of a lone part would be mapped to the same place, so it takes
    // start and finish directly.
    if (roadPartsInfos.size() == 1)
        return {std::make_shared<RoadPartInfo>(
            RoadPartInfo{roadPartsInfos.front()->RoadType, startPercent, finishPercent})};
    const bool isWholeLap = std::fabs(std::fmod(startPercent, 1.0f) - std::fmod(finishPercent, 1.0f)) < 1e-6f;
    // A finish that is not beyond the start lies on the next lap: from 0.8 to 0.3, share 0.5 gives
    // 1.05, which is place 0.05.
    const float finish = startPercent < finishPercent ? finishPercent : finishPercent + 1.0f;
    const auto toSpline = [=](float share) {
        return std::fmod(isWholeLap ? share + startPercent : startPercent + Clamp01(share) * (finish - startPercent),
                         1.0f);
    };
    Services::RoadPartInfos parts;
    for (const auto& part : roadPartsInfos) {
        const float end = toSpline(part->RoadEndPercent);
        parts.push_back(std::make_shared<RoadPartInfo>(
            RoadPartInfo{part->RoadType, toSpline(part->RoadStartPercent), end == 0.0f ? 1.0f : end}));
    }
    std::ranges::stable_sort(parts, {}, &RoadPartInfo::RoadStartPercent);
    return parts;
}

RoadPartInfos RoadPartInfoExtensions::AsCutAtFinish(const Services::RoadPartInfos& roadPartsInfos) {
    Services::RoadPartInfos parts;
    for (const auto& part : roadPartsInfos) {
        // A part from 0.8 to 0.1 becomes 0.8 to 1 in its turn and 0 to 0.1 at the front, which
        // keeps sorted starts sorted.
        const bool runsOver = part->RoadEndPercent < part->RoadStartPercent;
        const float end = runsOver ? 1.0f : part->RoadEndPercent;
        parts.push_back(std::make_shared<RoadPartInfo>(RoadPartInfo{part->RoadType, part->RoadStartPercent, end}));
        if (runsOver)
            parts.insert(parts.begin(),
                         std::make_shared<RoadPartInfo>(RoadPartInfo{part->RoadType, 0.0f, part->RoadEndPercent}));
    }
    return parts;
}

void RoadPartsHolder::CalculateEnds() {
    _parts = RoadPartInfoExtensions::AsWithCalculatedEnds(std::move(_parts));
}

void RoadPartsHolder::InterpolateRoad(float startPercent, float finishPercent) {
    _parts = RoadPartInfoExtensions::AsInterpolatedParts(_parts, startPercent, finishPercent);
}

}
