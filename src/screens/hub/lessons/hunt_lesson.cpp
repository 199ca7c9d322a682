/*
 * Leads to the pilot page, from there into the hunt and to a box in it, provided the player has
 * the cups and keys for that. Like the dice lesson, it ends through a stream of the overlay and
 * not through the hand's callback.
 */
#include "common/tabs_service.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "model/hunt.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "screens/hub/lessons/main_tutorial_behaviour.h"
#include "screens/hunts/hunt_overlay.h"
#include "services/tutorial/tutorial_service.h"

// The hunt, up to its first box.
namespace Tavren::Scenes {

using namespace Models;
using Engine::Task;

// AutoComplete uses this test too, so a change here also changes whose tutorial is ended before a
// race. Reaching the number of cups exactly is enough; the keys must cover the price of one box.
bool MainTutorialBehaviour::HasKeysForHunt() const {
    const int price = ParamsOf(Context().Params())->Hunts->Settings->OpenBoxKeysAmount;
    return Me()->MaxCups >= Values()->PilotTraining2StartFrom &&
           Me()->Collectables.Enough({{CollectableType::Keys, price}});
}

Task<bool> MainTutorialBehaviour::TryHuntTutorial() {
    if (!co_await _tutorialService->HasAvailableAsync(Step::TapToDiceRoll, Step::TapToHuntBox) || !HasKeysForHunt())
        co_return false;
    const Screens screens(Context().Ui());
    const TabType tab = _tabsBehaviour->CurrentTab();
    if (screens.AreNone() && tab == TabType::Pilot)
        co_return co_await ShowAsync(At(_pilotBehaviour->Training2View().ActionButton(), Step::TapToHunt));
    // The pilot tab without overlays has been dealt with above, so this is for the other tabs,
    // except research. With an overlay open it is passed over, and the hunt is looked for below.
    if (const auto button = _tabsService->FindTabButton(TabType::Pilot);
        button && screens.AreNone() && tab != TabType::Research)
        co_return co_await ShowAsync(At(*button, Step::GoToPilotHunt));
    auto* hunt = screens.Only<Ui::HuntOverlay>();
    if (!hunt) co_return false;
    // Stays subscribed even if ShowAsync finds no place for the hand.
    CompleteWith(hunt->ClickAnyListener(), Step::TapToHuntBox);
    co_return co_await ShowAsync(Builder().Step(Step::TapToHuntBox).FocusButton(hunt->SocketView().ActionButton()));
}

}
