#pragma once

#include <vector>

#include "engine/core/math.h"

namespace Engine {
class SplineBehaviour;
}

namespace Tavren::Services {

struct ISplineMergerService {
    virtual ~ISplineMergerService() = default;
    // Replaces the target's points by those of the sources, each turned about the vertical axis and moved to go on
    // where the one before ends. All of it happens in the world.
    virtual void Merge(Engine::SplineBehaviour& target, const std::vector<const Engine::SplineBehaviour*>& sources,
                       Engine::Vector3 startPosition = {}, Engine::Vector3 startDirection = {0, 0, -1}) = 0;
};

}
