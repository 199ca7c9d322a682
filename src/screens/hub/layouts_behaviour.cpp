/*
 * Passes one set of tab options to every page in the list.
 */
#include "screens/hub/layouts_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(LayoutsBehaviour)

void LayoutsBehaviour::Render(Models::TabOptions args) {
    for (LayoutBehaviour* view : _layoutViews)
        view->SetActive(args);
}

}
