/*
 * Shows one box slot and starts the opening of its box. RenderAsync picks what to show from the
 * timer of the slot, or from the other box timers if the slot has none: ready to open, running,
 * ready to start, or crew busy. A finished timer, an advertisement that completes it and a payment
 * in gems all end in OpenAsync, which shows the result and completes the opening. The methods
 * share _socket, the slot as last rendered, and _opening, which lets one opening run at a time.
 */
#include "screens/boxes/box_socket_info_overlay.h"

#include <algorithm>

#include "base/audio_track_service.h"
#include "common/amount_color.h"
#include "engine/core/text.h"
#include "framework/ads_service.h"
#include "framework/analytics_service.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/activity.h"
#include "model/analytics_events.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/tutorial.h"
#include "model/values.h"
#include "screens/buying/buy_product.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/progress/activity_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxSocketInfoOverlay)

using namespace Models;
using Engine::Task;

BoxSocketInfoOverlay::BoxSocketInfoOverlay() = default;
BoxSocketInfoOverlay::~BoxSocketInfoOverlay() = default;

void BoxSocketInfoOverlay::OnInjectComplete() {
    _startButton->ClickListener().Subscribe(*this, &BoxSocketInfoOverlay::OnStartClick);
    _forceOpenButton->ClickListener().Subscribe(*this, &BoxSocketInfoOverlay::OnForceFinishButtonClick);
    _openButton->ClickListener().Subscribe(*this, [this] { return OpenBoxResultOverlay(BoxOpenType::TimerEnd); });
    _activityView->ClickListener().Subscribe(*this, &BoxSocketInfoOverlay::OnActivityButtonClick);
    _activityView->LatestStateListener().Subscribe(*this, &BoxSocketInfoOverlay::OnActivityStateChanged);
    // The crew may have opened another box meanwhile.
    _activityService->CompleteListener().Subscribe(
        *this, [this] { return _teamBusyText->Object().ActiveSelf() ? RenderStoredAsync() : Task<>(); });
    const Lumo::ILocalizationService& texts = Context().Localization();
    _freeStr = Engine::ToUpper(texts.GetString("free"));
}

// ---- What is shown

Task<> BoxSocketInfoOverlay::RenderAsync(Shared<BoxSocketInfoContext> args) {
    // A slot without a box changes nothing: the screen keeps what it showed, and _socket is never
    // set to an empty slot here.
    if (!args->Socket->Box) co_return;
    _socket = args->Socket;
    const Shared<Box> box = _socket->Box;
    co_await _boxTitleView->RenderAsync(box);
    _boxRewardView->Render(box);
    // The branches below only switch parts on. As the same screen is rendered again when a timer
    // runs out, the parts of the last state must go first.
    for (Engine::SceneObject* part : {_startBoxPanel.Get(), _openBoxPanel.Get(), &_activityView->Object(),
                                      &_teamBusyText->Object(), _openPanelButtons.Get()})
        part->SetActive(false);

    // Read once, so that a timer ending during the call can't count as running in one test and as
    // ended in the next.
    const Engine::DateTime now = _timeService->Current();
    if (const Shared<IActivity> timer = _socket->Activity) {
        // Asked before the state, because a timer whose time is up can still be marked Active.
        if (timer->HasEnded(now)) {
            _openBoxPanel->SetActive(true);
        } else if (timer->State == ActivityState::Active) {
            _activityView->Object().SetActive(true);
            _activityView->Render({timer, {}});
        }
        FitContent();
        co_return;
    }
    List<IActivity> timers = co_await _activityService->ListAsync(ActivityPriorityType::High);
    // The list holds other kinds of activity too, and those don't keep the crew from opening a
    // box.
    std::erase_if(timers, [](const auto& timer) { return timer->Type != ActivityType::OpenBox; });
    // One running box timer in any slot is enough to block a start. A timer that is Active but out
    // of time doesn't block.
    if (std::ranges::any_of(timers, [now](const auto& timer) {
            return timer->State == ActivityState::Active && !timer->HasEnded(now);
        }))
        RenderTeamBusy(*box);
    else if (timers.empty() || timers.front()->HasEnded(now))
        RenderReadyToStartOpeningBox(*box);
    FitContent();
}

