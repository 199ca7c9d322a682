/*
 * Plays an endless run of the selected car along a small track. PreProcessSharedSurfaces first
 * turns the track into parts that all cars share; ShowCarPreview then loads a car, plans its
 * speeds and boosts over a copy of these parts, and builds one looping sequence of tweens.
 * Callbacks between the parts switch the boost and the arrows. All that belongs to the shown car
 * sits in _context, which Dispose takes down before another car comes.
 */
#include "screens/race/preview/track_car_preview.h"

#include "engine/stage/stage.h"
#include "framework/utils/math_utils.h"
#include "model/pilot.h"
#include "race_engine/car/car_assets_service.h"
#include "race_engine/car/car_object_behaviour.h"
#include "race_engine/car/car_shadow_controller.h"
#include "race_engine/car/car_wheel_effects_controller.h"
#include "race_engine/tracks/road_parts.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarPreviewUiComponent)
BEHAVIOUR(TrackCarPreview)

using namespace Models;
using Engine::Axis;
using Engine::Tween;

namespace {
constexpr float MinDipLength = 0.15f;  // on a shorter span the car doesn't go down
}

void CarPreviewUiComponent::Show(std::string_view sprite) {
    BuffImage->Object().SetActive(!sprite.empty());
    if (!sprite.empty()) BuffImage->SetSprite(sprite);
}

void CarPreviewUiComponent::OnLateStep() {
    // The arrows are a screen element, so the point beside the car is projected anew at each late
    // step to keep up with it.
    if (_car) Object().SetPosition(Engine::Stage::ToScreen(*_car, _car->PointToWorld(_offset)));
}

// Works out the ends of the parts before the cut at the finish, which needs them. YOffset isn't
// set here, as it differs from car to car.
void TrackCarPreview::PreProcessSharedSurfaces(const Track& track) {
    using namespace Services;
    _sharedSequenceParts.clear();
    for (const auto& part : RoadPartInfoExtensions::AsCutAtFinish(
             RoadPartInfoExtensions::AsWithCalculatedEnds(RoadPartInfoExtensions::AsRoadParts(track))))
        _sharedSequenceParts.push_back({part->RoadType, part->RoadStartPercent, part->RoadEndPercent});
}

// Plan, ShiftBorders and ArrowsOf must work from the same numbers, so they are gathered in one
// place.
CarRunSettings TrackCarPreview::Settings() const {
    return {.DefaultSpeed = _defaultSpeed,
            .BuffedSpeed = _buffedSpeed,
            .AccumulatorStartBuff = _accumulatorStartBuff,
            .AccumulatorStepBuff = _accumulatorStepBuff,
            .DoubleBuffThresholdFactor = _doubleBuffThresholdFactor,
            .TripleBuffThresholdFactor = _tripleBuffThresholdFactor,
            .BuffEnterShift = _buffEnterShift,
            .BuffExitShift = _buffExitShift};
}

void TrackCarPreview::Dispose() {
    // Counted up even when no car is shown, because one may still be loading and has to learn that
    // it is no longer wanted.
    ++_showIndex;
    if (!_context) return;
    // The tweens and callbacks use the car, so they are stopped before it is destroyed.
    _context->Sequence.Kill();
    _uiComponent->Show({});
    _context->CarTf->Destroy();
    _context.reset();
}

Engine::Task<> TrackCarPreview::ShowCarPreview(Shared<Car> car) {
    Dispose();
    // Each call takes a number of its own. If car A loads under 1 and car B is chosen, Dispose
    // raises the index to 2; A then resumes, finds 1 against 2 and leaves without creating
    // anything.
    const int showIndex = _showIndex;
    const Shared<Pilot> pilot = _showPilot ? Pilot::Builder().Build() : nullptr;
    const auto resources =
        co_await _carAssetsService->LoadResourcesAsync(Tumble::ResourceType::TrackPreview, car, pilot);
    const SurfaceType surface = (co_await _carService->SurfaceAsync(car)).Type;
    const Shared<CarLevelDetails> levels = co_await _carService->DescribeLevelAsync(car);
    // Nothing is instantiated before this check, so a call that was overtaken has nothing to clean
    // up.
    if (showIndex != _showIndex || !IsAlive()) co_return;

    _context = std::make_unique<PreviewContext>();
    PreviewContext& context = *_context;
    context.CarBehaviour = resources->InstantiateSafe(&Object());
    context.CarTf = &context.CarBehaviour->Object();
    context.CarShadow = context.CarBehaviour->CarShadow();
    context.CarWheelFX = context.CarTf->Get<Tumble::CarWheelEffectsController>();
    context.CarSurface = surface;
    context.CarLevel = levels->Current;
    // A copy, because the heights and the plan are this car's own, while the shared parts must
    // stay fit for the next car.
    std::vector<SequencePart> parts = _sharedSequenceParts;
    for (SequencePart& part : parts)
        part.YOffset = context.CarBehaviour->YOffsetByType(part.RoadType);
    context.SequenceParts = CarRun::Plan(std::move(parts), *levels->Current, surface, Settings());
    // Shifts the borders of the planned parts, so it has to follow Plan.
    CarRun::ShiftBorders(context.SequenceParts, surface, Settings());
    SetupCar();
    StartRun();
}

void TrackCarPreview::SetupCar() {
    _context->CarTf->SetLocalScale(Engine::Vector3::One() * _carSize);
    _context->CarTf->SetLocalPosition({0.0f, 0.0f, _beginZ});
    _context->CarBehaviour->SetBodyPositionsOnLateUpdate();
    _context->CarBehaviour->SetCarShadowActive(true);
    if (_context->CarShadow)
        if (auto* shadow = _context->CarShadow->Get<Tumble::CarShadowController>())
            shadow->Initialize(Tumble::ResourceType::Meta);
    if (_context->CarWheelFX) {
        _context->CarWheelFX->InitializeMeta();
        _context->CarWheelFX->SetWheelsRotationSpeed(_wheelsRotationSpeed);
    }
    _uiComponent->Follow(*_context->CarTf);
}

