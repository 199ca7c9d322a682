/*
 * Sends a player short of gems to the shop's gem tab, or to an offer of packs when that tab is
 * still locked or the overlay is dismissed. Both ways share one latch, so a second tap while
 * leaving does nothing. The arguments of the last render are kept to be handed on to the packs.
 */
#include "screens/buying/not_enough_hard_overlay.h"

#include "common/tabs_service.h"
#include "model/hub.h"
#include "screens/buying/shop_triple_offer_overlay.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

BEHAVIOUR(NotEnoughHardOverlay)

using namespace Models;

void NotEnoughHardOverlay::OnInjectComplete() {
    _shopButton->ClickListener().Subscribe(*this, &NotEnoughHardOverlay::OnShopButtonClick);
}

Engine::Task<> NotEnoughHardOverlay::RenderAsync(Shared<NotEnoughContext> args) {
    _lastRenderArgs = args;
    return {};
}

Engine::Task<> NotEnoughHardOverlay::OnShopButtonClick() {
    // Asked before the latch is taken: OnCloseClick takes the same one, and would find it held and
    // open nothing.
    if (!co_await _progressService->HasUnlockedTab(TabType::Shop)) co_return co_await OnCloseClick();
    const auto turn = _leaving.Take();
    if (!turn) co_return;
    for (const Lumo::IUiService::OverlayRef& overlay : Context().Ui().Overlays())
        co_await overlay->CloseAsync();
    co_await _tabsService->SelectAsync({.Type = TabType::Shop, .CollectableType = CollectableType::Hard});
}

// Whoever doesn't want the shop sees what would do, in place of everything that is open.
Engine::Task<> NotEnoughHardOverlay::OnCloseClick() {
    const auto turn = _leaving.Take();
    if (!turn) co_return;
    co_await Context().Ui().OpenOverlayAsync<ShopTripleOfferOverlay>(_lastRenderArgs, Lumo::OpenType::Single);
}

}
