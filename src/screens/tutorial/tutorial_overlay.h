#pragma once

#include "base/overlay.h"
#include "common/collectables_needs.h"
#include "engine/core/latch.h"
#include "screens/tutorial/tutorial_notices_view.h"
#include "screens/tutorial/tutorial_overlay_view.h"
#include "screens/tutorial/tutorial_pointer_view.h"

namespace Tavren::Ui {

// Shows one step of the tutorial over whatever screen is open: see ITutorialService. When the step is performed, it
// tells so, closes, and clicks the button that the step was about.
class TutorialOverlay final : public Services::BaseOverlay<Models::TutorialStepContext>,
                              public Services::ILeavesCollectables {
public:
    // The player has done what the step asks for.
    Engine::Stream<Engine::Unit>& ActionListener() { return _onActionSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::TutorialStepContext> args) override;
    // What it shows; null once that is performed.
    Models::Shared<Models::TutorialStepContext> Step() const {
        return _performed.HasBegun() ? nullptr : _lastRenderArgs;
    }

    // Performs the step, once, however many taps, keys and timers ask for it.
    Engine::Task<> OnActionButtonClick();
    void OnActionButtonClickInstantly();
    Engine::Task<> OnSubActionButtonClick();

private:
    static constexpr int DarkOrder = 530;  // above the currency bar and what flies there

    void OnInjectComplete() override;

    FIELD(TutorialOverlayView, _overlayView);
    FIELD(TutorialNoticesView, _noticesView);
    FIELD(TutorialPointerView, _pointerView);
    Models::Shared<Models::TutorialStepContext> _lastRenderArgs;
    Engine::Once _performed;
    Engine::SubscriptionSlot _duration;
    Engine::Subject<Engine::Unit> _onActionSubject;
};

}
