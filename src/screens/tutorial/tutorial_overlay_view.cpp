/*
 * Draws the darkness of a step, lays its cut-outs over the buttons and sorts taps into streams.
 * Render first decides which surfaces catch taps, then RenderOverlay picks the layout and places
 * the cut-outs. The full and the area button feed the same streams, while the sub-area has its
 * own.
 */
#include "screens/tutorial/tutorial_overlay_view.h"

#include "engine/ui/canvas.h"

namespace Tavren::Ui {

BEHAVIOUR(TutorialOverlayView)

using namespace Models;
using Area = TutorialAreaType;
using Overlay = TutorialOverlayType;

namespace {
// Both change together: an image that went on catching taps under a disabled button would keep
// them from what lies below.
void SetTappable(Engine::Image& image, Engine::Button& button, bool isTappable) {
    image.SetCatchesTaps(isTappable);
    button.SetInteractable(isTappable);
}
}

void TutorialOverlayView::OnInjectComplete() {
    for (Engine::Button* button : {_fullButton.Get(), _areaButton.Get()}) {
        button->ClickListener().Subscribe(*this, [this] { _onClickSubject.Emit(); });
        button->PressListener().Subscribe(
            *this, [this](const Engine::PointerEvent& press) { _onClickInstantlySubject.Emit(press); });
    }
    _subAreaButton->ClickListener().Subscribe(*this, [this] { _onSubClickSubject.Emit(); });
}

void TutorialOverlayView::Render(const TutorialStepContext& context) {
    // AreaType decides where a tap counts, OverlayType what is dark and whether the rest of the
    // screen is locked. The two are independent.
    SetTappable(*_fullImage, *_fullButton, context.AreaType == Area::Full);
    SetTappable(*_areaImage, *_areaButton, context.AreaType == Area::Area);
    SetTappable(*_subAreaImage, *_subAreaButton, context.SubContext != nullptr);
    _lockImage->SetCatchesTaps(context.OverlayType != Overlay::None);
    RenderOverlay(context);
}

void TutorialOverlayView::RenderOverlay(const TutorialStepContext& context) {
    const Overlay type = context.OverlayType;
    _fullLayout->SetActive(type == Overlay::Full);
    _areaLayout->SetActive(type == Overlay::Circle || type == Overlay::Square);
    _circleLayout->SetActive(type == Overlay::Circle);
    _squareLayout->SetActive(type == Overlay::Square);

    const Engine::Button* focus = context.FocusButton.Get();
    SetPosition(*_areaTransform, focus);
    // A square, or an area without darkness, takes the button's size. Null selects the default
    // size, which is how a circle stays the same over any button.
    SetScale(*_areaTransform, type == Overlay::Square || type == Overlay::None ? focus : nullptr);
    // The old place may remain, since Render has switched the sub-area off.
    if (!context.SubContext) return;
    SetPosition(*_subAreaTransform, context.SubContext->Button.Get());
    SetScale(*_subAreaTransform, context.SubContext->Button.Get());
}

void TutorialOverlayView::SetPosition(Engine::SceneObject& rect, const Engine::Behaviour* target) {
    // Without a target, a screen of 1080 by 1920 gives 540, 960.
    const Engine::Vector2 middle =
        target ? Engine::Screen::PositionOf(target->Object()) : Engine::Screen::Size() * 0.5f;
    rect.SetPosition({middle.X, middle.Y, 0.0f});
}

void TutorialOverlayView::SetScale(Engine::SceneObject& rect, const Engine::Behaviour* target) const {
    rect.SetSize(target ? target->Object().Size() : _defaultOverlaySize.Get());
}

}
