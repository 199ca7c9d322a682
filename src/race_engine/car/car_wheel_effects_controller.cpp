/*
 * Keeps a car's wheels on the ground and shows what they do to it. OnWake collects the wheels,
 * then InitializeCore prepares a car for racing or InitializeMeta one for display. In a race the
 * physics step casts a ray for each wheel, sets its height, works out whether the car flies and
 * from that starts or ends marks and sounds; the late step rolls the wheels and draws the marks
 * on. Smoke, dirt and snow are switched from outside, but trail effects also stop and start with
 * flying, and the cover on the wheels is grown and shed by a routine.
 */
#include "race_engine/car/car_wheel_effects_controller.h"

#include "engine/core/random.h"
#include "engine/physics/physics.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_sounds_controller.h"
#include "race_engine/car/car_wheel.h"
#include "race_engine/driving/race_manager.h"
#include "race_engine/object_pool_service.h"
#include "race_engine/view/trails_pool.h"

namespace Tumble {

BEHAVIOUR(CarWheelEffectsController)

using namespace Engine;
using Tavren::Models::SurfaceType;

namespace {
constexpr float RayHeight = 1.0f;  // above the wheel
constexpr float RayLength = 2.0f;
constexpr float HeightAllowance = 0.05f;  // still counts as on the ground
constexpr float RayLift = 0.01f;
constexpr float MarkLift = 0.02f;     // over the road, so that it is seen
constexpr float MarkSpacing = 0.06f;  // between two points of a mark
constexpr float MinJitter = -0.08f;   // in the model, which is much larger than its car
constexpr float MaxJitter = 0.04f;
constexpr float JitterLerp = 5.0f;  // a second
constexpr float SmallCover = 0.5f;

std::vector<Vector3> LocalPositions(const ListField<SceneObject>& nodes) {
    std::vector<Vector3> positions;
    for (const SceneObject* node : nodes)
        positions.push_back(node->LocalPosition());
    return positions;
}

void PlayAll(const ListField<Particles>& effects, bool isOn) {
    for (Particles* effect : effects)
        isOn ? effect->Play() : effect->Stop();
}
}

CarWheelEffectsController::CarWheelEffectsController() = default;
CarWheelEffectsController::~CarWheelEffectsController() = default;

void CarWheelEffectsController::OnWake() {
    std::vector<SceneObject*> rolling, boosted, normal;
    for (CarWheel* wheel : Object().FindAll<CarWheel>(true)) {
        // Rolling is the inner part that spins; the lists below take the wheel's own object, which
        // goes up and down.
        if (wheel->Rolls()) rolling.push_back(wheel->Rolling.Get());
        (wheel->IsBoosted() ? boosted : normal).push_back(&wheel->Object());
        if (wheel->Dirt) _covers.push_back(wheel->Dirt.Get());
    }
    // A list that was filled by hand wins over the wheels found here. The covers are collected in
    // either case.
    if (wheels_X_Rotate.empty()) wheels_X_Rotate.Set(std::move(rolling));
    if (Buff_Wheels_MoveTrs.empty()) Buff_Wheels_MoveTrs.Set(std::move(boosted));
    if (Debuff_Wheels_MoveTrs.empty()) Debuff_Wheels_MoveTrs.Set(std::move(normal));
}

void CarWheelEffectsController::InitializeCore(Race_Manager* raceManager, SceneObject* trailsSpawnParent,
                                               LayerMask roadLayerMask, LayerMask groundLayerMask) {
    _isCoreCar = true;
    _trailsSpawnParent = trailsSpawnParent;
    _roadLayerMask = roadLayerMask;
    _groundLayerMask = groundLayerMask;
    // Rest places are read from the wheels as they stand, so this has to run before TouchGround
    // first moves them.
    _buff_WheelsDefaultPoss = LocalPositions(Buff_Wheels_MoveTrs);
    _debuff_WheelsDefaultPoss = LocalPositions(Debuff_Wheels_MoveTrs);
    // One index serves the wheels of both forms and the trail origins, so the longest list
    // decides: 4 origins, 2 boosted and 4 normal wheels make 4.
    _wheels.resize(std::max({trailOrigins.size(), Buff_Wheels_MoveTrs.size(), Debuff_Wheels_MoveTrs.size()}));
    for (std::size_t i = 0; i < _wheels.size(); ++i) {
        // Rays start at the normal wheels while there are any for this index, then at the trail
        // origins, then at the boosted wheels. The size chosen above means that one of them has
        // it.
        const ListField<SceneObject>& places = i < Debuff_Wheels_MoveTrs.size() ? Debuff_Wheels_MoveTrs
                                               : i < trailOrigins.size()        ? trailOrigins
                                                                                : Buff_Wheels_MoveTrs;
        _wheels[i].RayOrigin = Object().PointToLocal(places[i]->Position());
    }
    if (raceManager) {
        raceManager->OnRaceStop().Subscribe(*this, &CarWheelEffectsController::ForceHideTrails);
        if (raceManager->UnsafeObjectPoolService)
            _trailsPool = raceManager->UnsafeObjectPoolService->TrailsPoolAsync().Result();
    }
    _movingTf = Object().Parent();
    // Without this the first frame would roll the wheels by the whole way from the world's origin.
    _prevPos = _movingTf->Position();
}

void CarWheelEffectsController::InitializeMeta() {
    _isCoreCar = false;
    _movingTf = &Object();
    _prevPos = _movingTf->Position();
}

void CarWheelEffectsController::SetSoundController(CarSoundsController& controller) {
    _sounds = controller;
}

// --- the wheels

void CarWheelEffectsController::OnPhysicsStep() {
    if (_isCoreCar) TouchGround();
}

// As far as the car is seen to go, at any frame rate.
void CarWheelEffectsController::RollWheels() {
    const Vector3 position = _movingTf->Position();
    // Only the way along the car's forward counts: sliding sideways turns no wheel, and driving
    // backwards turns them back.
    const float way = Dot(position - _prevPos, _movingTf->Forward());
    _prevPos = position;
    const float scale = _movingTf->ToWorld().LossyScale().Z;
    // _prevPos is already up to date here, so the wheels don't leap once the car has a size.
    if (scale == 0.0f) return;  // cars of screens grow from nothing
    const float forward = way / scale;
    // The way is already that of one frame, so the fixed step is a mere factor; the frame's time
    // would count time twice. At a step of 0.02 s and a speed of 400, 0.5 units make 4 degrees, or
    // 8 at a scale of 0.5.
    _fwdWheelXAngle = Repeat(_fwdWheelXAngle + forward * Time::PhysicsStep() * _wheelsRotationSpeed, 360.0f);
    for (SceneObject* wheel : wheels_X_Rotate)
        wheel->SetLocalAngles({_fwdWheelXAngle, 0.0f, 0.0f});
}

CarWheelEffectsController::GroundContact CarWheelEffectsController::FindGround(Vector3 origin) const {
    // Starting 1 above and going 2 down, the ray finds ground up to 1 above or below the origin.
    // The road is asked first and wins even where other ground lies higher.
    const Vector3 from = origin + _transformUp * RayHeight;
    if (const auto road = Physics::Raycast(from, -_transformUp, RayLength, _roadLayerMask))
        return {road->Point, road->Normal, true};
    if (const auto ground = Physics::Raycast(from, -_transformUp, RayLength, _groundLayerMask))
        return {ground->Point, ground->Normal, false};
    // Without a hit the point is the ray's end, and the zero normal leaves the sum in TouchGround
    // alone. It counts as road, so that nothing is taken for off-road driving.
    return {origin - _transformUp * (RayLength - RayHeight), {}, true};
}

bool CarWheelEffectsController::PlaceWheel(std::size_t index, SceneObject& node, Vector3 rest,
                                           const GroundContact& ground) {
    Wheel& wheel = _wheels[index];
    const float height = node.Parent()->PointToLocal(ground.Point).Y;
    const float lowest = rest.Y - TransmissionHeight;
    // With a rest height of 0.3, a TransmissionHeight of 0.1 and a CarHeight of 0.2, lowest is 0.2
    // and the wheel flies when the ground is below -0.05.
    const bool isInAir = height < lowest - CarHeight - HeightAllowance;
    MarkWheel(index, isInAir, ground.IsOnRoad);
    // In the air the wheel hangs at its lowest; on the ground it follows it, but not above its
    // rest place.
    node.SetLocalPosition({rest.X, isInAir ? lowest : Clamp(height, lowest, rest.Y), rest.Z});
    if (!InTransition) {
        if (index < trailOrigins.size()) trailOrigins[index]->SetPosition(ground.Point);
        // Taken before the jitter is added, so that shaking doesn't move the next ray. During a
        // change of form the last origin stays in use.
        wheel.RayOrigin = Object().PointToLocal(node.Position() + Vector3::Up() * RayLift);
    }
    if (WheelsOscillate) {
        wheel.Jitter = Lerp(wheel.Jitter, SharedRandom::Between(MinJitter, MaxJitter), JitterLerp * Time::Delta());
        // Added to the place that was set anew above, so jitter doesn't pile up from step to step.
        node.SetLocalPosition(node.LocalPosition() + Vector3::Up() * wheel.Jitter);
    }
    return !isInAir;
}

void CarWheelEffectsController::MarkWheel(std::size_t index, bool isInAir, bool isOnRoad) {
    Wheel& wheel = _wheels[index];
    const bool isOffRoad = !isInAir && !isOnRoad;
    // Beside a dirt or snow road it looks the same as on it.
    if (isOffRoad && _isInDirtOrSnow) return;
    wheel.IsInAir = isInAir;
    // The flag is exchanged before the index is checked, so a wheel without a dirt effect still
    // gets its state. The effect is started or stopped only when the flag changes.
    if (std::exchange(wheel.IsOffRoad, isOffRoad) == isOffRoad || index >= wheelDirt_PSs.size()) return;
    isOffRoad ? wheelDirt_PSs[index]->Play() : wheelDirt_PSs[index]->Stop();
}

void CarWheelEffectsController::TouchGround() {
    _transformUp = Object().Up();
    // A car without wheels for its boosted form goes on using the normal ones.
    const bool hasBuffWheels = BuffActivated && !Buff_Wheels_MoveTrs.empty();
    const ListField<SceneObject>& wheels = hasBuffWheels ? Buff_Wheels_MoveTrs : Debuff_Wheels_MoveTrs;
    const std::vector<Vector3>& rests = hasBuffWheels ? _buff_WheelsDefaultPoss : _debuff_WheelsDefaultPoss;
    Vector3 normals;
    int touching = 0;
    for (std::size_t i = 0; i < wheels.size(); ++i) {
        const GroundContact contact = FindGround(Object().PointToWorld(_wheels[i].RayOrigin));
        _groundLevel = contact.Point.Y;
        if (!PlaceWheel(i, *wheels[i], rests[i], contact)) continue;
        normals += contact.Normal;
        ++touching;
    }
    if (touching == 0) {
        AllWheelsInAir(true, false);
    } else {
        // Adding the normals and normalizing them gives their mean direction. If they add up to
        // zero, the last direction stays, since zero has none.
        if (normals != Vector3{}) _newUp = normals.Normalized();
        if (!_forceWheelsInAir) AllWheelsInAir(false, false);
    }
    // Comes last, because it reads _carInAir and the wheels' flags, which have just been settled.
    UpdateWheelStates();
}

void CarWheelEffectsController::AllWheelsInAir(bool value, bool force) {
    if (!force && _forceWheelsInAir) return;
    // A forced true locks the state against the unforced calls of TouchGround; a forced false, as
    // from WheelsLanded, opens it again.
    if (force) _forceWheelsInAir = value;
    // Changed before the effects are played, because PlayTrailEffects refuses to start them while
    // _carInAir is set.
    if (std::exchange(_carInAir, value) == value) return;
    PlayTrailEffects(!value);
    if (value) StopAllLineTrails();
}

void CarWheelEffectsController::WheelsLanded() {
    InTransition = false;
    AllWheelsInAir(false, true);
}

// --- marks on the road

void CarWheelEffectsController::UpdateWheelStates() {
    bool isAnyOffRoad = false;
    for (std::size_t i = 0; i < trailOrigins.size(); ++i) {
        Wheel& wheel = _wheels[i];
        // The first case that fits wins: a wheel in the air or a car on water leaves no mark, and
        // off the road a skidding wheel leaves the off-road one.
        const WheelState state = _carInAir || _thisRoadType == SurfaceType::Rainy || wheel.IsInAir ? WheelState::InAir
                                 : wheel.IsOffRoad && !_isInDirtOrSnow                             ? WheelState::OffRoad
                                 : _isSkidding ? WheelState::Skidding
                                               : WheelState::OnRoad;
        isAnyOffRoad |= state == WheelState::OffRoad;
        // Marks begin and end only at a change. Going from skidding to off-road ends one mark and
        // starts another with its own material.
        if (std::exchange(wheel.State, state) == state) continue;
        if (state == WheelState::Skidding)
            StartTrail(i, asphaltSkidding_Mat);
        else if (state == WheelState::OffRoad)
            StartTrail(i, offRoad_Mat);
        else
            StopTrail(i);
    }
    // The sound starts with the first wheel off the road and stops when the last is back, not once
    // for each wheel.
    if (std::exchange(_wheelsOffroad, isAnyOffRoad) == isAnyOffRoad || !_sounds) return;
    isAnyOffRoad ? _sounds->StartOffroad() : _sounds->StopOffroad();
}

void CarWheelEffectsController::StartTrail(std::size_t index, const std::string& material) {
    StopTrail(index);
    if (!_trailsPool && !_trail) return;
    SceneObject* parent = _trailsSpawnParent.Get();
    Wheel& wheel = _wheels[index];
    wheel.Mark = _trailsPool ? _trailsPool->Rent(parent) : _trail.Copy(parent);
    wheel.Mark->SetMaterial(Material::Load(material));
    // A mark starts with one point; OnLateStep adds the one that follows the wheel.
    wheel.MarkPoints = {trailOrigins[index]->Position() + Vector3::Up() * MarkLift};
    wheel.Mark->SetPoints(wheel.MarkPoints);
}

void CarWheelEffectsController::OnLateStep() {
    if (_movingTf) RollWheels();
    if (!_isCoreCar) return;
    for (std::size_t i = 0; i < trailOrigins.size(); ++i) {
        Wheel& wheel = _wheels[i];
        if (!wheel.Mark) continue;
        // The last point is at the wheel; it stays once the wheel has gone far enough.
        const Vector3 point = trailOrigins[i]->Position() + Vector3::Up() * MarkLift;
        const std::size_t count = wheel.MarkPoints.size();
        // With points at 0 and 0.04 the last one moves along. Once it is at 0.07 it stays, and the
        // next frame adds another. The count is checked first, as a single point has none before
        // it.
        if (count < 2 || Distance(wheel.MarkPoints[count - 1], wheel.MarkPoints[count - 2]) >= MarkSpacing)
            wheel.MarkPoints.push_back(point);
        else
            wheel.MarkPoints.back() = point;
        wheel.Mark->SetPoints(wheel.MarkPoints);
    }
}

void CarWheelEffectsController::StopTrail(std::size_t index) {
    // Emptied first, so that OnLateStep no longer draws on a mark that has ended. With a pool the
    // mark then stays on the road until HideTrail gives it back.
    const Ref<Trail> trail = std::exchange(_wheels[index].Mark, nullptr);
    _wheels[index].MarkPoints.clear();
    if (!trail || !_trailsPool) return;
    _trailsToHide.push_back(trail);
    StartRoutine(HideTrail(trail));
}

void CarWheelEffectsController::StopAllLineTrails() {
    for (std::size_t i = 0; i < trailOrigins.size(); ++i)
        StopTrail(i);
}

// Takes the trail by value: the routine keeps its own reference over the wait, while the caller's
// is gone by then.
Routine CarWheelEffectsController::HideTrail(Ref<Trail> trail) {
    co_await GameSeconds(trailHideToPoolDelay);
    ReturnTrail(trail);
}

// Once: by the time its delay is over, the end of a race may have done it.
void CarWheelEffectsController::ReturnTrail(const Ref<Trail>& trail) {
    if (std::erase(_trailsToHide, trail) > 0 && trail && _trailsPool) _trailsPool->Return(*trail);
}

void CarWheelEffectsController::ForceHideTrails() {
    // Puts the marks still being drawn on the waiting list too, so that the loop returns them with
    // the others, without the delay.
    StopAllLineTrails();
    // Goes through a copy, because ReturnTrail erases from the list itself.
    for (const Ref<Trail>& trail : std::vector(_trailsToHide))
        ReturnTrail(trail);
}

// --- smoke, dirt and snow

void CarWheelEffectsController::StartSkidding() {
    // The surface is checked first, so a skid on another surface isn't remembered and can begin
    // later on asphalt.
    if (_thisRoadType != SurfaceType::Plain || std::exchange(_isSkidding, true)) return;
    PlayAll(wheelSmoke_PS, true);
    if (_sounds) _sounds->StartSkidding();
}

void CarWheelEffectsController::StopSkidding() {
    // Doesn't ask for the surface, so a skid also ends after the car has left the asphalt.
    if (!std::exchange(_isSkidding, false)) return;
    PlayAll(wheelSmoke_PS, false);
    if (_sounds) _sounds->StopSkidding();
}

void CarWheelEffectsController::PlayTrailEffects(bool isOn) {
    if (!_isCoreCar || (isOn && _carInAir)) return;
    // Acts only on the effects of the current surface, which is why that must not change while
    // those of another are playing.
    if (_thisRoadType == SurfaceType::Icy) {
        PlayAll(snowFromWheels_PSs, isOn);
        PlayAll(snowTrails_PSs, isOn);
    } else if (_thisRoadType == SurfaceType::OffRoad) {
        PlayAll(dirtFromWheels_PSs, isOn);
        PlayAll(dirtTrails_PSs, isOn);
    }
}

void CarWheelEffectsController::StartRoadEffects(SurfaceType newRoadType, bool immediately) {
    // StopRoadEffects has to be called before this when leaving dirt or snow: it goes by the old
    // type, and once that is replaced the old effects would play on.
    _thisRoadType = newRoadType;
    if (newRoadType != SurfaceType::OffRoad && newRoadType != SurfaceType::Icy) return;
    if (_isCoreCar) StopAllLineTrails();
    _isInDirtOrSnow = true;
    WheelsOscillate = true;
    // The routine still running is handed to the new one, which stops it when it takes over the
    // wheels.
    _cover = StartRoutine(CoverWheels(
        newRoadType, newRoadType == SurfaceType::Icy ? snowOnWheels_Mat : dirtOnWheels_Mat, immediately, _cover));
    PlayTrailEffects(true);
}

void CarWheelEffectsController::StopRoadEffects() {
    if (_thisRoadType != SurfaceType::OffRoad && _thisRoadType != SurfaceType::Icy) return;
    _isInDirtOrSnow = false;
    // CoverWheels waits for this to let the cover shrink and vanish.
    _coverWheels = false;
    WheelsOscillate = false;
    PlayTrailEffects(false);
}

// The surface and the cover stay, so a car that finishes in mud keeps it on its wheels.
void CarWheelEffectsController::FullStopOnFinish() {
    WheelsOscillate = false;
    PlayTrailEffects(false);
    if (_isCoreCar) StopAllLineTrails();
}

void CarWheelEffectsController::ScaleCovers(float scale) {
    for (MeshRenderer* cover : _covers)
        cover->Object().SetLocalScale(Vector3::One() * scale);
}

// What clung to the wheels before stays until the new cover replaces it, or falls off by itself.
Routine CarWheelEffectsController::CoverWheels(SurfaceType surface, std::string material, bool immediately,
                                               RoutineHandle before) {
    // An icy car in its boosted form gets no snow until the boost ends. The surface is looked at a
    // frame later, and if it has changed by then, the earlier routine is left to finish.
    if (surface == SurfaceType::Icy && CarType == SurfaceType::Icy && BuffActivated) {
        co_await While([this] { return BuffActivated; });
        co_await NextFrame();
        if (_thisRoadType != SurfaceType::Icy) co_return;
    }
    // Both routines scale the same covers, so the earlier one must stop before this one touches
    // them.
    before.Stop();
    _coverWheels = true;
    // A flying car gets its new cover when it lands.
    co_await While([this] { return _carInAir; });
    const bool wereCovered = std::exchange(_wheelsAreCovered, true);
    for (MeshRenderer* cover : _covers) {
        cover->SetSharedMaterial(Material::Load(material));
        cover->Object().SetActive(true);
    }
    // Wheels already covered change their material at nearly full size, without growing again.
    // Otherwise the cover grows from half size, in 13 frames of 0.02 s.
    const float growTime = wereCovered || immediately ? 0.01f : 0.25f;
    for (float time = 0.0f; time < growTime;) {
        time += Time::Delta();
        ScaleCovers(Lerp(SmallCover, 1.0f, time / growTime));
        co_await NextFrame();
    }
    co_await While([this] { return _coverWheels; });
    constexpr float ShrinkTime = 0.25f;
    for (float time = 0.0f; time < ShrinkTime;) {
        time += Time::Delta();
        ScaleCovers(Lerp(1.0f, SmallCover, time / ShrinkTime));
        co_await NextFrame();
    }
    for (MeshRenderer* cover : _covers)
        cover->Object().SetActive(false);
    // Cleared only at the very end, so a new cover that comes while this one shrinks still finds
    // the wheels covered and is full at once.
    _wheelsAreCovered = false;
}

}
