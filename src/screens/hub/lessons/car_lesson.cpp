/*
 * Leads the player from another tab to the garage, there to the cell of the second car, then to
 * its level up button, and in the overlay to the confirming one. Each call works out the place
 * anew from the selected car, the tab and the open overlays, and shows one step at most. The
 * confirming tap completes the lesson and goes back to the hub.
 */
#include <algorithm>

#include "common/tabs_service.h"
#include "model/car.h"
#include "screens/garage/car_level_up_overlay.h"
#include "screens/hub/lessons/main_tutorial_behaviour.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/tutorial/tutorial_service.h"

// The second car: select it and raise its level. What it does stands above the buttons, so the hand comes from below.
namespace Tavren::Scenes {

using namespace Models;
using Engine::Task;

Task<bool> MainTutorialBehaviour::TryCarTutorial() {
    if (!co_await _tutorialService->HasAvailableAsync(Step::GoToRace, Step::TapToCarConfirm)) co_return false;
    const Shared<Car> second = co_await _carService->FindByIndexAsync(1);
    const List<Car> owned = co_await _carService->ListAsync(false);
    if (!second) co_return false;
    // Any owned car above level 1 will do, not just the second: levels 2 and 1 end the lesson as
    // well as 1 and 2.
    if (std::ranges::any_of(owned, [](const auto& car) { return car->Level > 1; })) {  // found out without a hand
        co_await _tutorialService->CompleteAsync(Step::TapToCarConfirm);
        co_return false;
    }
    const Shared<Car> selected = co_await _carService->SelectedAsync();
    const Shared<CarLevel> next = (co_await _carService->DescribeLevelAsync(selected))->Next;

    const Screens screens(Context().Ui());
    const TabType tab = _tabsBehaviour->CurrentTab();
    if (screens.AreNone() && tab == TabType::Garage) {
        // With the second car already selected, the step at its cell is left out.
        if (selected->Id == second->Id)
            co_return co_await ShowAsync(At(_garageBehaviour->LevelUpView().ActionButton(), Step::TapToCarLevelUp)
                                             .PointerType(TutorialPointerType::Up));
        const auto& cells = _garageBehaviour->ListView().Views();
        // Cells are matched by car id. If the car has no cell yet, the method ends with false and
        // the next lesson gets its turn.
        const auto cell =
            std::ranges::find(cells, second->Id, [](const Ui::CarViewBehaviour* view) { return view->Car()->Id; });
        if (cell != cells.end()) co_return co_await ShowAsync(At((*cell)->ActionButton(), Step::TapToSelectCar));
    } else if (screens.AreNone() && tab != TabType::Research) {
        // A hand at a locked door would help nobody.
        const auto button = _tabsService->FindTabButton(TabType::Garage);
        // The button can exist while its tab is still locked, so both are asked.
        if (button && co_await _progressService->HasUnlockedTab(TabType::Garage))
            co_return co_await ShowAsync(At(*button, Step::GoToGarage));
    } else if (const auto* levelUp = screens.Only<Ui::CarLevelUpOverlay>();
               levelUp && next && selected->Count >= next->RequiresCount) {
        // Shown only if there is a next level and the car has enough for it: with a RequiresCount
        // of 10, a Count of 9 shows nothing and 10 brings the hand.
        co_return co_await ShowAsync(At(levelUp->LevelUpButton(), Step::TapToCarConfirm)
                                         .PointerType(TutorialPointerType::Up)
                                         .Callback(Later([](MainTutorialBehaviour& self) {
                                             // The inner lambda is a coroutine and gets the hub as
                                             // a parameter, not as a capture. Captures live in the
                                             // lambda object, which is gone once this statement
                                             // ends, while parameters are kept in the coroutine's
                                             // frame.
                                             Engine::Start([](MainTutorialBehaviour& hub) -> Task<> {
                                                 // Awaited before the tab changes, so that a look set
                                                 // off by the switch finds the lesson already
                                                 // completed and doesn't start it again.
                                                 co_await hub.Complete(Step::TapToCarConfirm);
                                                 co_await hub._tabsService->SelectAsync({.Type = TabType::Hub});
                                             }(self));
                                         })));
    }
    co_return false;
}

}
