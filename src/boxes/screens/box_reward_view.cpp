/*
 * Registers the reward panel as a behaviour; Render leaves it as it is.
 */
#include "boxes/screens/box_reward_view.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxRewardView)

void BoxRewardView::Render(Models::Shared<Models::Box>) {}

}
