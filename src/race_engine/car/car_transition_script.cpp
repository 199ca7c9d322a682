/*
 * Changes a car between two forms, either by starting a clip whose actions do the work on the way,
 * or at once by showing the clip's end and doing the same steps in code. Around that it throws off
 * copies of parts, eases the body to its height in the late step and runs a routine for swimming.
 * The form changes and the routine leave values behind that the late step combines into one body
 * position. Initialize must run before Buff and Debuff, as it finds the variant they use, and it
 * ends by setting the normal form itself.
 */
#include "race_engine/car/car_transition_script.h"

#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "engine/stage/mesh_renderer.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_sounds_controller.h"
#include "race_engine/car/car_variant_script.h"
#include "race_engine/car/car_wheel_effects_controller.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

BEHAVIOUR(CarTransitionScript)

using namespace Engine;
using Tavren::Models::SurfaceType;

namespace {
constexpr float HeightLerp = 7.0f;  // a second
constexpr float SwimRate = 2.0f;    // a second
constexpr float WakeSpeed = 6.0f;   // at which the foam has its whole size; world units a second
constexpr float ThrowSpeed = 2.0f;
constexpr float ThrowGravity = -9.81f * 2.0f;
constexpr float ThrowFallCenterOffset = -0.05f;
constexpr int ThrowMinSteps = 5;  // it may begin below the ground
constexpr float ThrowSlideTime = 1.0f;
constexpr float ThrowGrowth = 1.25f;

// The shapes of an object, without what makes them move.
Ref<SceneObject> CopyLook(const SceneObject& source, SceneObject* parent) {
    const Ref<SceneObject> copy = SceneObject::Create(source.Name(), parent);
    copy->SetLocalPosition(source.LocalPosition());
    copy->SetLocalRotation(source.LocalRotation());
    copy->SetLocalScale(source.LocalScale());
    copy->SetLayer(Layer::Thrown);
    if (MeshRenderer* look = source.Get<MeshRenderer>()) {
        MeshRenderer& renderer = copy->Add<MeshRenderer>();
        renderer.SetMesh(look->Mesh());
        renderer.SetSharedMaterials(look->SharedMaterials());
    }
    for (const SceneObject* child : source.Children())
        if (child->ActiveSelf()) CopyLook(*child, copy.Pointer());
    return copy;
}
}

CarTransitionScript::CarTransitionScript() = default;
CarTransitionScript::~CarTransitionScript() = default;

void CarTransitionScript::OnWake() {
    _transitionAnim = Object().Get<AnimationPlayer>();
}

void CarTransitionScript::OnEnable() {
    if (playerPlace_Tr) _playerPlaceStartPos = playerPlace_Tr->LocalPosition();
}

void CarTransitionScript::Initialize(CarMainScript* car) {
    _car = car;
    _variant = Object().FindAbove<CarVariantScript>();
    // The rest position that the late step adds its heights to, so it is taken before the body is
    // moved.
    if (carGFXTr) _carBodyDefaultPos = carGFXTr->LocalPosition();
    const CarWheelEffectsController& wheels = *_variant->CarWheelEffectsController;
    _hasThrowableParts =
        car && (!_variant->UniqueVehicleBehaviour || _variant->UniqueVehicleBehaviour->HasThrowableParts);
    if (_hasThrowableParts) {
        // A car that keeps its wheels has none to lose.
        const bool losesWheels = !wheels.Buff_Wheels_MoveTrs.empty();
        // A filled list wins over the wheels. Whether there are wheels to lose is judged by the
        // buff wheels, for both forms.
        _buffThrowableParts = PrepareParts(buffParts.empty() && losesWheels ? wheels.Buff_Wheels_MoveTrs : buffParts);
        _debuffThrowableParts =
            PrepareParts(debuffParts.empty() && losesWheels ? wheels.Debuff_Wheels_MoveTrs : debuffParts);
    }
    // Comes last, since it needs the variant. Being immediate, it plays no sound and sets the
    // heights without waiting for a clip.
    Debuff(true);
}

void CarTransitionScript::SetSoundController(CarSoundsController& controller) {
    _sounds = controller;
}

// --- changing the form

void CarTransitionScript::Buff(bool immediate) {
    if (_sounds && !immediate) _sounds->PlayCarTransform_In();
    Change(true, immediate);
    if (_variant->UniqueVehicleBehaviour) _variant->UniqueVehicleBehaviour->Buff(false);
}

void CarTransitionScript::Debuff(bool immediate) {
    if (_sounds && !immediate) _sounds->PlayCarTransform_Out();
    Change(false, immediate);
    if (_variant->UniqueVehicleBehaviour) _variant->UniqueVehicleBehaviour->Debuff();
}

