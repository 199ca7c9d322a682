/*
 * Hands the car's calls on to each track controller and keeps no motion of its own. Initialization
 * has to come before scaling, because each track notes its normal scale then.
 */
#include "race_engine/vehicles/tank_behaviour.h"

#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(TankBehaviour)

using namespace Engine;

const CarSound& TankBehaviour::UniqueCarSound() {
    // Made on the first request and then kept, so the returned reference holds as long as this
    // behaviour does.
    if (!_carSound) _carSound.emplace(_customNormalEngineSound, _customBuffedEngineSound);
    return *_carSound;
}

void TankBehaviour::InitializeBehaviour(CarUsePlace) {
    for (TankTrackController* track : trackControllers)
        track->Initialize();
}

void TankBehaviour::ExternalFixedUpdate(float speed, float) {
    // The tracks take a distance, not a speed: at speed 10 and a step of 0.02 seconds each gets
    // 0.2.
    for (TankTrackController* track : trackControllers)
        track->ExternalFixedUpdate(Time::PhysicsStep() * speed);
}

void TankBehaviour::Buff(bool) {
    for (TankTrackController* track : trackControllers)
        track->Buff();
}

void TankBehaviour::Debuff() {
    for (TankTrackController* track : trackControllers)
        track->Debuff();
}

void TankBehaviour::UpdateBuffBehaviour(float buffRatio) {
    for (TankTrackController* track : trackControllers)
        track->UpdateTrackScale(buffRatio);
}

}
