#include <utility>

#include "common/tabs_service.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/user_service.h"
#include "model/properties.h"
#include "screens/hub/lessons/main_tutorial_behaviour.h"
#include "screens/rewards/pilot_upgrade_result_overlay.h"
#include "screens/roulette/roulette_overlay.h"
#include "services/roulette/roulette_service.h"
#include "services/tutorial/tutorial_service.h"

// After the very first race: the pilot's first workout, and on to the next race.
namespace Tavren::Scenes {

using namespace Models;
using Engine::Task;

namespace {
constexpr double FirstLook = 1.8;  // seconds in the light, while the first race's coins arrive
}

Task<bool> MainTutorialBehaviour::TryPilotLockTutorial() {
    const Shared<RouletteIndex> roulette = Me()->RouletteIndex;
    const bool hasSpun = roulette && roulette->SpinCount >= 1;
    bool isBeforeSpin = co_await _tutorialService->HasAvailableAsync(Step::None, Step::TapToSpinLock);
    if (isBeforeSpin && hasSpun) {  // before the hand was there, or in a game that ended just then
        co_await _tutorialService->CompleteAsync(Step::TapToSpinLock);
        isBeforeSpin = false;
    }
    const bool isBeforeRace = co_await _tutorialService->HasAvailableAsync(Step::TapToSpinLock, Step::GoToRace);

    // Who has trained has seen enough of the roulette: as long as there is something to learn, the way leads on.
    if (const Screens screens(Context().Ui()); hasSpun && screens.Find<Ui::PilotUpgradeResultOverlay>())
        if (auto* training = screens.Find<Ui::RouletteOverlay>()) co_await training->CloseAsync();
    if (!isBeforeSpin && !isBeforeRace) co_return false;

    const Screens screens(Context().Ui());
    const bool canSpin = co_await _rouletteService->CanSpinAsync();
    const auto lit = [](Builder step) { return step.OverlayType(TutorialOverlayType::Circle).WithEffect(true); };
    if (isBeforeSpin && canSpin) {
        if (const auto tab = _tabsService->FindTabButton(TabType::Pilot); tab && screens.AreNone()) {
            if (!std::exchange(_hasArrived, true)) {
                const Engine::InputGuard guard;
                co_await Engine::Delay(FirstLook);
                if (!IsAlive()) co_return false;
            }
            co_return co_await ShowAsync(lit(At(*tab, Step::GoToPilotLock)));
        }
        if (const auto* training = screens.Only<Ui::RouletteOverlay>())
            co_return co_await ShowAsync(lit(LastAt(training->SpinButton(), Step::TapToSpinLock)));
    }
    if (isBeforeRace && !canSpin && screens.AreNone() && _tabsBehaviour->CurrentTab() == TabType::Hub)
        if (const auto play = _tabsService->FindPlayButton())
            co_return co_await ShowAsync(LastAt(*play, Step::GoToRace));
    co_return false;
}

}
