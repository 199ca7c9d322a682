#pragma once

#include "engine/scene/world.h"

namespace Tavren::Ui {

// Opens what is meant for developers: twelve taps on a title, each soon after the one before, and another one.
class DeveloperTaps {
public:
    static constexpr int Count = 12;
    static constexpr double Timeout = 1.6;  // seconds between two of them

    // To be called for each tap; true once they are enough.
    bool Add() {
        if (_count >= Count) return true;
        ++_count;
        _reset = Engine::After(Timeout, [this] { _count = 0; }, Engine::TimerClock::Unscaled);
        return false;
    }

private:
    int _count = 0;
    Engine::SubscriptionSlot _reset;
};

}
