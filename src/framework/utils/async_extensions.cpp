/*
 * Turns scene operations, tweens and timelines into tasks, and supplies the step by which a number
 * is counted frame by frame. Progress of a scene operation rides on a frame subscription that the
 * finished task disposes of. Timelines are waited for by their length alone, with a delay begun
 * right after Play.
 */
#include "framework/utils/async_extensions.h"

#include <cmath>

namespace Tavren::Utils {

using namespace Engine;

Task<> AsyncExtensions::AsTask(const SceneOperation& operation, std::function<void(float)> onProgress) {
    const Task<> finished = operation.Finished();
    if (onProgress && !finished.IsFinished()) {
        const Subscription telling = EveryFrame().Subscribe(
            [operation, onProgress = std::move(onProgress)] { onProgress(operation.Progress()); });
        // Without this the frame subscription would go on telling progress after the operation's
        // end.
        finished.OnFinished([telling] { telling.Dispose(); });
    }
    return finished;
}

Task<> AsyncExtensions::AsTask(const Tween& tween, CancellationToken token) {
    return tween.Finished(std::move(token));
}

Task<> AsyncExtensions::PlayAsync(TimelinePlayer& director, CancellationToken token) {
    director.Play();
    return Delay(director.Duration(), std::move(token));
}

Task<> AsyncExtensions::PlayAsync(TimelinePlayer& director, ClipRef asset, CancellationToken token) {
    director.Play(std::move(asset));
    // The length is read after Play, when the new asset has been handed over.
    return Delay(director.Duration(), std::move(token));
}

Task<> AsyncExtensions::PlayAsync(TimelinePlayer& director, ClipRef asset, TimelineWrap wrapMode,
                                  CancellationToken token) {
    director.Play(std::move(asset), wrapMode);
    return Delay(director.Duration(), std::move(token));
}

std::function<bool()> AsyncExtensions::Detail::CountByFrames(int origin, int target, std::function<void(int)> callback,
                                                             float totalSeconds) {
    const double way = double(target) - double(origin);
    return [=, passed = 0.0]() mutable {
        // The fraction is carried on, so that slow counts move, too.
        passed += totalSeconds > 0.0f ? way / totalSeconds * Time::Delta() : way;
        // Cuts toward the origin in both directions: from 10 to 0 in 2 seconds, two frames of 0.25
        // give -1.25 and -2.5, told as 9 and 8.
        const int now = SaturateToInt32(double(origin) + std::trunc(passed));
        callback(now);
        const bool hasArrived = way == 0.0 || (way > 0.0 ? now >= target : now <= target);
        // The last frame may step past the target, so the target itself is told last, even if it
        // was just told.
        if (hasArrived) callback(target);
        return hasArrived;
    };
}

}
