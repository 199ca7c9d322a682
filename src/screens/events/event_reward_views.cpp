/*
 * Renders the best reward of an event through one view for each kind. EventRewardsView switches on
 * the fitting view and passes the same reward to all of them, and each ignores kinds that are not
 * its own. Icons and titles are fetched in tasks that nobody waits for, so Render returns before
 * they show. The dice view differs: it shows what the player holds and follows changes to the
 * user.
 */
#include "screens/events/event_reward_views.h"

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/box.h"
#include "model/car.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/track.h"
#include "services/boxes/boxes_service.h"
#include "services/dice/dice_service.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(EventRewardBoxView)
BEHAVIOUR(EventRewardCarView)
BEHAVIOUR(EventRewardCollectableView)
BEHAVIOUR(EventRewardDiceView)
BEHAVIOUR(EventRewardsView)

using namespace Models;
using Engine::Task;
namespace Ln = Services::LnExtensions;

EventRewardEffectView::EventRewardEffectView() = default;
EventRewardEffectView::~EventRewardEffectView() = default;

void EventRewardEffectView::SetCount(Engine::Text& text, int count) {
    // A count of 3 reads "x3"; 1, 0 or less leaves the text empty, which also removes an older
    // count.
    text.SetText(count > 1 ? "x" + std::to_string(count) : "");
}

void EventRewardEffectView::ApplyStyle(VisualType type, CollectableType collectable) {
    Engine::Start(ApplyStyleAsync(type, collectable));
}

// Shine and stars share one colour, fetched once, while the text has its own.
Task<> EventRewardEffectView::ApplyStyleAsync(VisualType type, CollectableType collectable) {
    _bestRewardText->SetColor(co_await _assetsService->EventRewardTextColor(type, collectable));
    const Engine::Color shine = co_await _assetsService->EventShineColor(type, collectable);
    _shineImage->SetColor(shine);
    for (Engine::Image* star : _starsLayout->FindAll<Engine::Image>(true))
        star->SetColor(shine);
}

void EventRewardBoxView::Render(Shared<EventReward> reward) {
    // The check is needed because the views for other kinds receive this reward too.
    if (reward->Type == EventRewardType::Box) Engine::Start(RenderAsync(reward->BoxId.value_or("")));
}

// The id is taken by value, since this coroutine runs on after its caller has returned.
Task<> EventRewardBoxView::RenderAsync(std::string boxId) {
    const Shared<Box> box = co_await _boxesService->FindAsync(boxId);
    _iconImage->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
    _rewardText->SetText(Ln::BoxTitle(Context().Localization(), box->Type));
}

void EventRewardCarView::Render(Shared<EventReward> reward) {
    if (reward->Type == EventRewardType::Car) Engine::Start(RenderAsync(std::move(reward)));
}

Task<> EventRewardCarView::RenderAsync(Shared<EventReward> reward) {
    const Shared<Car> car = co_await _carService->FindAsync(reward->CarId.value_or(""));
    // An unknown car, or a reward without a car id that finds none, leaves the view as it was.
    if (!car) co_return;
    const SurfaceType surface = (co_await _carService->SurfaceAsync(car)).Type;
    _iconImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(car->Id));
    _surfaceIconImage->SetSprite(co_await _assetsService->SurfaceIconAsync(surface));
    _rewardText->SetText(co_await _carService->TitleAsync(car));
    // A missing count becomes 0 and so shows no number.
    SetCount(*_countText, reward->Count.value_or(0));
}

void EventRewardCollectableView::Render(Shared<EventReward> reward) {
    // Both are tested, because the type alone does not prove that there is a collectable to
    // dereference.
    if (reward->Type == EventRewardType::Collectable && reward->Collectable)
        Engine::Start(RenderAsync(*reward->Collectable));
}

Task<> EventRewardCollectableView::RenderAsync(Collectable collectable) {
    _iconImage->SetSprite(co_await _assetsService->CollectableBigIcon(collectable.Type));
    SetCount(*_countText, collectable.Amount);
}

EventRewardDiceView::EventRewardDiceView() = default;
EventRewardDiceView::~EventRewardDiceView() = default;

void EventRewardDiceView::OnInjectComplete() {
    // Two separate paths: a user update redraws the numbers, while the timer below only asks the
    // service to refresh the dice every two seconds.
    Context().User().UpdateListener().Subscribe(*this, &EventRewardDiceView::RenderDices);
    _refill = Engine::Every(DefaultInterval, [this] { Engine::Start(_diceService->RefreshDicesAsync()); }, true);
}

// The reward itself does not matter here, only the player's stock.
void EventRewardDiceView::Render(Shared<EventReward>) {
    RenderDices();
}

void EventRewardDiceView::RenderDices() {
    // Read once, so both numbers come from the same state.
    const CompositeCollectable held = PlayerOf(Context().User())->Collectables;
    const auto show = [&](Engine::Text& text, CollectableType type) {
        const int count = held.Safe(type);
        text.SetText(std::to_string(count));
        // A single die is enough for the green colour; only a count below 1 turns red.
        text.SetColor(count >= 1 ? EnoughColor : NotEnoughColor);
    };
    show(*_simpleDiceText, CollectableType::SimpleDice);
    show(*_magicDiceText, CollectableType::MagicDice);
}

// The reward must not be null, even for a dice board, as the hidden views still read its type.
void EventRewardsView::Render(VisualType type, const Shared<EventReward>& best) {
    const bool isDice = IsBoard(type);
    // A dice board shows the player's dice in place of the best reward, so the other three stay
    // hidden whatever the type.
    _diceView->Object().SetActive(isDice);
    _boxView->Object().SetActive(!isDice && best->Type == EventRewardType::Box);
    _carView->Object().SetActive(!isDice && best->Type == EventRewardType::Car);
    _collectableView->Object().SetActive(!isDice && best->Type == EventRewardType::Collectable);
    _diceView->Render(best);
    _boxView->Render(best);
    _carView->Render(best);
    _collectableView->Render(best);
}

// The dice view is left out, since it has no shine, stars or best reward text to colour.
void EventRewardsView::ApplyStyle(VisualType type, CollectableType collectable) {
    _boxView->ApplyStyle(type, collectable);
    _carView->ApplyStyle(type, collectable);
    _collectableView->ApplyStyle(type, collectable);
}

}
