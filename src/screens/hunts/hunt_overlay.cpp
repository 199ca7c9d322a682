/*
 * Runs the wall of boxes from the tap to the last reward seen. A tap takes the latch, checks time
 * and keys, opens the box through the hunt service, then lets the player choose and pays the
 * result. While the latch is held, RenderAsync just redraws; once it is free, a refresh may
 * resume, start a step or show the final reward. The wall is drawn from the player's HuntIndex,
 * which is read anew for each draw, and a timer watches for the step's end.
 */
#include "screens/hunts/hunt_overlay.h"

#include <algorithm>

#include "common/tabs_service.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/user_service.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/buying/shop_keys_offer_overlay.h"
#include "screens/hunts/hunt_choice_overlay.h"
#include "screens/hunts/hunt_info_overlay.h"
#include "screens/hunts/hunt_rewards_overlay.h"
#include "screens/parts/box_info_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/garage/pilot_service.h"
#include "services/hunts/hunt_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntOverlay)

using namespace Models;
using Engine::Ready;
using Engine::Task;

HuntOverlay::HuntOverlay() = default;
HuntOverlay::~HuntOverlay() = default;

void HuntOverlay::OnInjectComplete() {
    _specialBoxButton->ClickListener().Subscribe(*this, &HuntOverlay::OnOpenSpecialBoxHandler);
    _progressView->InfoClickListener().Subscribe(*this, &HuntOverlay::OnInfoClickHandler);
    _progressView->BoxClickListener().Subscribe(*this, &HuntOverlay::OnBoxClickHandler);
    for (HuntSocketView* tile : _sockets)
        tile->ClickListener().Subscribe(*this, &HuntOverlay::OnSocketClickHandler);
    // The dice board that lies over it leads there, too.
    _tabsService->TabChangedListener().Subscribe(
        *this, [this](TabType tab) { return tab == TabType::Shop ? CloseAsync() : Task<>(); });
}

void HuntOverlay::OnDisable() {
    OverlayBehaviour::OnDisable();
    // No timer runs while the overlay is disabled; RenderProgress sets it up again only when
    // active.
    _expiry.Clear();
}

std::vector<CollectableType> HuntOverlay::NeededCollectables() const {
    return {CollectableType::Keys, CollectableType::Soft, CollectableType::Hard};
}

Shared<HuntIndex> HuntOverlay::Hunt() const {
    // An empty hunt stands in for a missing one, so callers need no null test. It belongs to
    // nobody: changes to it would be lost.
    const Shared<HuntIndex> hunt = PlayerOf(Context().User())->HuntIndex;
    return hunt ? hunt : Share(HuntIndex());
}

// ---- What is seen

void HuntOverlay::Refresh() {
    // Close listeners and scope guards may get here after the overlay is gone. The render is
    // virtual, so the idol hunt fits its boxes again as well.
    if (IsAlive()) Engine::Start(RenderAsync(nullptr));
}

Task<> HuntOverlay::RenderAsync(Shared<UnitRef>) {
    // Starting a step here would replace the boxes whose rewards are still being shown.
    if (!_opening.IsTaken()) {
        co_await _huntService->ResumeAsync();
        const bool isIdols = ParamsOf(Context().Params())->Hunts->Settings->Type == HuntType::Idols;
        co_await (isIdols ? _huntService->StartIdolsAsync() : _huntService->StartKeysAsync());
        // A finished hunt has no wall to draw, just the layout with the special box.
        if (Hunt()->Completed) co_return SetState(HuntStepType::Reward);
    }
    co_await RenderProgress();
}

Task<> HuntOverlay::RenderProgress() {
    const Shared<HuntIndex> hunt = Hunt();
    SetState(hunt->Type);
    // Goes over the tiles, not the boxes: with 8 boxes, tiles 0 to 7 keep their places and later
    // ones vanish with their parents.
    for (std::size_t i = 0; i < _sockets.size(); ++i) {
        HuntSocketView& tile = *_sockets[i];
        const bool isUsed = i < hunt->Sockets.size();
        const std::string id = isUsed ? hunt->Sockets[i]->Id : "";
        const bool isAvailable = isUsed && !HuntExtensions::IsOpened(*hunt, id);
        tile.Initialize(id);
        tile.SetAvailable(isAvailable);
        tile.Object().SetActive(isAvailable);
        tile.Object().Parent()->SetActive(isUsed);  // an opened box leaves a gap
    }
    co_await _progressView->RenderAsync();
    co_await _contentsView->RenderAsync();
    // Dropped before the check below, so that no old timer is left when the step is over or the
    // overlay inactive.
    _expiry.Clear();
    // The clock is asked, since no timer of the game runs while the computer sleeps.
    if (IsActiveAndEnabled() && !co_await IsOverAsync())
        _expiry =
            Engine::Every(1.0, [this] { Engine::Start(RefreshWhenOverAsync()); }, false, Engine::TimerClock::Unscaled);
}

