#pragma once

#include "engine/ui/text.h"
#include "hub/widgets/context_button_behaviour.h"
#include "model/product.h"

namespace Tavren::Ui {

// A product with its contents and its price, in the shop and in the offers of a few products.
class ShopSectionCell final : public ContextButtonBehaviour {
public:
    using ProductPtr = Models::Shared<Models::Product>;

    ProductPtr Product() const { return _product; }
    Engine::Stream<ProductPtr>& PurchaseListener() { return _onPurchaseSubject; }  // the player wants to buy it
    Engine::Stream<ProductPtr>& ExpireListener() { return _onExpireSubject; }      // its lock has run out
    // The label at the top is shown only when it is asked for.
    Engine::Task<> RenderAsync(ProductPtr product, bool renderTopFeature);

private:
    void OnInjectComplete() override;

    FIELD(Engine::Text, _titleText);

    ProductPtr _product;
    Engine::Subject<ProductPtr> _onPurchaseSubject;
    Engine::Subject<ProductPtr> _onExpireSubject;
};

}
