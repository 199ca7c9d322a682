/*
 * Hands the activation of the garage tab on to the base layout.
 */
#include "garage/screens/garage_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(GarageBehaviour)

void GarageBehaviour::SetActive(Models::TabOptions args) {
    LayoutBehaviour::SetActive(args);
}

}
