#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

// The last completed step of the tutorial, and the screens of its steps.
struct ITutorialService {
    virtual ~ITutorialService() = default;
    virtual void Play(Models::Shared<Models::TutorialStepContext> args) = 0;
    virtual Engine::Task<> PlayAsync(Models::Shared<Models::TutorialStepContext> args) = 0;  // until it is performed
    virtual Engine::Task<> CloseAsync() = 0;
    virtual Engine::Task<bool> HasAvailableAsync(Models::TutorialStep previous, Models::TutorialStep next) = 0;
    virtual Engine::Task<bool> HasCompletedAsync(Models::TutorialStep step) = 0;
    virtual Engine::Task<bool> HasCompletedAsync() = 0;  // the whole tutorial
    virtual Engine::Task<> TapAsync(Models::TutorialStep step) = 0;
    virtual Engine::Task<> CompleteAsync(Models::TutorialStep step) = 0;
};

struct ITutorialOverlayFactory {
    virtual ~ITutorialOverlayFactory() = default;
    virtual Engine::Task<> OpenAsync(Models::Shared<Models::TutorialStepContext> context) = 0;
    virtual Engine::Task<> CloseAsync() = 0;
};

}
