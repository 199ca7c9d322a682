/*
 * Both render methods return an empty task and change nothing in the view.
 */
#include "events/screens/event_progress_reward_view.h"

namespace Tavren::Ui {

BEHAVIOUR(EventProgressRewardView)

Engine::Task<> EventProgressRewardView::RenderAsync(Models::Shared<Models::EventResult>) {
    return {};
}

Engine::Task<> EventProgressRewardView::RenderResultAsync() {
    return {};
}

}
