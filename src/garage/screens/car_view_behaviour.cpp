/*
 * Keeps the car that a card was last given and whether the card is locked; Render replaces both.
 */
#include "garage/screens/car_view_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(CarViewBehaviour)

using namespace Models;

CarViewBehaviour::CarViewBehaviour() = default;
CarViewBehaviour::~CarViewBehaviour() = default;

void CarViewBehaviour::Render(Shared<Models::Car> car, CarViewOptions options) {
    _car = std::move(car);
    // The options default to unlocked, so a Render without them undoes an earlier Lock(true).
    Lock(options.IsLocked);
}

void CarViewBehaviour::Lock(bool isLocked) {
    _isLocked = isLocked;
}

void CarViewBehaviour::RenderAvailable(bool) {}
void CarViewBehaviour::SetSelected(bool) {}
void CarViewBehaviour::SetNewBadge(bool) {}

bool CarViewBehaviour::Recommended() const {
    return false;
}

}
