#include "screens/garage/car_activity_particle.h"

#include "engine/scene/world.h"
#include "framework/user_service.h"
#include "model/activity.h"
#include "model/car.h"
#include "model/find_by.h"
#include "services/garage/car_service.h"
#include "services/progress/activity_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarActivityParticle)

using namespace Models;

namespace {
constexpr double DefaultInterval = 5.0;  // seconds
}

CarActivityParticle::CarActivityParticle() = default;
CarActivityParticle::~CarActivityParticle() = default;

void CarActivityParticle::OnInjectComplete() {
    Context().User().UpdateListener().Subscribe(*this, &CarActivityParticle::RenderAsync);
    Engine::Every(DefaultInterval, [this] { Engine::Start(RenderAsync()); }, true).Until(*this);
}

Engine::Task<> CarActivityParticle::RenderAsync() {
    const List<IActivity> activities = co_await _activityService->ListAsync(ActivityPriorityType::All);
    const auto active = FindBy(activities, &IActivity::State, ActivityState::Active);
    const auto* levelUp = active ? dynamic_cast<const Activity<CarLevelUpRequest>*>(active.get()) : nullptr;
    const bool isWorkedOn = levelUp && levelUp->Subject->Id == (co_await _carService->SelectedAsync())->Id;
    _upgradingLevelEffect->SetActive(isWorkedOn);
}

}
