/*
 * Opens the overlay for a tutorial step, closing one that is still open, and waits until the step
 * is performed or the overlay goes away.
 */
#include "screens/tutorial/default_tutorial_overlay_factory.h"

#include "screens/tutorial/tutorial_overlay.h"

namespace Tavren::Services {

using Ui::TutorialOverlay;

Engine::Task<> DefaultTutorialOverlayFactory::OpenAsync(Models::Shared<Models::TutorialStepContext> context) {
    auto turn = _opening.Take();
    if (!turn) co_return;
    co_await CloseAsync();
    const Engine::Ref<TutorialOverlay> overlay = co_await _uiService.OpenOverlayAsync<TutorialOverlay>(context);
    // Given back once the overlay is open, not when the step ends, so that a next step can replace
    // this one while its task still waits.
    turn.Release();
    const Engine::Completion<> finished;
    overlay->ActionListener().Subscribe(*overlay, [finished] { finished.Succeed(); });
    // Nobody will perform it any more. After an action it comes too late.
    overlay->CloseListener().Subscribe(*overlay, [finished] { finished.Cancel(); });
    co_await finished.Task();
}

Engine::Task<> DefaultTutorialOverlayFactory::CloseAsync() {
    for (const Lumo::IUiService::OverlayRef& overlay : _uiService.Overlays())
        if (overlay && dynamic_cast<TutorialOverlay*>(overlay.Pointer())) co_await overlay->CloseAsync();
}

}
