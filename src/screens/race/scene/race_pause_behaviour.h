#pragma once

#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "framework/inject_context_behaviour.h"
#include "screens/race/scene/race_pause_overlay.h"

namespace Tavren::Services {
struct ICoreAudioService;
}

namespace Tavren::Scenes {

// Lets the race stand still behind the pause screen, and behind another window.
class RacePauseBehaviour final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float FixedTimeStep = 0.02f;  // of the physics, at time scale 1
    static void SetTimeScale(float scale);

    // What the player wants instead of going on; the race runs again by then.
    Engine::Stream<Ui::PauseActionType>& ActionListener() { return _onActionSubject; }
    Engine::Task<> OpenAsync();
    void Forbid() { _isForbidden = true; }  // the race is over
    Engine::Task<> EndAsync();              // the same, and closes the screen

private:
    void OnInjectComplete() override;
    void OnFocus(bool hasFocus) override { TurnAway(!hasFocus); }
    void OnPause(bool isPaused) override { TurnAway(isPaused); }
    void OnDestroy() override;
    void TurnAway(bool isAway);
    void OnAction(Ui::PauseActionType action);

    FIELD(Engine::Button, _pauseButton);
    INJECT(Services::ICoreAudioService, _coreAudio);

    Engine::Subject<Ui::PauseActionType> _onActionSubject;
    Engine::Handle<Ui::RacePauseOverlay> _overlay;
    Engine::Latch _opening;
    bool _isForbidden = false;
};

}
