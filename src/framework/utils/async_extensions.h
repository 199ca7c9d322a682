#pragma once

#include <functional>

#include "engine/motion/timeline_player.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"

// Things of the engine as tasks to wait for.
namespace Tavren::Utils::AsyncExtensions {

// The progress, 0 to 1, is told once a frame until the end.
Engine::Task<> AsTask(const Engine::SceneOperation& operation, std::function<void(float)> onProgress = {});

// Canceled when the tween is killed before its end. A canceled token kills it at its next step.
Engine::Task<> AsTask(const Engine::Tween& tween, Engine::CancellationToken token = {});

// Plays a timeline and waits for as long as it takes, in real time. Cancelling the wait doesn't stop it.
Engine::Task<> PlayAsync(Engine::TimelinePlayer& director, Engine::CancellationToken token = {});
Engine::Task<> PlayAsync(Engine::TimelinePlayer& director, Engine::ClipRef asset, Engine::CancellationToken token = {});
Engine::Task<> PlayAsync(Engine::TimelinePlayer& director, Engine::ClipRef asset, Engine::TimelineWrap wrapMode,
                         Engine::CancellationToken token = {});

namespace Detail {
// Counts one frame further; true when it has arrived.
std::function<bool()> CountByFrames(int origin, int target, std::function<void(int)> callback, float totalSeconds);
}

// Counts from one number to another, a step a frame on game time, and ends with the owner. The task takes the total of
// real time, whether or not the count has arrived by then.
template <class Owner>
Engine::Task<> RecountFrameBased(Owner& owner, int origin, int target, std::function<void(int)> callback,
                                 float totalSeconds) {
    const auto counting = std::make_shared<Engine::Subscription>();
    *counting = Engine::EveryFrame().Subscribe(
        owner, [counting, count = Detail::CountByFrames(origin, target, std::move(callback), totalSeconds)] {
            if (!count()) return;
            const Engine::Subscription ended = std::exchange(*counting, {});
            ended.Dispose();
        });
    return Engine::Delay(totalSeconds);
}

}