// The rewards, what can be done, and what is around them.
void BoxSocketInfoOverlay::FitContent() {
    // Must run after the panels are switched, since only active ones count. With 200 around,
    // rewards of 300 and a start panel of 150 the height is 650; the hidden panels add nothing.
    float height = _heightAround + _boxRewardView->Object().Size().Y;
    for (const Engine::SceneObject* part : {_startBoxPanel.Get(), _openBoxPanel.Get(), &_activityView->Object()})
        if (part->ActiveSelf()) height += part->Size().Y;
    _content->SetSize({_content->Size().X, height});
}

void BoxSocketInfoOverlay::RenderReadyToStartOpeningBox(const Box& box) {
    const int price = ForceOpenPrice(box);
    SetForceOpenButtonHardValueText(price);
    _startBoxPanel->SetActive(true);
    _openPanelButtons->SetActive(true);
    // With a price of 0 there is nothing to wait for, so only the other button is left, which then
    // reads as free.
    _startButton->Object().SetActive(price > 0);
    RenderDuration(box);
}

void BoxSocketInfoOverlay::RenderTeamBusy(const Box& box) {
    SetForceOpenButtonHardValueText(ForceOpenPrice(box));
    _teamBusyText->Object().SetActive(true);
    _startBoxPanel->SetActive(true);
    _openPanelButtons->SetActive(true);
    // No second timer can be started while one runs, but the box can still be opened for gems, so
    // that button and its price stay.
    _startButton->Object().SetActive(false);
    RenderDuration(box);
}

void BoxSocketInfoOverlay::RenderDuration(const Box& box) {
    // A box that opens at once has no time to show, so both timer parts are hidden for 0 seconds.
    _timerPanel->SetActive(box.OpenTimeSeconds > 0);
    _unlockTakes->SetActive(box.OpenTimeSeconds > 0);
    _durationText->SetText(
        _timeService->OnlyNonZeroTimeValuesFormat(Engine::Duration::FromSeconds(box.OpenTimeSeconds)));
}

int BoxSocketInfoOverlay::ForceOpenPrice(const Box& box) const {
    // Priced by the full opening time of the box, not by what is left on a timer.
    return ValuesExtensions::HardByDuration(*ParamsOf(Context().Params())->Values->Default,
                                            Engine::Duration::FromSeconds(box.OpenTimeSeconds));
}

void BoxSocketInfoOverlay::SetForceOpenButtonHardValueText(int price) {
    // A price of 0 shows the word for free, bounces and hides the gem panel; a price of 5 shows
    // "5", coloured by whether the player has that much.
    const bool isFree = price < 1;
    const bool isEnough = PlayerOf(Context().User())->Collectables.Enough({{CollectableType::Hard, price}});
    _forceOpenButton->SetBounce(isFree);
    _forceOpenButtonCollectablePanel->SetActive(!isFree);
    _forceOpenHardValueText->SetText(isFree ? _freeStr : std::to_string(price));
    _forceOpenHardValueText->SetColor(AmountColor(isFree || isEnough));
}

Task<> BoxSocketInfoOverlay::OnActivityStateChanged(ActivityViewState state) {
    return state == ActivityViewState::ReadyToComplete ? RenderStoredAsync() : Task<>();
}

// When a timer has run out, the slot is shown as it is stored now: an older copy would bring back, and sell again, what
// has been shortened since.
Task<> BoxSocketInfoOverlay::RenderStoredAsync() {
    // While an opening is under way the slot is about to change, and drawing it again would bring
    // its buttons back.
    if (!_socket || _opening.IsTaken()) co_return;
    const List<BoxSocket> sockets = co_await _boxesService->ListSocketsAsync();
    if (const auto stored = FindBy(sockets, &BoxSocket::Id, _socket->Id))
        co_await RenderAsync(Share(BoxSocketInfoContext{stored}));
}

