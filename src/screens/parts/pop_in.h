#pragma once

#include <optional>

#include "engine/motion/tween.h"

namespace Tavren::Ui {

// What appears grows to the size that its template gives it, also when it appears again on its way there.
class PopIn {
public:
    void Play(Engine::SceneObject& object) {
        if (!_size) _size = object.LocalScale();
        _tween.Kill();
        _tween = Engine::Tween::Scale(object, *_size, Seconds).From(*_size * StartScale).Unscaled();
    }

private:
    static constexpr float Seconds = 0.1f;
    static constexpr float StartScale = 0.5f;
    std::optional<Engine::Vector3> _size;
    Engine::Tween _tween;
};

}
