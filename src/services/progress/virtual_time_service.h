#pragma once

#include <string>

#include "engine/core/clock.h"
#include "model/forward.h"

namespace Tavren::Services {

// The one clock of the game, the device's local time, and short texts for durations.
struct IVirtualTimeService {
    virtual ~IVirtualTimeService() = default;
    virtual Engine::DateTime Current() const = 0;
    virtual Engine::Duration TimeLeft(const Models::IActivity& activity) const = 0;  // negative once it is due
    virtual Engine::Duration TimeLeft(Engine::DateTime createdAt) const = 0;         // elapsed since then
    virtual bool PreviousDay(Engine::DateTime at) const = 0;                         // whether that was yesterday
    virtual std::string DefaultFormat(Engine::Duration span) const = 0;              // "1d 3h", "5m 7s", "42s"
    virtual std::string OnlyNonZeroTimeValuesFormat(Engine::Duration span) const = 0;
    virtual std::string RaceTimeFormat(Engine::Duration span) const = 0;  // "01:05:250"
    virtual std::string ExtendedFormat(Engine::Duration span) const = 0;  // "1d 0m 5s"
};

}
