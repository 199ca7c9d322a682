/*
 * Swings a crane and its ball in a race by two virtual springs. Each physics step moves the
 * springs, turns the crane base, and only then hangs the ball, since that reads where the crane's
 * top now is.
 */
#include "race_engine/vehicles/revenant_behaviour.h"

#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(RevenantBehaviour)

using namespace Engine;

void RevenantBehaviour::InitializeBehaviour(CarUsePlace place) {
    _carUsePlace = place;
    _ballSpring.emplace(_virtualSpringForBallParameters->Parameters());
    _craneSpring.emplace(_virtualSpringForCraneParameters->Parameters());
}

void RevenantBehaviour::ExternalFixedUpdate(float, float) {
    // The place is Core by default, so before initialization it is the missing spring that stops
    // this. Both springs are made together, so one check is enough.
    if (_carUsePlace != CarUsePlace::Core || !_ballSpring) return;
    _ballSpring->Move(Time::PhysicsStep());
    _craneSpring->Move(Time::PhysicsStep());
    const Vector3 way = (_craneSpring->Position - _craneBase->Position()).Normalized();
    _craneBase->SetRotation(Quaternion::LookRotation(-way, Vector3::Up()));
    HangBall();
}

void RevenantBehaviour::HangBall() {
    const Vector3 top = _craneTop->Position();
    Vector3 place = _ballSpring->Position;
    const Vector3 way = place - top;
    const float length = way.Length();
    // Keeps the direction and limits the length: at 5 units the way is scaled by 4 / 5, at 0.1 by
    // 0.25 / 0.1 = 2.5. At length 0 there is no direction, and the division is skipped.
    if (length > 0.0f) place = top + way * (Clamp(length, _minMaxTheadLength->X, _minMaxTheadLength->Y) / length);
    _ball->SetPosition(place);

    const Vector3 hanging = _ball->LocalPosition();
    _ball->SetLocalRotation(Quaternion::FromTo(Vector3::Up(), -hanging));
    const Vector3 thickness = _thread->LocalScale();
    // The thread is centred on its middle, so it sits halfway and is stretched to the full length:
    // a ball 2 below gives a place 1 below and a height of 2.
    _thread->SetLocalPosition(hanging * 0.5f);
    _thread->SetLocalScale({thickness.X, hanging.Length(), thickness.Z});
    _thread->SetLocalRotation(Quaternion::FromTo(-Vector3::Up(), hanging));
}

}
