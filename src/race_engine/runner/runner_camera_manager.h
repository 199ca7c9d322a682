#pragma once

#include "engine/scene/smooth_steps.h"

namespace Tumble {

class RunnerSceneManager;
class RunnerSpline;

// Leads the camera along the road: places the two anchors that the rig follows and looks at.
class RunnerCameraManager final : public Engine::Behaviour {
public:
    void Initialize(RunnerSceneManager& sceneManager);
    void UpdateCameraTrs(float sideOffset, float carPercent);

private:
    FIELD(Engine::SceneObject, _cameraFollow_Tr);
    FIELD(Engine::SceneObject, _cameraLook_Tr);
    VALUE(float, _followSplineOffset, 0.0f);  // metres along the road from the car
    VALUE(float, _lookSplineOffset, 2.0f);
    VALUE(float, _forwardSplineOffset, 1.0f);
    VALUE(float, _cameraSideLerp, 4.0f);  // a second
    VALUE(float, _cameraRotationLerp, 4.0f);
    const RunnerSpline* _runnerSpline = nullptr;
    float _prevSideOffset = 0.0f;
};

}