Ready<bool> HuntOverlay::IsOverAsync() {
    co_return co_await _huntService->TimeLeftAsync() <= Engine::Duration();
}

Task<> HuntOverlay::RefreshWhenOverAsync() {
    // The refresh leads to RenderAsync, which starts the next step unless a box is being opened.
    if (co_await IsOverAsync()) Refresh();
}

void HuntOverlay::SetState(HuntStepType type) {
    _rewardLayout->SetActive(type == HuntStepType::Reward);
    _progressLayout->SetActive(type != HuntStepType::Reward);
    const auto own = FindBy(_backgrounds, &HuntBackgroundView::Type, type);
    // Needs at least one background in the scene.
    const HuntBackgroundView* shown = own ? own : _backgrounds[0];
    for (HuntBackgroundView* background : _backgrounds)
        background->Root().SetActive(background == shown);
}

// ---- A box is opened

Task<bool> HuntOverlay::HasEnoughAsync() {
    if (co_await _huntService->HasEnoughAsync()) co_return true;
    // With a price of 10 keys and 4 owned, the offer is opened for 6.
    const int missing = ParamsOf(Context().Params())->Hunts->Settings->OpenBoxKeysAmount -
                        PlayerOf(Context().User())->Collectables.Safe(CollectableType::Keys);
    const auto offer = co_await Context().Ui().OpenOverlayAsync<ShopKeysOfferOverlay>(Share(NotEnoughContext{missing}));
    offer->CloseListener().Subscribe(*this, &HuntOverlay::Refresh);
    // The offer is still open at this point, so keys bought in it serve a later tap, not this one.
    co_return false;
}

Task<> HuntOverlay::OnSocketClickHandler(std::string id) {
    const auto tile = FindBy(_sockets, &HuntSocketView::Id, id);
    // Unused tiles carry an empty id, and the lookup would find one of them.
    if (id.empty() || !tile || HuntExtensions::IsOpened(*Hunt(), id)) co_return;
    auto turn = _opening.Take();
    // A second tap during an opening is dropped, not queued.
    if (!turn) co_return;
    // Runs on every way out, exceptions included. The latch has to be released before the refresh,
    // or the render would find it taken and start no new step.
    const Engine::ScopeGuard seen([&] {
        turn.Release();
        Refresh();
    });
    // Time comes before keys, so that no keys are offered for a step that has ended.
    if (co_await IsOverAsync() || !co_await HasEnoughAsync()) co_return;
    _onClickAnySubject.Emit();
    co_await BurstAsync(*tile);
    co_await RenderRewardsAsync(id);
}

Task<> HuntOverlay::BurstAsync(HuntSocketView& tile) {
    // Lives as long as this method, so it is gone before the choices need the player's taps.
    const Engine::InputGuard guard;
    co_await _huntService->OpenBoxAsync(tile.Id(), tile.KeyTarget());
    co_await tile.RenderCompleteAsync();
    // The latch is still held, so this redraws the wall without starting a step.
    co_await RenderAsync(nullptr);
    if (!HuntExtensions::IsStepWon(*Hunt(), *ParamsOf(Context().Params())->Hunts->Settings)) co_return;
    co_await _huntService->StepCompleteAsync();
    co_await _huntService->CompleteAsync();
}

