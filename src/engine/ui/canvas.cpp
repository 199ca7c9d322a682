/*
 * Registers canvases with the UI system, tells the pictures when elements must be collected anew,
 * and answers where the screen and its elements are. Groups pass a change of usability on to the
 * controls below them.
 */
#include "engine/ui/canvas.h"

#include "engine/draw/frame_output.h"
#include "engine/ui/canvas_picture.h"
#include "engine/ui/control.h"
#include "engine/ui/ui_system.h"

namespace Engine {

BEHAVIOUR(Canvas)
BEHAVIOUR(CanvasGroup)

Canvas::Canvas() : _picture(std::make_unique<CanvasPicture>(*this)) {}
Canvas::~Canvas() = default;

bool Canvas::IsDrawnByItself() const {
    // A canvas with an order of its own, or without an active canvas above, can't be part of
    // another's picture.
    if (_order != 0 || !Object().Parent()) return true;
    const Canvas* above = Object().Parent()->FindAbove<Canvas>();
    return !above || !above->IsActiveAndEnabled();
}

void Canvas::OnEnable() {
    CanvasPicture::ElementsChanged();
    if (UiSystem* system = UiSystem::Find()) system->Add(*this);
}

void Canvas::OnDisable() {
    CanvasPicture::ElementsChanged();
    if (UiSystem* system = UiSystem::Find()) system->Remove(*this);
}

void Canvas::OnValueChanged() {
    CanvasPicture::ElementsChanged();
    if (UiSystem* system = UiSystem::Find()) system->OrderChanged();
}

void CanvasGroup::OnEnable() {
    CanvasPicture::ElementsChanged();
    _isShown = true;
    _wasInteractable = _isInteractable;
}
void CanvasGroup::OnDisable() {
    CanvasPicture::ElementsChanged();
    _isShown = false;
}

void CanvasGroup::OnValueChanged() {
    // Other values change too, so the last state is compared to spare the search for controls.
    if (!_isShown || _isInteractable == _wasInteractable) return;
    _wasInteractable = _isInteractable;
    // Controls show whether they can be used.
    for (Control* control : Object().FindAll<Control>())
        control->UpdateState();
}

Vector2 Screen::Size() {
    return World::Current().Settings().Screen;
}
Rect Screen::View() {
    const Vector2 size = Size();
    const FrameOutput* output = FrameOutput::Current();
    if (!output || output->View == output->Canvas) return {0.0f, 0.0f, size.X, size.Y};
    // Shares become units: -0.1 of a width of 1000 is -100, left of the canvas.
    const Rect share = output->ViewInCanvas();
    return {share.X * size.X, share.Y * size.Y, share.Width * size.X, share.Height * size.Y};
}
Vector2 Screen::PositionOf(const SceneObject& element) {
    return element.ToWorld().Point(element.LocalRect().Center()).XY();
}

}
