#pragma once

#include "engine/core/clock.h"
#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

// The six daily deals of the shop.
struct IDailyService {
    virtual ~IDailyService() = default;
    virtual Engine::DateTime NextRefreshAt() const = 0;
    virtual bool HasNews() const = 0;                                          // that the next list brings
    virtual Engine::Ready<Models::List<Models::DailySocket>> ListAsync() = 0;  // rolls new ones when they are due
    // For whoever begins to watch an advertisement for a deal: it is theirs, even if the day ends before that.
    virtual void Reserve(Models::Shared<Models::DailySocket> socket) = 0;
    virtual Engine::Task<> ApplyAsync(Models::Shared<Models::DailySocket> socket) = 0;
};

}
