/*
 * The base Render draws nothing; being virtual, it can be overridden by a derived view.
 */
#include "events/screens/event_chain_view.h"

namespace Tavren::Ui {

BEHAVIOUR(EventChainView)

void EventChainView::Render(Models::Shared<Models::EventReward>, bool) {}

}
