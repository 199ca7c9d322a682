/*
 * Points a player with few cups to a better car while the race preview is open. Two ways are tried
 * in order: if IsSmart() holds and there is a tutorial event, the hint leads towards that event;
 * otherwise it lights a recommended car that is not yet selected. Both pick a cell with FindCell
 * and pass one hint to ShowAsync. HeldBack adds a nested hint tied to the preview's own action
 * button.
 */
#include <algorithm>

#include "engine/scene/world.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/properties.h"
#include "model/roulette.h"
#include "model/values.h"
#include "screens/garage/car_level_up_overlay.h"
#include "screens/hub/lessons/main_tutorial_behaviour.h"
#include "screens/race/preview/race_preview_overlay.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/roulette/roulette_service.h"
#include "services/tutorial/tutorial_service.h"

// The car that suits the track, as long as the player has few cups.
namespace Tavren::Scenes {

using namespace Models;
using Engine::Ref;
using Engine::Task;
using Ui::CarViewBehaviour;

namespace {
// Below this number training still comes first: with a spin possible, 3 spins mean train, 4 do
// not.
constexpr int LearnedSpins = 4;
// Below its picture stands what is said of the car.
constexpr TutorialPointerType AtCard = TutorialPointerType::Left;

// Gives the first match in list order, or null if the list is empty or nothing fits, so a caller
// can go on to a weaker condition.
template <class Condition>
Ref<CarViewBehaviour> FindCell(const Ui::RacePreviewOverlay& preview, Condition condition) {
    const auto& cells = preview.CarListView().Views();
    const auto found = std::ranges::find_if(cells, condition);
    return found == cells.end() ? nullptr : *found;
}
}

// Who wants to race all the same is shown the better way first.
Shared<TutorialSubStepContext> MainTutorialBehaviour::HeldBack(Ui::RacePreviewOverlay& preview, Engine::Button& button,
                                                               Step step) {
    return TutorialSubStepContext::Builder()
        .Button(preview.ActionButton())
        .Callback([cars = Engine::Handle(&preview.CarListView())] {
            // The callback can outlive the list, so it holds a handle and tests it first.
            if (cars) cars->ScrollToBegin();
        })
        .Context(At(button, step)
                     .PointerType(AtCard)
                     .OverlayType(TutorialOverlayType::Circle)
                     .NoticeType(TutorialNoticeType::Bubble)
                     .WithEffect(true)
                     .Build())
        .Build();
}

// The cup limit itself already ends the lesson: MaxCups equal to SelectCarCupsCount returns false.
Task<bool> MainTutorialBehaviour::TryRacePreviewTutorial() {
    if (Me()->MaxCups >= Values()->SelectCarCupsCount) co_return false;
    const Screens screens(Context().Ui());
    auto* preview = screens.Find<Ui::RacePreviewOverlay>();
    if (!preview) co_return false;
    // Since the preview was found, a count of 1 means that no other screen is open with it.
    const bool isAlone = screens.Count() == 1;

    if (IsSmart() && !preview->IsEvent() && co_await _eventsService->FindTutorialSocketAsync()) {
        // Only a car that can be won now is worth waiting for.
        const bool canWin = Me()->Collectables.Safe(CollectableType::Tickets) > 0 &&
                            co_await _progressService->HasUnlockedTab(TabType::Events);
        Ref<CarViewBehaviour> prize =
            FindCell(*preview, [](const auto& cell) { return cell->Car()->Id == TutorialCarId; });
        if (!prize) prize = FindCell(*preview, [](const auto&) { return true; });  // the preview lists a few cars only
        if (isAlone && canWin && prize)
            co_return co_await ShowAsync(
                Builder()
                    .FocusButton(prize->ActionButton())
                    .PointerType(TutorialPointerType::None)
                    .SubContext(HeldBack(*preview, prize->ActionButton(), Step::OutsideEventsSelectCar)));
        // Other cars' screens don't have it.
        if (const auto* car = screens.Find<Ui::CarLevelUpOverlay>();
            car && screens.Count() == 2 && car->EventButton().Object().IsActive())
            co_return co_await ShowAsync(At(car->EventButton(), Step::OutsideGoToEvents));
    }
    if (!isAlone) co_return false;

    // Any good pick will do.
    const std::string selectedId = (co_await _carService->SelectedAsync())->Id;
    // Three tries, from best to weakest: the selected car if it is recommended, then the first
    // recommended one, then simply the first. If the first try succeeds, there is nothing to teach
    // and the id check below ends the lesson.
    Ref<CarViewBehaviour> cell =
        FindCell(*preview, [&](const auto& one) { return one->Recommended() && one->Car()->Id == selectedId; });
    if (!cell) cell = FindCell(*preview, [](const auto& one) { return one->Recommended(); });
    if (!cell) cell = FindCell(*preview, [](const auto&) { return true; });
    if (!cell) co_return false;  // they come in a moment, and say so
    co_await Engine::WaitFrame();
    // The cell may have been destroyed during the frame just waited for.
    if (!cell) co_return false;
    // Old marks go before the id check, so they also vanish when the player has already selected
    // the good pick.
    for (const auto& one : preview->CarListView().Views())
        one->RenderAvailable(false);
    if (cell->Car()->Id == selectedId) co_return false;
    cell->RenderAvailable(true);

    // The numbered lesson step is used only with exactly three cars listed and the step still due;
    // otherwise the same hint runs as OutsideSelectCar.
    const bool isLesson =
        (co_await _carService->ListAsync(false)).size() == 3 &&
        co_await _tutorialService->HasAvailableAsync(Step::PreviewSelectCar1, Step::PreviewSelectCar2);
    Builder step = At(cell->ActionButton(), isLesson ? Step::PreviewSelectCar2 : Step::OutsideSelectCar);
    step.PointerType(AtCard);
    // Training comes before the choice of a car.
    const Shared<RouletteIndex> roulette = Me()->RouletteIndex;
    // A player without a stored index counts as having 0 spins.
    const bool shallTrain =
        co_await _rouletteService->CanSpinAsync() && (roulette ? roulette->SpinCount : 0) < LearnedSpins;
    // While training is pending, the hint on the car stands alone and the preview's action button
    // gets no nested one.
    if (IsSmart() && !shallTrain)
        step.SubContext(HeldBack(*preview, cell->ActionButton(), Step::OutsideSelectCarForced));
    co_return co_await ShowAsync(step);
}

}
