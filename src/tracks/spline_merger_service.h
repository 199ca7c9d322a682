#pragma once

#include <vector>

#include "engine/core/math.h"

namespace Engine {
class Spline;
}

namespace Tavren::Services {

struct ISplineMergerService {
    virtual ~ISplineMergerService() = default;
    // Replaces the target's points by those of the sources, each turned and moved to go on where the one before ends.
    virtual void Merge(Engine::Spline& target, const std::vector<const Engine::Spline*>& sources,
                       Engine::Vector3 startPosition = {}, Engine::Vector3 startDirection = {0, 0, -1}) = 0;
};

}
