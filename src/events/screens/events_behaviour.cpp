/*
 * Passes activation on to LayoutBehaviour with its options unchanged.
 */
#include "events/screens/events_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(EventsBehaviour)

void EventsBehaviour::SetActive(Models::TabOptions args) {
    LayoutBehaviour::SetActive(args);
}

}
