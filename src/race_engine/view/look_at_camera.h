#pragma once

#include "engine/scene/object.h"

namespace Tumble {

// Looks where the main camera looks, so that a sign can always be read.
class LookAtCamera final : public Engine::Behaviour {
private:
    void OnStart() override;
    void OnLateStep() override;

    Engine::Handle<Engine::SceneObject> _mainCamera;
};

}
