/*
 * Keeps the car behind the hub's page in step with the user and the activities. Any change asks
 * for a render, which finds the car that should stand there and exchanges the model only if its id
 * differs. Renders never overlap: a request during an exchange leaves a mark, and the running loop
 * goes round again.
 */
#include "screens/hub/hub_root_behaviour.h"

#include <algorithm>

#include "framework/user_service.h"
#include "model/activity.h"
#include "model/car.h"
#include "model/find_by.h"
#include "race_engine/car/car_assets_service.h"
#include "race_engine/car/car_object_behaviour.h"
#include "services/garage/car_service.h"
#include "services/progress/activity_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HubRootBehaviour)

using namespace Engine;
using namespace Models;

HubRootBehaviour::HubRootBehaviour() = default;
HubRootBehaviour::~HubRootBehaviour() = default;

void HubRootBehaviour::OnInjectComplete() {
    const auto render = [this] { return RenderAsync(); };
    Context().User().UpdateListener().Subscribe(*this, render);
    _activityService->BeginListener().Subscribe(*this, render);
    _activityService->CompleteListener().Subscribe(*this, render);
    _activityService->RemoveListener().Subscribe(*this, render);
}

Task<> HubRootBehaviour::RenderAsync() {
    // Set before the latch is tried. If car B is chosen while A is still sliding in, the second
    // call ends here, but the loop of the first sees the mark and fetches B.
    _isStale = true;
    const auto turn = _rendering.Take();
    if (!turn) co_return;
    // The mark is cleared before the car is looked up, so a change that arrives during the lookup
    // brings another round.
    while (IsAlive() && std::exchange(_isStale, false)) {
        const Shared<Car> car = co_await FindCarAsync();
        if (car->Id != _carId) co_await ExchangeAsync(car);
    }
}

Task<Shared<Car>> HubRootBehaviour::FindCarAsync() {
    const List<IActivity> activities = co_await _activityService->ListAsync(ActivityPriorityType::All);
    // An active activity that is no car level-up falls through to the selected car.
    if (const auto active = FindBy(activities, &IActivity::State, ActivityState::Active))
        if (const auto levelUp = std::dynamic_pointer_cast<const Activity<CarLevelUpRequest>>(active))
            co_return co_await _carService->FindAsync(levelUp->Subject->Id);
    co_return co_await _carService->SelectedAsync();
}

Task<> HubRootBehaviour::ExchangeAsync(Shared<Car> car) {
    if (_carObject) {
        co_await Hide(MoveDuration);
        _carObject->Object().Destroy();
        _carObject = nullptr;
        // Without an id the next render tries again, even for the same car, should the loading
        // below fail.
        _carId.clear();
    }
    const auto resources = co_await _carAssets->LoadResourcesAsync(Tumble::ResourceType::Meta, car, nullptr);
    if (!IsAlive()) co_return;
    // After a Hide the root stands at 15, so the new model appears out of sight and then slides to
    // 0.5 with it.
    _carObject = resources->InstantiateSafe(_carRoot.Get());
    _carId = car->Id;
    co_await Show(MoveDuration);
}

Task<> HubRootBehaviour::Hide(float duration) {
    return Tween::MoveLocal(_carRoot, Axis::X, CarTargetX, duration).Ease(Ease::InBack).Finished();
}

Task<> HubRootBehaviour::Show(float duration) {
    return Tween::MoveLocal(_carRoot, Axis::X, CarOriginX, duration).Ease(Ease::OutBack).Finished();
}

}
