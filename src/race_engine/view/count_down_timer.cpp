/*
 * One counter both picks the number that a repeating timer sends and decides when the waiting task
 * ends.
 */
#include "race_engine/view/count_down_timer.h"

#include "engine/scene/world.h"

namespace Tumble {

Engine::Task<> CountDownTimer::RunAsync() {
    _timer = Engine::Every(_duration, [this] { Tick(); }, true);
    return _completion.Task();
}

void CountDownTimer::Tick() {
    // From 3, the ticks send 3, 2 and 1; the fourth finds 0, stops the timer and completes.
    const int left = _iteration--;
    if (left >= 1) return _onTick.Emit(left);
    _timer.Clear();
    // Who waits for it may destroy it.
    const Engine::Completion<> completion = _completion;
    _onCompleted.Emit();
    completion.Succeed();
}

}
