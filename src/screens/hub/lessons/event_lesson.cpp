/*
 * Guides the player to the tutorial event and into its race: by the tab button, the card on the
 * events page and the button of the race preview. It serves both the lesson and, for players with
 * the smart tutorial, a hint outside it; isLesson picks between the plain steps and the Outside
 * ones. Outside the lesson, taps are reported but complete nothing.
 */
#include <algorithm>

#include "common/tabs_service.h"
#include "model/event.h"
#include "screens/hub/lessons/main_tutorial_behaviour.h"
#include "screens/race/preview/race_preview_overlay.h"
#include "services/events/events_service.h"
#include "services/progress/progress_service.h"
#include "services/tutorial/tutorial_service.h"

// The first event, up to its first race.
namespace Tavren::Scenes {

using namespace Models;
using Engine::Task;

// Shared with the dice lesson. Cards that have no socket yet are passed over, and the rest are
// compared by id, since the card may hold another object for the same event. The result belongs to
// the page.
Ui::EventItemView* MainTutorialBehaviour::FindCard(const SocketPtr& socket) const {
    const auto& cards = _eventsBehaviour->EventViews();
    const auto card = std::ranges::find_if(
        cards, [&](const Ui::EventItemView* one) { return one->Socket() && one->Socket()->Id == socket->Id; });
    return card == cards.end() ? nullptr : *card;
}

Task<bool> MainTutorialBehaviour::TryEventTutorial() {
    const SocketPtr socket = co_await _eventsService->FindTutorialSocketAsync();
    if (!socket) co_return false;
    const bool isLesson = co_await _tutorialService->HasAvailableAsync(Step::TapToSpin3, Step::GoToRaceFromEvent);
    if (!isLesson && !IsSmart()) co_return false;

    const Screens screens(Context().Ui());
    const TabType tab = _tabsBehaviour->CurrentTab();
    if (screens.AreNone() && tab == TabType::Events) {
        const Ui::EventItemView* card = FindCard(socket);
        if (!card) co_return false;
        // In the lesson, a viewed event gets TapToEvent and an unviewed one a step of None.
        // Outside the lesson it is OutsideTapToEvent in both cases.
        if (isLesson && socket->Viewed) co_return co_await ShowAsync(At(card->ActionButton(), Step::TapToEvent));
        // Its first tap only opens the card.
        co_return co_await ShowAsync(Builder()
                                         .Step(isLesson ? Step::None : Step::OutsideTapToEvent)
                                         .FocusButton(card->ActionButton())
                                         .Callback(Later(&MainTutorialBehaviour::Render)));
    }
    // On the research tab without overlays the else branch is reached, where Only() finds nothing,
    // so the answer is false.
    if (screens.AreNone() && tab != TabType::Research) {
        const auto button = _tabsService->FindTabButton(TabType::Events);
        // No hand at a tab that is still locked, even if its button is there.
        if (button && co_await _progressService->HasUnlockedTab(TabType::Events))
            co_return co_await ShowAsync(At(*button, isLesson ? Step::GoToEvents : Step::OutsideGoToEvents));
    } else if (const auto* preview = screens.Only<Ui::RacePreviewOverlay>(); preview && preview->IsEvent()) {
        // The preview must be the only overlay and belong to an event; for an ordinary race
        // nothing is shown from here.
        co_return co_await ShowAsync(isLesson ? LastAt(preview->ActionButton(), Step::GoToRaceFromEvent)
                                              : At(preview->ActionButton(), Step::OutsideGoToRaceFromEvent));
    }
    co_return false;
}

}
