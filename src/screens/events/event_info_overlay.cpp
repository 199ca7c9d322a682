/*
 * Fills the overlay that explains an event. RenderAsync finds the event, makes a view for each
 * reward, fits the content height and writes the texts; if the event is timed, it also starts a
 * tick that updates the countdown. When the time is up, the tick closes the overlay through
 * OnCloseClick. Clicks on box and car rewards open their own info overlays on top.
 */
#include "screens/events/event_info_overlay.h"

#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "framework/ui_service.h"
#include "screens/garage/car_info_overlay.h"
#include "screens/parts/box_info_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/events/wheel_service.h"
#include "services/garage/car_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(EventInfoOverlay)

using namespace Models;
using Engine::Duration;
using Engine::Task;
using Lumo::OpenType;

namespace {

// With four rewards in a row, and room to scroll when there are more rows than that.
float ContentHeight(std::size_t rewardsCount) {
    // A row adds 220: 4 rewards need 750, 5 need a second row and 970, and from 13 on the height
    // stays at 1410.
    return rewardsCount <= 4 ? 750.0f : rewardsCount <= 8 ? 970.0f : rewardsCount <= 12 ? 1190.0f : 1410.0f;
}

}

EventInfoOverlay::EventInfoOverlay() = default;
EventInfoOverlay::~EventInfoOverlay() = default;

Task<> EventInfoOverlay::RenderAsync(Shared<EventSocket> socket) {
    const Shared<Event> event = co_await _eventsService->FindAsync(socket);
    // There is nothing to explain without an event, so the overlay closes itself.
    if (!event) co_return co_await OnCloseClick();
    const List<EventReward> rewards = co_await FindRewardsAsync(socket);
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        const Engine::Ref<EventChainInfoView> view = _chainTemplate.Copy(_chainParent.Get());
        // CurrentIndex is the first step not yet done: at 2, views 0 and 1 are shown as complete.
        view->Render(rewards[i], int(i) < socket->CurrentIndex);
        view->ClickListener().Subscribe(*this, &EventInfoOverlay::OnChainItemInfoClick);
    }
    _contentRect->SetSize({_contentRect->Size().X, ContentHeight(rewards.size())});

    const Lumo::ILocalizationService& texts = Context().Localization();
    const bool isWon = socket->WonPlace > 0;  // which stays until the wheel is spun
    const bool isTimed = event->DurationSeconds > 0 && !isWon;
    _rulesContentText->SetText(Engine::Format(texts.GetString(EventExtensions::RulesKey(*event)),
                                              PlaceToReach(*co_await _eventsService->FindStepAsync(socket, false))));
    _titleText->SetText(texts.GetString(EventExtensions::TitleKey(*event)));
    // A won place goes first, so even an event with a duration reads "permanent" once it is won.
    _typeText->SetText(texts.GetString(isWon ? "permanent" : isTimed ? "limited_time_event" : "permanent_event"));
    _timerBgImage->Object().SetActive(isTimed);
    if (!isTimed) co_return;
    // Counted from the socket's creation, not from the opening: an event of 3600 seconds opened
    // after 3000 has 600 left.
    const Engine::DateTime end = socket->CreatedAt + Duration::FromSeconds(event->DurationSeconds);
    _interval = Engine::Every(DefaultInterval, [this, end] { OnIntervalLoop(end); });
    // The first tick is made by hand, or the timer would show its old text until the interval
    // comes round.
    OnIntervalLoop(end);
}

std::string EventInfoOverlay::PlaceToReach(const Chain& step) const {
    // Without a required place the last one is enough: 4 rivals and the player make 5, so the text
    // names place 5.
    const int place = step.RequiredPlace.value_or(step.RivalsCount + 1);
    return std::to_string(place) + Services::LnExtensions::PlaceEnding(Context().Localization(), place);
}

Task<List<EventReward>> EventInfoOverlay::FindRewardsAsync(Shared<EventSocket> socket) {
    // Such an event pays from the wheel, so the rewards of its chain are not listed.
    if (EndsWithWheel(socket->VisualType)) co_return co_await _wheelService->RewardsListAsync();
    List<EventReward> rewards;
    for (const Shared<Chain>& step : co_await _eventsService->FindChainAsync(socket))
        rewards.push_back(step->Reward);
    co_return rewards;
}

Task<> EventInfoOverlay::OnCloseClick() {
    // Stopped before closing, or a tick during the closing could call this again once the time is
    // up.
    _interval.Clear();
    return CloseAsync();
}

void EventInfoOverlay::OnIntervalLoop(Engine::DateTime end) {
    const Duration left = end - _timeService->Current();
    // Exactly zero counts as expired too.
    if (left > Duration())
        _timerText->SetText(_timeService->DefaultFormat(left));
    else
        Engine::Start(OnCloseClick());
}

// Cards and collectables do nothing here; their views hide the info button.
Task<> EventInfoOverlay::OnChainItemInfoClick(Shared<EventReward> reward) {
    if (reward->Type == EventRewardType::Box) {
        const Shared<Box> box = co_await _boxesService->FindAsync(reward->BoxId.value_or(""));
        co_await Context().Ui().OpenOverlayAsync<BoxInfoOverlay>(box, OpenType::Stack);
    } else if (reward->Type == EventRewardType::Car) {
        const Shared<Car> car = co_await _carService->FindAsync(reward->CarId.value_or(""));
        co_await Context().Ui().OpenOverlayAsync<CarInfoOverlay>(car, OpenType::Stack);
    }
}

}
