/*
 * Plays the two lessons as a chain: each step goes to the tutorial service with a callback, and
 * the callback starts the next coroutine. Later drops that start once _isOver is set, and
 * coroutines that have waited check the flag again themselves. The nitro lesson also takes hold of
 * the game's time, which RestoreTime gives back after success as well as failure. Dispose ends the
 * chain for good, since nothing sets _isOver back.
 */
#include "screens/race/scene/core_tutorial_behaviour.h"

#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "framework/utils/game_object_extensions.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/tutorial.h"
#include "screens/tutorial/tutorial_overlay.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Scenes {

BEHAVIOUR(CoreTutorialBehaviour)

using namespace Models;
using Engine::Task;
using Engine::Time;
using Engine::Tween;

Task<> CoreTutorialBehaviour::BeginAsync() {
    if (!co_await _tutorialService->HasCompletedAsync()) co_await Render();
}

Task<> CoreTutorialBehaviour::Render() {
    // A single counted race is enough to skip both lessons, even if the tutorial as a whole isn't
    // completed.
    if (RaceIndexExtensions::CountRaces(PlayerOf(Context().User())->RaceIndex) > 0) co_return;
    co_await ShowAsync(TutorialStepContext::Builder()
                           .Step(TutorialStep::CoreAutoPlay)
                           .NoticeType(TutorialNoticeType::ProTip)
                           .AreaType(TutorialAreaType::None)
                           .Duration(5.0f)
                           .VerticalPosition(TipPosY)
                           .Callback(Later(&CoreTutorialBehaviour::PlayNitroStep))
                           .Build());
}

Task<> CoreTutorialBehaviour::PlayNitroStep() {
    co_await _tutorialService->CompleteAsync(TutorialStep::CoreAutoPlay);
    // The race may have ended while the step was being stored; a timer set now would come after
    // Dispose had cleared the slot.
    if (!_isOver) _disposable = Engine::After(Delay, Later(&CoreTutorialBehaviour::NextStep)).Until(*this);
}

Task<> CoreTutorialBehaviour::NextStep() {
    SlowDown();
    try {
        if (!_nitroButton->Object().IsActive())
            co_await Utils::GameObjectExtensions::ShowBounceAsync(_nitroButton->Object());
        // Dispose may have run during the bounce. Going on would subscribe to the key and open an
        // overlay that nobody closes any more.
        if (_isOver) co_return;
        // Whoever does what the sign beside the button says has done it as well.
        _key = Engine::Input::KeyListener().Subscribe(*this, [this](Engine::Key key) {
            if (key == Ui::NitroButtonBehaviour::Key) PerformStep();
        });
        co_await ShowAsync(TutorialStepContext::Builder()
                               .Step(TutorialStep::CoreNitro)
                               .OverlayType(TutorialOverlayType::Circle)
                               .NoticeType(TutorialNoticeType::Bubble)
                               .WithEffect(true)
                               .ForceClick(true)
                               .FocusButton(_nitroButton->Button())
                               .Callback(Later(&CoreTutorialBehaviour::Completed))
                               .Build());
    } catch (...) {
        // Without this, a lesson that fails to show would leave the race slowed down or at a
        // standstill. The failure still goes on to the caller.
        RestoreTime();
        throw;
    }
}

Task<> CoreTutorialBehaviour::Completed() {
    // Also when it can't be stored.
    const Engine::ScopeGuard stored([this] { RestoreTime(); });
    co_await _tutorialService->TapAsync(TutorialStep::CoreNitro);
    co_await _tutorialService->CompleteAsync(TutorialStep::CoreNitro);
}

Task<> CoreTutorialBehaviour::ShowAsync(Shared<TutorialStepContext> step) {
    _isShown = true;
    const Engine::ScopeGuard hidden([this] { _isShown = false; });
    co_await _tutorialService->PlayAsync(step);
}

void CoreTutorialBehaviour::SlowDown() {
    // A slow-down that is still running would write the same two values as the new one. The new
    // one runs unscaled because it brings the time scale to 0: on scaled time it would brake
    // itself and never arrive.
    _sequence.Kill();
    _sequence = Engine::Sequence(*this)
                    .Append(Tween::To(*this, &Time::Scale, &Time::SetScale, TimeTarget, Duration))
                    .Join(Tween::To(*this, &Time::PhysicsStep, &Time::SetPhysicsStep, FixedTarget, Duration))
                    .Unscaled();
}

void CoreTutorialBehaviour::RestoreTime() {
    // When the lessons were ended from outside, time belongs to whoever ended them, and a late
    // call mustn't overwrite it. Otherwise Dispose comes first, because a living tween would pull
    // the restored values down again.
    if (_isOver) return;
    Dispose();
    Time::SetScale(TimeOrigin);
    Time::SetPhysicsStep(FixedOrigin);
}

// Takes the same way as a click on the overlay's own button. Without a tutorial overlay on the
// screen the key does nothing here.
void CoreTutorialBehaviour::PerformStep() {
    for (const Lumo::IUiService::OverlayRef& overlay : Context().Ui().Overlays())
        if (auto* step = dynamic_cast<Ui::TutorialOverlay*>(overlay.Pointer()))
            Engine::Start(step->OnActionButtonClick());
}

std::function<void()> CoreTutorialBehaviour::Later(Flow flow) {
    // The callback may fire after this object is gone, so it holds a handle and tests it before it
    // touches a member.
    return [self = Engine::Handle(this), flow] {
        if (self && !self->_isOver) Engine::Start((self.Get()->*flow)());
    };
}

void CoreTutorialBehaviour::Dispose() {
    // May run several times, from RestoreTime, from OnDestroy and from outside; the slots and the
    // tween are simply empty by then.
    _isOver = true;
    _disposable.Clear();
    _key.Clear();
    std::exchange(_sequence, {}).Kill();
    // The race ends with a step on the screen.
    if (_isShown) Engine::Start(_tutorialService->CloseAsync());
}

}