void CarTransitionScript::Change(bool toBuff, bool immediate) {
    const std::string& clip = toBuff ? buffAnimation : debuffAnimation;
    if (CarObjectBehaviour* look = Object().Get<CarObjectBehaviour>()) look->EnableTransitionFx(!immediate);
    if (!immediate && _transitionAnim) {
        // From here to the return the car is between its forms: the wheels are up and may not
        // hang. The clip's actions have to set the heights and land the wheels, because the code
        // below is not reached.
        _variant->CarWheelEffectsController->InTransition = true;
        _variant->CarWheelEffectsController->AllWheelsInAir(true, true);
        SetTransmissionHeight(0.0f);
        AnimationPlayer::State& state = _transitionAnim->Clip(clip);
        _transitionAnim->Stop();
        // Pose leaves a clip at its end with a speed of 1, so time and speed are set anew before
        // it plays.
        state.SetTime(0.0f);
        state.SetSpeed(animationSpeed);
        _transitionAnim->Play(clip);
        return;
    }
    if (_transitionAnim) Pose(clip);
    // Does at once what the clip would call on its way, and also works for a car without an
    // AnimationPlayer.
    SetTransmissionHeight(toBuff ? _buffTransmissionHeight : _debuffTransmissionHeight);
    toBuff ? OnBuffAction() : OnDebuffAction();
    WheelsLanded();
}

void CarTransitionScript::Pose(const std::string& clip) {
    AnimationPlayer::State& state = _transitionAnim->Clip(clip);
    _transitionAnim->Stop();
    state.SetSpeed(1.0f);
    // Starting at the full length shows the last pose without the movement that leads to it.
    state.SetTime(state.Length());
    _transitionAnim->Play(clip);
}

void CarTransitionScript::MetaBuff() {
    if (_transitionAnim) Pose(buffAnimation);
}
void CarTransitionScript::MetaDebuff() {
    if (_transitionAnim) Pose(debuffAnimation);
    SetEnabled(false);
}

// Outside of races the clips play without a race around them.
void CarTransitionScript::OnBuffAction() {
    SetHeight(_buffedHeight);
}
void CarTransitionScript::OnDebuffAction() {
    SetDebuffedHeight();
}
void CarTransitionScript::SetDebuffedHeight() {
    // Without a car there is no road to ask, so the height for Plain is taken.
    SetHeight(DebuffedHeightBySurface(_car ? _car->ThisRoadType() : SurfaceType::Plain));
}
void CarTransitionScript::SetHeight(float height) {
    if (!_variant) return;
    // Just the target for the body, which the late step approaches bit by bit; the wheels get the
    // new height right away.
    _onSurfaceHeight = height;
    _variant->CarWheelEffectsController->CarHeight = height;
}
void CarTransitionScript::SetTransmissionHeight(float height) {
    if (_variant) _variant->CarWheelEffectsController->TransmissionHeight = height;
}
void CarTransitionScript::WheelsLanded() {
    if (_variant) _variant->CarWheelEffectsController->WheelsLanded();
}

// --- parts that fly off

std::vector<CarTransitionScript::ThrowablePart> CarTransitionScript::PrepareParts(const ListField<SceneObject>& parts) {
    std::vector<ThrowablePart> throwables;
    for (SceneObject* part : parts) {
        throwables.push_back({.Source = part, .Copy = CopyLook(*part, nullptr)});
        throwables.back().Copy->SetActive(false);
    }
    return throwables;
}

void CarTransitionScript::DropBuffWheels() {
    // The buff parts go when the car leaves that form, so the wheels already hang as in the other
    // one.
    SetTransmissionHeight(_debuffTransmissionHeight);
    Throw(_buffThrowableParts);
}
void CarTransitionScript::DropDebuffWheels() {
    SetTransmissionHeight(_buffTransmissionHeight);
    Throw(_debuffThrowableParts);
}

void CarTransitionScript::Throw(std::vector<ThrowablePart>& parts) {
    if (!_car) return;
    for (ThrowablePart& part : parts) {
        Vector3 way = part.Source->Position() - Object().Position();
        way.Y = 0.0f;
        const Matrix4& place = part.Source->ToWorld();
        // The copies are used again. A routine left from the last throw would go on moving this
        // one, or switch it off in the middle of its new flight.
        part.Fall.Stop();
        part.Shrink.Stop();
        part.Copy->SetActive(true);
        // The copy has no parent, so it takes the place, rotation and scale of its source in the
        // world. This also undoes the shrinking of the last throw.
        part.Copy->SetPosition(place.Translation());
        part.Copy->SetRotation(part.Source->Rotation());
        part.Copy->SetLocalScale(place.LossyScale());
        // Outward at 2, upward at 1, plus half to all of the car's velocity. At 20 units a second
        // a part keeps 10 to 20 and so tends to fall behind the car.
        const Vector3 velocity = way.Normalized() * ThrowSpeed +
                                 _car->CarController->Velocity() * SharedRandom::Between(0.5f, 1.0f) + Vector3::Up();
        part.Fall = StartRoutine(Fall(part.Copy, velocity, _variant->CarWheelEffectsController->GroundLevel()));
        part.Shrink = StartRoutine(Shrink(part.Copy));
    }
}

