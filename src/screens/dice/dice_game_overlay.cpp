/*
 * Runs the screen of the dice game: throws, counters, timers, hints and the rewards at the end of
 * a move. A click takes a turn from _moving, MoveAsync has the service make the throw, the board
 * plays it, and then the rewards, owed boxes and analytics follow. As the throw is recorded before
 * it is shown, _unseen holds its winnings back from the counters until the player has seen them.
 * _event is set first in RenderAsync, and the timers and moves rely on it.
 */
#include "screens/dice/dice_game_overlay.h"

#include "common/tabs_service.h"
#include "engine/core/format.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/analytics_events.h"
#include "model/event.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/dice/dice_info_overlay.h"
#include "screens/dice/dice_pit_stop_overlay.h"
#include "screens/dice/dice_rewards_overlay.h"
#include "screens/dice/magic_dice_overlay.h"
#include "screens/dice/not_enough_dice_overlays.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/dice/dice_service.h"
#include "services/events/events_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(DiceGameOverlay)

using namespace Models;
using Engine::Task;

namespace {

// Adds up by type: 100 and 50 of Soft become 150. Rewards without a collectable, such as boxes,
// are left out. Increase returns the new sum, so it has to be assigned.
CompositeCollectable Sum(const List<DiceReward>& rewards) {
    CompositeCollectable sum;
    for (const Shared<DiceReward>& reward : rewards)
        if (reward->Collectable) sum = sum.Increase(reward->Collectable->Type, reward->Collectable->Amount);
    return sum;
}

}

void DiceGameOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &DiceGameOverlay::OnActionClick);
    _simpleDiceButton->ClickListener().Subscribe(*this, &DiceGameOverlay::OnActionClick);
    _magicDiceButton->ClickListener().Subscribe(*this, &DiceGameOverlay::OnMagicDiceClick);
    _shopButton->ClickListener().Subscribe(*this, &DiceGameOverlay::OnShopButtonClick);
    _infoButton->ClickListener().Subscribe(
        *this, [this]() -> Task<> { co_await Context().Ui().OpenOverlayAsync<DiceInfoOverlay>(); });
    // Closes the screen when the shop is selected from anywhere; other tabs get an empty task.
    _tabsService->TabChangedListener().Subscribe(
        *this, [this](TabType tab) { return tab == TabType::Shop ? CloseAsync() : Task<>(); });
    _diceBehaviour->RenderHintListener().Subscribe(*this, &DiceGameOverlay::RenderHint);
    Context().User().UpdateListener().Subscribe(*this, [this] { RefreshCounters(); });
}

Task<> DiceGameOverlay::RenderAsync(Shared<DiceGameContext> args) {
    Context().Analytics().Event(Services::MetaDiceScreenOpen(args->SourceType));
    _event = co_await DiceEvent::FindAsync(*_eventsService);
    // Without an event there is nothing to play. Closing is started, not awaited, so rendering
    // does not wait for its own screen to close.
    if (!_event) co_return Start(CloseAsync());
    const Shared<DiceIndex> board = PlayerOf(Context().User())->DiceIndex;
    // Progress from another event's socket is reset before the board is rendered, because
    // DiceBehaviour draws what the record holds. A player without a DiceIndex has nothing to
    // reset.
    if (board && board->DiceSocketId != _event->Socket->Id) co_await _diceService->ResetDiceProgressAsync();
    // From the hub, too: the events page would go on calling players to a board that they know.
    if (!_event->Socket->Viewed) co_await _eventsService->ViewEventAsync(_event->Socket);
    RefreshCounters();
    Engine::Every(
        DefaultInterval,
        [this] {
            OnTimerIntervalLoop();
            Start(OnIntervalLoop());
        },
        true)
        .Until(*this);
    co_await _diceBehaviour->RenderAsync();
    Start(RenderInfoOverlay());
    // Read again, since the reset above may have changed the record.
    if (const Shared<DiceIndex> left = PlayerOf(Context().User())->DiceIndex; left && left->PitStopRolls > 0)
        Start(ResumePitStopAsync());
}

// The game ended before all throws were made.
Task<> DiceGameOverlay::ResumePitStopAsync() {
    // Holds the turn, so nothing can be thrown during the visit. If a throw got in first, the
    // visit is not resumed here.
    const auto turn = _moving.Take();
    if (turn) co_await ShowCollectableRewards(co_await DicePitStopOverlay::VisitAsync(Context().Ui()));
}

