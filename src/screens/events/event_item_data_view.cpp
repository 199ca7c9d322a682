/*
 * Renders the card of an event from its socket. RenderAsync writes the texts, shows the rewards as
 * a chain of steps or as a loose set, then sets the timer and the lock state and starts loading
 * the style. The order matters, as later steps override visibility and colours set by earlier
 * ones. The reward views are kept in _chainViews and replaced on the next render, while clicks and
 * expiry are passed on through subjects.
 */
#include "screens/events/event_item_data_view.h"

#include <algorithm>

#include "common/assets_service.h"
#include "engine/core/text.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "services/events/events_service.h"
#include "services/events/wheel_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(EventItemDataView)

using namespace Models;
using Engine::Color;
using Engine::Duration;
using Engine::Task;

namespace {
constexpr Color TextColor{1.0f, 1.0f, 1.0f, 1.0f};
constexpr Color CompletedTimerColor{0.0f, 0.16f, 0.49f, 0.5f};
constexpr Color LoseTextColor{0.81f, 0.65f, 0.65f, 1.0f};
}

EventItemDataView::EventItemDataView() = default;
EventItemDataView::~EventItemDataView() = default;

// After this neither ticks nor clicks come through until RenderAsync sets them up again.
void EventItemDataView::OnDisable() {
    _interval.Clear();
    _buttons.Clear();
}

Task<> EventItemDataView::RenderAsync(SocketPtr socket) {
    const Shared<Event> event = co_await _eventsService->FindAsync(socket);
    if (!event) co_return;
    const Rewards rewards = co_await FindRewardsAsync(*_eventsService, *_wheelService, socket);
    // The last reward is taken as the best; its collectable type selects the style, with None if
    // it has no collectable.
    const Shared<EventReward> best = rewards.empty() ? nullptr : rewards.back();
    const CollectableType bestType = best && best->Collectable ? best->Collectable->Type : CollectableType::None;
    const VisualType type = event->VisualType;

    RenderTexts(*event, *socket);
    // The view can be rendered again. Without this the old handlers would stay and emit the former
    // socket as well.
    _buttons.Clear();
    _infoButton->ClickListener()
        .Subscribe(*this, [this, socket] { return OnClickInfoHandler(socket); })
        .Until(_buttons);
    _retryButton->ClickListener()
        .Subscribe(*this, [this, socket] { _onRetryClickSubject.Emit(socket); })
        .Until(_buttons);

    // Has to be set before the chains are rendered, as they read it for the finished steps and the
    // scroll position.
    _currentChainIndex = socket->CurrentIndex;
    if (best) _rewardsLayout->Render(type, best);
    if (PaysByLuck(type))
        RenderBase(rewards);
    else
        RenderChains(rewards, IsDaily(type));
    RenderTimer(socket, *event);
    // Comes after the texts and the chains: it hides parts that they have shown and checks whether
    // _chainViews is empty.
    RenderLockState(*socket);
    Engine::Start(ApplyStyle(type, bestType, socket->Completed));
}

Task<List<EventReward>> EventItemDataView::FindRewardsAsync(Services::IEventsService& events,
                                                            Services::IWheelService& wheel,
                                                            Shared<EventSocket> socket) {
    if (EndsWithWheel(socket->VisualType)) co_return co_await wheel.PreviewListAsync();
    Rewards rewards;
    for (const Shared<Chain>& step : co_await events.FindChainAsync(socket))
        rewards.push_back(step->Reward);
    co_return rewards;
}

void EventItemDataView::RenderTexts(const Event& event, const EventSocket& socket) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    // An earlier render may have left another colour here, from a lost event or from the dice
    // style.
    _titleText->SetColor(TextColor);
    _notesText->SetColor(TextColor);
    _titleText->SetText(texts.GetString(EventExtensions::TitleKey(event)));
    _notesText->SetText(texts.GetString(socket.WonPlace > 0 ? "wheelEvent.won" : EventExtensions::NotesKey(event)));

    const VisualType type = event.VisualType;
    const bool isGame = PaysByLuck(type);
    _rewardsLayout->Object().SetActive(!EndsWithWheel(type));
    _raceText->Object().SetActive(!isGame && !IsDaily(type));
    _rewardText->Object().SetActive(isGame);
    _highlighter->SetActive(isGame);
    _notesText->Object().SetActive(!socket.Completed);
    _completedLayout->SetActive(socket.Completed);
}

// Views and pointers go together, so the list never keeps a pointer to a destroyed view.
void EventItemDataView::ClearChains() {
    for (EventChainView* view : _chainViews)
        view->Object().DestroyNow();
    _chainViews.clear();
}

void EventItemDataView::RenderChains(const Rewards& rewards, bool isDaily) {
    ClearChains();
    _chainsLayout->SetActive(!isDaily);
    // A daily event leaves _chainViews empty, which also makes RenderLockState keep the layout
    // hidden.
    if (isDaily) return;
    const int count = int(rewards.size());
    // The limit matters when all is done: of 5 steps, index 2 reads 3/5, and index 5 reads 5/5
    // instead of 6/5.
    _raceText->SetText(Context().Localization().GetString("race") + ": " +
                       std::to_string(std::min(_currentChainIndex + 1, count)) + "/" + std::to_string(count));
    float width = 0.0f;
    for (int i = 0; i < count; ++i) {
        const bool isLast = i == count - 1;
        // The first step is tested before the last, so a chain of one step gets the start view.
        const auto& source = i == 0 ? _startView : isLast ? _endView : _middleView;
        // The end view has no space after it: 4 steps add up to a start, two middles, an end and
        // three spaces.
        width += i == 0 ? ChainStartWidth + ChainSpace : isLast ? ChainEndWidth : ChainMiddleWidth + ChainSpace;
        EventChainView* view = source.Copy(_chainsParent.Get()).Pointer();
        _chainViews.push_back(view);
        view->Render(rewards[std::size_t(i)], i < _currentChainIndex);
    }
    ShowCurrentStep(width);
}

