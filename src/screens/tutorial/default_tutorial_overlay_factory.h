#pragma once

#include "engine/core/latch.h"
#include "services/tutorial/tutorial_service.h"

namespace Lumo {
class IUiService;
}

namespace Tavren::Services {

// One tutorial overlay at a time: a new one takes the place of the one before.
class DefaultTutorialOverlayFactory final : public ITutorialOverlayFactory {
public:
    explicit DefaultTutorialOverlayFactory(Lumo::IUiService& uiService) : _uiService(uiService) {}

    // Until the player has done what the step asks for; canceled when the overlay is closed before that. Does nothing
    // while another one opens.
    Engine::Task<> OpenAsync(Models::Shared<Models::TutorialStepContext> context) override;
    Engine::Task<> CloseAsync() override;

private:
    Lumo::IUiService& _uiService;
    Engine::Latch _opening;
};

}