Task<> DiceGameOverlay::RenderInfoOverlay() {
    if (PlayerOf(Context().User())->DiceInfoOverlayDisabled) co_return;
    // Reported before the overlay opens, so it does not depend on how the player leaves it.
    co_await _diceService->DiceInfoOverlayShown();
    co_await Context().Ui().OpenOverlayAsync<DiceInfoOverlay>();
}

// ---- Counters

void DiceGameOverlay::OnTimerIntervalLoop() {
    const Engine::Duration left = _event->TimeLeft(*_timeService);
    // Once the time is up, the text stays as it was last set.
    if (left.TotalSeconds() > 0.0)
        _timerText->SetText(
            Engine::Format(Context().Localization().GetString("dice_timer"), _timeService->DefaultFormat(left)));
}

Task<> DiceGameOverlay::OnIntervalLoop() {
    // Only below DiceMaxCount do dice refill: with a maximum of 10, a player who holds 10 sees no
    // timer, and the service is not asked.
    const bool isRefilling = PlayerOf(Context().User())->Collectables.Safe(CollectableType::SimpleDice) <
                             ParamsOf(Context().Params())->Dices->Settings->DiceMaxCount;
    _simpleDiceTimerText->Object().SetActive(isRefilling);
    if (!isRefilling) co_return;
    const Engine::Duration next = co_await _diceService->NextDiceAfterAsync();
    _simpleDiceTimerText->SetText(
        Engine::Format(Context().Localization().GetString("next_ticket_timer"), _timeService->DefaultFormat(next)));
    co_await _diceService->RefreshDicesAsync();
}

void DiceGameOverlay::RefreshCounters() {
    // Shows what the player has without the winnings still to be revealed: 150 Soft held with 50
    // of them unseen reads 100.
    const CompositeCollectable held = PlayerOf(Context().User())->Collectables.Decrease(_unseen);
    for (const CollectableType type : {CollectableType::Soft, CollectableType::Hard, CollectableType::Tickets})
        _collectablesBehaviour->UpdateAmount(type, held.Safe(type));
    _simpleDiceAmount->SetText(Engine::Format("{0}/{1}", held.Safe(CollectableType::SimpleDice),
                                              ParamsOf(Context().Params())->Dices->Settings->DiceMaxCount));
    _magicDiceAmount->SetText(Engine::Format("x{0}", held.Safe(CollectableType::MagicDice)));
}

// ---- Moves

Task<> DiceGameOverlay::OnActionClick() {
    // Take gives nothing while another turn is held, so clicks during a move are dropped. The turn
    // lasts until this coroutine ends, with the roll, the move and its rewards inside it.
    const auto turn = _moving.Take();
    if (!turn) co_return;
    if (PlayerOf(Context().User())->Collectables.Safe(CollectableType::SimpleDice) > 0) {
        _onActionClickSubject.Emit();
        co_await MoveAsync(DiceType::Simple, co_await _diceRollLayout->RollDiceAsync());
    } else {
        co_await Context().Ui().OpenOverlayAsync<NotEnoughSimpleDiceOverlay>();
    }
}

Task<> DiceGameOverlay::OnMagicDiceClick() {
    const auto turn = _moving.Take();
    if (!turn) co_return;
    const Engine::Ref<MagicDiceOverlay> screen = co_await Context().Ui().OpenOverlayAsync<MagicDiceOverlay>();
    // This turn ends once the overlay is open and subscribed to. The selection comes later and
    // therefore takes a turn of its own.
    screen->SelectListener().Subscribe(*this, [this](int number) -> Task<> {
        const auto turn = _moving.Take();
        if (!turn) co_return;
        co_await MoveAsync(DiceType::Magic, number);
    });
}

Task<> DiceGameOverlay::MoveAsync(DiceType dice, int number) {
    // Without a move from the service, nothing is shown and the counters stay as they are.
    const std::optional<DiceMove> move = co_await _diceService->MoveAsync(dice, number, _event->Socket->Id);
    if (!move) co_return;
    // Runs however the coroutine ends, so no winnings stay hidden from the counters. They are
    // refreshed only if the screen is still there.
    const Engine::ScopeGuard seen([this] {
        _unseen = {};
        if (IsAlive()) RefreshCounters();
    });
    // Set before the board starts to move. Rewards from a tile's own screen are not known yet;
    // they arrive with the result of Move.
    _unseen = Sum(move->Rewards());
    RefreshCounters();
    const List<DiceReward> rewards = co_await _diceBehaviour->Move(*move);
    co_await ShowCollectableRewards(rewards);
    // They are owed since the throw, and whoever opens owed boxes first opens them.
    if (std::ranges::any_of(rewards, [](const auto& reward) { return reward->BoxId.has_value(); }))
        co_await _boxesUiService->OpenOwedAsync(Lumo::OpenType::Stack);
    // Comes last, so the amounts held are read after the rewards and boxes have been shown.
    RollResultEvent(dice, number, rewards);
}

