#pragma once

#include "engine/scene/object.h"

namespace Tumble {

class CarSoundsController;

// Throws what stands beside the road when the car drives into it.
class CarPropsCollider final : public Engine::Behaviour {
public:
    void SetSoundController(CarSoundsController& controller);

private:
    Engine::Handle<CarSoundsController> _sounds;
};

}
