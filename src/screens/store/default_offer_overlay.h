/*
 * Declares the overlay for one offer. Its opener subscribes to PurchaseListener and completes the
 * sale, while the notes and the cell's look come from the two injected offer services.
 */
#pragma once

#include "base/overlay.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/ui/text.h"
#include "model/offers.h"

namespace Tavren::Services {
struct IOffersService;
struct IOffersUiService;
}

namespace Tavren::Ui {

// One offer, large. Whoever opened it sells what it announces.
class DefaultOfferOverlay final : public Services::BaseOverlay<Models::DefaultOfferContext> {
public:
    using ProductPtr = Models::Shared<Models::Product>;

    Engine::Stream<ProductPtr>& PurchaseListener() { return _onPurchaseSubject; }  // once it has closed
    Engine::Task<> RenderAsync(Models::Shared<Models::DefaultOfferContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnActionClick();

    FIELD(Engine::SceneObject, _cellParent);
    FIELD(Engine::Text, _notesText);
    FIELD(Engine::Text, _previousPriceText);
    FIELD(Engine::Text, _currentPriceText);
    // The one way to accept the offer, since the copied cell's own button is disabled.
    FIELD(ContextButtonBehaviour, _actionButton);
    INJECT(Services::IOffersService, _offersService);
    INJECT(Services::IOffersUiService, _offersUiService);

    // Null until the first render; OnActionClick relies on it being set.
    Models::Shared<Models::DefaultOfferContext> _lastRenderArgs;
    Engine::Subject<ProductPtr> _onPurchaseSubject;
};

}
