#pragma once

#include "engine/scene/object.h"

namespace Tumble {

class CarMainScript;

// Moves the pilot's helmet with the car, and lets the pilot look around.
class PilotController final : public Engine::Behaviour {
public:
    void InitializeCore(CarMainScript& car);
    void Initialize(Engine::SceneObject& newParent);  // the seat
    void EnableHelmetLook();
    void DisableHelmetLook();
    float HelmetTilt_X() const { return _helmetTilt_X; }  // signed, grows with the bend

private:
    Engine::Handle<CarMainScript> _car;
    float _helmetTilt_X = 0.0f;
};

}
