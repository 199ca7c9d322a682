#pragma once

#include "engine/core/latch.h"
#include "framework/inject_context_behaviour.h"
#include "model/event.h"
#include "model/track.h"
#include "screens/hub/lessons/main_tutorial_behaviour.h"

namespace Tavren::Services {
struct IAudioTrackService;
struct IBoxesService;
struct ICarService;
struct IEventsService;
struct IPilotService;
struct IProgressService;
struct IRaceService;
struct ITabsService;
struct ITracksService;
}

namespace Tavren::Ui {
class RacePreviewOverlay;
}

namespace Tavren::Scenes {

// The way from the hub into a race. One at a time, from the tap on: whoever comes meanwhile is turned away.
class HubRaceStartBehaviour final : public Lumo::InjectContextBehaviour {
public:
    HubRaceStartBehaviour();
    ~HubRaceStartBehaviour() override;

    Engine::Task<> PlayAsync();  // for cups
    // A race of the event, or its game.
    Engine::Task<> OpenEventAsync(Models::Shared<Models::EventContext> eventContext);
    Engine::Task<> OpenEventRaceAsync(Models::Shared<Models::EventContext> eventContext);

    // True: the race is coming, and nothing else. False: there is none after all, and the player goes on here.
    Engine::Stream<bool>& LeavingListener() { return _onLeavingSubject; }
    // What the wheel has brought for a race that was won before the game ended.
    Engine::Stream<Models::Shared<Models::EventResult>>& WheelSpunListener() { return _onWheelSpunSubject; }

private:
    Engine::Task<> SetOutAsync(std::function<Engine::Task<>()> way);
    Engine::Task<> CheckBoxesAsync();
    Engine::Task<> OpenWonWheelAsync(Models::Shared<Models::EventContext> eventContext);
    Engine::Task<> TryStartRaceAsync();
    Engine::Task<> OpenRacePreviewAsync(Models::Shared<Models::Track> track,
                                        Models::Shared<Models::EventContext> eventContext);
    Engine::Task<> GoToEventsAsync(Ui::RacePreviewOverlay& preview);
    Engine::Task<> StartRaceAsync(Models::Shared<Models::Track> track, bool isUltraNitroEnabled,
                                  Models::Shared<Models::EventContext> eventContext);
    Engine::Task<> EnterRaceAsync(Models::Shared<Models::Track> track, bool isUltraNitroEnabled,
                                  Models::Shared<Models::EventContext> eventContext);

    FIELD(MainTutorialBehaviour, _tutorialBehaviour);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::IRaceService, _raceService);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::ITracksService, _tracksService);

    Engine::Subject<bool> _onLeavingSubject;
    Engine::Subject<Models::Shared<Models::EventResult>> _onWheelSpunSubject;
    Engine::SubscriptionSlot _raceWithFullBoxes;
    Engine::Latch _settingOut;
};

}
