/*
 * Makes the hint cells one after another, each bouncing in before the next is copied from the
 * template, and passes a tap upwards with the hint's type. The tap goes from a cell's button to
 * the cell's subject, and from there to the view's subject, where the overlay listens. Cells stay
 * deaf to taps until the owner calls SetInteractable on the view after Render has ended.
 */
#include "screens/race/results/race_rewards_hints_view.h"

#include "common/assets_service.h"
#include "engine/scene/template.h"
#include "framework/localization_service.h"
#include "framework/utils/game_object_extensions.h"
#include "framework/utils/transform_extensions.h"
#include "model/car.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RaceRewardsHintsCellView)
BEHAVIOUR(RaceRewardsHintsView)

using Engine::Ref;
using Engine::Task;
using Models::RaceHintType;

namespace {
const char* TitleKey(RaceHintType type) {
    switch (type) {
        case RaceHintType::Pilot:
            return "rewards_tips.pilot";
        case RaceHintType::Car:
            return "rewards_tips.car";
        case RaceHintType::Box:
            return "rewards_tips.box";
    }
    // Reached only by a value without a case above, so a new hint type needs its title key here.
    throw Engine::ArgumentOutOfRangeException("type", Engine::EnumText(type));
}
}

Task<> RaceRewardsHintsCellView::RenderAsync(RaceHintType type) {
    _pilotLayout->SetActive(type == RaceHintType::Pilot);
    _carLayout->SetActive(type == RaceHintType::Car);
    _boxLayout->SetActive(type == RaceHintType::Box);
    _titleText->SetText(Context().Localization().GetString(TitleKey(type)));
    // Each call adds a subscription, so a cell is rendered once, as CellAsync does with its fresh
    // copy.
    _actionButton->ClickListener().Subscribe(*this, [this, type] { _onClickSubject.Emit(type); });
    // Only the car hint shows a picture that depends on the player's selected car.
    if (type != RaceHintType::Car) co_return;
    const Models::Shared<Models::Car> car = co_await _carService->SelectedAsync();
    _carImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(car->Id));
}

void RaceRewardsHintsCellView::Refresh() {
    for (Engine::Animator* animator : _animators)
        animator->Restart();
}

Task<> RaceRewardsHintsView::Render(std::vector<RaceHintType> types) {
    _cells.clear();
    Utils::TransformExtensions::Clear(&_parent->Object());
    _parent->SetPlaces(types.size());
    _titleText->Object().SetActive(false);
    for (const RaceHintType type : types)
        _cells.push_back(co_await CellAsync(type));
    // The title needs at least two cells: with Pilot and Car it appears, with Car alone it stays
    // hidden.
    _titleText->Object().SetActive(_cells.size() > 1);
    // The cells arrived at different times; restarting them in one pass lets their animations run
    // in step.
    for (const auto& cell : _cells)
        if (cell) cell->Refresh();
}

Task<Ref<RaceRewardsHintsCellView>> RaceRewardsHintsView::CellAsync(RaceHintType type) {
    const Ref<RaceRewardsHintsCellView> cell = _cellTemplate.Copy(&_parent->Object());
    cell->SetInteractable(false);
    co_await cell->RenderAsync(type);
    cell->ClickListener().Subscribe(*this, [this](RaceHintType tapped) { _onClickSubject.Emit(tapped); });
    // The token is cancelled in OnDestroy, so the bounce needn't outlast the view.
    co_await Utils::GameObjectExtensions::ShowBounceAsync(cell, _destroyed.Token());
    co_return cell;
}

void RaceRewardsHintsView::SetInteractable(bool isInteractable) {
    for (const auto& cell : _cells)
        if (cell) cell->SetInteractable(isInteractable);
}

}
