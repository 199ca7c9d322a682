#pragma once

#include "engine/motion/animator.h"
#include "model/tutorial.h"

namespace Tavren::Ui {

// The hand that points at a button, wherever that goes: at the edge, so that what is written there can be read.
class TutorialPointerView final : public Engine::Behaviour {
public:
    void Render(const Models::TutorialStepContext& context);
    void SetPosition(const Engine::SceneObject& target);
    void SetRotation(Models::TutorialPointerType type);

private:
    void OnDisable() override { _disposable.Clear(); }

    FIELD(Engine::SceneObject, _pointerParent);
    FIELD(Engine::Animator, _pointerAnimator);
    Engine::Vector2 _side;
    Engine::SubscriptionSlot _disposable;
};

}
