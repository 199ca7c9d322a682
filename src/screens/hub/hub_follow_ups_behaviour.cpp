/*
 * Leads the player on after a race, or at a start without one. Begin splits by result: an event
 * race goes through its reward, the events tab and perhaps the next race, while another race hands
 * its cups to RenderResearchResult. BeginWithoutRace goes the same way with cups that haven't been
 * shown yet. These steps are started without waiting, except that the event path comes back to the
 * caller as a task.
 */
#include "screens/hub/hub_follow_ups_behaviour.h"

#include <algorithm>

#include "common/collectables_service.h"
#include "common/tabs_service.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/analytics_service.h"
#include "framework/params_service.h"
#include "model/analytics_events.h"
#include "model/car.h"
#include "model/event.h"
#include "model/params.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/track.h"
#include "model/tutorial.h"
#include "screens/rewards/car_research_result_overlay.h"
#include "screens/rewards/car_reward_overlay.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Scenes {

BEHAVIOUR(HubFollowUpsBehaviour)

using namespace Models;
using Engine::Task;

namespace {
constexpr double ArrivalSeconds = 1.2;
}

HubFollowUpsBehaviour::HubFollowUpsBehaviour() = default;
HubFollowUpsBehaviour::~HubFollowUpsBehaviour() = default;

Task<> HubFollowUpsBehaviour::Begin(const MainContext& args) {
    const Shared<RaceResult> result = args.RaceResult;
    Engine::Start(StartTutorialEvent(result));
    // Stays default-made when there is no event result, so the caller gets an empty task then.
    Task<> eventResult;
    if (result->EventResult)
        eventResult = RenderEventResult(result->EventResult);
    else
        Engine::Start(RenderResearchResult(result->Rewards.Safe(CollectableType::Cups), args.TabType));
    Engine::Start(_collectablesService->AppendAsync(result->Rewards));
    return eventResult;
}

// The game may have ended before the road showed what a race had brought. Whoever starts it wants to race, also when
// there is a new event.
void HubFollowUpsBehaviour::BeginWithoutRace() {
    const Shared<Properties> player = PlayerOf(Context().User());
    // With 130 cups and a MaxCups of 120 the road has 10 to show. Below MaxCups the difference is
    // negative and becomes 0, and 0 with TabType::None selects no page.
    const int missed = player->Collectables.Safe(CollectableType::Cups) - player->MaxCups;
    Engine::Start(RenderResearchResult(std::max(missed, 0), TabType::None));
}

// Whoever loses on that track gets to know the events.
Engine::Ready<> HubFollowUpsBehaviour::StartTutorialEvent(Shared<RaceResult> result) {
    if (co_await _tutorialService->HasCompletedAsync()) co_return;
    // First place ends here as well; from second place on the event is started.
    if (result->Race->Track->TrackId() != TutorialTrackId || RaceResultExtensions::AsPlayerPlace(*result) <= 1)
        co_return;
    co_await _eventsService->StartTutorialEventAsync();
    Context().Analytics().Event(Services::MetaEventsUnlocked());
}

// The research road shows what the cups have done, and goes on to the page that the player chose. Where it has nothing
// to show, he gets there at once.
Task<> HubFollowUpsBehaviour::RenderResearchResult(int cups, TabType next) {
    if (!co_await _tutorialService->HasCompletedAsync(TutorialStep::CoreNitro)) co_return;
    // A negative amount is news as well, since only 0 is ruled out. The end of the road is looked
    // up only when there are cups.
    const bool isRoadNews = cups != 0 && !co_await IsAtEndOfRoadAsync();
    if (!co_await _tutorialService->HasCompletedAsync(TutorialStep::TapToSpinLock)) {  // the first workout comes first
        // The road page isn't opened in this case, and next isn't followed either.
        if (isRoadNews) co_await _progressService->UpdateMaxCupsAsync();
    } else if (isRoadNews) {
        co_await _tabsService->SelectAsync({.Type = TabType::Research, .NextType = next, .Amount = cups});
    } else if (next != TabType::None) {
        co_await _tabsService->SelectAsync({.Type = next});
    }
}

