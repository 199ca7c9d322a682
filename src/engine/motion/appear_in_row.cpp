#include "engine/motion/appear_in_row.h"

namespace Engine {

BEHAVIOUR(AppearInRow)

void AppearInRow::OnEnable() {
    if (_playOnEnable) Play();
}

void AppearInRow::Play() {
    // What is still on its way jumps to its size, which is where it grows to again.
    for (const Tween& tween : _running)
        tween.Kill(true);
    _running.clear();
    for (SceneObject* child : Object().Children())
        if (child->ActiveSelf())
            _running.push_back(Tween::Scale(child, child->LocalScale(), _duration)
                                   .From(0.0f)
                                   .Delay(_delay * float(_running.size()))
                                   .Ease(Ease::OutBack)
                                   .Unscaled());
}

Task<> AppearInRow::PlayAsync() {
    Play();
    return _running.empty() ? Task<>() : _running.back().Finished();
}

}
