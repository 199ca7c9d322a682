#pragma once

#include "race_engine/car/virtual_spring.h"

namespace Tumble {

// Stands in a template on the node that a spring follows, and says how it swings.
class SpringTarget final : public Engine::Behaviour {
public:
    VirtualSpring::Parameters Parameters() const { return {&Object(), DebugPoint.Get(), SpringCoef, Drag}; }

    OPTIONAL_FIELD(Engine::SceneObject, DebugPoint);
    VALUE(float, SpringCoef, 25.0f);
    VALUE(float, Drag, 0.25f);
};

}
