#pragma once

#include "framework/single_instance.h"
#include "race_engine/object_pool_service.h"
#include "race_engine/runner/runner_collectables_pool.h"
#include "race_engine/view/trails_pool.h"

namespace Tavren::Services {

// Holds the pools, in the boot scene, for as long as the game runs.
class SharedObjectPoolService final : public Engine::Behaviour,
                                      public IObjectPoolService,
                                      public Lumo::SingleInstance<SharedObjectPoolService> {
public:
    SharedObjectPoolService();
    ~SharedObjectPoolService() override;

    // Both are there at once.
    Engine::Ready<Tumble::TrailsPool*> TrailsPoolAsync() override;
    Engine::Ready<Tumble::RunnerCollectablesPool*> RunnerCollectablesPoolAsync() override;

private:
    void OnWake() override;

    FIELD(Tumble::TrailsPool, _trailsPool);
    FIELD(Tumble::RunnerCollectablesPool, _runnerCollectablesPool);
};

}
