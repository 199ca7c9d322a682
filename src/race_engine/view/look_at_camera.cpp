/*
 * Takes the camera's own facing, not the line to it, so signs across the screen stay parallel.
 */
#include "race_engine/view/look_at_camera.h"

#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(LookAtCamera)

using namespace Engine;

void LookAtCamera::OnStart() {
    _mainCamera = FindByTag("MainCamera");
}

void LookAtCamera::OnLateStep() {
    if (_mainCamera) Object().SetRotation(Quaternion::LookRotation(_mainCamera->Forward()));
}

}
