/*
 * Places the podium and the finish line on the road, then watches the car's progress and reports
 * the crossing to the car controller once. Until Initialize has set that controller, the steps do
 * nothing.
 */
#include "race_engine/runner/runner_finish_manager.h"

#include "race_engine/runner/runner_scene_manager.h"

namespace Tumble {

BEHAVIOUR(RunnerFinishManager)

using namespace Engine;

void RunnerFinishManager::Initialize(RunnerSceneManager& sceneManager, RunnerCarController& car) {
    const RunnerSpline& road = sceneManager.Spline();
    _runnerCarController = &car;
    const auto place = [&road](SceneObject& object, float percent) {
        const SplineSample sample = road.GetSampleByPercent(percent);
        object.SetPosition(sample.Position);
        object.SetRotation(sample.Rotation());
    };
    place(*_finishPodium, _finishPercent);
    // From here on the value is that of the line, so the podium has to be placed first. On a road
    // of 300 metres, 0.9 becomes 0.9 - 6 / 300 = 0.88.
    _finishPercent = _finishPercent - road.RecalculateOffset(_finishOffset);
    place(*_finishLine, _finishPercent);
}

void RunnerFinishManager::OnPhysicsStep() {
    if (_carFinished || !_runnerCarController || _runnerCarController->CarProgress <= _finishPercent) return;
    _carFinished = true;
    _runnerCarController->OnFinishRiched();
}

}
