/*
 * Renders a box's title and, once that is done, its rewards.
 */
#include "screens/parts/box_info_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxInfoOverlay)

Engine::Task<> BoxInfoOverlay::RenderAsync(Models::Shared<Models::Box> box) {
    co_await _titleView->RenderAsync(box);
    _rewardView->Render(box);
}

}
