/*
 * Declares the builder that returns the parts of a road in the order in which they were made,
 * keeping nothing between calls.
 */
#pragma once

#include "race_engine/tracks/road_builder_service.h"

namespace Tavren::Services {

class DefaultRoadBuilderService final : public IRoadBuilderService {
public:
    std::vector<RoadPart*> BuildRoad(IRoadBuilderStrategy& strategy, Lumo::ILoggerService& logger,
                                     Engine::SplineBehaviour& spline,
                                     const std::vector<std::shared_ptr<RoadPartInfo>>& parts, bool isLooped) override;
};

}
