/*
 * Plays the timelines of the box and new car scenes on a single director, which may be absent. The
 * idle scene loops and is started without a wait; the others return a task that their caller
 * awaits to keep the steps in order. With no director the tasks are empty ones, so the caller's
 * flow still runs through.
 */
#include "screens/boxes/box_result_animation.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxResultAnimation)

using Engine::CancellationToken;
using Engine::Task;
using Engine::TimelineWrap;
using Utils::AsyncExtensions::PlayAsync;

void BoxResultAnimation::PlayIdlePlayable() {
    if (_director) _director->Play(_idleBoxPlayable, TimelineWrap::Loop);
}

bool BoxResultAnimation::IsDropPlaying() const {
    return _director && _director->IsPlaying(_renderBoxPlayable);
}

Task<> BoxResultAnimation::PlayRenderBoxPlayableAsync(CancellationToken token) {
    return _director ? PlayAsync(*_director, _renderBoxPlayable, TimelineWrap::Once, token) : Task<>();
}

Task<> BoxResultAnimation::PlayOpenBoxPlayableAsync(CancellationToken token) {
    return _director ? PlayAsync(*_director, _openBoxPlayable, TimelineWrap::Once, token) : Task<>();
}

Task<> BoxResultAnimation::PlayRenderNewCarPlayableAsync(CancellationToken token) {
    return _director ? PlayAsync(*_director, _renderNewCarPlayable, token) : Task<>();
}

Task<> BoxResultAnimation::PlayHideNewCarPlayableAsync(CancellationToken token) {
    return _director ? PlayAsync(*_director, _hideNewCarPlayable, token) : Task<>();
}

}
