#pragma once

#include "engine/core/clock.h"

namespace Tavren::Models::Refill {

// How many have come since the last refill, one in each whole interval, and no more than are missing. An interval of 0
// means no refill; a clock that was set back gives nothing.
int DueCount(Engine::Duration elapsed, int intervalSeconds, int missing);
Engine::Duration TimeLeft(Engine::Duration elapsed, int intervalSeconds);  // never negative

}
