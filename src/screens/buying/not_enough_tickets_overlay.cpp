/*
 * Fills in the supply overlay for tickets: its texts, the kind it adds and the advertisement's
 * placement.
 */
#include "screens/buying/not_enough_tickets_overlay.h"

#include "model/ads.h"

namespace Tavren::Ui {

BEHAVIOUR(NotEnoughTicketsOverlay)

NotEnoughTicketsOverlay::NotEnoughTicketsOverlay()
    : NotEnoughSupplyOverlay("tickets", Models::CollectableType::Tickets,
                             std::make_shared<const Services::TicketReward>()) {}

}
