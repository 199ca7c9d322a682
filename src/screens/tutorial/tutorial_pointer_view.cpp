/*
 * Points a hand at the step's button and keeps it there while the button moves. Render ends the
 * previous following, hides the hand if there is no button or no direction, and otherwise turns it
 * and places it anew on every frame.
 */
#include "screens/tutorial/tutorial_pointer_view.h"

#include "engine/scene/world.h"
#include "engine/ui/control.h"

namespace Tavren::Ui {

BEHAVIOUR(TutorialPointerView)

using Models::TutorialPointerType;

namespace {
// Measured from the middle, where the button's edge would be 0.5, so the hand's position stays
// inside.
constexpr float Edge = 0.3f;

// The hand is drawn pointing to the upper left.
float AngleOf(TutorialPointerType type) {
    // Added counterclockwise to the drawn direction, which lies at 135 degrees from the right. Up
    // gives 135 + 315 = 450, that is 90, straight up; Left gives 135 + 45 = 180.
    switch (type) {
        case TutorialPointerType::None:
            return 0.0f;
        case TutorialPointerType::Up:
            return 315.0f;
        case TutorialPointerType::Down:
            return 135.0f;
        case TutorialPointerType::Left:
            return 45.0f;
        case TutorialPointerType::Right:
            return 225.0f;
    }
    throw Engine::ArgumentOutOfRangeException("type");
}

// Towards the edge that the hand comes from, as a part of the button.
Engine::Vector2 SideOf(TutorialPointerType type) {
    switch (type) {
        case TutorialPointerType::Up:
            return {0.0f, -Edge};
        case TutorialPointerType::Down:
            return {0.0f, Edge};
        case TutorialPointerType::Left:
            return {Edge, 0.0f};
        case TutorialPointerType::Right:
            return {-Edge, 0.0f};
        default:
            return {};
    }
}
}

void TutorialPointerView::Render(const Models::TutorialStepContext& context) {
    Engine::Button* focus = context.FocusButton.Get();
    // Must come before the early return, or a hidden hand would go on following the old button.
    _disposable.Clear();
    _pointerParent->SetActive(focus && context.PointerType != TutorialPointerType::None);
    if (!_pointerParent->ActiveSelf()) return;
    SetRotation(context.PointerType);
    _side = SideOf(context.PointerType);
    _pointerAnimator->SetBool("Effect", context.WithEffect);
    Engine::SceneObject& target = focus->Object();
    _disposable = Engine::EveryFrame().Subscribe(target, [this, &target] { SetPosition(target); });
    // The subscription acts on later frames; this keeps the hand from first showing at its old
    // place.
    SetPosition(target);
}

void TutorialPointerView::SetPosition(const Engine::SceneObject& target) {
    const Engine::Rect rect = target.WorldRect();
    const Engine::Vector2 middle = rect.Center();
    // For Up and a button 100 high with its middle at 540, 800, the hand goes to 540, 770.
    _pointerParent->SetPosition({middle.X + _side.X * rect.Width, middle.Y + _side.Y * rect.Height, 0.0f});
}

void TutorialPointerView::SetRotation(TutorialPointerType type) {
    _pointerParent->SetLocalAngles({0.0f, 0.0f, AngleOf(type)});
}

}
