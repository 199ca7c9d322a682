/*
 * Starts a run by setting up its parts in the order in which they depend on each other.
 * InjectServices comes first, because the road needs the merger and the surface. The road comes
 * next, because the turns detector, the finish and the gems work with its spline and length.
 */
#include "race_engine/runner/runner_scene_manager.h"

#include "base/scene_loaders.h"
#include "engine/physics/physics.h"
#include "race_engine/shared_object_pool_service.h"
#include "race_engine/tracks/default_spline_merger_service.h"

namespace Tumble {

BEHAVIOUR(RunnerSceneManager)

using namespace Engine;

namespace {
constexpr float DepenetrationSpeed = 10.0f;
}

// Defined here, where the merger service is a complete type, as its unique_ptr needs for deleting
// it; the header only declares it.
RunnerSceneManager::RunnerSceneManager() = default;
RunnerSceneManager::~RunnerSceneManager() = default;

void RunnerSceneManager::OnStart() {
    InjectServices();
    _runnerSpline->Init(*this);
    _runnerCameraManager->Initialize(*this);
    _carTurnsDetector->Initialize(_runnerSpline->Spline(), _runnerSpline->SplineLength(), 0.0f);
    _roadPropsGenerator->GenerateRoad(*this);
    _runnerCarController->Initialize(*this, *_car.Source());
    _runnerFinishManager->Initialize(*this, *_runnerCarController);
    // OnStart is not a coroutine, so it cannot await the laying of the gems.
    Start(_runnerCoinsGenerator->CreateCoins(*this));
    Physics::SetDefaultDepenetrationSpeed(DepenetrationSpeed);
}

void RunnerSceneManager::InjectServices() {
    UnsafeObjectPoolService = Tavren::Services::SharedObjectPoolService::Instance();
    SplineMergerService = std::make_unique<Tavren::Services::DefaultSplineMergerService>();
    SurfaceType = Tavren::Models::SurfaceType::Plain;
}

Task<> RunnerSceneManager::RestartScene() {
    return Context().Scenes().OpenAsync<Tavren::Services::RunnerLoader>();
}

void RunnerSceneManager::GetInput() {
    _runnerCarController->ChangeSide(false);
}

}
