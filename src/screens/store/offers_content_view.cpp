/*
 * Chooses the big picture of an offer by its type. The child layout named after the type is
 * switched on and its siblings off, and a car offer also gets the car's image and a glow. Other
 * offers finish without waiting for any asset.
 */
#include "screens/store/offers_content_view.h"

#include <algorithm>

#include "common/assets_service.h"
#include "model/find_by.h"
#include "model/product.h"

namespace Tavren::Ui {

BEHAVIOUR(OffersContentView)

using namespace Models;

Engine::Task<> OffersContentView::RenderAsync(Shared<Product> product) {
    const OfferType type = ProductExtensions::OfferType(*product);
    // The name has to equal the enum's text; if no child matches, all of them end up hidden.
    for (Engine::SceneObject* layout : _offerIconLayouts->Children())
        layout->SetActive(layout->Name() == Engine::EnumText(type));
    const bool isForCar = type == OfferType::Epic1 || type == OfferType::Legendary1;
    _carLayout->SetActive(isForCar);
    if (!isForCar) co_return;

    const std::vector<Pocket> pockets = ProductExtensions::AsPockets(ProductExtensions::AsSatchel(*product));
    if (const auto car = FindBy(pockets, &Pocket::Type, PocketType::Car))
        _carImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(*car->CarId));
    const std::optional<std::string> glow = co_await _assetsService->BackgroundGlowImageAsync(type);
    // A type without a glow hides the image, so one from an earlier render does not stay.
    _backgroundGlowImage->Object().SetActive(glow.has_value());
    if (glow) _backgroundGlowImage->SetSprite(*glow);
}

}
