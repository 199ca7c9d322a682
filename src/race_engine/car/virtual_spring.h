#pragma once

#include "engine/scene/object.h"

namespace Tumble {

// A point on a damped spring that follows a node of the car: what hangs, nods or swings.
class VirtualSpring {
public:
    struct Parameters {
        Engine::SceneObject* Target = nullptr;      // followed, never null
        Engine::SceneObject* DebugPoint = nullptr;  // shows where the spring is; may be missing
        float SpringCoef = 25.0f;                   // acceleration for each unit of distance
        float Drag = 0.25f;                         // grows with the square of the speed
    };

    explicit VirtualSpring(Parameters parameters) : Position(parameters.Target->Position()), _parameters(parameters) {}

    void Move(float deltaTime);
    Engine::Vector3 TargetPosition() const { return _parameters.Target->Position(); }

    Engine::Vector3 Position;  // in the world

private:
    const Parameters _parameters;
    Engine::Vector3 _velocity;
};

}
