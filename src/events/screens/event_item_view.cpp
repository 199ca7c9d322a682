/*
 * RenderAsync keeps the socket it is given in place of the earlier one, for Socket to return.
 */
#include "events/screens/event_item_view.h"

namespace Tavren::Ui {

BEHAVIOUR(EventItemView)

using namespace Models;

Engine::Task<> EventItemView::RenderAsync(Shared<EventSocket> socket) {
    _socket = std::move(socket);
    return {};
}

Engine::Task<> EventItemView::RenderUnlockAsync() {
    return {};
}

}
