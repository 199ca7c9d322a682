/*
 * Gives out the shared pools of trails and gems. Both async getters finish without waiting, and
 * the gem pools are set up only by an instance whose Claim succeeds.
 */
#include "race_engine/shared_object_pool_service.h"

namespace Tumble {

BEHAVIOUR(TrailsPool)

TrailsPool::TrailsPool() = default;
TrailsPool::~TrailsPool() = default;

void TrailsPool::OnWake() {
    _pool = {_trail.Source(), _poolParent.Get()};
}
Engine::Ref<Engine::Trail> TrailsPool::Rent(Engine::SceneObject* parent) {
    return _pool.Rent(parent);
}
void TrailsPool::Return(Engine::Trail& trail) {
    // Cleared first, so that its old trace does not show when it is rented again.
    trail.Clear();
    _pool.Return(trail);
}

}

namespace Tavren::Services {

BEHAVIOUR(SharedObjectPoolService)

SharedObjectPoolService::SharedObjectPoolService() = default;
SharedObjectPoolService::~SharedObjectPoolService() = default;

Engine::Ready<Tumble::TrailsPool*> SharedObjectPoolService::TrailsPoolAsync() {
    co_return _trailsPool.Get();
}

Engine::Ready<Tumble::RunnerCollectablesPool*> SharedObjectPoolService::RunnerCollectablesPoolAsync() {
    co_return _runnerCollectablesPool.Get();
}

void SharedObjectPoolService::OnWake() {
    if (Claim(*this)) _runnerCollectablesPool->Init();
}

}
