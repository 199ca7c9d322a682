/*
 * Shows one shop product and leaves the buying to whoever listens. An owner subscribes to the
 * cell's streams, then hands over a product through RenderAsync; ShopTripleOfferOverlay does this
 * for each place that has a product and asks for the top label only in the middle one. The cell's
 * state is the product, a lock flag and one interval subscription, while the fields are the parts
 * of the layout it can draw on.
 */
#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "engine/core/clock.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "model/ads.h"
#include "model/product.h"

namespace Tavren::Services {
// Declaring the names is enough here, since the header only uses them as template or macro
// arguments for the injected members. Code that calls one of these services has to include its own
// header.
struct IAssetsService;
struct IBoxesService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// A product with its contents and its price, in the shop and in the offers of a few products.
class ShopSectionCell final : public ContextButtonBehaviour {
public:
    using ProductPtr = Models::Shared<Models::Product>;

    ProductPtr Product() const { return _product; }
    // Handed out as a Stream while the Subject stays private, so outside code subscribes and
    // emitting stays with the cell. ShopTripleOfferOverlay starts its purchase from this signal.
    Engine::Stream<ProductPtr>& PurchaseListener() { return _onPurchaseSubject; }  // the player wants to buy it
    Engine::Stream<ProductPtr>& ExpireListener() { return _onExpireSubject; }      // its lock has run out
    // The label at the top is shown only when it is asked for.
    Engine::Task<> RenderAsync(ProductPtr product, bool renderTopFeature);

private:
    static constexpr double DefaultInterval = 1.0;  // seconds

    void OnInjectComplete() override;
    void OnEnable() override;
    Engine::Task<> RenderImplAsync();
    Engine::Task<> RenderTexts();
    Engine::Task<std::string> ExtrasAsync();  // what a gem pack holds besides
    void RenderFeatures(bool renderTopFeature);
    void RenderRequirements();
    Services::DefaultReward Placement() const;  // of the advertisement that it costs
    void RenderAdvertisement();
    void AwaitAdvertisement();
    void Lock(bool hasTimer);
    void OnIntervalLoop();

    // These three are declared optional, unlike the fields from _blueLayout on, so code that uses
    // them must allow for a cell without them.
    OPTIONAL_FIELD(Engine::Text, _titleText);
    OPTIONAL_FIELD(Engine::Text, _notesText);
    OPTIONAL_FIELD(Engine::SceneObject, _notesLayout);  // its ground

    FIELD(Engine::SceneObject, _blueLayout);
    FIELD(Engine::SceneObject, _greenLayout);
    FIELD(Engine::SceneObject, _yellowLayout);
    FIELD(Engine::SceneObject, _purpleLayout);

    FIELD(Engine::Image, _softImage);
    FIELD(Engine::Image, _hardImage);
    FIELD(Engine::Image, _nitroImage);
    FIELD(Engine::Image, _ticketImage);
    FIELD(Engine::Image, _simpleDiceImage);
    FIELD(Engine::Image, _magicDiceImage);
    FIELD(Engine::Image, _keysImage);
    FIELD(Engine::SceneObject, _noAdsSimpleLayout);
    FIELD(Engine::SceneObject, _noAdsDoubleLayout);
    FIELD(Engine::Text, _noAdsAmountText);
    FIELD(Engine::SceneObject, _boxLayout);
    FIELD(Engine::Image, _boxImage);

    FIELD(Engine::SceneObject, _costLayout);
    FIELD(Engine::Text, _costText);
    FIELD(Engine::SceneObject, _softCostLayout);
    FIELD(Engine::SceneObject, _hardCostLayout);
    FIELD(Engine::SceneObject, _adsCostLayout);

    FIELD(Engine::SceneObject, _topLabelLayout);
    FIELD(Engine::Text, _topLabelText);
    FIELD(Engine::SceneObject, _bottomLabelLayout);
    FIELD(Engine::Text, _bottomLabelText);

    FIELD(Engine::SceneObject, _lockLayout);
    FIELD(Engine::SceneObject, _timerLayout);
    FIELD(Engine::Text, _timerText);

    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IVirtualTimeService, _timeService);

    ProductPtr _product;
    // A new cell counts as unlocked until something sets this.
    bool _isLocked = false;
    Engine::SubscriptionSlot _interval;
    Engine::Subject<ProductPtr> _onPurchaseSubject;
    Engine::Subject<ProductPtr> _onExpireSubject;
};

}
