/*
 * Hands the activation of the pilot tab on to the base layout.
 */
#include "garage/screens/pilot_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(PilotBehaviour)

void PilotBehaviour::SetActive(Models::TabOptions args) {
    LayoutBehaviour::SetActive(args);
}

}