// ---- The ways to open it

Task<> BoxSocketInfoOverlay::OnStartClick() {
    // The timer isn't started here: the signal hands the slot to its listeners, and the screen
    // closes.
    _boxStartOpenSubject.Emit(_socket);
    co_await CloseAsync();
}

// Rolled first and paid then, in one go with the opening: a box that can't be opened costs nothing.
Task<> BoxSocketInfoOverlay::OnForceFinishButtonClick() {
    if (!_socket) co_return;
    // Held until the method ends. A second click, or a timer that ends meanwhile, gets no turn and
    // returns, so a box isn't opened or paid for twice.
    const auto turn = _opening.Take();
    if (!turn) co_return;
    _forceOpenButton->SetInteractable(false);
    // Makes the button usable again on every way out, be it the early return for too few gems or
    // an exception.
    const Engine::ScopeGuard ended([this] { _forceOpenButton->SetInteractable(true); });
    // Worked out again from the box, so what is charged doesn't depend on the text of the button.
    const Collectable price{CollectableType::Hard, ForceOpenPrice(*_socket->Box)};
    if (!co_await HasGemsAsync(Context(), price.Amount, GemsPrompt::Notice, &*_audioTrackService)) co_return;
    const Shared<BoxResult> result = co_await _boxesService->ApplyAsync(_socket->Box);
    if (price.Amount > 0) co_await PayOpeningAsync(_socket, price);
    // Only for the report: an amount that the result already carries goes first. If it carries 20
    // and the price is 30, 20 is reported; if it carries nothing, 30.
    const int paidBefore = _result && _result->SpeedUpValue ? _result->SpeedUpValue->Amount : 0;
    co_await OpenAsync(result, BoxOpenType::HardSpeedUp, paidBefore != 0 ? paidBefore : price.Amount);
}

Engine::Ready<> BoxSocketInfoOverlay::PayOpeningAsync(Shared<BoxSocket> socket, Collectable price) {
    // Spending comes first, so the box isn't marked as pending when the payment throws.
    co_await SpendGemsAsync(Context(), price, Services::ResourceSinkType::BoxOpen);
    co_await _boxesService->SetPendingAsync(socket->Box->Id, BoxSourceType::Socket, socket->Id);
}

Task<> BoxSocketInfoOverlay::OnActivityButtonClick(ActivityViewResult result) {
    // Kept because OpenBoxResultOverlay reads from it how many gems the timer has cost.
    _result = result;
    if (result.State == ActivityViewState::InProgress && result.Placement) {
        co_await SpeedUpAsync(result);
    } else if (result.State == ActivityViewState::ReadyToComplete) {
        _activityView->Object().SetActive(false);
        co_await OpenBoxResultOverlay(BoxOpenType::TimerEnd);
    }
}

// The try has been counted, so an advertisement that wasn't watched helps as well; one that fails doesn't.
Task<> BoxSocketInfoOverlay::SpeedUpAsync(ActivityViewResult result) {
    if (result.Placement->Type() == Lumo::PlacementType::Interstitial)
        co_await Context().Ads().InterstitialAsync(result.Placement);
    else
        co_await Context().Ads().RewardedAsync(result.Placement);
    if (!result.Activity) co_return;
    // Read anew after the advertisement, because _socket is the copy from the last render and may
    // be older than what is stored.
    const List<BoxSocket> sockets = co_await _boxesService->ListSocketsAsync();
    const auto stored = FindBy(sockets, &BoxSocket::Id, _socket->Id);
    const Shared<IActivity> timer = co_await _boxesService->AccelerateOpenAsync(stored);
    co_await Context().Ads().ClosedAsync();
    // The shortening can use up the rest of the time; then the box opens at once. Otherwise the
    // running timer is fetched again, so the view shows the new end.
    if (timer->State == ActivityState::Completed) {
        _activityView->Object().SetActive(false);
        co_await OpenBoxResultOverlay(BoxOpenType::TimerEnd);
        co_return;
    }
    for (const Shared<IActivity>& running : co_await _activityService->ListAsync(ActivityPriorityType::High))
        if (running->Type == ActivityType::OpenBox && running->State == ActivityState::Active) {
            _activityView->Render({running, {}});
            break;
        }
}

