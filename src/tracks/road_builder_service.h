#pragma once

#include <memory>
#include <vector>

#include "model/forward.h"

namespace Engine {
class SceneObject;
class Spline;
}
namespace Lumo {
struct ILoggerService;
}

namespace Tavren::Services {

class RoadPart;
struct RoadPartInfo;
struct PartBuilder;

// Supplies the templates and the measures of a road: the race's, or the miniature of the race preview.
struct IRoadBuilderStrategy {
    virtual ~IRoadBuilderStrategy() = default;
    virtual int MeshCountPer100Units() const = 0;
    virtual float TransitionLen() const = 0;  // in the spline's length units
    virtual Engine::SceneObject* InstantiateTransform() const = 0;
    virtual bool SkipTransition(const PartBuilder& current, const PartBuilder& next) const = 0;
    virtual RoadPart* AsRoadPart(Models::SurfaceType roadType) = 0;
    virtual RoadPart* AsTransitionPart(Models::SurfaceType typeFrom, Models::SurfaceType typeTo) = 0;
    virtual void SetupPlainMesh(RoadPart& container, Models::SurfaceType roadType, Lumo::ILoggerService& logger) = 0;
    virtual void SetupTransitionMesh(RoadPart& container, Models::SurfaceType typeFrom, Models::SurfaceType typeTo,
                                     Lumo::ILoggerService& logger) = 0;
};

struct IRoadBuilderService {
    virtual ~IRoadBuilderService() = default;
    // One piece for each part and one for each transition, in the order of building.
    virtual std::vector<RoadPart*> BuildRoad(IRoadBuilderStrategy& strategy, Lumo::ILoggerService& logger,
                                             Engine::Spline& spline,
                                             const std::vector<std::shared_ptr<RoadPartInfo>>& parts,
                                             bool isLooped) = 0;
};

}
