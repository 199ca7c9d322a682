/*
 * Leads the player through one of three further pilot workouts, chosen by step. A fixed table
 * names the tutorial steps of each; the tutorial and roulette services decide whether the workout
 * is due, then the open screens and the current tab decide which button is lit. A call shows one
 * hint at most and returns false when nothing fits, so the way from the tab to the spin takes
 * several calls.
 */
#include "common/tabs_service.h"
#include "engine/input/input.h"
#include "framework/user_service.h"
#include "model/properties.h"
#include "screens/hub/lessons/main_tutorial_behaviour.h"
#include "screens/race/preview/low_meta_score_overlay.h"
#include "screens/roulette/roulette_overlay.h"
#include "services/roulette/roulette_service.h"
#include "services/tutorial/tutorial_service.h"

// Three more workouts, now over the pilot's page.
namespace Tavren::Scenes {

using namespace Models;
using Engine::Task;

Task<bool> MainTutorialBehaviour::TryPilotTutorial(int step) {
    struct Steps {
        Step First;  // that the player has completed
        Step GoToPilot;
        Step TapToTraining;
        Step TapToSpin;
    };
    // Each row starts where the one before ended: step 2 reads all[1], which builds on TapToSpin1
    // and ends with TapToSpin2.
    static constexpr Steps all[] = {
        {Step::PreviewSelectCar1, Step::GoToPilot1, Step::TapToTraining1, Step::TapToSpin1},
        {Step::TapToSpin1, Step::GoToPilot2, Step::TapToTraining2, Step::TapToSpin2},
        {Step::TapToSpin2, Step::GoToPilot3, Step::TapToTraining3, Step::TapToSpin3},
    };
    if (step < 1 || step > int(std::size(all))) co_return false;
    const Steps& steps = all[step - 1];
    if (!co_await _tutorialService->HasAvailableAsync(steps.First, steps.TapToSpin) ||
        !co_await _rouletteService->CanSpinAsync())
        co_return false;

    // Read after the waits above, because screens and tab can change while they run.
    const Screens screens(Context().Ui());
    const TabType tab = _tabsBehaviour->CurrentTab();
    if (screens.AreNone() && tab == TabType::Pilot)
        co_return co_await ShowAsync(At(_pilotBehaviour->Training1View().ActionButton(), steps.TapToTraining));
    if (const auto button = _tabsService->FindTabButton(TabType::Pilot);
        button && screens.AreNone() && tab != TabType::Research)
        co_return co_await ShowAsync(At(*button, steps.GoToPilot));
    // The warning's button is another way to the pilot, so it is shown under the same step as the
    // tab button.
    if (const auto* warning = screens.Find<Ui::LowMetaScoreOverlay>(); warning && screens.Count() == 2 && IsSmart())
        co_return co_await ShowAsync(At(warning->TrainButton(), steps.GoToPilot));
    if (const auto* training = screens.Only<Ui::RouletteOverlay>();
        training && tab == TabType::Pilot && training->SpinButton().IsUsable() && Engine::Input::IsLive())
        co_return co_await ShowAsync(LastAt(training->SpinButton(), steps.TapToSpin));
    co_return false;
}

}
