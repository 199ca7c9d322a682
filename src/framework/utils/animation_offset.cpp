/*
 * Starts the animator on the same object at its offset; without an animator nothing happens.
 */
#include "framework/utils/animation_offset.h"

namespace Tavren::Utils {

BEHAVIOUR(AnimationOffset)

void AnimationOffset::OnStart() {
    _localAnimation = Object().Get<Engine::Animator>();
    if (_localAnimation) _localAnimation->Play("Funicular", _animationOffset);
}

}