void TrackCarPreview::OnPhysicsStep() {
    if (_context) _context->CarBehaviour->ExternalFixedUpdate(_buffedSpeed);
}

// Puts the car at the start at zero size, both before the first lap and at the end of each one.
// Needs at least one part.
void TrackCarPreview::SetCarToBegin() {
    const SequencePart& first = _context->SequenceParts.front();
    _context->CarTf->SetLocalScale({});
    _context->CarTf->SetLocalPosition({0.0f, first.YOffset, _beginZ});
    if (_context->CarShadow) _context->CarShadow->SetLocalScale({});
    // A boost from the very start has no earlier part whose end could switch it on, so it is begun
    // here, some way into its animation.
    if (first.Buffed) Buff(_startBuffAnimationOffset, true);
    ShowArrows(first);
}

void TrackCarPreview::StartRun() {
    SetCarToBegin();
    Engine::Sequence run(*this);
    run.Append(Tween::Scale(_context->CarTf, _carSize, _upscaleDuration).Ease(_upscaleEase));
    // A car that starts below the road keeps its shadow at zero until a later part lifts it.
    if (_context->SequenceParts.front().YOffset >= 0.0f)
        run.Join(ScaleShadow(1.0f, _upscaleDuration).Ease(_upscaleEase));
    for (std::size_t i = 0; i < _context->SequenceParts.size(); ++i)
        AppendPart(run, i);
    run.Append(Tween::Scale(_context->CarTf, 0.0f, _downscaleDuration).Ease(_downscaleEase));
    run.Join(ScaleShadow(0.0f, _downscaleDuration).Ease(_downscaleEase));
    // The car has shrunk to nothing by now, so its jump back to the start isn't seen.
    run.Then(*this, &TrackCarPreview::SetCarToBegin);
    run.Delay(_sequenceDelay).Endless();
    _context->Sequence = run;
}

void TrackCarPreview::AppendPart(Engine::Sequence& run, std::size_t index) {
    const SequencePart& part = _context->SequenceParts[index];
    // Despite the name, the percent runs from 0 to 1. With _beginZ 0 and _endZ 10, a part that
    // ends at 0.5 ends at Z 5.
    const float endZ = Utils::MathUtils::Interpolate(part.RoadEndPercent, 0.0f, 1.0f, _beginZ, _endZ);
    // A part of length 0.25 with a total of 8 seconds takes 2 seconds at speed 1 and 1 second at
    // speed 2.
    run.Append(Tween::MoveLocal(_context->CarTf, Axis::Z, endZ, part.Len() * _totalDuration / part.Speed)
                   .Ease(Engine::Ease::Linear));
    // The first part has no rise, since SetCarToBegin has already set its height.
    const float rise = index > 0 ? part.YOffset - _context->SequenceParts[index - 1].YOffset : 0.0f;
    if (rise > 0.0f) {
        run.Join(ScaleShadow(1.0f, _outWaterDuration).Ease(_outWaterShadowCurve));
        run.Join(Tween::MoveLocal(_context->CarTf, Axis::Y, part.YOffset, _outWaterDuration).Ease(_outWaterCurve));
    } else if (rise < 0.0f && part.Len() > MinDipLength) {
        run.Join(ScaleShadow(0.0f, _inWaterDuration).Ease(_inWaterShadowCurve));
        run.Join(Tween::MoveLocal(_context->CarTf, Axis::Y, part.YOffset, _inWaterDuration).Ease(_inWaterCurve));
    }
    run.Then(*this, [this, index] { OnPartEnd(index); });
}

// Acts only where the boost changes. For plain, boosted, boosted, plain it starts at the end of
// the first part, runs on through the second and stops at the end of the third. A boosted last
// part stops it too, so the next lap begins without one.
void TrackCarPreview::OnPartEnd(std::size_t index) {
    const SequencePart& part = _context->SequenceParts[index];
    const SequencePart* next =
        index + 1 < _context->SequenceParts.size() ? &_context->SequenceParts[index + 1] : nullptr;
    if (part.Buffed && !(next && next->Buffed)) {
        _context->CarBehaviour->Debuff(0.0f);
        if (_context->CarWheelFX) _context->CarWheelFX->StopRoadEffects();
    } else if (!part.Buffed && next && next->Buffed) {
        Buff(0.0f, false);
    }
    if (next) ShowArrows(*next);
}

void TrackCarPreview::Buff(float startTime, bool immediately) {
    _context->CarBehaviour->Buff(startTime);
    // The wheel effects belong to OffRoad cars alone; a boost of another car shows without them.
    if (_context->CarSurface == SurfaceType::OffRoad && _context->CarWheelFX)
        _context->CarWheelFX->StartRoadEffects(SurfaceType::OffRoad, immediately);
}

void TrackCarPreview::ShowArrows(const SequencePart& part) {
    const int arrows = CarRun::ArrowsOf(part, *_context->CarLevel, Settings());
    // One arrow takes sprite 0 and three take sprite 2. With none, the empty name hides the image.
    _uiComponent->Show(arrows > 0 ? std::string_view(_buffSprites->at(std::size_t(arrows - 1))) : std::string_view());
}

// It stands on the car, and so has the car's size already.
Tween TrackCarPreview::ScaleShadow(float scale, float seconds) const {
    return Tween::Scale(_context->CarShadow, scale, seconds);
}

}
