/*
 * Declares the follow-ups to a race in the hub as separate tasks, one for each kind of result.
 * There are two public ways in, one with the context of the scene and one for a start that has no
 * race behind it. The race start is held as a field beside the injected services.
 */
#pragma once

#include "framework/inject_context_behaviour.h"
#include "model/box_result.h"
#include "model/hub.h"
#include "screens/hub/hub_race_start_behaviour.h"

namespace Tavren::Services {
// The car, events, progress and tabs services injected below are declared by
// hub_race_start_behaviour.h, so that include carries more than its own class.
struct IBoxesUiService;
struct ICollectablesService;
struct ITutorialService;
}

namespace Tavren::Scenes {

// What a race leads to in the hub, side by side.
class HubFollowUpsBehaviour final : public Lumo::InjectContextBehaviour {
public:
    HubFollowUpsBehaviour();
    ~HubFollowUpsBehaviour() override;

    // Finishes when the event's result has been seen; the rest goes on.
    Engine::Task<> Begin(const Models::MainContext& args);
    void BeginWithoutRace();  // after the game's start
    // Takes the same type that WheelSpunListener of the race start emits, so a result from the
    // wheel can be handed over as it is.
    Engine::Task<> RenderEventResult(Models::Shared<Models::EventResult> result);

private:
    Engine::Ready<> StartTutorialEvent(Models::Shared<Models::RaceResult> result);
    Engine::Task<> RenderResearchResult(int cups, Models::TabType next);
    Engine::Task<bool> IsAtEndOfRoadAsync();
    Engine::Task<> OpenEventBoxAsync(Models::Shared<Models::BoxResult> result);
    Engine::Task<> OpenEventCarAsync(Models::Shared<Models::EventReward> reward);
    Engine::Task<> OpenNextEventRaceAsync(Models::Shared<Models::EventSocket> raced);

    FIELD(HubRaceStartBehaviour, _raceStart);
    INJECT(Services::IBoxesUiService, _boxesUiService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::ICollectablesService, _collectablesService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::ITutorialService, _tutorialService);
};

}
