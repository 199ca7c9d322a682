/*
 * Each physics step turns the helmet's own movement and the car's change of heading into two tilts
 * and writes them as the helmet's local angles. Each tilt is pulled back by a spring value that
 * trails behind it, so the helmet sways and settles. Initialize seats the pilot and starts the
 * tilting after a delay. A separate routine reads the sideways tilt to choose calm moments for
 * looking around.
 */
#include "race_engine/car/pilot_controller.h"

#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "race_engine/car/car_main_script.h"

namespace Tumble {

BEHAVIOUR(PilotController)

using namespace Engine;

namespace {
constexpr float TiltDelay = 0.5f;     // seconds, until the car stands still on the grid
constexpr float StraightTurn = 0.8f;  // degrees in a step
constexpr float CalmTilt = 0.2f;
constexpr int LastPlace = 5;  // from 0; there nobody looks around
}

PilotController::PilotController() = default;
PilotController::~PilotController() = default;

void PilotController::InitializeCore(CarMainScript& car) {
    _car = car;
}

void PilotController::Initialize(SceneObject& newParent) {
    Object().SetParent(&newParent, false);
    Object().SetLocalPosition({});
    RandomizeTuning();
    // The helmet's position is sampled only now, so the jump into the seat doesn't count as
    // movement in the first step.
    After(TiltDelay, [this] {
        _previousHelmetPos = helmetTr->Position();
        _previousFwd = {};
        _enableHelmetTilt = true;
    }).Until(*this);
}

void PilotController::RandomizeTuning() {
    // Each value gets its own factor and is overwritten in place, so a second call would scale the
    // scaled values again. With a spread of 0.15, 1500 ends between 1275 and 1725.
    for (Value<float>* value :
         {&helmetTiltXMult, &helmetTiltRotMult, &helmetTiltZMult, &helmetSpringXMult, &helmetSpringZMult,
          &helmetSpringXLerp, &helmetSpringZLerp, &helmetTiltXMax, &helmetTiltZMin, &helmetTiltZMax})
        *value = *value * SharedRandom::Between(1.0f - helmetTiltRandom, 1.0f + helmetTiltRandom);
}

// Call it once a step: it stores the present heading as the next step's starting point, so a
// second call would find no turn.
float PilotController::TurnSinceLastStep() {
    const SceneObject& car = carRotationReadTr ? *carRotationReadTr : _car ? _car->Object() : Object();
    const Vector3 forward = car.Forward();
    const Vector3 before = std::exchange(_previousFwd, forward);
    return Cross(forward, before).Y >= 0.0f ? Angle(forward, before) : -Angle(forward, before);
}

void PilotController::OnPhysicsStep() {
    if (!_enableHelmetTilt) return;
    const float seconds = Time::PhysicsStep();
    // PointToLocal wants a point, so the displacement is added to the object's own position first;
    // the result is the movement along the pilot's axes.
    const Vector3 position = helmetTr->Position();
    const Vector3 moved =
        Object().PointToLocal(Object().Position() + position - std::exchange(_previousHelmetPos, position));

    // The difference between two steps' movements is zero at steady speed, so only acceleration
    // tilts. Going from 0.50 to 0.51 a step gives 0.01, times 1500 is 15, and a tilt of 0 becomes
    // -15.
    const float change = moved.Z - std::exchange(_previousDeltaZ, moved.Z);
    _helmetTilt_Z = Clamp(_helmetTilt_Z - (change * helmetTiltZMult + _helmetSpring_Z), helmetTiltZMin, helmetTiltZMax);
    _helmetSpring_Z = Lerp(_helmetSpring_Z, helmetSpringZMult * _helmetTilt_Z, seconds * helmetSpringZLerp);

    const float turn = TurnSinceLastStep();
    _helmetTilt_X = Clamp(
        _helmetTilt_X + _additionalHelmetZ + turn * helmetTiltRotMult + moved.X * helmetTiltXMult - _helmetSpring_X,
        -helmetTiltXMax, helmetTiltXMax);
    // In a bend the spring is zero and the tilt holds; on a straight it grows again and draws the
    // tilt back.
    _helmetSpring_X = std::fabs(turn + _additionalHelmetZ) < StraightTurn
                          ? Lerp(_helmetSpring_X, _helmetTilt_X * helmetSpringXMult, seconds * helmetSpringXLerp)
                          : 0.0f;
    _additionalHelmetZ = 0.0f;
    // Forward and back shows the smoothed spring; sideways shows the tilt itself, at most 0.7 * 40
    // = 28 degrees by default.
    helmetTr->SetLocalAngles({_helmetSpring_Z, 0.0f, -helmetTiltMaxXAngle * _helmetTilt_X});
}

void PilotController::EnableHelmetLook() {
    if (helmetLookAnimation) _look = StartRoutine(LookAround());
}
void PilotController::DisableHelmetLook() {
    _look.Stop();
}

Routine PilotController::LookAround() {
    while (true) {
        co_await Until([this] { return std::fabs(_helmetTilt_X) < CalmTilt && (!_car || _car->CarPlace < LastPlace); });
        const int choice = SharedRandom::Between(0, helmetLookAnimation->ClipCount());
        // 0 looks left and 1 right; a higher draw plays nothing and only waits out the pause.
        if (choice <= 1) helmetLookAnimation->Play(choice == 1 ? "HelmetLookRight" : "HelmetLookLeft");
        co_await GameSeconds(SharedRandom::Between(3.0f, 4.0f));
    }
}

}
