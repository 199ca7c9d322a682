#pragma once

#include <memory>
#include <vector>

#include "model/track.h"

namespace Engine {
class SceneObject;
class SplineBehaviour;
class Template;
}
namespace Lumo {
struct ILoggerService;
}

namespace Tavren::Services {

class RoadPart;
struct RoadPartInfo;

// A stretch of one surface while the road is put together, in shares of the spline. It runs through the seam where it
// ends before it begins.
struct PlainStretch {
    Models::SurfaceType Type = Models::SurfaceType::Plain;
    float From = 0.0f;
    float To = 0.0f;
};

// Supplies the templates and the measures of a road: the race's, or the miniature of the race preview.
struct IRoadBuilderStrategy {
    virtual ~IRoadBuilderStrategy() = default;
    virtual int MeshCountPer100Units() const = 0;  // segments
    virtual float TransitionLen() const = 0;       // in the spline's length units
    virtual Engine::SceneObject& InstantiateTransform() = 0;
    virtual bool SkipTransition(const PlainStretch& current, const PlainStretch& next) const = 0;
    // Both raise an argument error for surfaces that they have nothing for.
    virtual const Engine::Template& AsRoadPart(Models::SurfaceType roadType) const = 0;
    virtual const Engine::Template& AsTransitionPart(Models::SurfaceType typeFrom,
                                                     Models::SurfaceType typeTo) const = 0;
    // Called for each new piece before its mesh is made.
    virtual void SetupPlainMesh(RoadPart& container, Models::SurfaceType roadType, Lumo::ILoggerService& logger) = 0;
    virtual void SetupTransitionMesh(RoadPart& container, Models::SurfaceType typeFrom, Models::SurfaceType typeTo,
                                     Lumo::ILoggerService& logger) = 0;
};

struct IRoadBuilderService {
    virtual ~IRoadBuilderService() = default;
    // One piece for each part and one for each transition, in the order of building.
    virtual std::vector<RoadPart*> BuildRoad(IRoadBuilderStrategy& strategy, Lumo::ILoggerService& logger,
                                             Engine::SplineBehaviour& spline,
                                             const std::vector<std::shared_ptr<RoadPartInfo>>& parts,
                                             bool isLooped) = 0;
};

}
