/*
 * Opens a tutorial step as an overlay and lets the caller wait for its outcome. OpenAsync finishes
 * when the overlay reports the action and is canceled when the overlay closes before that.
 */
#include "tutorial/default_tutorial_overlay_factory.h"

#include "tutorial/tutorial_overlay.h"

namespace Tavren::Services {

using Ui::TutorialOverlay;

Engine::Task<> DefaultTutorialOverlayFactory::OpenAsync(Models::Shared<Models::TutorialStepContext> context) {
    // Guards the opening only: a call during it returns at once, while a later one closes the
    // overlay shown and so cancels the earlier wait.
    if (std::exchange(_isBusy, true)) co_return;
    Engine::Ref<TutorialOverlay> overlay;
    {
        // Also when it fails to open.
        const Engine::ScopeGuard opened([this] { _isBusy = false; });
        co_await CloseAsync();
        overlay = co_await _uiService.OpenOverlayAsync<TutorialOverlay>(context);
    }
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