// What may be won, in no order.
void EventItemDataView::RenderBase(const Rewards& rewards) {
    ClearChains();
    _chainsLayout->SetActive(true);
    for (const Shared<EventReward>& reward : rewards) {
        EventChainView* view = _baseView.Copy(_baseParent.Get()).Pointer();
        _chainViews.push_back(view);
        view->Render(reward, false);
    }
    ShowCurrentStep(float(rewards.size()) * (ChainStartWidth + ChainSpace));
}

// The step before it stands at the margin, unless there is room for all.
void EventItemDataView::ShowCurrentStep(float chainsWidth) {
    // How much wider the row is than its parent, with the margin counted in.
    const float overflow = ChainOffsetBase + chainsWidth - _chainsParent->Parent()->Size().X;
    float x = ChainOffsetBase;
    // The row is never moved further than -overflow. Say the margin is 20, the row 500 and the
    // parent 400: overflow is 120, so x stops at -120 even if the current step lies further on.
    // The inner max keeps steps 0 and 1 at the start.
    if (overflow > 0.0f)
        x = std::max(ChainOffsetBase + float(std::max(_currentChainIndex - 1, 0)) * ChainOffsetItem, -overflow);
    _chainsParent->SetAnchoredPosition({x, 0.0f});
}

void EventItemDataView::RenderTimer(SocketPtr socket, const Event& event) {
    const bool isWon = socket->WonPlace > 0;  // which stays until the wheel is spun
    const bool isTimed = event.DurationSeconds > 0 && !isWon;
    _timerBgImage->Object().SetActive(isTimed);
    // A won event shows neither background, as it is not timed and not permanent either.
    _permanentBgImage->Object().SetActive(!isTimed && !isWon);
    // Cleared before the early return, or the countdown of an earlier render would go on under an
    // untimed event.
    _interval.Clear();
    const bool isDaily = isTimed && IsDaily(event.VisualType);
    _newRaceInText->Object().SetActive(isDaily);
    if (!isTimed) return;
    const Duration duration = Duration::FromSeconds(event.DurationSeconds);
    _interval = Engine::Every(DefaultInterval, [=, this] { OnIntervalLoop(socket, duration); });
    OnIntervalLoop(socket, duration);
}

void EventItemDataView::OnIntervalLoop(SocketPtr socket, Duration duration) {
    // What TimeLeft returns is taken off the duration: 3000 of 3600 seconds leave 600.
    const Duration left = duration - _timeService->TimeLeft(socket->CreatedAt);
    // Expiry does not stop the tick, so listeners may get the same socket again until a new render
    // or OnDisable clears _interval.
    if (left > Duration())
        _timerText->SetText(_timeService->DefaultFormat(left));
    else
        _onExpireSubject.Emit(socket);
}

void EventItemDataView::RenderLockState(const EventSocket& socket) {
    // No entry value and a price of 0 mean the same: the event is not lost and there is no retry
    // button.
    const int price = socket.EntryValue ? socket.EntryValue->Amount : 0;
    const bool isLost = price != 0;
    _retryButton->Object().SetActive(isLost);
    _loseLayout->SetActive(isLost);
    // Overrides what the chain rendering chose: a lost event hides its rewards, and an empty list
    // hides the layout.
    _chainsLayout->SetActive(!isLost && !_chainViews.empty());
    _infoButton->Object().SetActive(!isLost);
    if (!isLost) return;
    _completedLayout->SetActive(false);
    _rewardText->Object().SetActive(false);
    _notesText->SetColor(LoseTextColor);
    _retryValueText->SetText(std::to_string(price));
}

Task<> EventItemDataView::ApplyStyle(VisualType type, CollectableType best, bool isCompleted) {
    const Color rewardColor = co_await _assetsService->EventRewardTextColor(type, best);
    const Color timer = co_await _assetsService->EventTimerColor(type, best);
    _titleText->SetColor(type == VisualType::Dice ? rewardColor : TextColor);
    _bgImage->SetSprite(co_await _assetsService->EventBackgroundSprite(type, best));
    // A completed event gets one fixed colour; otherwise the loaded colour is used with its alpha
    // set to 1.
    for (Engine::Image* ground : {_timerBgImage.Get(), _permanentBgImage.Get()})
        ground->SetColor(isCompleted ? CompletedTimerColor : Color{timer.R, timer.G, timer.B, 1.0f});
    _rewardsLayout->ApplyStyle(type, best);
}

Task<> EventItemDataView::OnClickInfoHandler(SocketPtr socket) {
    // Runs through the whole chain and keeps the last step with a reward: if steps 2 and 4 pay, it
    // is step 4. It stays null if none pays, and the context is emitted all the same.
    Shared<Chain> paying;  // the last one
    for (const Shared<Chain>& step : co_await _eventsService->FindChainAsync(socket))
        if (step->Reward) paying = step;
    _onClickInfoSubject.Emit(Share(EventContext{socket, paying}));
}

}
