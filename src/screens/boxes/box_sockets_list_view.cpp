/*
 * Draws the row of box slots and keeps it in step with the player. Each update of the user makes
 * the list fetch the slots, hand them to its views by position and subscribe to those views anew.
 * A view then picks its look from the box and the state of its Activity: empty, ready to start,
 * running or ready to open. Afterwards the list chooses the one slot that shows the races still
 * missing. A view never starts a timer itself; the wish comes from its info overlay and goes up to
 * the list, which calls the boxes service.
 */
#include "screens/boxes/box_sockets_list_view.h"

#include <algorithm>

#include "common/amount_color.h"
#include "common/assets_service.h"
#include "engine/core/format.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/analytics_service.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/activity.h"
#include "model/analytics_events.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "screens/boxes/box_socket_info_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/progress/activity_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxSocketView)
BEHAVIOUR(BoxSocketsListView)

using namespace Models;
using Engine::Duration;
using Engine::Task;

// ---- A slot

BoxSocketView::BoxSocketView() = default;
BoxSocketView::~BoxSocketView() = default;

void BoxSocketView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    ClickListener().Subscribe(*this, &BoxSocketView::OpenInfoAsync);
    _openStepsTipButton->ClickListener().Subscribe(*this, [this] { _onOpenTipSubject.Emit(); });
    PlayLightAnimation();
}

Task<> BoxSocketView::OpenInfoAsync() {
    // Before the first Initialize there is no slot at all, and later the slot may be empty; a tap
    // does nothing in either case.
    if (!_boxSocket || !_boxSocket->Box) co_return;
    // A second tap while the overlay is still being opened gets no turn and is dropped, so two
    // overlays don't pile up.
    const auto turn = _opening.Take();
    if (!turn) co_return;
    const auto overlay =
        co_await Context().Ui().OpenOverlayAsync<BoxSocketInfoOverlay>(Share(BoxSocketInfoContext{_boxSocket}));
    // This coroutine ends while the overlay is still open. The subscription lives on and passes
    // the slot to the list until the overlay is gone.
    overlay->BoxStartOpenListener()
        .Subscribe(*this, [this](const auto& socket) { _onStartOpenBoxSubject.Emit(socket); })
        .Until(*overlay);
}

// The slot must not be null, but its Box and Activity may be. The same view is filled again on
// each update, so everything an earlier state may have switched on is hidden first, and the render
// functions show only what they need.
void BoxSocketView::Initialize(Shared<Models::BoxSocket> socket) {
    _boxSocket = std::move(socket);
    // An old tick must not survive the change of slot: ShowTimeLeft dereferences the Activity,
    // which the new slot may not have.
    _tick.Clear();
    for (Engine::SceneObject* part : {_startButton.Get(), _openButton.Get(), _durationPanel.Get(), _adPanel.Get(),
                                      _timerPanel.Get(), &_lockedText->Object()})
        part->SetActive(false);
    RenderBackground();
    const bool hasBox = _boxSocket->Box != nullptr;
    _boxImage->Object().SetActive(hasBox);
    Object().Get<Engine::Button>()->SetInteractable(hasBox);
    // For an empty slot this also brings up _boxSlotText. The list switches the panel on again
    // afterwards for the one slot it has chosen.
    SetStreaksPanel(false);
    if (!hasBox) return;
    Engine::Start(RenderBoxIcon(_boxSocket->Box));
    if (!_boxSocket->Activity)
        Engine::Start(RenderReadyToStart());
    else if (_boxSocket->Activity->State == ActivityState::Active)
        RenderRunning();
    else if (_boxSocket->Activity->State == ActivityState::Completed)
        RenderReady();
}

void BoxSocketView::SetStreaksPanel(bool isActive, int racesLeft) {
    const std::size_t count = _completedStreakIndicators.size();
    // Lights the races already done, from the left. With four indicators and racesLeft 1, the
    // indices 0, 1 and 2 are lit and 3 is not; with racesLeft 4 or more none is.
    for (std::size_t i = 0; i < count; ++i)
        _completedStreakIndicators[i]->SetActive(int(i) + racesLeft < int(count));
    _streaksPanel->SetActive(isActive);
    _unknownBoxItem->SetActive(isActive);
    _boxSlotText->Object().SetActive(!isActive && !_boxSocket->Box);
}

Task<> BoxSocketView::RenderBoxIcon(Shared<Box> box) {
    _boxImage->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
}