// The parameters are values because the routine goes on after Throw has returned; references to
// its locals would dangle. The ground level is the one at the throw, so a slope is not followed.
Routine CarTransitionScript::Fall(Ref<SceneObject> part, Vector3 velocity, float groundLevel) {
    for (int steps = 1;; ++steps) {
        const float seconds = Time::PhysicsStep();
        part->SetPosition(part->Position() + velocity * seconds);
        velocity.Y += ThrowGravity * seconds;
        co_await NextPhysicsStep();
        if (steps >= ThrowMinSteps && part->Position().Y + ThrowFallCenterOffset <= groundLevel) break;
    }
    // Landed: for a second it slides on with its sideways speed undiminished.
    velocity.Y = 0.0f;
    for (float time = 0.0f; time < ThrowSlideTime; time += Time::PhysicsStep()) {
        part->SetPosition(part->Position() + velocity * Time::PhysicsStep());
        co_await NextPhysicsStep();
    }
}

Routine CarTransitionScript::Shrink(Ref<SceneObject> part) {
    if (throwScaleDelay > 0.0f) co_await GameSeconds(throwScaleDelay);
    // Taken after the delay, from the scale that Throw has set, so the growth does not build up
    // over several throws.
    const Vector3 size = part->LocalScale() * ThrowGrowth;
    // The curve is read from 1 down to 0: with a duration of 0.5 and 0.3 left, at 0.6. A duration
    // of 0 skips the loop, and with it the division.
    for (float timer = throwScaleDuration; timer > 0.0f;) {
        timer -= Time::PhysicsStep();
        part->SetLocalScale(size * throwScaleCurve.Get()(std::max(0.0f, timer / throwScaleDuration)));
        co_await NextPhysicsStep();
    }
    part->SetActive(false);
}

// They lie in the world, not in the car.
void CarTransitionScript::OnDestroy() {
    for (std::vector<ThrowablePart>* parts : {&_buffThrowableParts, &_debuffThrowableParts})
        for (const ThrowablePart& part : *parts)
            part.Copy->Destroy();
}

// --- how high it stands

void CarTransitionScript::OnLateStep() {
    if (!_variant) return;
    const float ratio = CarBodyHeight_K;
    if (carGFXTr) {
        float target = _onSurfaceHeight;
        // A car made for Rainy keeps its full height and does not tilt. For others the tilt grows
        // with _inWaterRatio: with the default curve, 0.5 to the side gives 3 degrees, and 1.5
        // when halfway in.
        if (_updateWaterDepth && _car->CarType() != SurfaceType::Rainy) {
            carGFXTr->SetLocalAngles({0.0f, 0.0f, toSideSlide.Get()(ToSideRatio) * _inWaterRatio});
            target *= toSideDepth.Get()(ToSideRatio);
        }
        _prevOnSurfaceHeight = Lerp(_prevOnSurfaceHeight, target, Time::Delta() * HeightLerp);
        // Built from the rest position each time, so nothing adds up. With the default jump
        // height, a CarBodyJump_K of 0.5 lifts the body by 0.3.
        carGFXTr->SetLocalPosition(
            _carBodyDefaultPos +
            Vector3::Up() * (ratio * carBodyMaxHeight + CarBodyJump_K * carBodyJump_Height + _prevOnSurfaceHeight));
    }
    // Stores the new ratio and compares the old one in one go. The first step gets through because
    // -1 is no ratio of the clips.
    if (std::exchange(_prevBuffRatio, ratio) == ratio) return;
    if (playerPlace_Tr)
        playerPlace_Tr->SetLocalPosition(_playerPlaceStartPos + Vector3::Up() * (PlayerJump_K * playerJump_Height));
    if (_variant->UniqueVehicleBehaviour) _variant->UniqueVehicleBehaviour->UpdateBuff(ratio);
}

void CarTransitionScript::InWater() {
    _isInWater = true;
    if (waterTrailPS) waterTrailPS->Play();
    // After a short hop out of the water the old routine may still be fading; the flag turns it
    // round. A second one would change the ratio twice a frame.
    if (!_swim.IsRunning()) _swim = StartRoutine(Swim());
}

void CarTransitionScript::OutWater() {
    _isInWater = false;
    if (waterTrailPS) waterTrailPS->Stop();
}

Routine CarTransitionScript::Swim() {
    _updateWaterDepth = true;
    while (_isInWater || _inWaterRatio > 0.0f) {
        // Half a second from dry to fully in, and the same back.
        _inWaterRatio = Clamp01(_inWaterRatio + (_isInWater ? SwimRate : -SwimRate) * Time::Delta());
        if (_wake) {
            // Both must be there for foam: fully in at a speed of 3 gives 0.5, and a car that
            // stands still has none.
            const float reach = _inWaterRatio * Clamp01(_car->CarController->LocalVelocity().Length() / WakeSpeed);
            _wake->SetActive(reach > 0.0f);
            _wake->SetLocalScale({reach, 1.0f, reach});
        }
        // After the ratio has come to 0 this waits once more, so that a late step can still level
        // the body before the flag goes off.
        co_await NextFrame();
    }
    _updateWaterDepth = false;
}

}
