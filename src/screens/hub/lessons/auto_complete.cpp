/*
 * Ends lessons whose point the player has evidently reached without them. It gathers facts about
 * cars, boxes, dumbbells, events and keys, sets them against the stretches of the tutorial in a
 * table of rules, and asks the tutorial service about each rule whose fact holds. Only after all
 * rules have been asked are the found steps completed, in the order of the table.
 */
#include <algorithm>

#include "framework/user_service.h"
#include "model/box.h"
#include "model/box_result.h"
#include "model/event.h"
#include "model/properties.h"
#include "model/race.h"
#include "screens/hub/lessons/main_tutorial_behaviour.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/roulette/roulette_service.h"
#include "services/tutorial/tutorial_service.h"

// What happens to the lessons that a player has passed by.
namespace Tavren::Scenes {

using namespace Models;
using Engine::Task;

Task<> MainTutorialBehaviour::AutoComplete() {
    if (co_await _tutorialService->HasCompletedAsync()) co_return;
    // Indexes start at zero, so 1 is the second car and 2 the third.
    const bool hasSecondCar = co_await _carService->FindByIndexAsync(1) != nullptr;
    const bool hasThirdCar = co_await _carService->FindByIndexAsync(2) != nullptr;
    const List<EventSocket> events = co_await _eventsService->ListActiveAsync(true);
    const bool hasDice = std::ranges::any_of(events, IsBoard, &EventSocket::VisualType);
    const List<BoxSocket> boxes = co_await _boxesService->ListSocketsAsync();
    const bool hasBox = std::ranges::any_of(boxes, [](const auto& socket) { return socket->Box != nullptr; });
    const bool hasDumbbells = co_await _rouletteService->HasEnoughAsync();
    // The event of the lesson comes only to those who lose on its track, and only once. Others get to know the events
    // by themselves.
    const Shared<RaceIndex> races = Me()->RaceIndex;
    // The service is asked for the tutorial event only if the player has already raced in events;
    // without a race index the answer is simply false.
    const bool knowsEvents = races && races->Events > 0 && !co_await _eventsService->FindTutorialSocketAsync();

    // Holds is the fact that makes a lesson needless, From and To are the stretch the service is
    // asked about, and Stored is the step that gets completed. Stored differs from To only for the
    // hunt, which ends the whole tutorial.
    struct Rule {
        bool Holds;
        Step From;
        Step To;
        Step Stored;
    };
    // After the first row, each From is the To of an earlier row, so a changed step has to be
    // changed in both places. The second car counts twice: for the garage lesson and for the
    // choice in the preview.
    const Rule rules[] = {
        {hasDumbbells, Step::None, Step::GoToRace, Step::GoToRace},
        {hasSecondCar, Step::GoToRace, Step::TapToCarConfirm, Step::TapToCarConfirm},
        {hasBox, Step::TapToCarConfirm, Step::TapToOpenBox, Step::TapToOpenBox},
        {hasSecondCar, Step::GoToRace, Step::PreviewSelectCar1, Step::PreviewSelectCar1},
        {hasDumbbells, Step::PreviewSelectCar1, Step::TapToSpin1, Step::TapToSpin1},
        {hasThirdCar, Step::PreviewSelectCar1, Step::PreviewSelectCar2, Step::PreviewSelectCar2},
        {hasDumbbells, Step::PreviewSelectCar2, Step::TapToSpin2, Step::TapToSpin2},
        {hasDumbbells, Step::TapToSpin2, Step::TapToSpin3, Step::TapToSpin3},
        {knowsEvents, Step::TapToSpin3, Step::GoToRaceFromEvent, Step::GoToRaceFromEvent},
        {hasDice, Step::GoToRaceFromEvent, Step::TapToDiceRoll, Step::TapToDiceRoll},
        {HasKeysForHunt(), Step::TapToDiceRoll, Step::TapToHuntBox, Step::Complete},
        {true, Step::TapToHuntBox, Step::Complete, Step::Complete},
    };
    // All by the step from before.
    std::vector<Step> stored;
    // Completing a step inside this loop could change the answers for the rows after it, and one
    // call could then run through several lessons in a chain.
    for (const Rule& rule : rules)
        if (rule.Holds && co_await _tutorialService->HasAvailableAsync(rule.From, rule.To))
            stored.push_back(rule.Stored);
    for (const Step step : stored)
        co_await _tutorialService->CompleteAsync(step);
}

}
