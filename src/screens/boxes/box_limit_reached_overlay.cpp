/*
 * Shows the boxes that fill the slots and passes clicks of the action button on to listeners.
 * Rendering first saves that the notice was shown, then loads the icons.
 */
#include "screens/boxes/box_limit_reached_overlay.h"

#include "common/assets_service.h"
#include "framework/user_service.h"
#include "model/box.h"
#include "model/box_result.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/boxes/boxes_service.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxLimitReachedOverlay)

using namespace Models;

void BoxLimitReachedOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, [this] { _onActionClickSubject.Emit(); });
}

Engine::Task<> BoxLimitReachedOverlay::RenderAsync(Shared<UnitRef>) {
    // Saved before any icon loads, so the notice counts as shown even if it is closed early.
    co_await _userService->UpdateAsync(
        Properties::Builder(PlayerOf(*_userService)).BoxLimitNoticeDisabled(true).Build());
    co_await RenderBoxesAsync();
}

Engine::Task<> BoxLimitReachedOverlay::RenderBoxesAsync() {
    const List<BoxSocket> sockets = co_await _boxesService->ListSocketsAsync();
    // Stops at the shorter of the two lists; an image whose slot has no box keeps its sprite.
    for (std::size_t i = 0; i < _boxImages.size() && i < sockets.size(); ++i)
        if (sockets[i]->Box) _boxImages[i]->SetSprite(co_await _assetsService->BoxIconAsync(sockets[i]->Box->Type));
}

}
