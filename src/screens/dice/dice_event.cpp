/*
 * Finds the event behind the dice board and works out how long it still runs.
 */
#include "screens/dice/dice_event.h"

#include "model/event.h"
#include "services/events/events_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

using namespace Models;

// Can fall to zero or below; callers test for that.
Engine::Duration DiceEvent::TimeLeft(const Services::IVirtualTimeService& time) const {
    return Length - time.TimeLeft(Socket->CreatedAt);
}

// Takes the first match in the order of the list. Sockets whose event is not found are skipped.
Engine::Task<std::optional<DiceEvent>> DiceEvent::FindAsync(Services::IEventsService& events) {
    for (const Shared<EventSocket>& socket : co_await events.ListActiveAsync(true)) {
        const Shared<Event> event = co_await events.FindAsync(socket);
        if (event && IsBoard(event->VisualType))
            co_return DiceEvent{socket, Engine::Duration::FromSeconds(double(event->DurationSeconds))};
    }
    co_return std::nullopt;
}

}
