/*
 * Declares the conductor of the hub scene, which holds the page views, the race start and the
 * follow-ups as fields and the services as injected interfaces. The scene enters through one of
 * the two RenderAsync overloads, while OnInjectComplete connects the handlers. Three small pieces
 * of state steer the rest: which input is connected, whether questions may be asked yet, and
 * whether the last race was lost.
 */
#pragma once

#include "engine/core/latch.h"
#include "framework/scenes_service.h"
#include "model/hub.h"
#include "screens/events/events_behaviour.h"
#include "screens/garage/pilot_behaviour.h"
#include "screens/hub/collectables_behaviour.h"
#include "screens/hub/hub_follow_ups_behaviour.h"
#include "screens/hub/hub_race_start_behaviour.h"
#include "screens/hub/layouts_behaviour.h"
#include "screens/hub/tabs_behaviour.h"

namespace Lumo {
struct IPrivacyService;
}
namespace Tavren::Services {
struct IAudioTrackService;
struct ICollectablesService;
struct IEventsService;
struct IPilotService;
struct IRateUsService;
struct IRouletteService;
struct ITabsService;
}

namespace Tavren::Scenes {

// Conducts the hub: where the player is between races.
class MainBehaviour final : public Lumo::InjectContextBehaviour,
                            public Lumo::ISceneEntry,
                            public Lumo::ISceneEntryOf<Models::MainContext> {
public:
    static constexpr float DefaultInterval = 0.5f;   // seconds, of the roulette's counters
    static constexpr float RefreshInterval = 10.0f;  // of the events

    MainBehaviour();
    // Defined in the source file, where the injected services are complete types; here they are
    // only declared.
    ~MainBehaviour() override;

    // The same as the overload below with a null context, that is, without a race.
    Engine::Task<> RenderAsync() override;
    Engine::Task<> RenderAsync(Models::Shared<Models::MainContext> args) override;

private:
    void OnInjectComplete() override;
    void Listen();
    void OnLeaving(bool isLeaving);
    Engine::Task<> OpenEventInfoAsync(Models::Shared<Models::EventContext> eventContext);
    Engine::Task<> OnChangeLayout(Models::TabOptions args);
    Engine::Task<> OnUserRefreshed();
    Engine::Task<> OnRefreshInterval();
    Engine::Task<> OnDefaultInterval();
    Engine::Task<> OnSettingsButtonClick();
    Engine::Task<> OnStartDebugRace(Models::Shared<Models::CoreContext> context);
    Engine::Task<> OnNameChanged(std::string changedName);
    Engine::Task<> RefreshBadgesAsync();
    void PlayAmbiance();
    // Takes the task by value: this coroutine runs on after RenderAsync has returned, when a
    // reference to its local would dangle.
    Engine::Task<> AskPlayerAfterAsync(Engine::Task<> eventResult);
    // May be called at any time; it does nothing until questions are allowed and the screen is
    // free.
    Engine::Task<> AskPlayerAsync();
    Engine::Task<> TryShowRateUs();
    Engine::Task<> TryShowChangeNameAsync();

    FIELD(Ui::PilotBehaviour, _pilotBehaviour);
    FIELD(Ui::EventsBehaviour, _eventsBehaviour);
    FIELD(Ui::CollectablesBehaviour, _collectablesView);
    FIELD(Ui::TabsBehaviour, _tabsView);
    FIELD(Ui::LayoutsBehaviour, _layoutsView);
    FIELD(HubRaceStartBehaviour, _raceStart);
    FIELD(HubFollowUpsBehaviour, _followUps);
    FIELD(Engine::Button, _playButton);
    FIELD(Engine::Button, _settingsButton);
    INJECT(Services::IRateUsService, _rateUsService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::ICollectablesService, _collectablesService);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IRouletteService, _rouletteService);

    // The interval timers and the race start's own signals are not bound to it, so they go on when
    // it is cleared.
    Engine::Lifetime _listening;  // to everything that the player can do here; not while a race opens
    // Set once the follow-ups have settled and not reset afterwards.
    bool _hasQuestions = false;
    // Changes only when a render brings a race result; a render without one keeps the old value.
    bool _hasLostRace = false;  // that led here
    // Bridges the time between the check of PilotNameChanged and its saving, when the flag alone
    // would let a second question through.
    Engine::Latch _askingName;
};

}
