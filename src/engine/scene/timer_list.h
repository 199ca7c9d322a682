#pragma once

#include <functional>
#include <map>
#include <memory>

#include "engine/core/subscription.h"

namespace Engine {

// Calls that are due at some time of one clock, in the order of their times.
class TimerList {
public:
    // Frame times are sums of many small numbers; one that is this near has arrived.
    static constexpr double Tolerance = 1e-6;

    // A period of 0 means a single call. Each is called at most once a frame, never before the frame of that number.
    Subscription Add(double due, double period, std::int64_t firstFrame, std::function<void()> call);
    void Run(double now, std::int64_t frame);
    void Clear() { _timers->ByTime.clear(); }

private:
    using Key = std::pair<double, std::uint64_t>;
    struct Timer {
        Key Place;
        double Period;
        std::int64_t FirstFrame;
        std::function<void()> Call;
        Subscription Handle;
    };
    struct Timers {
        std::map<Key, std::shared_ptr<Timer>> ByTime;
        std::uint64_t Made = 0;
    };
    std::shared_ptr<Timers> _timers = std::make_shared<Timers>();
};

}
