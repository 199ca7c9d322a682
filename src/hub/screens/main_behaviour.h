/*
 * Declares the behaviour at the centre of the hub scene, which joins the pages, the tab bar and
 * the main buttons to the game's services. What the player does arrives as stream events in the
 * On... handlers, which refresh the hub or lead into a race. The handlers return tasks, so several
 * can be suspended at once on the same object; the latches and the listening lifetime are the
 * state they share.
 */
#pragma once

#include "currencies/screens/collectables_behaviour.h"
#include "engine/core/latch.h"
#include "events/screens/events_behaviour.h"
#include "framework/scenes_service.h"
#include "garage/screens/pilot_behaviour.h"
#include "hub/lessons/main_tutorial_behaviour.h"
#include "hub/screens/layouts_behaviour.h"
#include "hub/screens/tabs_behaviour.h"
#include "model/box_result.h"
#include "model/hub.h"

namespace Lumo {
struct IPrivacyService;
}
namespace Tavren::Services {
// Declarations are enough for the INJECT fields below; the full headers are needed where the
// services are called.
struct IAudioTrackService;
struct IBoxesService;
struct IBoxesUiService;
struct ICarService;
struct ICollectablesService;
struct IEventsService;
struct IPilotService;
struct IProgressService;
struct IRaceService;
struct IRateUsService;
struct IRouletteService;
struct ITabsService;
struct ITracksService;
struct ITutorialService;
}

namespace Tavren::Ui {
// Only taken by reference here, so its header isn't needed.
class RacePreviewOverlay;
}

namespace Tavren::Scenes {

// Conducts the hub: where the player is between races. hub_race_start.cpp has the way into a race, hub_follow_ups.cpp
// what comes after one.
class MainBehaviour final : public Lumo::InjectContextBehaviour,
                            public Lumo::ISceneEntry,
                            public Lumo::ISceneEntryOf<Models::MainContext> {
public:
    // Twenty of these fit into one RefreshInterval: 10.0 / 0.5.
    static constexpr float DefaultInterval = 0.5f;   // seconds, of the roulette's counters
    static constexpr float RefreshInterval = 10.0f;  // of the events

    // Constructor and destructor are defined in the source file, because the service interfaces
    // are incomplete types here and members that hold them may need the full ones.
    MainBehaviour();
    ~MainBehaviour() override;

    // One entry for each of the two scene interfaces: without a context and with one.
    Engine::Task<> RenderAsync() override;
    Engine::Task<> RenderAsync(Models::Shared<Models::MainContext> args) override;

private:
    // The FIELD and INJECT members have to be set by now, since this dereferences the buttons, the
    // tabs and the pilot page straight away.
    void OnInjectComplete() override;
    void Listen();
    Engine::Task<> OnChangeLayout(Models::TabOptions args);
    Engine::Task<> OnUserRefreshed();
    Engine::Task<> OnRefreshInterval();
    Engine::Task<> OnDefaultInterval();
    Engine::Task<> OnSettingsButtonClick();
    Engine::Task<> OnStartDebugRace(Models::Shared<Models::CoreContext> context);
    // Takes the name by value, so the task keeps its own copy after the call that reported it has
    // returned.
    Engine::Task<> OnNameChanged(std::string changedName);
    Engine::Task<> RefreshBadgesAsync();
    void PlayAmbiance();
    // Takes a task that already exists, unlike SetOutAsync, which gets a function that makes one.
    Engine::Task<> AskPlayerAfterAsync(Engine::Task<> eventResult);
    Engine::Task<> AskPlayerAsync();
    Engine::Task<> TryShowRateUs();
    Engine::Task<> TryShowChangeNameAsync();

    // --- into a race. One way at a time, from the tap on: whoever comes meanwhile is turned away.
    Engine::Task<> SetOutAsync(std::function<Engine::Task<>()> way);
    Engine::Task<> OnPlayButtonClick();
    Engine::Task<> OnClickEvent(Models::Shared<Models::EventContext> eventContext);
    Engine::Task<> OnClickEventInfo(Models::Shared<Models::EventContext> eventContext);
    Engine::Task<> PlayAsync();
    Engine::Task<> OpenEventRaceAsync(Models::Shared<Models::EventContext> eventContext);
    Engine::Task<> OpenWonWheelAsync(Models::Shared<Models::EventContext> eventContext);
    Engine::Task<> TryStartRaceAsync();
    Engine::Task<> OpenRacePreviewAsync(Models::Shared<Models::Track> track,
                                        Models::Shared<Models::EventContext> eventContext);
    // Borrows the overlay, so the preview has to stay alive until the task is done.
    Engine::Task<> GoToEventsAsync(Ui::RacePreviewOverlay& preview);
    Engine::Task<> StartRaceAsync(Models::Shared<Models::Track> track, bool isUltraNitroEnabled,
                                  Models::Shared<Models::EventContext> eventContext);
    Engine::Task<> EnterRaceAsync(Models::Shared<Models::Track> track, bool isUltraNitroEnabled,
                                  Models::Shared<Models::EventContext> eventContext);

    // --- after a race, side by side
    Engine::Task<> StartTutorialEvent(Models::Shared<Models::RaceResult> result);
    Engine::Task<> RenderResearchResult(int cups, Models::TabType next);
    Engine::Task<bool> IsAtEndOfRoadAsync();
    Engine::Task<> RenderEventResult(Models::Shared<Models::EventResult> result);
    Engine::Task<> OpenEventBoxAsync(Models::Shared<Models::BoxResult> result);
    Engine::Task<> OpenEventCarAsync(Models::Shared<Models::EventReward> reward);
    Engine::Task<> OpenNextEventRaceAsync(Models::Shared<Models::EventSocket> raced);

    FIELD(Ui::PilotBehaviour, _pilotBehaviour);
    FIELD(Ui::EventsBehaviour, _eventsBehaviour);
    FIELD(Ui::CollectablesBehaviour, _collectablesView);
    FIELD(Ui::TabsBehaviour, _tabsView);
    FIELD(Ui::LayoutsBehaviour, _layoutsView);
    FIELD(MainTutorialBehaviour, _tutorialBehaviour);
    FIELD(Engine::Button, _playButton);
    FIELD(Engine::Button, _settingsButton);
    INJECT(Services::IRateUsService, _rateUsService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::ICollectablesService, _collectablesService);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::ITracksService, _tracksService);
    INJECT(Services::IRaceService, _raceService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IBoxesUiService, _boxesUiService);
    INJECT(Services::IRouletteService, _rouletteService);
    INJECT(Services::ITutorialService, _tutorialService);

    // A lifetime of its own, apart from the behaviour's, lets these subscriptions end while the
    // behaviour lives on.
    Engine::Lifetime _listening;  // to everything that the player can do here; not while a race opens
    Engine::SubscriptionSlot _raceWithFullBoxes;
    // Belongs to the object and not to a single way, because taps on different buttons have to
    // exclude one another.
    Engine::Latch _settingOut;
    bool _hasQuestions = false;
    // Separate from _settingOut, so holding one leaves the other free.
    Engine::Latch _askingName;
};

}
