#include "engine/scene/timer_list.h"

#include "engine/core/task.h"

namespace Engine {

Subscription TimerList::Add(double due, double period, std::int64_t firstFrame, std::function<void()> call) {
    const auto timer =
        std::make_shared<Timer>(Key{due, _timers->Made++}, period, firstFrame, std::move(call), Subscription());
    // The list owns the timer; whoever keeps the handle keeps only the handle.
    timer->Handle = Subscription([timer = std::weak_ptr(timer), list = std::weak_ptr(_timers)] {
        const auto timers = list.lock();
        if (const auto ended = timer.lock(); ended && timers) timers->ByTime.erase(ended->Place);
    });
    _timers->ByTime.emplace(timer->Place, timer);
    return timer->Handle;
}

void TimerList::Run(double now, std::int64_t frame) {
    now += Tolerance;
    auto& byTime = _timers->ByTime;
    const auto isDue = [&](const auto& entry) { return entry.second->FirstFrame <= frame; };
    // From the start again after each call: it may have changed the list.
    while (true) {
        const auto end = byTime.upper_bound({now, ~std::uint64_t(0)});
        const auto first = std::find_if(byTime.begin(), end, isDue);
        if (first == end) return;
        const std::shared_ptr<Timer> timer = first->second;
        if (timer->Period > 0.0) {
            byTime.erase(first);
            timer->FirstFrame = frame + 1;
            // What was missed is not made up for.
            timer->Place.first += timer->Period;
            if (timer->Place.first <= now) timer->Place.first = now - Tolerance + timer->Period;
            byTime.emplace(timer->Place, timer);
        } else {
            timer->Handle.Dispose();
        }
        try {
            timer->Call();
        } catch (...) {
            ReportUnhandled(std::current_exception());
        }
    }
}

}