void BoxSocketView::RenderBackground() {
    for (Engine::SceneObject* light : {_lightOutline.Get(), _sparklesImage.Get(), _glowImage.Get()})
        light->SetActive(false);
    const bool hasBox = _boxSocket->Box != nullptr;
    // A box without an opening time needs no timer, so it looks ready although it has no Activity.
    if (hasBox && _boxSocket->Box->OpenTimeSeconds == 0) {
        ShowReadyBackground();
        return;
    }
    _boxBackgroundImage->Object().SetActive(hasBox);
    _boxEmptyBackground->SetActive(!hasBox);
    // A completed Activity matches neither branch, because RenderReady sets its background right
    // afterwards.
    if (!_boxSocket->Activity) {
        _boxBackgroundImage->SetSprite(_withBoxBackgroundSprite.Get());
    } else if (_boxSocket->Activity->State == ActivityState::Active) {
        _boxBackgroundImage->SetSprite(_activityActiveBackgroundSprite.Get());
        _glowImage->SetActive(true);
    }
}

void BoxSocketView::ShowReadyBackground() {
    _boxEmptyBackground->SetActive(false);
    _boxBackgroundImage->Object().SetActive(true);
    _boxBackgroundImage->SetSprite(_activityCompletedBackgroundSprite.Get());
    for (Engine::SceneObject* light : {_lightOutline.Get(), _sparklesImage.Get(), _glowImage.Get()})
        light->SetActive(true);
}

Task<> BoxSocketView::RenderReadyToStart() {
    const int seconds = _boxSocket->Box->OpenTimeSeconds;
    List<IActivity> timers = co_await _activityService->ListAsync(ActivityPriorityType::High);
    // The list holds activities by priority, so other kinds have to go before the timers are
    // judged.
    std::erase_if(timers, [](const auto& timer) { return timer->Type != ActivityType::OpenBox; });
    const Engine::DateTime now = _timeService->Current();
    // A timer whose time is over may still be marked Active. It no longer counts as busy, so the
    // next box can be started.
    const bool isBusy = std::ranges::any_of(
        timers, [now](const auto& timer) { return timer->State == ActivityState::Active && !timer->HasEnded(now); });
    // Not quite the opposite of isBusy: a first timer that isn't Active but hasn't reached its end
    // makes both false, and then neither the start button nor the locked text is shown.
    const bool isFree = !isBusy && (timers.empty() || timers.front()->HasEnded(now));
    _durationPanel->SetActive(seconds > 0);
    _durationText->SetText(_timeService->OnlyNonZeroTimeValuesFormat(Duration::FromSeconds(seconds)));
    _lockedText->Object().SetActive(seconds != 0 && isBusy);
    // With 0 seconds only this button appears. With 3600 seconds the duration is shown, together
    // with the locked text if another box is running or the start button if the way is free.
    _openButton->SetActive(seconds == 0);
    _startButton->SetActive(seconds > 0 && isFree);
}

void BoxSocketView::RenderRunning() {
    // The state can lag behind the clock, so a timer past its end is drawn as ready, which also
    // replaces the running background set before.
    if (_timeService->Current() > _boxSocket->Activity->EndsAt) {
        RenderReady();
        return;
    }
    _timerPanel->SetActive(true);
    _adPanel->SetActive(true);
    _tick = Engine::Every(DefaultInterval, [this] { ShowTimeLeft(); }, true).Until(*this);
}

void BoxSocketView::ShowTimeLeft() {
    const Duration left = _timeService->TimeLeft(*_boxSocket->Activity);
    // The price depends on the time left, so it is worked out anew on each tick, and its colour
    // follows the player's current balance.
    const int price = ValuesExtensions::HardByDuration(*ParamsOf(Context().Params())->Values->Default, left);
    _timerText->SetText(_timeService->DefaultFormat(left));
    _hardValueText->SetText(std::to_string(price));
    const bool isEnough = PlayerOf(Context().User())->Collectables.Enough({{CollectableType::Hard, price}});
    _hardValueText->SetColor(AmountColor(isEnough));
}

void BoxSocketView::RenderReady() {
    _tick.Clear();
    _timerPanel->SetActive(false);
    _adPanel->SetActive(false);
    _openButton->SetActive(true);
    ShowReadyBackground();
}

void BoxSocketView::PlayLightAnimation() {
    // OnInjectComplete calls this before a slot may have been set, hence the check for null.
    if (_boxSocket && _boxSocket->Box) _uiShiny->Play();
}

