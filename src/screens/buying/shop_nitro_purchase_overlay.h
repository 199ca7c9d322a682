/*
 * Pairs two sources of nitro behind one overlay and reports success from either through a single
 * stream. The render steps split in two: the advertisement's half needs no wait, while the
 * product's has to ask the store. AddCollectable serves the advertisement alone; bought nitro
 * comes through the apply service.
 */
#pragma once

#include "base/overlay.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Services {
struct ICollectablesService;
struct IPilotService;
struct IStoreApplyService;
}

namespace Tavren::Ui {

// Nitro for money or for an advertisement, and what it does for the pilot.
class ShopNitroPurchaseOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    // Used for the label and for the payout, so the two agree.
    static constexpr int AdsNitroCount = 1;

    Engine::Stream<Engine::Unit>& NitroPurchasedListener() { return _onNitroPurchasedSubject; }  // either way
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;
    void RenderAdvertisement();
    Engine::Task<> RenderProduct();
    Engine::Task<> OnAdClick();
    Engine::Task<> OnPurchaseClick();
    // Adds to the stored balance, then waits for the advertisement to close before the gain is
    // passed on.
    Engine::Task<> AddCollectable(Models::CollectableType type, int amount);

    VALUE(std::vector<std::string>, _backgroundSpites);  // of the advertisement's button: there is one, there is none
    FIELD(ContextButtonBehaviour, _adButton);
    FIELD(Engine::Image, _adButtonBackground);
    FIELD(ContextButtonBehaviour, _purchaseButton);
    FIELD(Engine::SceneObject, _noAdsHintLayout);
    FIELD(Engine::Text, _descriptionText);
    FIELD(Engine::Text, _freeNitroAmountText);
    FIELD(Engine::Text, _freeButtonText);
    FIELD(Engine::Text, _purchaseNitroAmountText);
    FIELD(Engine::Text, _purchasePriceText);
    INJECT(Services::ICollectablesService, _collectablesService);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::IStoreApplyService, _applyService);

    Models::Shared<Models::Product> _nitroProduct;  // null: the shop has none
    // Held by a tap on either button until its handler returns.
    Engine::Latch _busy;
    Engine::Subject<Engine::Unit> _onNitroPurchasedSubject;
};

}
