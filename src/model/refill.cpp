/*
 * Counts the refills due after some time and the time left until the next.
 */
#include "model/refill.h"

#include <algorithm>

namespace Tavren::Models::Refill {

int DueCount(Engine::Duration elapsed, int intervalSeconds, int missing) {
    if (intervalSeconds <= 0) return 0;
    // 130 seconds at intervals of 60 give 2, or 1 if only one is missing.
    return std::clamp(Engine::SaturateToInt32(elapsed.TotalSeconds() / intervalSeconds), 0, std::max(0, missing));
}

Engine::Duration TimeLeft(Engine::Duration elapsed, int intervalSeconds) {
    return std::max(Engine::Duration(), Engine::Duration::FromSeconds(intervalSeconds) - elapsed);
}

}
