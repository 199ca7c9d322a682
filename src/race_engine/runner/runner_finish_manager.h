#pragma once

#include "engine/scene/object.h"

namespace Tumble {

class RunnerCarController;
class RunnerSceneManager;

// Puts the finish on the road and notices when the car crosses it.
class RunnerFinishManager final : public Engine::Behaviour {
public:
    void Initialize(RunnerSceneManager& sceneManager, RunnerCarController& car);

private:
    void OnPhysicsStep() override;

    FIELD(Engine::SceneObject, _finishLine);
    FIELD(Engine::SceneObject, _finishPodium);
    VALUE(float, _finishPercent, 0.9f);  // of the road; where the podium stands, and later the line
    VALUE(float, _finishOffset, 6.0f);   // metres from the line to the podium
    RunnerCarController* _runnerCarController = nullptr;
    bool _carFinished = false;
};

}
