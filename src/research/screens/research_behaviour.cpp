/*
 * Passes the tab's options on to the base layout unchanged.
 */
#include "research/screens/research_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(ResearchBehaviour)

void ResearchBehaviour::SetActive(Models::TabOptions args) {
    LayoutBehaviour::SetActive(args);
}

}
