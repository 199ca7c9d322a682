#include "screens/race/scene/race_pause_behaviour.h"

#include "base/audio_track_service.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/ui_service.h"

namespace Tavren::Scenes {

BEHAVIOUR(RacePauseBehaviour)

using Engine::Task;
using Ui::PauseActionType;

void RacePauseBehaviour::SetTimeScale(float scale) {
    Engine::Time::SetScale(scale);
    Engine::Time::SetPhysicsStep(scale * FixedTimeStep);
}

void RacePauseBehaviour::OnInjectComplete() {
    // Also in the middle of a lesson, where a developer may want to skip it.
    Engine::Input::KeyListener().Subscribe(*this, [this](Engine::Key key) {
        if (key == Engine::Key::Escape && _pauseButton->IsUsable()) _pauseButton->Click();
    });
    // He may have turned away while the race was loading.
    Engine::Time::SetHeld(!Engine::World::Current().HasFocus());
}

void RacePauseBehaviour::OnDestroy() {
    Engine::Time::SetHeld(false);
}

// Nobody drives behind another window. Where the race can't be paused now, it stands still until the player is back.
void RacePauseBehaviour::TurnAway(bool isAway) {
    if (isAway && _pauseButton->IsWithinReach())
        _pauseButton->Click();
    else
        Engine::Time::SetHeld(isAway);
}

Task<> RacePauseBehaviour::OpenAsync() {
    if (_overlay || _isForbidden) co_return;
    const auto turn = _opening.Take();
    if (!turn) co_return;
    _coreAudio->SetEnabled(false);
    // This frame is still drawn as a moving one. The player may even reach the finish in it.
    const Engine::Subscription standing = Engine::After(0.0, [this] {
                                              if (!_isForbidden) Engine::Time::SetScale(0.0f);
                                          }).Until(*this);
    const Engine::Ref<Ui::RacePauseOverlay> overlay = co_await Context().Ui().OpenOverlayAsync<Ui::RacePauseOverlay>();
    _overlay = overlay;
    overlay->ActionListener().Subscribe(*this, [this, standing](PauseActionType action) {
        standing.Dispose();
        OnAction(action);
    });
}

void RacePauseBehaviour::OnAction(PauseActionType action) {
    SetTimeScale(1.0f);
    if (_isForbidden) return;  // the race has ended behind the screen
    if (action == PauseActionType::Continue)
        _coreAudio->SetEnabled(true);
    else
        _onActionSubject.Emit(action);
}

Task<> RacePauseBehaviour::EndAsync() {
    Forbid();
    if (!_overlay) co_return;
    co_await _overlay->CloseAsync();
    _coreAudio->SetEnabled(true);
    SetTimeScale(1.0f);
}

}
