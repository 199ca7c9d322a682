#pragma once

#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Ui {

// What a car can do: its grade, boost, uses and distance. It stays with the car that it was given; without one it
// follows the selected car.
class CarInfoView final : public Lumo::InjectContextBehaviour {
public:
    void Render(Models::Shared<Models::Car> car = nullptr);
};

}
