/*
 * Declares the merge that chains splines into one target; by default the chain starts at the
 * origin, heading along negative Z.
 */
#pragma once

#include "race_engine/tracks/spline_merger_service.h"

namespace Tavren::Services {

class DefaultSplineMergerService final : public ISplineMergerService {
public:
    void Merge(Engine::SplineBehaviour& target, const std::vector<const Engine::SplineBehaviour*>& sources,
               Engine::Vector3 startPosition = {}, Engine::Vector3 startDirection = {0, 0, -1}) override;
};

}
