/*
 * Fills the overlay's title first and its reward panel after that, and closes it by its button.
 */
#include "boxes/screens/box_info_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxInfoOverlay)

void BoxInfoOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> BoxInfoOverlay::RenderAsync(Models::Shared<Models::Box> box) {
    co_await _titleView->RenderAsync(box);
    _rewardView->Render(box);
}

}
