#pragma once

#include "engine/ui/control.h"
#include "framework/audio_service.h"
#include "framework/inject_context_behaviour.h"
#include "framework/scenes_service.h"
#include "model/hub.h"

namespace Tavren::Services {
struct IAudioTrackService;
struct ICarService;
struct ICollectablesService;
struct IEventsService;
struct IProgressService;
struct ITabsService;
struct ITracksService;
}

namespace Tavren::Ui {
class EventsBehaviour;
class LayoutsBehaviour;
class PilotBehaviour;
class TabsBehaviour;
}

namespace Tavren::Scenes {

// Conducts the hub: where the player is between races.
class MainBehaviour final : public Lumo::InjectContextBehaviour,
                            public Lumo::ISceneEntry,
                            public Lumo::ISceneEntryOf<Models::MainContext> {
public:
    MainBehaviour();
    ~MainBehaviour() override;

    Engine::Task<> RenderAsync() override;
    Engine::Task<> RenderAsync(Models::Shared<Models::MainContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnChangeLayout(Models::TabOptions args);
    Engine::Task<> OnUserRefreshed();
    Engine::Task<> RefreshBadgesAsync();
    Engine::Task<> OnSettingsButtonClick();
    Engine::Task<> OnPlayButtonClick();
    Engine::Task<> StartRace(Models::Shared<Models::Track> track);

    FIELD(Ui::PilotBehaviour, _pilotBehaviour);
    FIELD(Ui::EventsBehaviour, _eventsBehaviour);
    FIELD(Ui::TabsBehaviour, _tabsView);
    FIELD(Ui::LayoutsBehaviour, _layoutsView);
    FIELD(Engine::Button, _playButton);
    FIELD(Engine::Button, _settingsButton);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::ICollectablesService, _collectablesService);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::ITracksService, _tracksService);
    INJECT(Services::IEventsService, _eventsService);

    Lumo::AudioClipPtr _ambianceClip;
    bool _isStarting = false;  // a race
};

}
