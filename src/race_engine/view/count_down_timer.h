#pragma once

#include "engine/core/stream.h"

namespace Tumble {

// Ticks down from a number to 1, and completes one period after that.
class CountDownTimer {
public:
    CountDownTimer(int count, float duration) : _iteration(count), _duration(duration) {}
    // Ends when it has completed. The first tick comes still in this frame.
    Engine::Task<> RunAsync();
    Engine::Stream<int>& OnTick() { return _onTick; }
    Engine::Stream<Engine::Unit>& OnCompleted() { return _onCompleted; }

private:
    void Tick();

    int _iteration;
    float _duration;  // seconds between ticks
    Engine::Subject<int> _onTick;
    Engine::Subject<Engine::Unit> _onCompleted;
    Engine::Completion<> _completion;
    Engine::SubscriptionSlot _timer;
};

}
