/*
 * Source side of the timer's buttons, with their BEHAVIOUR entry.
 */
#include "hub/widgets/activity_view_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(ActivityViewBehaviour)

void ActivityViewBehaviour::Render(ActivityViewContext) {}

void ActivityViewBehaviour::SetInteractable(bool) {}

}