// The list is a copy: erasing from it leaves the caller's boxes and flags in place for the steps
// that follow. Flags have already been shown by the progress view during the move.
Task<> DiceGameOverlay::ShowCollectableRewards(List<DiceReward> rewards) {
    std::erase_if(rewards, [](const Shared<DiceReward>& reward) {
        return !reward->Collectable || reward->Collectable->Type == CollectableType::Flags;
    });
    // With only flags or boxes no screen opens, and the guard in MoveAsync brings the counters up
    // to date.
    if (rewards.empty() || !IsAlive()) co_return;
    const auto screen =
        co_await Context().Ui().OpenOverlayAsync<DiceRewardsOverlay>(Share(DiceRewardsContext{.Rewards = rewards}));
    co_await screen->ClosedAsync();
    // The game screen can be gone by the time the rewards are closed.
    if (!IsAlive()) co_return;
    // Cleared before refreshing, so the counters jump to the full amounts. Append then gets one
    // sum for each type, not one call for each reward.
    _unseen = {};
    RefreshCounters();
    for (const Collectable& reward : Sum(rewards))
        _collectablesBehaviour->Append(reward.Type, reward.Amount);
}

void DiceGameOverlay::RollResultEvent(DiceType dice, int number, const List<DiceReward>& rewards) {
    const Shared<Properties> player = PlayerOf(Context().User());
    const auto held = [&player](CollectableType type) { return player->Collectables.Safe(type); };
    const CompositeCollectable sum = Sum(rewards);
    // A player without a DiceIndex is reported with a roll count of 1. The rewards are the
    // unfiltered ones, so flags are in the sum.
    Context().Analytics().Event(Services::MetaDiceRollResult(
        player->DiceIndex ? player->DiceIndex->RollCount : 1, dice, held(CollectableType::SimpleDice),
        held(CollectableType::MagicDice), number, {sum.begin(), sum.end()}, held(CollectableType::Flags)));
}

// ---- The rest

Task<> DiceGameOverlay::OnShopButtonClick() {
    // Does nothing while a throw is being played, so the screen is not left in the middle of a
    // move.
    const auto turn = _moving.Take();
    if (!turn) co_return;
    co_await CloseAsync();
    co_await _tabsService->SelectAsync({.Type = TabType::Shop, .CollectableType = CollectableType::SimpleDice});
}

// Until the next touch.
void DiceGameOverlay::RenderHint(Engine::Ref<BubbleHintView> bubble) {
    bubble->Render();
    Engine::SceneObject& object = bubble->Object();
    object.SetParent(&*_effectRoot);
    // Near the edges the bubble moves in, and its tail goes on pointing at the tile.
    const Engine::Rect rect = object.WorldRect();
    constexpr float Edge = 24.0f;
    // At most one side applies to a bubble that fits: a left edge at 10 gives 14 to the right, and
    // on a screen 1000 wide a right edge at 990 gives 14 to the left. Inside the margins both
    // terms are zero.
    const float shift =
        std::max(Edge - rect.Min().X, 0.0f) + std::min(Engine::Screen::Width() - Edge - rect.Max().X, 0.0f);
    object.SetPosition(object.Position() + Engine::Vector3{shift, 0.0f, 0.0f});
    // Moved back by the same amount, which cancels the shift for the tail.
    if (Engine::SceneObject* tail = object.Child("tail"))
        tail->SetAnchoredPosition(tail->AnchoredPosition() - Engine::Vector2{shift, 0.0f});
    // Lasts while the bubble is enabled, so hiding it also ends the check. The handle covers a
    // bubble that is destroyed first.
    Engine::EveryFrame().Subscribe(bubble->EnabledLife(), [bubble = Engine::Handle<BubbleHintView>(bubble)] {
        if (bubble && (Engine::Input::AnyKeyWentDown() || Engine::Input::TouchCount() > 0)) bubble->Hide();
    });
}

}
