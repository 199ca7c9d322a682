/*
 * Turns a standing prop into a body that physics moves once ThrowProp is called. Both kinds go
 * through LetGo; a TrackProps then has Settle put it to rest, while a WaterTrackProps starts no
 * such routine and stays movable.
 */
#include "race_engine/tracks/track_props.h"

#include "engine/physics/physics.h"
#include "engine/scene/world.h"

namespace Tavren::Services {

using namespace Engine;

BEHAVIOUR(TrackProps)
BEHAVIOUR(WaterTrackProps)

namespace {
constexpr float MaxActivityDuration = 5.0f;           // seconds
constexpr float MovementThreshholdMagnitude = 0.05f;  // units a second
constexpr float CheckInterval = 1.0f;
constexpr float Drag = 0.1f;
constexpr float LeastSidePush = 3.0f;  // so that nothing floats on ahead of the car
}

void TrackProps::OnWake() {
    coll->SetEnabled(false);
    // Nobody stumbles over what lies on the road.
    Physics::SetLayersMeet(Layer::Thrown, Layer::Car, false);
}

void TrackProps::LetGo(Vector3 throwVel, Vector3 throwAngVel) {
    trig->SetEnabled(false);
    coll->SetEnabled(true);
    Object().SetLayer(Layer::Thrown);
    // Must come before the impulses: a kinematic body doesn't answer to them.
    rb->SetKinematic(false);
    rb->AddImpulse(throwVel);
    rb->AddTorqueImpulse(throwAngVel);
}

void TrackProps::ThrowProp(Vector3 throwVel, Vector3 throwAngVel) {
    rb->SetDrag(Drag);
    rb->SetAngularDrag(Drag);
    LetGo(throwVel, throwAngVel);
    StartRoutine(Settle());
}

Routine TrackProps::Settle() {
    const double stopTime = Time::Game() + MaxActivityDuration;
    // Waits before it looks, so a prop isn't taken for resting at the moment it is hit.
    do {
        co_await GameSeconds(CheckInterval);
    } while (Time::Game() < stopTime &&
             rb->Velocity().SqrLength() > MovementThreshholdMagnitude * MovementThreshholdMagnitude);
    coll->SetEnabled(false);
    // Without its collider a free body would fall through the ground, so it becomes kinematic in
    // the same step.
    rb->SetKinematic(true);
}

void WaterTrackProps::ThrowProp(Vector3 throwVel, Vector3 throwAngVel) {
    const Quaternion rotation = Object().Rotation();
    Vector3 own = rotation.Inverse() * throwVel;
    // Sideways in the prop's own frame: -0.5 becomes -3, 0 becomes 3, and 5 stays.
    if (std::fabs(own.X) < LeastSidePush) own.X = own.X < 0.0f ? -LeastSidePush : LeastSidePush;
    LetGo(rotation * own, throwAngVel);
    if (disableGo) disableGo->SetActive(false);
}

}
