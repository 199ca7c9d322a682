#pragma once

#include "engine/physics/rigidbody.h"

namespace Tumble {

class CarSoundsController;

// A trigger around the car that throws what stands beside the road.
class CarPropsCollider final : public Engine::Behaviour {
public:
    CarPropsCollider();
    ~CarPropsCollider() override;
    void SetSoundController(CarSoundsController& controller);

private:
    void OnWake() override;
    void OnTriggerEnter(Engine::Collider& other) override;

    VALUE(float, throwForceX, 2.2f);  // away from the car; impulses
    VALUE(float, throwForceY, 2.6f);
    VALUE(float, throwAngularVel, 0.25f);

    Engine::Handle<CarSoundsController> _sounds;
};

// Loose pieces of a car that fly apart as soon as they are there.
class CarExplosionScript final : public Engine::Behaviour {
private:
    void OnStart() override;

    LIST_FIELD(Engine::Rigidbody, partRbs);
    VALUE(float, minForce, 1.5f);  // impulses
    VALUE(float, maxForce, 3.0f);
    VALUE(float, minTorque, 0.05f);
    VALUE(float, maxTorque, 0.2f);
};

}
