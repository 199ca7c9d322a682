#pragma once

#include "engine/motion/animator.h"

namespace Tavren::Utils {

// Lets several of one kind move out of step: starts the animator beside it somewhere on its way.
class AnimationOffset final : public Engine::Behaviour {
protected:
    void OnStart() override;

private:
    VALUE(float, _animationOffset, 0.0f);  // 0..1 of the animation
    Engine::Animator* _localAnimation = nullptr;
};

}
