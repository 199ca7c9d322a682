#include "screens/research/research_event_view.h"

#include <algorithm>

#include "framework/localization_service.h"
#include "model/box.h"
#include "model/params.h"
#include "model/player.h"

namespace Tavren::Ui {

BEHAVIOUR(ResearchEventRewardView)
BEHAVIOUR(ResearchEventItemWithImageView)
BEHAVIOUR(ResearchEventView)

using namespace Models;

namespace {
constexpr Engine::Color SpecialNotesColor{0.7f, 0.85f, 1.0f, 1.0f};
}

void ResearchEventRewardView::ApplyStyle(VisualType type, CollectableType collectable) {
    Engine::Start(ApplyStyleAsync(type, collectable));
}

Engine::Task<> ResearchEventRewardView::ApplyStyleAsync(VisualType type, CollectableType collectable) {
    const Engine::Color shine = co_await _assetsService->EventShineColor(type, collectable);
    const std::string stars = co_await _assetsService->EventStarsMaterial(type, collectable);
    _shineFx->Object().SetActive(false);
    _starsFx->Object().SetActive(false);
    _shineFx->SetColor(shine);
    _starsFx->SetMaterial(Engine::Material::Load(stars));
    _starsFx->Object().SetActive(true);
    _shineFx->Object().SetActive(true);
}

void ResearchEventItemWithImageView::Render(Shared<EventReward> reward) {
    if (reward) Engine::Start(RenderAsync(std::move(reward)));
}

Engine::Task<> ResearchEventItemWithImageView::RenderAsync(Shared<EventReward> reward) {
    if (reward->Type == EventRewardType::Box && reward->BoxId) {
        const Shared<Box> box = co_await _boxesService->FindAsync(*reward->BoxId);
        _iconImage->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
    } else if (reward->Type == EventRewardType::Car && reward->CarId) {
        _iconImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(*reward->CarId));
    } else if (reward->Type == EventRewardType::Collectable && reward->Collectable) {
        _iconImage->SetSprite(co_await _assetsService->CollectableIconAsync(reward->Collectable->Type));
    }
}

void ResearchEventView::Render(Shared<Event> event, float posY) {
    SetResearchable(event);
    Engine::Start(RenderAsync(std::move(event), posY));
}

Engine::Task<> ResearchEventView::RenderAsync(Shared<Event> event, float posY) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    PlaceAt(posY);
    co_await RenderProgressAsync(*_progressService, *_assetsService);
    const bool isSpecial = event->IsSpecial();
    const Shared<EventReward> reward = FindBestReward(*event);
    _bgImage->Object().SetActive(!isSpecial);
    _specialLayout->SetActive(isSpecial);
    RenderReward(*event, reward);
    if (isSpecial) {
        _titleText->SetText(texts.GetString("special_events"));
        _titleText->SetColor(Engine::Color::White());
        _notesText->SetText(texts.GetString("endless_rewards"));
        _notesText->SetColor(SpecialNotesColor);
        co_return;
    }
    _titleText->SetText(texts.GetString(EventExtensions::TitleKey(*event)));
    _notesText->SetText(texts.GetString("new_event"));
    _notesText->SetColor(Engine::Color::White());
    co_await ApplyStyle(event->VisualType,
                        reward && reward->Collectable ? reward->Collectable->Type : CollectableType::None);
}

// The one of the last race that pays something. Null: the event pays nothing in the end.
Shared<EventReward> ResearchEventView::FindBestReward(const Event& event) const {
    const Shared<EventsWrapper> events = ParamsOf(*_paramsService)->Events;
    Shared<Chain> best;
    for (const Shared<Chain>& step : events->Chains)
        if (event.ChainId && step->Id == *event.ChainId && step->Reward && (!best || step->Index > best->Index))
            best = step;
    if (best) return best->Reward;
    const auto pool = std::ranges::find_if(
        events->Pools, [&](const Shared<Pool>& one) { return event.PoolId && one->Id == *event.PoolId; });
    return pool == events->Pools.end() ? nullptr : ChainExtensions::TryGetReward((*pool)->LastReward);
}

void ResearchEventView::RenderReward(const Event& event, const Shared<EventReward>& reward) {
    const bool isDice = IsBoard(event.VisualType);
    const auto isReward = [&](EventRewardType type) { return !isDice && reward && reward->Type == type; };
    _boxView->Object().SetActive(isReward(EventRewardType::Box));
    _carView->Object().SetActive(isReward(EventRewardType::Car));
    _collectableView->Object().SetActive(isReward(EventRewardType::Collectable));
    _diceView->Object().SetActive(isDice);
    _rewardLayout->SetActive(!EndsWithWheel(event.VisualType) && !event.IsSpecial());
    _rewardText->Object().SetActive(!isDice);
    for (ResearchEventRewardView* view : {_boxView.Get(), _carView.Get(), _collectableView.Get(), _diceView.Get()})
        view->Render(reward);
}

Engine::Task<> ResearchEventView::ApplyStyle(VisualType type, CollectableType collectable) {
    _bgImage->SetSprite(co_await _assetsService->EventBackgroundResearchSprite(type, collectable));
    const Engine::Color color = co_await _assetsService->EventRewardTextColor(type, collectable);
    _rewardText->SetColor(color);
    _titleText->SetColor(type == VisualType::Dice ? color : Engine::Color::White());
    for (ResearchEventRewardView* view : {_boxView.Get(), _carView.Get(), _collectableView.Get(), _diceView.Get()})
        view->ApplyStyle(type, collectable);
}

}