Task<bool> HubFollowUpsBehaviour::IsAtEndOfRoadAsync() {
    const int rankCups = (co_await _progressService->ResearchDetailsAsync())->RankCups;
    int lastRankCups = 0;
    // The highest is searched for, so the order of the list doesn't matter; an empty list leaves
    // 0.
    for (const Shared<Rank>& rank : co_await _progressService->ListRanksAsync(false))
        lastRankCups = std::max(lastRankCups, rank->Cups);
    const int available = co_await _progressService->CountAvailableUnlockablesAsync();
    // Both are needed: with ranks at 100 and 250, a player at 250 who still has one unlockable
    // available isn't at the end.
    co_return available == 0 && rankCups == lastRankCups;
}

Task<> HubFollowUpsBehaviour::RenderEventResult(Shared<EventResult> result) {
    const Shared<EventReward> reward = result->Reward;
    // A default Collectable stands in for a missing one, so the steps below need to test only the
    // amount.
    const Collectable gain = reward && reward->Collectable ? *reward->Collectable : Collectable{};
    // Box and car are each awaited, so the events tab is selected only after they have been shown.
    if (reward && reward->Type == EventRewardType::Box && result->BoxResult)
        co_await OpenEventBoxAsync(result->BoxResult);
    if (reward && reward->Type == EventRewardType::Car && reward->CarId) co_await OpenEventCarAsync(reward);
    if (gain.Amount != 0) Engine::Start(_collectablesService->AppendAsync({gain}));
    const Shared<EventSocket> socket = result->Socket;
    co_await _tabsService->SelectAsync({.Type = TabType::Events, .EventId = socket->Id});
    // The next race would cover these counters before anything has arrived.
    if (gain.Amount != 0 && (gain.Type == CollectableType::Soft || gain.Type == CollectableType::Hard)) {
        // Lives to the end of this block, so through the whole delay.
        const Engine::InputGuard guard;
        co_await Engine::Delay(ArrivalSeconds);
    }
    // What costs something isn't begun without being asked.
    if (!socket->EntryValue || socket->EntryValue->Amount == 0) co_await OpenNextEventRaceAsync(socket);
}

Task<> HubFollowUpsBehaviour::OpenEventBoxAsync(Shared<BoxResult> result) {
    co_await _boxesUiService->OpenAsync(BoxResultContext::Builder()
                                            .OpenType(BoxOpenType::Instant)
                                            .SourceType(BoxSourceType::Event)
                                            .Result(result)
                                            .Build(),
                                        Lumo::OpenType::Single);
}

Task<> HubFollowUpsBehaviour::OpenEventCarAsync(Shared<EventReward> reward) {
    const Shared<Car> car = co_await _carService->FindAsync(*reward->CarId);
    if (car) {
        const Shared<CarLevelDetails> level = co_await _carService->DescribeLevelAsync(car);
        const Shared<CarLevel> first = CarExtensions::FindAnyLevel(ParamsOf(Context().Params())->Cars->Levels, car->Id);
        // With all its cards from this reward, and never levelled up, it is new.
        if (reward->Count != car->Count || level->Current->Level != first->Level) {
            // Of 50 cards with 20 from this reward, the overlay goes from 30 to 50. A reward
            // without a count differs from whatever the car has, so it comes here too, with 0
            // before.
            const int before = reward->Count ? car->Count - *reward->Count : 0;
            const auto cards = co_await Context().Ui().OpenOverlayAsync<Ui::CarRewardOverlay>(
                Share(CarRewardResult{car, true, before, car->Count}));
            co_await cards->ClosedAsync();
            co_return;
        }
    }
    // Reached when the car isn't found or is new, as with a reward of 20 and a car of 20 cards at
    // its first level.
    const auto news = co_await Context().Ui().OpenOverlayAsync<Ui::CarResearchResultOverlay>(
        Share(CarResearchResultContext{*reward->CarId}));
    co_await news->ClosedAsync();
}

// As long as the event goes on.
Task<> HubFollowUpsBehaviour::OpenNextEventRaceAsync(Shared<EventSocket> raced) {
    const bool isWheel = EndsWithWheel(raced->VisualType);
    for (const Shared<EventSocket>& socket : co_await _eventsService->ListActiveAsync(false)) {
        // After a wheel event the first active wheel event will do, whatever its id; otherwise it
        // has to be the same socket.
        if (isWheel ? !EndsWithWheel(socket->VisualType) : socket->Id != raced->Id) continue;
        const Shared<Chain> step = co_await _eventsService->FindStepAsync(socket, true);
        if (step) co_await _raceStart->OpenEventRaceAsync(Share(EventContext{socket, step}));
        // The search ends at the first match, even when no step was found for it; later sockets
        // aren't tried.
        co_return;
    }
}

}
