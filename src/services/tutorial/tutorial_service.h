#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

// The last completed step of the tutorial, and the screens of its steps.
//
//   _tutorialService->Play(TutorialStepContext::Builder()
//                              .Step(TutorialStep::GoToGarage)
//                              .FocusButton(garageTab)                the hand and the hole go there
//                              .Callback([this] { Start(OnGarageOpened()); })
//                              .Build());
//
// A step lies over whatever is open. When the player has tapped there, it closes, clicks the button for them, and then
// runs the callback: once, whatever else happens in that frame. Nothing is stored before somebody calls CompleteAsync.
// Show it when the button stands where it stays: the hole doesn't follow, only the hand does.
struct ITutorialService {
    virtual ~ITutorialService() = default;
    virtual void Play(Models::Shared<Models::TutorialStepContext> args) = 0;
    // Until it is performed; canceled when something else closes it.
    virtual Engine::Task<> PlayAsync(Models::Shared<Models::TutorialStepContext> args) = 0;
    virtual Engine::Task<> CloseAsync() = 0;
    virtual Engine::Ready<bool> HasAvailableAsync(Models::TutorialStep previous, Models::TutorialStep next) = 0;
    virtual Engine::Ready<bool> HasCompletedAsync(Models::TutorialStep step) = 0;
    virtual Engine::Ready<bool> HasCompletedAsync() = 0;  // the whole tutorial
    virtual Engine::Ready<> TapAsync(Models::TutorialStep step) = 0;
    virtual Engine::Ready<> CompleteAsync(Models::TutorialStep step) = 0;
};

struct ITutorialOverlayFactory {
    virtual ~ITutorialOverlayFactory() = default;
    virtual Engine::Task<> OpenAsync(Models::Shared<Models::TutorialStepContext> context) = 0;
    virtual Engine::Task<> CloseAsync() = 0;
};

}
