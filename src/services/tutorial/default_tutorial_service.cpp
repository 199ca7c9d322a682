/*
 * Keeps the tutorial's progress as a single step number in the player's properties and compares
 * steps by that number. Playing and closing are left to the overlay factory, while taps and
 * completions are reported to analytics.
 */
#include "services/tutorial/default_tutorial_service.h"

#include "model/analytics_events.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/tutorial.h"

namespace Tavren::Services {

using namespace Models;

DefaultTutorialService::DefaultTutorialService(Lumo::IUserService& userService, ITutorialOverlayFactory& overlayFactory,
                                               Lumo::IAnalyticsService& analyticsService)
    : _userService(userService), _overlayFactory(overlayFactory), _analyticsService(analyticsService) {}

int DefaultTutorialService::CurrentStep() const {
    return PlayerOf(_userService)->TutorialStep;
}

void DefaultTutorialService::Play(Shared<TutorialStepContext> args) {
    // Starts the overlay without waiting for it; PlayAsync is for callers that need to wait.
    Engine::Start(PlayAsync(std::move(args)));
}

Engine::Task<> DefaultTutorialService::PlayAsync(Shared<TutorialStepContext> args) {
    return _overlayFactory.OpenAsync(std::move(args));
}

Engine::Task<> DefaultTutorialService::CloseAsync() {
    return _overlayFactory.CloseAsync();
}

Engine::Ready<bool> DefaultTutorialService::HasAvailableAsync(TutorialStep previous, TutorialStep next) {
    // The range includes previous but not next: between 2 and 4, a player at step 2 or 3 passes
    // and one at 4 doesn't.
    return int(previous) <= CurrentStep() && CurrentStep() < int(next);
}

Engine::Ready<bool> DefaultTutorialService::HasCompletedAsync(TutorialStep step) {
    return CurrentStep() >= int(step);
}

Engine::Ready<bool> DefaultTutorialService::HasCompletedAsync() {
    return HasCompletedAsync(TutorialStep::Complete);
}

Engine::Ready<> DefaultTutorialService::TapAsync(TutorialStep step) {
    if (step != TutorialStep::None) _analyticsService.Event(BaseTutorialStepTap(int(step)));
    return {};
}

Engine::Ready<> DefaultTutorialService::CompleteAsync(TutorialStep step) {
    // Awaited before the events, so a step whose update throws isn't reported as complete.
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService)).TutorialStep(int(step)).Build());
    _analyticsService.Event(BaseTutorialStepComplete(int(step)));
    if (step >= TutorialStep::Complete) _analyticsService.Event(BaseTutorialComplete());
}

}
