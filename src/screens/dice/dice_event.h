#pragma once

#include <optional>

#include "engine/core/clock.h"
#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IEventsService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// The event that the dice board belongs to.
struct DiceEvent {
    Models::Shared<Models::EventSocket> Socket;
    Engine::Duration Length;

    Engine::Duration TimeLeft(const Services::IVirtualTimeService& time) const;
    // The player's first one, completed or not.
    static Engine::Task<std::optional<DiceEvent>> FindAsync(Services::IEventsService& events);
};

}
