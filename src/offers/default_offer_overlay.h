/*
 * Declares an overlay that shows one offer in an injected service's cell and reports purchases
 * through a stream.
 */
#pragma once

#include "framework/overlay.h"
#include "model/offers.h"
#include "offers/offers_service.h"

namespace Tavren::Services {

struct IOffersUiService;

// Presents one offer over the hub.
class DefaultOfferOverlay final : public BaseOverlay<Models::DefaultOfferContext> {
public:
    Engine::Stream<Models::Shared<Models::Product>>& PurchaseListener() { return _purchase; }
    Engine::Task<> RenderAsync(Models::Shared<Models::DefaultOfferContext> context) override;

private:
    INJECT(IOffersUiService, _offersUiService);
    FIELD(Engine::SceneObject, _cellParent);
    // Belongs to the overlay, not to the copied view, so listeners can subscribe before anything
    // is rendered.
    Engine::Subject<Models::Shared<Models::Product>> _purchase;
};

}