// ---- The row

BoxSocketsListView::BoxSocketsListView() = default;
BoxSocketsListView::~BoxSocketsListView() = default;

void BoxSocketsListView::OnInjectComplete() {
    Context().User().UpdateListener().Subscribe(*this, [this] { Render(); });
    // Looks for input in every frame, but CloseTip does nothing unless a tip is active.
    Engine::EveryFrame().Subscribe(*this, [this] {
        if (Engine::Input::AnyKeyWentDown() || Engine::Input::TouchCount() > 0) CloseTip();
    });
    Render();
}

void BoxSocketsListView::Render() {
    Engine::Start(RenderAsync());
}

Task<> BoxSocketsListView::RenderAsync() {
    // Ends the subscriptions of the pass before. Without this each update would add another one,
    // and a single request would start the opening several times.
    _rendering.Clear();
    const List<BoxSocket> sockets = co_await _boxesService->ListSocketsAsync();
    // Slots and views are paired by position, so slots beyond the number of views are not drawn.
    const std::size_t count = std::min(sockets.size(), _boxSocketViews.size());
    for (std::size_t i = 0; i < count; ++i) {
        BoxSocketView& view = *_boxSocketViews[i];
        view.Initialize(sockets[i]);
        view.StartOpenBoxClickListener().Subscribe(*this, &BoxSocketsListView::StartOpenAsync).Until(_rendering);
        view.OpenTipClickListener().Subscribe(*this, &BoxSocketsListView::OpenTipAsync).Until(_rendering);
    }
    // The slot that the next box comes into.
    const auto isEmpty = [](const Shared<BoxSocket>& socket) { return !socket->Box; };
    // A slot with a StreakIndex other than 0 goes first, then the first empty one. If every slot
    // is taken and none has an index, no races are shown and the tip stays as it was.
    auto next = std::ranges::find_if(sockets, [](const auto& socket) { return socket->StreakIndex != 0; });
    if (next == sockets.end()) next = std::ranges::find_if(sockets, isEmpty);
    if (next == sockets.end()) co_return;
    const int races = co_await _boxesService->RacesUntilBoxAsync();
    // Has to follow the loop, since Initialize has just switched this panel off in each view.
    _boxSocketViews[std::size_t(next - sockets.begin())]->SetStreaksPanel(true, races);
    // The tip stays on the screen and its tail points at the slot.
    const float slot = _boxSocketViews[std::size_t(next - sockets.begin())]->Object().AnchoredPosition().X;
    // Moves a part sideways only and keeps its height. For a slot at X = 200 the tip goes to 120
    // and the tail to 80, which add up to 200 again.
    const auto place = [slot](Engine::SceneObject& part, float share) {
        part.SetAnchoredPosition({slot * share, part.AnchoredPosition().Y});
    };
    place(_boxSocketTip->Object(), 0.6f);
    place(*_tipTail, 0.4f);
    _boxSocketTip->Initialize(Engine::Format(Context().Localization().GetString("box_socket_tip"), races));
}

// Compares Ids and not pointers, so a slot object from another fetch still finds its view.
BoxSocketView* BoxSocketsListView::GetView(const BoxSocket& socket) const {
    for (BoxSocketView* view : _boxSocketViews)
        if (view->BoxSocket() && view->BoxSocket()->Id == socket.Id) return view;
    return nullptr;
}

void BoxSocketsListView::RenderSocketsLightAnim() {
    for (BoxSocketView* view : _boxSocketViews)
        view->PlayLightAnimation();
}

Task<> BoxSocketsListView::StartOpenAsync(Shared<BoxSocket> socket) {
    if (!socket) co_return;
    co_await _boxesService->StartOpenAsync(socket);
    // Reported only once the service call has returned, so a start that throws leaves no event. A
    // box without an Id is started but not reported.
    if (!socket->Box->Id.empty())
        Context().Analytics().Event(Services::MetaBoxStartOpen(socket->Box->Id, socket->SerialNumber));
}

// The tap that opens it doesn't close it again.
Task<> BoxSocketsListView::OpenTipAsync() {
    _boxSocketTip->Render();
    co_await Engine::WaitFrame();
    _tipActive = true;
}

void BoxSocketsListView::CloseTip() {
    // The flag is cleared in the same step as it is read, so Hide runs once for each opened tip.
    if (std::exchange(_tipActive, false)) _boxSocketTip->Hide();
}

}
