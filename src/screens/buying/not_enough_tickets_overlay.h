#pragma once

#include "screens/buying/not_enough_supply_overlay.h"

namespace Tavren::Ui {

// An event asks for a ticket that the player lacks.
class NotEnoughTicketsOverlay final : public NotEnoughSupplyOverlay {
public:
    NotEnoughTicketsOverlay();
};

}
