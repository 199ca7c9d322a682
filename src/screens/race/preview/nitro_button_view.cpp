/*
 * Draws the nitro button from the player's stock and stored choice, again after each user update.
 * A tap flips the choice, or opens a purchase offer when the stock is empty, and a purchase made
 * there selects nitro. The choice itself lives in the player's properties; the fields here are
 * copies that the tap handler relies on.
 */
#include "screens/race/preview/nitro_button_view.h"

#include "engine/core/format.h"
#include "framework/user_service.h"
#include "model/hub.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/buying/shop_nitro_purchase_overlay.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

BEHAVIOUR(NitroButtonView)

using namespace Models;

void NitroButtonView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    Context().User().UpdateListener().Subscribe(*this, &NitroButtonView::Render);
}

Engine::Task<> NitroButtonView::Render() {
    const Shared<Properties> player = PlayerOf(Context().User());
    _lastNitroAmount = player->Collectables.Safe(CollectableType::Nitro);
    const bool isEmpty = _lastNitroAmount < 1;
    // An empty stock turns the button off without clearing the stored choice, so it shows as on
    // again once there is stock.
    _isNitroEnabled = player->NitroSelected && !isEmpty;

    _nitroCounterText->SetText(Engine::Format("{0}", _lastNitroAmount));
    _nitroEmptyObject->SetActive(isEmpty);
    _nitroEnabledObject->SetActive(_isNitroEnabled);
    _nitroActivatedFrame->SetActive(_isNitroEnabled);
    // The counter shows only with stock and nitro off: 3 and off shows it, 3 and on hides it.
    _nitroCounterObject->SetActive(!isEmpty && !_isNitroEnabled);
    _nitroBgImage->SetSprite(isEmpty ? _bgSpriteEmpty.Get() : _isNitroEnabled ? _bgSpriteEnabled : _bgSpriteDisabled);
    SetActive(co_await _progressService->HasUnlockedTab(TabType::Shop));
}

Engine::Task<> NitroButtonView::OnButtonClick() {
    if (_lastNitroAmount < 1) co_return co_await OfferNitroAsync();
    co_await SelectNitroAsync(!_isNitroEnabled);
    co_await ContextButtonBehaviour::OnButtonClick();
}

Engine::Task<> NitroButtonView::OfferNitroAsync() {
    const auto turn = _offering.Take();
    if (!turn) co_return;
    const Engine::Ref<ShopNitroPurchaseOverlay> offer =
        co_await Context().Ui().OpenOverlayAsync<ShopNitroPurchaseOverlay>();
    offer->NitroPurchasedListener().Subscribe(*this, [this] { return SelectNitroAsync(true); }).Until(*offer);
}

Engine::Task<> NitroButtonView::SelectNitroAsync(bool isSelected) {
    // Set before the update is awaited, so that another tap in the meantime flips the new state
    // and not the old one.
    _isNitroEnabled = isSelected;
    co_await Context().User().UpdateAsync(
        Properties::Builder(PlayerOf(Context().User())).NitroSelected(isSelected).Build());
}

}
