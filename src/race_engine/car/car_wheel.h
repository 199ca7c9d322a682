#pragma once

#include "engine/stage/mesh_renderer.h"

namespace Tumble {

// One wheel of a car's model: assets/templates/cars/Wheel.xml. Its object stands where the wheel touches the ground and
// goes up and down with that; the wheel turns inside. On the left side it is shown the other way round.
class CarWheel final : public Engine::Behaviour {
public:
    CarWheel();
    ~CarWheel() override;

    bool Steers() const { return _steers; }
    bool Rolls() const { return _rolls; }
    bool IsBoosted() const { return _isBoosted; }

    FIELD(Engine::SceneObject, Turning);         // by the steering
    FIELD(Engine::SceneObject, Rolling);         // inside that
    FIELD(Engine::MeshRenderer, Tyre);           // inside that
    OPTIONAL_FIELD(Engine::MeshRenderer, Dirt);  // or snow around the tyre

private:
    void OnWake() override;

    VALUE(bool, _steers, false);
    VALUE(bool, _rolls, true);       // skis don't
    VALUE(bool, _isBoosted, false);  // belongs to the form that the car has on its home surface
    VALUE(std::string, _look, "cars/wheels:road");
    VALUE(float, _radius, 0.4f);  // as wide as it is high: 0.36 of a wheel of 0.4
    VALUE(float, _width, 1.0f);   // times that
};

}
