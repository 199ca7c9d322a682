/*
 * Turns a trigger contact beside the car into a thrown prop and a sound, and blows the loose
 * pieces of a car outwards on start. The two behaviours share no state. The collider needs its
 * sound controller handed over first; without one it still throws props, but silently.
 */
#include "race_engine/car/car_props_collider.h"

#include "engine/core/random.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigidbody.h"
#include "race_engine/car/car_sounds_controller.h"
#include "race_engine/tracks/track_props.h"

namespace Tumble {

BEHAVIOUR(CarPropsCollider)
BEHAVIOUR(CarExplosionScript)

using namespace Engine;

CarPropsCollider::CarPropsCollider() = default;
CarPropsCollider::~CarPropsCollider() = default;

void CarPropsCollider::OnWake() {
    // It would touch the road all the time.
    for (const Layer layer : {Layer::Road, Layer::Ground})
        Physics::SetLayersMeet(Layer::Prop, layer, false);
}

void CarPropsCollider::SetSoundController(CarSoundsController& controller) {
    _sounds = controller;
}

void CarPropsCollider::OnTriggerEnter(Collider& other) {
    // Cars drive side by side without a sound.
    if (!other.IsTrigger() || other.Object().Get<CarPropsCollider>()) return;
    const Vector3 way = (other.Object().Position() - Object().Position()).Normalized();
    const Vector3 level{way.X, 0.0f, way.Z};
    if (Tavren::Services::TrackProps* prop = other.Object().FindAbove<Tavren::Services::TrackProps>()) {
        // The level direction is normalized again, so a prop at another height still gets the
        // whole sideways push. With a way of (0.6, 0.8, 0) the push is 2.2 along X, while the spin
        // uses the shorter level vector and drops to 0.6 * 0.25 = 0.15.
        const Vector3 push = level.Normalized() * throwForceX;
        prop->ThrowProp({push.X, throwForceY, push.Z}, Cross(level, Vector3::Up()) * throwAngularVel);
    }
    if (_sounds) _sounds->PlayPropsCollision();
}

void CarExplosionScript::OnStart() {
    for (Rigidbody* part : partRbs) {
        const Vector3 way = (part->Object().Position() - Object().Position()).Normalized();
        // The added quarter of Up lifts pieces that would otherwise leave flat. Strength is drawn
        // anew for each piece.
        part->AddImpulse((way + Vector3::Up() * 0.25f) * SharedRandom::Between(minForce, maxForce));
        part->AddTorqueImpulse(SharedRandom::InUnitSphere() * SharedRandom::Between(minTorque, maxTorque));
    }
}

}
