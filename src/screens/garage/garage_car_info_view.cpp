/*
 * Shows the selected car's level and swaps the spec view for the completed one when a level-up
 * activity of that car has finished. Each render starts from scratch: it asks for the car, its
 * next level and the high-priority activities, then sets the views. Begin, complete and remove
 * events of activities trigger it, and so do user updates, so no state is kept between renders.
 */
#include "screens/garage/garage_car_info_view.h"

#include <algorithm>

#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/activity.h"
#include "model/car.h"
#include "services/garage/car_service.h"
#include "services/progress/activity_service.h"

namespace Tavren::Ui {

BEHAVIOUR(GarageCarInfoView)

using Engine::ToUpper;
using namespace Models;

GarageCarInfoView::GarageCarInfoView() = default;
GarageCarInfoView::~GarageCarInfoView() = default;

void GarageCarInfoView::OnInjectComplete() {
    _activityService->BeginListener().Subscribe(*this, &GarageCarInfoView::Render);
    _activityService->CompleteListener().Subscribe(*this, &GarageCarInfoView::Render);
    _activityService->RemoveListener().Subscribe(*this, &GarageCarInfoView::Render);
    Context().User().UpdateListener().Subscribe(*this, &GarageCarInfoView::Render);
}

Engine::Task<> GarageCarInfoView::RenderAsync() {
    const Shared<Car> car = co_await _carService->SelectedAsync();
    const bool hasNext = (co_await _carService->DescribeLevelAsync(car))->Next != nullptr;
    const List<IActivity> activities = co_await _activityService->ListAsync(ActivityPriorityType::High);
    const bool isCompleted = std::ranges::any_of(activities, [&](const Shared<IActivity>& activity) {
        // Null for an activity of another kind, which the check below skips. Cars are compared by
        // id, not by pointer.
        const auto* levelUp = dynamic_cast<const Activity<CarLevelUpRequest>*>(activity.get());
        return levelUp && levelUp->Subject->Id == car->Id && levelUp->State == ActivityState::Completed;
    });

    const Lumo::ILocalizationService& texts = Context().Localization();
    const std::string level = ToUpper(texts.GetString("level")) + " " + std::to_string(car->Level);
    _levelText->SetText(level);
    // Both texts get the same words; hasNext decides which one is seen.
    _levelMaximumText->SetText(level);
    _levelText->Object().SetActive(hasNext);
    _levelMaximumText->Object().SetActive(!hasNext);
    _completedView->SetActive(isCompleted);
    _specView->SetActive(!isCompleted);
    _carLevelSlider->Object().SetActive(hasNext);
    _carLevelSlider->Render(car, {.WithFullProgress = true});
}

}
