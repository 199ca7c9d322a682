/*
 * Declares the implementation of ITutorialService, which works through three injected
 * collaborators: the user service, the factory that opens and closes the overlays, and analytics.
 * PlayAsync and CloseAsync return tasks, as the factory's own methods do; the questions about
 * steps and the marking of them return Engine::Ready.
 */
#pragma once

#include "services/tutorial/tutorial_service.h"

namespace Lumo {
class IAnalyticsService;
struct IUserService;
}

namespace Tavren::Services {

class DefaultTutorialService final : public ITutorialService {
public:
    DefaultTutorialService(Lumo::IUserService& userService, ITutorialOverlayFactory& overlayFactory,
                           Lumo::IAnalyticsService& analyticsService);

    void Play(Models::Shared<Models::TutorialStepContext> args) override;
    Engine::Task<> PlayAsync(Models::Shared<Models::TutorialStepContext> args) override;
    Engine::Task<> CloseAsync() override;
    Engine::Ready<bool> HasAvailableAsync(Models::TutorialStep previous, Models::TutorialStep next) override;
    Engine::Ready<bool> HasCompletedAsync(Models::TutorialStep step) override;
    Engine::Ready<bool> HasCompletedAsync() override;
    Engine::Ready<> TapAsync(Models::TutorialStep step) override;
    Engine::Ready<> CompleteAsync(Models::TutorialStep step) override;

private:
    int CurrentStep() const;

    /* None of the three is owned here, so they must outlive this service. */
    Lumo::IUserService& _userService;
    ITutorialOverlayFactory& _overlayFactory;
    Lumo::IAnalyticsService& _analyticsService;
};

}
