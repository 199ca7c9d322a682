/*
 * Rolls the car's wheels by the way the car has moved and, for a car set up with InitializeCore,
 * rests them on the ground below. OnPhysicsStep does nothing until one of the two initializers has
 * set _movingTf. TouchGround casts rays for each wheel, moves it within its travel and sums the
 * normals of those that touch; CarController uses the resulting up direction and in-air state to
 * tilt the car and damp its climb. A forced in-air state outlasts these results until WheelsLanded
 * or another forced call.
 */
#include "race_engine/car_wheel_effects_controller.h"

#include "engine/physics/physics.h"
#include "engine/scene/world.h"
#include "race_engine/car_main_script.h"
#include "race_engine/car_sounds_controller.h"

namespace Tumble {

BEHAVIOUR(CarWheelEffectsController)

using namespace Engine;
using Tavren::Models::SurfaceType;

namespace {
constexpr float RayHeight = 1.0f;  // above the wheel
constexpr float RayLength = 2.0f;
constexpr float HeightAllowance = 0.05f;  // still counts as on the ground

std::vector<Vector3> LocalPositions(const ListField<SceneObject>& nodes) {
    std::vector<Vector3> positions;
    for (const SceneObject* node : nodes)
        positions.push_back(node->LocalPosition());
    return positions;
}
}

CarWheelEffectsController::CarWheelEffectsController() = default;
CarWheelEffectsController::~CarWheelEffectsController() = default;

void CarWheelEffectsController::InitializeCore(CarMainScript& car, Race_Manager*, SceneObject*, LayerMask roadLayerMask,
                                               LayerMask groundLayerMask) {
    _car = car;
    _isCoreCar = true;
    _roadLayerMask = roadLayerMask;
    _groundLayerMask = groundLayerMask;
    // The rest places have to be taken before the first step, as PlaceWheel moves these nodes and
    // clamps against them.
    _buff_WheelsDefaultPoss = LocalPositions(Buff_Wheels_MoveTrs);
    _debuff_WheelsDefaultPoss = LocalPositions(Debuff_Wheels_MoveTrs);
    _movingTf = Object().Parent();
    _prevPos = _movingTf->Position();
}

void CarWheelEffectsController::InitializeMeta() {
    _movingTf = &Object();
    _prevPos = _movingTf->Position();
}

void CarWheelEffectsController::SetSoundController(CarSoundsController& controller) {
    _sounds = controller;
}

// --- the wheels

void CarWheelEffectsController::OnPhysicsStep() {
    if (!_movingTf) return;
    RollWheels();
    if (_isCoreCar) TouchGround();
}

void CarWheelEffectsController::RollWheels() {
    const Vector3 position = _movingTf->Position();
    // Measured along the car's forward axis, so sliding sideways doesn't roll the wheels and
    // moving back rolls them back. The scale turns world distance into the car's own.
    const float forward = Dot(position - _prevPos, _movingTf->Forward()) / _movingTf->ToWorld().LossyScale().Z;
    _prevPos = position;
    _fwdWheelXAngle = Repeat(_fwdWheelXAngle + forward * Time::PhysicsStep() * _wheelsRotationSpeed, 360.0f);
    for (SceneObject* wheel : wheels_X_Rotate)
        wheel->SetLocalAngles({_fwdWheelXAngle, 0.0f, 0.0f});
}

CarWheelEffectsController::GroundContact CarWheelEffectsController::FindGround(Vector3 origin) const {
    const Vector3 from = origin + _transformUp * RayHeight;
    // The road is tried first and wins even where other ground lies above it. A miss gives a point
    // 1 below the origin and a zero normal, which adds nothing to the sum in TouchGround.
    for (const LayerMask layers : {_roadLayerMask, _groundLayerMask})
        if (const auto hit = Physics::Raycast(from, -_transformUp, RayLength, layers)) return {hit->Point, hit->Normal};
    return {origin - _transformUp * (RayLength - RayHeight), {}};
}

bool CarWheelEffectsController::PlaceWheel(SceneObject& wheel, Vector3 rest, Vector3 ground) const {
    const float height = wheel.Parent()->PointToLocal(ground).Y;
    const float lowest = rest.Y - TransmissionHeight;
    // With a rest height of 0.3, a TransmissionHeight of 0.2 and a CarHeight of 0.1, the wheel
    // moves between 0.1 and 0.3 and is in the air once the ground is below -0.05. Ground at 0
    // leaves it hanging at 0.1 but still counts as touched.
    const bool isInAir = height < lowest - CarHeight - HeightAllowance;
    wheel.SetLocalPosition({rest.X, isInAir ? lowest : Clamp(height, lowest, rest.Y), rest.Z});
    return !isInAir;
}

void CarWheelEffectsController::TouchGround() {
    _transformUp = Object().Up();
    const bool hasBuffWheels = BuffActivated && !Buff_Wheels_MoveTrs.empty();
    const ListField<SceneObject>& wheels = hasBuffWheels ? Buff_Wheels_MoveTrs : Debuff_Wheels_MoveTrs;
    const std::vector<Vector3>& rests = hasBuffWheels ? _buff_WheelsDefaultPoss : _debuff_WheelsDefaultPoss;
    Vector3 normals;
    int touching = 0;
    for (std::size_t i = 0; i < wheels.size(); ++i) {
        const GroundContact contact = FindGround(wheels[i]->Position());
        _groundLevel = contact.Point.Y;
        if (!PlaceWheel(*wheels[i], rests[i], contact.Point)) continue;
        normals += contact.Normal;
        ++touching;
        if (!InTransition && i < trailOrigins.size()) trailOrigins[i]->SetPosition(contact.Point);
    }
    if (touching == 0) return AllWheelsInAir(true, false);
    // A zero sum has no direction, so the last up direction is kept.
    if (normals != Vector3{}) _newUp = normals.Normalized();
    if (!_forceWheelsInAir) _carInAir = false;
}

void CarWheelEffectsController::AllWheelsInAir(bool value, bool force) {
    // While a state is forced, what TouchGround finds is ignored.
    if (!force && _forceWheelsInAir) return;
    if (force) _forceWheelsInAir = value;
    _carInAir = value;
}

void CarWheelEffectsController::WheelsLanded() {
    InTransition = false;
    AllWheelsInAir(false, true);
}

// --- what they leave behind is still to come

void CarWheelEffectsController::StartSkidding() {
    // The surface is checked before the flag is set, so a refused start leaves nothing for
    // StopSkidding to end.
    if (_thisRoadType != SurfaceType::Plain || std::exchange(_isSkidding, true)) return;
    if (_sounds) _sounds->StartSkidding();
}

void CarWheelEffectsController::StopSkidding() {
    if (std::exchange(_isSkidding, false) && _sounds) _sounds->StopSkidding();
}

void CarWheelEffectsController::StartRoadEffects(SurfaceType newRoadType, bool) {
    _thisRoadType = newRoadType;
    WheelsOscillate = newRoadType == SurfaceType::OffRoad || newRoadType == SurfaceType::Icy;
}

void CarWheelEffectsController::StopRoadEffects() {
    WheelsOscillate = false;
}

void CarWheelEffectsController::FullStopOnFinish() {
    WheelsOscillate = false;
}

}
