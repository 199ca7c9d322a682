/*
 * Leads to the card of the dice event and then to the spin button on its board. The lesson ends
 * through the game's own action stream and not through the hand's callback, so it is the action in
 * the game that counts.
 */
#include <algorithm>

#include "framework/user_service.h"
#include "model/event.h"
#include "model/find_by.h"
#include "model/properties.h"
#include "screens/dice/dice_game_overlay.h"
#include "screens/hub/lessons/main_tutorial_behaviour.h"
#include "services/events/events_service.h"
#include "services/tutorial/tutorial_service.h"

// The dice board, up to the first throw.
namespace Tavren::Scenes {

using namespace Models;
using Engine::Task;

Task<bool> MainTutorialBehaviour::TryDiceTutorial() {
    if (!co_await _tutorialService->HasAvailableAsync(Step::GoToRaceFromEvent, Step::TapToDiceRoll)) co_return false;
    const List<EventSocket> sockets = co_await _eventsService->ListActiveAsync(true);
    const auto socket = FindBy(sockets, &EventSocket::VisualType, VisualType::Dice);
    if (!socket) co_return false;

    const Screens screens(Context().Ui());
    if (screens.AreNone() && _tabsBehaviour->CurrentTab() == TabType::Events) {
        const Ui::EventItemView* card = FindCard(socket);
        if (!card) co_return false;
        // A card already viewed gets the counted step. For one not yet viewed, the tap reports
        // nothing and only asks for another look, which then finds the next place to point at.
        if (socket->Viewed) co_return co_await ShowAsync(At(card->ActionButton(), Step::TapToDice));
        co_return co_await ShowAsync(
            Builder().FocusButton(card->ActionButton()).Callback(Later(&MainTutorialBehaviour::Render)));
    }
    // Its rules come first.
    auto* game = screens.Only<Ui::DiceGameOverlay>();
    // Until the player has that flag, an open board alone shows no hand.
    if (!game || !Me()->DiceInfoOverlayDisabled) co_return false;
    // Subscribed before ShowAsync, which waits some frames for the button to rest; an action
    // during that wait would be missed otherwise.
    CompleteWith(game->ActionClickListener(), Step::TapToDiceRoll);
    co_return co_await ShowAsync(Builder().Step(Step::TapToDiceRoll).FocusButton(game->SpinButton()));
}

}
