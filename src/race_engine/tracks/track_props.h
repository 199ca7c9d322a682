#pragma once

#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"

namespace Tavren::Services {

// Stands beside the road until a car runs into it. Thrown, it tumbles for a while and then lies still.
class TrackProps : public Engine::Behaviour {
public:
    // Impulses, in the world.
    virtual void ThrowProp(Engine::Vector3 throwVel, Engine::Vector3 throwAngVel);

protected:
    // From something that cars run through to a body that physics moves.
    void LetGo(Engine::Vector3 throwVel, Engine::Vector3 throwAngVel);

    FIELD(Engine::Collider, trig);  // what cars touch
    FIELD(Engine::Collider, coll);  // what lands on the ground; off until then
    FIELD(Engine::Rigidbody, rb);   // kinematic until then

private:
    void OnWake() override;
    Engine::Routine Settle();
};

// Floats on the road's water. It is pushed out of the way and goes on drifting.
class WaterTrackProps final : public TrackProps {
public:
    void ThrowProp(Engine::Vector3 throwVel, Engine::Vector3 throwAngVel) override;

private:
    OPTIONAL_FIELD(Engine::SceneObject, disableGo);  // shown until it is hit: rings on the water
};

}
