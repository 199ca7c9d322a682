#pragma once

#include "engine/ui/text.h"
#include "framework/audio_service.h"
#include "framework/inject_context_behaviour.h"
#include "framework/scenes_service.h"
#include "hub/widgets/context_button_behaviour.h"
#include "model/hub.h"

namespace Tavren::Services {
struct ICarService;
struct IProgressService;
struct ITracksService;
}

namespace Tavren::Scenes {

// The hub: where the player is between races.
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
    Engine::Task<> OnPlayButtonClick();
    Engine::Task<> StartRace(Models::Shared<Models::Track> track);

    FIELD(Ui::ContextButtonBehaviour, _playButton);
    FIELD(Engine::Text, _playText);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::ITracksService, _tracksService);

    Lumo::AudioClipPtr _ambianceClip;
    bool _isStarting = false;  // a race
};

}
