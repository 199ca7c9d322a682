#pragma once

#include "race_engine/car_object.h"

namespace Tumble {

// The dark spot below a car.
class CarShadowController final : public Engine::Behaviour {
public:
    void Initialize(ResourceType resourceType);
    void InWater();
    void OutWater();
};

}
