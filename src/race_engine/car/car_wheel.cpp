/*
 * Fits a wheel to its own radius, width and look as it wakes.
 */
#include "race_engine/car/car_wheel.h"

namespace Tumble {

BEHAVIOUR(CarWheel)

using namespace Engine;

namespace {
constexpr float ModelledRadius = 0.4f;
}

CarWheel::CarWheel() = default;
CarWheel::~CarWheel() = default;

void CarWheel::OnWake() {
    // A radius of 0.5 gives 1.25; with a width of 0.8 the X scale is 1.0.
    const float size = _radius / ModelledRadius;
    Turning->SetLocalPosition({0.0f, _radius, 0.0f});
    Turning->SetLocalScale({size * _width, size, size});
    Tyre->SetMesh(_look.Get());
    if (Object().LocalPosition().X < 0.0f) Tyre->Object().SetLocalAngles({0.0f, 180.0f, 0.0f});
}

}
