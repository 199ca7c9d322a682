#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "engine/ui/text.h"
#include "model/product.h"
#include "services/store/offers_service.h"

namespace Tavren::Services {
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// What buttons and cells of offers have in common: the product, a tap that asks for it, and the time that is left.
class OfferView : public ContextButtonBehaviour, public Services::IOffersView {
public:
    static constexpr double DefaultInterval = 1.0;  // seconds

    Engine::SceneObject& Object() const final { return Behaviour::Object(); }
    ProductPtr Product() const final { return _product; }
    Engine::Stream<ProductPtr>& PurchaseListener() final { return _onPurchaseSubject; }
    Engine::Stream<ProductPtr>& ExpireListener() final { return _onExpireSubject; }

protected:
    void OnInjectComplete() override;
    void OnEnable() override;
    void OnDisable() override { _interval.Clear(); }
    // Renders begin and end with these.
    void Take(ProductPtr product);
    void StartTimer();  // runs while the view is seen
    virtual std::string TextOf(Engine::Duration left) const = 0;

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::SceneObject, _discountLayout);
    FIELD(Engine::Text, _discountText);
    FIELD(Engine::SceneObject, _durationLayout);
    FIELD(Engine::Text, _durationText);
    INJECT(Services::IOffersService, _offersService);
    INJECT(Services::IVirtualTimeService, _timeService);

private:
    void OnIntervalLoop();

    ProductPtr _product;
    Engine::SubscriptionSlot _interval;
    Engine::Subject<ProductPtr> _onPurchaseSubject;
    Engine::Subject<ProductPtr> _onExpireSubject;
};

}
