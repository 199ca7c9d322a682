#pragma once

#include "framework/inject_context_behaviour.h"
#include "framework/scenes_service.h"
#include "race_engine/car/car_variant_script.h"
#include "race_engine/driving/car_turns_detector.h"
#include "race_engine/runner/road_props_generator.h"
#include "race_engine/runner/runner_camera_manager.h"
#include "race_engine/runner/runner_car_controller.h"
#include "race_engine/runner/runner_coins_generator.h"
#include "race_engine/runner/runner_finish_manager.h"
#include "race_engine/runner/runner_spline.h"

namespace Tavren::Services {
struct IObjectPoolService;
struct ISplineMergerService;
}

namespace Tumble {

// A small game for in between: the car drives by itself along a road that is another one each time, the player changes
// lanes for gems, and at the end there is a chest. Nothing is counted or given.
class RunnerSceneManager final : public Lumo::InjectContextBehaviour, public Lumo::ISceneEntry {
public:
    RunnerSceneManager();
    ~RunnerSceneManager() override;

    Engine::Task<> RenderAsync() override { return {}; }
    Engine::Task<> RestartScene();
    void GetInput();  // changes the lane, for a control on the screen

    Tavren::Services::IObjectPoolService* UnsafeObjectPoolService = nullptr;
    std::unique_ptr<Tavren::Services::ISplineMergerService> SplineMergerService;
    Tavren::Models::SurfaceType SurfaceType = Tavren::Models::SurfaceType::Plain;

    RunnerSpline& Spline() const { return *_runnerSpline; }
    RunnerCameraManager& CameraManager() const { return *_runnerCameraManager; }
    Tumble::CarTurnsDetector& CarTurnsDetector() const { return *_carTurnsDetector; }
    Tumble::RunnerCoinsGenerator& RunnerCoinsGenerator() const { return *_runnerCoinsGenerator; }
    Tumble::RoadPropsGenerator& RoadPropsGenerator() const { return *_roadPropsGenerator; }

private:
    void OnStart() override;
    void InjectServices();

    TEMPLATE_FIELD(CarVariantScript, _car);
    FIELD(RunnerCameraManager, _runnerCameraManager);
    FIELD(Tumble::CarTurnsDetector, _carTurnsDetector);
    FIELD(RunnerCarController, _runnerCarController);
    FIELD(Tumble::RunnerCoinsGenerator, _runnerCoinsGenerator);
    FIELD(Tumble::RoadPropsGenerator, _roadPropsGenerator);
    FIELD(RunnerFinishManager, _runnerFinishManager);
    FIELD(RunnerSpline, _runnerSpline);
};

}