Task<> HuntOverlay::RenderRewardsAsync(std::string id) {
    // Read after the burst: the opened box must still be in the hunt here, even if it has just won
    // the step.
    const Shared<HuntIndex> hunt = Hunt();
    const auto socket = FindBy(hunt->Sockets, &HuntSocket::Id, id);
    if (!socket) throw Engine::InvalidOperationException("The hunt has no box " + id + ".");
    Shared<BoxResult> result = socket->Result;
    // Works on a copy, since the erasing below must not take steps out of the result that is paid.
    List<BoxRewardStepResult> steps = result->Steps;
    std::erase_if(steps, [](const Shared<BoxRewardStepResult>& step) { return step->Choices.empty(); });
    if (steps.empty()) {
        co_await _huntService->PayAsync(id, result);
        co_return co_await RenderRewardsOverlayAsync(result);
    }

    // Opened once and empty; the loop renders one choice after another into it.
    const auto choices = co_await Context().Ui().OpenOverlayAsync<HuntChoiceOverlay>(Shared<ChoiceContext>());
    Shared<Pilot> pilot = co_await _pilotService->CurrentAsync();
    // Three steps with choices show 3, 2 and 1.
    int left = int(steps.size());
    for (const Shared<BoxRewardStepResult>& step : steps) {
        // Each step has its own completion, so a listener left from an earlier step cannot answer
        // the current one. Both listeners are in place before the choice is drawn.
        const Engine::Completion<Shared<BoxRewardStepResult>> choice;
        choices->ClickListener().Subscribe(*choices, [choice](const auto& picked) { choice.Succeed(picked); });
        // Whoever leaves takes the first of each.
        choices->CloseListener().Subscribe([choice] { choice.Succeed(nullptr); });
        co_await choices->RenderAsync(Share(ChoiceContext{left--, true, step, pilot}));
        const Shared<BoxRewardStepResult> picked = co_await choice.Task();
        if (!picked) break;
        result = co_await _boxesService->ApplyChoiceAsync(result, picked);
        // The next choice is then drawn for a pilot who already has these points.
        if (picked->Reward->Surface) pilot = co_await _pilotService->ApplySurfaceAsync(pilot, picked->Reward->Surface);
    }
    // Settles the result after the loop, whether the player picked to the end or left early;
    // paying has to wait for it.
    result = co_await _boxesService->DecideAsync(result);
    co_await _huntService->PayAsync(id, result);
    // Not awaited yet: it ends when the player closes the rewards, and until then the choices
    // would stay open.
    const Task<> rewards = RenderRewardsOverlayAsync(result);
    co_await Engine::WaitFrame();
    co_await choices->CloseAsync();
    co_await rewards;
}

Task<> HuntOverlay::RenderRewardsOverlayAsync(Shared<BoxResult> result) {
    // The reward has been paid by now, so a closed overlay costs the player only the display.
    if (!IsAlive()) co_return;
    HuntRewardsContext context{{result->Collectables.begin(), result->Collectables.end()}, {}, {}};
    for (const Shared<BoxRewardStepResult>& step : result->Steps) {
        // Leaves out fixed rewards of a pool and steps without a reward.
        if (step->Pool->Reward || !step->Reward) continue;
        if (step->Reward->Car) context.Cars.push_back(step->Reward->Car);
        if (step->Reward->Surface) context.Surfaces.push_back(step->Reward->Surface);
    }
    const auto rewards = co_await Context().Ui().OpenOverlayAsync<HuntRewardsOverlay>(Share(std::move(context)));
    // Waiting for the close keeps the latch held until the player has seen the rewards.
    co_await rewards->ClosedAsync();
}

// ---- The rest

// The player is owed the box from the same change on that ends the hunt.
Task<> HuntOverlay::OnOpenSpecialBoxHandler() {
    if (!Hunt()->Completed) co_return;
    // The same latch as for the boxes on the wall, so the two kinds of opening exclude each other.
    auto turn = _opening.Take();
    if (!turn) co_return;
    const Engine::ScopeGuard seen([&] {
        turn.Release();
        Refresh();
    });
    // The box is fetched and applied before the reset; if either fails, the hunt stays completed
    // and can be tried again.
    const Shared<BoxResult> result = co_await _boxesService->ApplyAsync(co_await _huntService->SpecialBoxAsync());
    co_await _huntService->ResetAsync();
    co_await _boxesUiService->OpenAsync(
        BoxResultContext::Builder().Result(result).SourceType(BoxSourceType::Hunts).Build(), Lumo::OpenType::Stack);
}

Task<> HuntOverlay::OnBoxClickHandler() {
    co_await Context().Ui().OpenOverlayAsync<BoxInfoOverlay>(co_await _huntService->SpecialBoxAsync());
}

Task<> HuntOverlay::OnInfoClickHandler() {
    const auto info = co_await Context().Ui().OpenOverlayAsync<HuntInfoOverlay>();
    // The dice board can be reached from there, so the wall is drawn anew afterwards.
    info->CloseListener().Subscribe(*this, &HuntOverlay::Refresh);
}

}