int BoxSocketInfoOverlay::WatchedAdsCount() const {
    const std::string timerId = _socket->Activity ? _socket->Activity->Id : "";
    const List<AdsIndex> watched =
        AdsIndexExtensions::OfType(PlayerOf(Context().User())->AdsIndices, AdsIndexType::Activity);
    // Counts the entries that carry the timer of this slot. With entries for timers A, A and B, a
    // slot with timer A gets 2.
    return int(std::ranges::count(watched, timerId, &AdsIndex::ActivityId));
}

Task<> BoxSocketInfoOverlay::OpenBoxResultOverlay(BoxOpenType openType) {
    if (!_socket) co_return;
    // Shared with the gem button, so the ways to open exclude each other until the result has been
    // shown and completed.
    const auto turn = _opening.Take();
    if (!turn) co_return;
    const int hardSpent = _result && _result->SpeedUpValue ? _result->SpeedUpValue->Amount : 0;
    // Gems outrank advertisements, and these outrank the type passed in. With 15 gems and two
    // advertisements it is HardSpeedUp; with 0 gems and two advertisements, AdsSpeedUp.
    if (hardSpent >= 1)
        openType = BoxOpenType::HardSpeedUp;
    else if (WatchedAdsCount() > 0)
        openType = BoxOpenType::AdsSpeedUp;
    co_await OpenAsync(co_await _boxesService->ApplyAsync(_socket->Box), openType, hardSpent);
}

// This screen is gone when the opening begins, and the rest goes on.
Task<> BoxSocketInfoOverlay::OpenAsync(Shared<BoxResult> result, BoxOpenType openType, int hardSpent) {
    // The slot and the count are taken before the first await, since _socket may hold another slot
    // by the time the result screen returns.
    const Shared<BoxSocket> socket = _socket;
    const int watchedAds = WatchedAdsCount();
    co_await RenderTutorial();
    co_await _boxesUiService->OpenAsync(BoxResultContext::Builder()
                                            .Result(result)
                                            .SourceType(BoxSourceType::Socket)
                                            .OpenType(openType)
                                            .SocketId(socket->Id)
                                            .Build(),
                                        Lumo::OpenType::Single);
    // Completed only after the result screen has been awaited, and reported after that, so an
    // opening that throws on the way isn't counted as done.
    co_await _boxesService->CompleteOpenAsync(socket);
    Context().Analytics().Event(Services::MetaBoxCompleteOpen(socket->Box->Id, openType, BoxSourceType::Socket,
                                                              socket->SerialNumber, watchedAds, hardSpent));
}

Engine::Ready<> BoxSocketInfoOverlay::RenderTutorial() {
    if (!co_await _tutorialService->HasAvailableAsync(TutorialStep::TapToCarConfirm, TutorialStep::TapToOpenBox))
        co_return;
    const List<BoxSocket> sockets = co_await _boxesService->ListSocketsAsync();
    // Looks through all slots, not just this one. The match is by part of the id and minds case:
    // "box_tutorial_1" fits, "Tutorial_1" doesn't.
    const bool hasTutorialBox = std::ranges::any_of(sockets, [](const auto& socket) {
        return socket->Box && socket->Box->Id.find("tutorial") != std::string::npos;
    });
    // The same signal as from the start button, sent here although the box is being opened and no
    // timer starts.
    if (hasTutorialBox) _boxStartOpenSubject.Emit(_socket);
}

}
