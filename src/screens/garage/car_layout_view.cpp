#include "screens/garage/car_layout_view.h"

#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/stage/mesh_renderer.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/track.h"
#include "race_engine/car/car_assets_service.h"
#include "race_engine/car/car_object_behaviour.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarLayoutView)

using namespace Models;
using Services::AudioTrackType;

namespace {

constexpr double FirstTransformationTime = 4.0;     // seconds
constexpr double TransformationLoopInterval = 8.0;  // seconds
constexpr float TransformationVolume = 0.5f;        // it comes again and again

bool LooksTheSame(const Car& one, const Car& other) {
    return one.Id == other.Id && one.Level == other.Level && one.SkinId == other.SkinId && one.Color == other.Color;
}

}

CarLayoutView::CarLayoutView() = default;
CarLayoutView::~CarLayoutView() = default;

void CarLayoutView::OnEnable() {
    if (!_carService.IsLookedUp()) return;  // a picture of the template alone
    _shownCar = nullptr;                    // it begins anew
    Context().User().UpdateListener().Subscribe([this] { Render(); }).Until(EnabledLife());
}

Engine::Task<> CarLayoutView::RenderAsync() {
    const Shared<Car> car = co_await _carService->SelectedAsync();
    const Shared<Pilot> pilot = co_await _pilotService->CurrentAsync();
    if (_shownCar && LooksTheSame(*car, *_shownCar) && pilot == _shownPilot) co_return;

    const auto resources = co_await _carAssets->LoadResourcesAsync(Tumble::ResourceType::Meta, car, pilot);
    const SurfaceType surface = (co_await _carService->SurfaceAsync(car)).Type;
    const Engine::Template* podium = co_await _carAssets->LoadPodiumAsync(surface);
    if (!IsAlive()) co_return;
    for (Engine::SceneObject* old : _parent->Children()) {
        old->SetActive(false);
        old->Destroy();
    }
    // Another one shows its best side first, however the player had turned the one before.
    if (!_shownCar || _shownCar->Id != car->Id) _parent->SetLocalAngles({});
    if (podium) podium->Copy(_parent.Get());
    _carObjectBehaviour = resources->InstantiateSafe(_parent.Get());
    _shownCar = car;
    _shownPilot = pilot;
    BeginTransformations();
    FitHeight();
}

// A crane or a mast would stand in what is above. Measured on the car's best side, since a turned one has another box.
void CarLayoutView::FitHeight() {
    const Engine::Quaternion turn = _parent->LocalRotation();
    _parent->SetLocalAngles({});
    _parent->SetLocalScale(Engine::Vector3::One());
    Engine::Bounds box;
    for (Engine::MeshRenderer* part : _carObjectBehaviour->Object().FindAll<Engine::MeshRenderer>())
        box.Add(part->WorldBox());
    const Engine::Vector3 middle = box.Center();
    const float height = _parent->PointToLocal({middle.X, box.Max.Y, middle.Z}).Y;
    if (height > MaxHeight) _parent->SetLocalScale(Engine::Vector3::One() * (MaxHeight / height));
    _parent->SetLocalRotation(turn);
}

void CarLayoutView::BeginTransformations() {
    _isBuffActive = true;
    _carObjectBehaviour->BuffInstant();
    _carObjectBehaviour->SetBodyPositionsOnLateUpdate();
    TransformAfter(FirstTransformationTime);
}

void CarLayoutView::TransformAfter(double seconds) {
    _transformations = Engine::After(seconds, [this] {
                           Transform();
                           TransformAfter(TransformationLoopInterval);
                       }).Until(EnabledLife());
}

void CarLayoutView::Transform() {
    _audioTrackService->Play(_isBuffActive ? AudioTrackType::CarTransformOut : AudioTrackType::CarTransformIn,
                             TransformationVolume);
    if (_isBuffActive)
        _carObjectBehaviour->Debuff(0.0f);
    else
        _carObjectBehaviour->Buff(0.0f);
    _isBuffActive = !_isBuffActive;
}

}
