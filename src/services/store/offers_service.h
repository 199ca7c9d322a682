/*
 * Describes how offers reach the screen, through one interface for a single offer's view and one
 * for the service that makes such views. A view is given its product by RenderAsync and reports
 * taps and expiry as streams that carry a product, so whoever holds the view decides what follows.
 */
#pragma once

#include <functional>
#include <string>

#include "engine/core/stream.h"
#include "engine/scene/ref.h"
#include "model/forward.h"

namespace Tavren::Services {

// Shows one offer, as a button or as a cell.
struct IOffersView {
    using ProductPtr = Models::Shared<Models::Product>;

    virtual ~IOffersView() = default;
    virtual Engine::SceneObject& Object() const = 0;
    virtual ProductPtr Product() const = 0;
    virtual Engine::Stream<ProductPtr>& PurchaseListener() = 0;  // the player tapped buy
    virtual Engine::Stream<ProductPtr>& ExpireListener() = 0;    // its time has run out
    virtual Engine::Task<> RenderAsync(ProductPtr product, Models::DisplayType type) = 0;
};

struct IOffersService {
    using ProductPtr = Models::Shared<Models::Product>;

    virtual ~IOffersService() = default;
    virtual Engine::Task<std::vector<Engine::Ref<IOffersView>>> RenderAsync(Engine::Ref<Engine::SceneObject> parent,
                                                                            Models::DisplayType type) = 0;
    // Returns no views, unlike RenderAsync, so the caller learns of a purchase through the
    // callback, which receives the product.
    virtual Engine::Task<> PresentAsync(Models::DisplayType type, std::function<void(ProductPtr)> onPurchase) = 0;
    virtual Engine::Task<Engine::Ref<IOffersView>> FetchDynamicAsync(Models::Shared<Models::Car> displayedCar) = 0;
    virtual Engine::Ready<std::string> TitleAsync(Models::OfferType type) = 0;
    virtual Engine::Ready<std::string> NotesAsync(Models::OfferType type) = 0;
    virtual Engine::Ready<> UnlockEntryOffersAsync(bool tryForceUnlock) = 0;
    virtual Engine::Task<> UpdateDynamicsAsync(Models::Shared<Models::Car> viewedCar) = 0;
};

}
