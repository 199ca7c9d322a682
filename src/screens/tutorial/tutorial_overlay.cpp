/*
 * Runs one tutorial step: RenderAsync hands it to the overlay, notices and pointer views and
 * starts a timer if the step has a duration. Taps and the timer meet in OnActionButtonClick, which
 * goes through once per render. A sub-action leaves the step unperformed, and may put another step
 * into the same overlay.
 */
#include "screens/tutorial/tutorial_overlay.h"

#include "engine/scene/world.h"
#include "engine/ui/canvas.h"

namespace Tavren::Ui {

BEHAVIOUR(TutorialOverlay)

using namespace Models;
using Engine::Task;

void TutorialOverlay::OnInjectComplete() {
    _overlayView->ClickListener().Subscribe(*this, &TutorialOverlay::OnActionButtonClick);
    _overlayView->ClickInstantlyListener().Subscribe(*this, &TutorialOverlay::OnActionButtonClickInstantly);
    _overlayView->SubClickListener().Subscribe(*this, &TutorialOverlay::OnSubActionButtonClick);
    // Screens that open later cover the lesson.
    Context().Ui().OpenListener().Subscribe(*this, [this] { Object().Get<Engine::Canvas>()->SetOrder(0); });
}

Task<> TutorialOverlay::RenderAsync(Shared<TutorialStepContext> args) {
    // The currency bar lies above the screens, and must not lead away from what is taught.
    const bool isDark = args->OverlayType != TutorialOverlayType::None;
    Object().Get<Engine::Canvas>()->SetOrder(isDark ? DarkOrder : 0);
    _overlayView->Render(*args);
    _noticesView->Render(*args);
    _pointerView->Render(*args);
    _lastRenderArgs = args;
    // Makes the action available again for the new step. The old timer is dropped, or it could
    // perform this step too early.
    _performed.Reset();
    _duration.Clear();
    if (args->Duration > 0.0f)
        _duration = Engine::After(args->Duration, [this] { Engine::Start(OnActionButtonClick()); }).Until(*this);
    return {};
}

// Steps with ForceClick are performed by the press already; the click that follows finds the
// action begun and does nothing.
void TutorialOverlay::OnActionButtonClickInstantly() {
    if (_lastRenderArgs && _lastRenderArgs->ForceClick) Engine::Start(OnActionButtonClick());
}

Task<> TutorialOverlay::OnActionButtonClick() {
    if (!_lastRenderArgs || !_performed.Begin()) co_return;
    // Held locally, as the button and callback are used after the overlay has closed.
    const Shared<TutorialStepContext> step = _lastRenderArgs;
    // Comes before the closing, so that a listener who takes a close for a cancellation hears of
    // the action first.
    _onActionSubject.Emit();
    co_await CloseAsync();
    // The button lies free again.
    co_await Engine::WaitFrame();
    if (step->FocusButton) step->FocusButton->Click();
    if (step->Callback) step->Callback();
}

Task<> TutorialOverlay::OnSubActionButtonClick() {
    const Shared<TutorialSubStepContext> other = _lastRenderArgs ? _lastRenderArgs->SubContext : nullptr;
    if (!other || _performed.HasBegun()) co_return;
    if (other->Callback) other->Callback();
    if (other->Context) co_await RenderAsync(other->Context);
}

}
