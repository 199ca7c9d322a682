/*
 * Lets the player throw two dice until the service pays a reward or the throws run out, then
 * closes. VisitAsync is the way in: it opens the overlay, listens for the reward that
 * OnActionClick emits, and hands it back after closing. The service decides whether a throw wins;
 * _rollsLeft here drives the text and the closing.
 */
#include "screens/dice/dice_pit_stop_overlay.h"

#include <algorithm>

#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "framework/utils/game_object_extensions.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/dice/dice_service.h"

namespace Tavren::Ui {

BEHAVIOUR(DicePitStopOverlay)

using namespace Models;

void DicePitStopOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &DicePitStopOverlay::OnActionClick);
}

Engine::Task<List<DiceReward>> DicePitStopOverlay::VisitAsync(Lumo::IUiService& ui) {
    const Engine::Ref<DicePitStopOverlay> screen = co_await ui.OpenOverlayAsync<DicePitStopOverlay>();
    // Shared between this coroutine and the subscription, and still an empty list if the overlay
    // closes without a win.
    const auto won = std::make_shared<List<DiceReward>>();
    screen->RewardListener().Subscribe(*screen, [won](const List<DiceReward>& rewards) { *won = rewards; });
    co_await screen->ClosedAsync();
    co_return *won;
}

Engine::Task<> DicePitStopOverlay::RenderAsync(Shared<UnitRef>) {
    // A saved count above zero is taken up again; with no board, or a count of zero, the amount
    // from the settings applies.
    const Shared<DiceIndex> board = PlayerOf(Context().User())->DiceIndex;
    _rollsLeft = board && board->PitStopRolls > 0 ? board->PitStopRolls
                                                  : ParamsOf(Context().Params())->Dices->Settings->PitStopRollsAmount;
    RenderChances();
    Utils::GameObjectExtensions::LoopBounce(_tapText);
    return {};
}

void DicePitStopOverlay::RenderChances() {
    _chancesText->SetText(
        Engine::Format(Context().Localization().GetString("dice_pit_stop_chances"), std::max(_rollsLeft, 0)));
}

Engine::Task<> DicePitStopOverlay::OnActionClick() {
    // A click during a throw ends here, because the button stays disabled until the guard below
    // runs.
    if (!_actionButton->Interactable()) co_return;
    _actionButton->SetInteractable(false);
    _tapText->Object().SetActive(false);
    const Engine::ScopeGuard ready([this] {
        _actionButton->SetInteractable(true);
        _tapText->Object().SetActive(true);
        Utils::GameObjectExtensions::LoopBounce(_tapText);
    });
    // Counted before the dice land: with one throw left the text shows 0 during the roll, and a
    // miss then closes the overlay.
    --_rollsLeft;
    RenderChances();
    const auto [first, second] = co_await _dicesView->RollDices();
    if (const Shared<DiceReward> reward = co_await _diceService->PayPitStopAsync(first, second)) {
        // Must come before the close, since VisitAsync reads its list as soon as the overlay has
        // closed.
        _onRewardsSubject.Emit({reward});
        co_await _dicesView->HighlightTopFacesAsync();
        co_await CloseAsync();
    } else if (_rollsLeft < 1) {
        co_await CloseAsync();
    }
}

}
