/*
 * Shows one event reward. Render switches on the image that fits the reward's type and starts
 * RenderRewardAsync, which fetches the sprite and the count later. The info view builds on this
 * with a button whose clicks emit the reward.
 */
#include "screens/events/event_chain_view.h"

#include "common/assets_service.h"
#include "model/box.h"
#include "model/car.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(EventChainView)
BEHAVIOUR(EventChainInfoView)

using namespace Models;
using Engine::Task;

namespace {

// A count of 3 gives "x3"; without a count the "x" stands alone.
std::string CountText(std::optional<int> count) {
    return count ? "x" + std::to_string(*count) : "x";
}

}

EventChainView::EventChainView() = default;
EventChainView::~EventChainView() = default;

void EventChainView::Render(Shared<EventReward> reward, bool isComplete) {
    _rootGroup->SetAlpha(isComplete ? CompleteOpacity : 1.0f);
    _completeObject->SetActive(isComplete);
    _countText->Object().SetActive(true);
    _boxImage->Object().SetActive(reward->Type == EventRewardType::Box);
    _carImage->Object().SetActive(reward->Type == EventRewardType::Car);
    _cardImage->Object().SetActive(reward->Type == EventRewardType::Card);
    _collectableImage->Object().SetActive(reward->Type == EventRewardType::Collectable);
    // Not awaited: Render returns while the sprite and the count may still be loading.
    Engine::Start(RenderRewardAsync(std::move(reward)));
}

Task<> EventChainView::RenderRewardAsync(Shared<EventReward> reward) {
    switch (reward->Type) {
        case EventRewardType::Box: {
            const Shared<Box> box = co_await _boxesService->FindAsync(reward->BoxId.value_or(""));
            _boxImage->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
            // Boxes are shown without a number, even if the reward has a count.
            _countText->SetText("");
            break;
        }
        case EventRewardType::Car:
            _car = co_await _carService->FindAsync(reward->CarId.value_or(""));
            // Without a car the task ends here, and the image and the text stay as they were.
            if (!_car) co_return;
            _carImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(_car->Id));
            _countText->SetText(CountText(reward->Count));
            break;
        case EventRewardType::Card:
            _cardImage->SetSprite(co_await _assetsService->GradeCarCardAsync(reward->Card));
            _countText->SetText(CountText(reward->Count));
            break;
        case EventRewardType::Collectable:
            if (!reward->Collectable) co_return;
            _collectableImage->SetSprite(co_await _assetsService->CollectableRewardIcon(reward->Collectable->Type));
            // The amount below comes from the collectable itself, not from the reward's Count as
            // for cars and cards.
            _countText->SetText(CountText(reward->Collectable->Amount));
            break;
    }
}

void EventChainInfoView::Render(Shared<EventReward> reward, bool isComplete) {
    // Passed as a copy, because the reward is still read below before it is moved into _reward.
    EventChainView::Render(reward, isComplete);
    const bool hasInfo = reward->Type == EventRewardType::Box || reward->Type == EventRewardType::Car;
    _infoButton->Object().SetActive(hasInfo && !isComplete);
    // The handler reads _reward at the click, so it may be filled after subscribing. A second
    // Render would add a second handler, and one click would then emit twice.
    _infoButton->ClickListener().Subscribe(*this, [this] { _onClickSubject.Emit(_reward); });
    _reward = std::move(reward);
    if (_car) Engine::Start(RenderGradeAsync());
}

Task<> EventChainInfoView::RenderGradeAsync() {
    const Shared<CarLevelDetails> details = co_await _carService->DescribeLevelAsync(_car);
    _carGradeImage->SetSprite(co_await _assetsService->GradeCardShineAsync(details->Current->GradeType));
    // Switched on after the sprite is set, so that the image does not appear with an old one.
    _carGradeImage->Object().SetActive(true);
}

}
