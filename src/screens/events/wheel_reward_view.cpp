#include "screens/events/wheel_reward_view.h"

#include "common/assets_service.h"
#include "model/box.h"
#include "model/event.h"
#include "services/boxes/boxes_service.h"

namespace Tavren::Ui {

BEHAVIOUR(WheelRewardView)

using namespace Models;

void WheelRewardView::Render(Shared<EventReward> reward, ViewType viewType) {
    _boxImage->Object().SetActive(reward->Type == EventRewardType::Box);
    _carImage->Object().SetActive(reward->Type == EventRewardType::Car);
    _collectableImage->Object().SetActive(reward->Type == EventRewardType::Collectable);
    _bgOdd->SetActive(viewType == ViewType::Odd);
    _bgEven->SetActive(viewType == ViewType::Even);
    _bgLegendary->SetActive(viewType == ViewType::Legendary);
    Engine::Start(RenderAsync(std::move(reward)));
}

Engine::Task<> WheelRewardView::RenderAsync(Shared<EventReward> reward) {
    if (reward->Type == EventRewardType::Box) {
        const Shared<Box> box = co_await _boxesService->FindAsync(reward->BoxId.value_or(""));
        _boxImage->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
        _countText->SetText("");
    } else if (reward->Type == EventRewardType::Car) {
        _countText->SetText("x" + std::to_string(reward->Count.value_or(0)));
        _carImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(reward->CarId.value_or("")));
    } else if (reward->Collectable) {
        _countText->SetText("x" + std::to_string(reward->Collectable->Amount));
        _collectableImage->SetSprite(co_await _assetsService->CollectableRewardIcon(reward->Collectable->Type));
    }
}

}
