/*
 * Places the camera's two anchors on the road spline relative to the car's progress, with smoothed
 * sideways movement and rotation. Initialize must run first and only once, because it overwrites
 * the offsets in metres with shares of the road, to which UpdateCameraTrs adds the car's share.
 */
#include "race_engine/runner/runner_camera_manager.h"

#include "engine/scene/world.h"
#include "race_engine/runner/runner_scene_manager.h"

namespace Tumble {

BEHAVIOUR(RunnerCameraManager)

using namespace Engine;

void RunnerCameraManager::Initialize(RunnerSceneManager& sceneManager) {
    _runnerSpline = &sceneManager.Spline();
    for (Value<float>* offset : {&_followSplineOffset, &_lookSplineOffset, &_forwardSplineOffset})
        *offset = _runnerSpline->RecalculateOffset(*offset);
}

void RunnerCameraManager::UpdateCameraTrs(float sideOffset, float carPercent) {
    const float seconds = Time::PhysicsStep();
    // With a step of 0.02 seconds and a rate of 4, it closes 8 percent of the gap. The clamp keeps
    // long steps from overshooting.
    const float aside = Lerp(_prevSideOffset, sideOffset, Clamp01(seconds * _cameraSideLerp));
    _prevSideOffset = aside;
    const SplineSample follow = _runnerSpline->GetSampleByPercent(carPercent + _followSplineOffset);
    _cameraFollow_Tr->SetPosition(follow.Position + follow.Right() * aside);
    const Vector3 ahead = _runnerSpline->GetSampleByPercent(carPercent + _forwardSplineOffset).Forward;
    _cameraFollow_Tr->SetRotation(Quaternion::LookRotation(
        Lerp(_cameraFollow_Tr->Forward(), ahead, Clamp01(seconds * _cameraRotationLerp)), Vector3::Up()));
    const SplineSample look = _runnerSpline->GetSampleByPercent(carPercent + _lookSplineOffset);
    // Both anchors use the same smoothed offset, so a lane change shifts the view without turning
    // it across the road.
    _cameraLook_Tr->SetPosition(look.Position + look.Right() * aside);
}

}
