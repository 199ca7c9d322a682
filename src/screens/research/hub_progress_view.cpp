/*
 * Draws the player's progress on the research road as a button in the hub. Each change of the user
 * starts RenderAsync, which fetches progress and league, fills the texts and the slider, and hands
 * the next research to RenderReward. That picks a picture by the kind of reward, and ShowReward
 * puts it up. A tap selects the research tab.
 */
#include "screens/research/hub_progress_view.h"

#include "common/assets_service.h"
#include "common/tabs_service.h"
#include "engine/core/format.h"
#include "framework/user_service.h"
#include "model/box.h"
#include "model/car.h"
#include "model/progress.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HubProgressView)

using namespace Models;

void HubProgressView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    ClickListener().Subscribe(*this, &HubProgressView::OnClickHandler);
    // The present player comes at once.
    Context().User().UpdateListener().Subscribe(*this, &HubProgressView::RenderAsync);
}

Engine::Task<> HubProgressView::RenderAsync() {
    const Shared<ProgressDetails> details = co_await _progressService->ProgressDetailsAsync();
    const Shared<League> league = co_await _progressService->CurrentLeagueAsync();
    _leagueImage->SetSprite(co_await _assetsService->LeagueResearchAsync(league->Type, league->Level));
    _cupsText->SetText(std::to_string(details->Cups));
    _progressSlider->SetValue(details->Progress);
    // At its end the road has nothing more to give.
    const std::string rewardId = details->Research ? details->Research->Id : "";
    const List<IUnlockable> taken = co_await _progressService->ListUnlockablesAsync();
    // The reward is hidden when one of the listed unlockables already carries this research's id.
    _reward->SetActive(std::ranges::find(taken, rewardId, &IUnlockable::ResearchId) == taken.end());
    co_await RenderReward(details->Research);
}

// A track has no picture here: then the one before stays.
Engine::Task<> HubProgressView::RenderReward(Shared<Research> research) {
    // Without a research the pointer is null. All the casts below then give null too, and the
    // picture and count stay as they were.
    const Shared<IUnlockable> reward = research ? ProgressExtensions::AsDefaultUnlockable(*research) : nullptr;
    if (const auto* box = dynamic_cast<const UnlockableBox*>(reward.get())) {
        const Shared<Box> found = co_await _boxesService->FindAsync(box->BoxId);
        ShowReward(*_boxImage, co_await _assetsService->BoxIconAsync(found->Type));
    } else if (const auto* car = dynamic_cast<const UnlockableCar*>(reward.get())) {
        const Shared<Car> found = co_await _carService->FindAsync(car->CarId);
        ShowReward(*_carImage, co_await _assetsService->CarResearchIconWithBuffAsync(found->Id));
    } else if (const auto* one = dynamic_cast<const UnlockableCollectable*>(reward.get()); one && one->Collectable) {
        ShowReward(*_collectableImage, co_await _assetsService->CollectableRewardIcon(one->Collectable->Type),
                   Engine::Format("x{0}", one->Collectable->Amount));
    }
}

// Switches off the other two images, so that a box doesn't stay beside a car after a change. Boxes
// and cars pass no count, which clears the text of an earlier collectable.
void HubProgressView::ShowReward(Engine::Image& image, std::string sprite, std::string count) {
    for (Engine::Image* each : {_boxImage.Get(), _carImage.Get(), _collectableImage.Get()})
        each->Object().SetActive(each == &image);
    image.SetSprite(sprite);
    _countText->SetText(std::move(count));
}

void HubProgressView::OnClickHandler() {
    Start(_tabsService->SelectAsync({.Type = TabType::Research}));
}

}
