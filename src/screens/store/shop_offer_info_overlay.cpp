/*
 * Lists what a product grants: the title comes from its offer type, and its satchel is split into
 * pockets that are shown in cells copied from a template. A click on a cell's info button comes
 * back through the cell's streams and opens the overlay for that box or car.
 */
#include "screens/store/shop_offer_info_overlay.h"

#include "engine/scene/template.h"
#include "framework/utils/transform_extensions.h"
#include "screens/garage/car_info_overlay.h"
#include "screens/parts/box_info_overlay.h"
#include "services/store/offers_service.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopOfferInfoOverlay)

using namespace Models;

Engine::Task<> ShopOfferInfoOverlay::RenderAsync(Shared<Product> product) {
    _titleText->SetText(co_await _offersService->TitleAsync(ProductExtensions::OfferType(*product)));
    // Cells of an earlier render go first, or the new ones would be added after them.
    Utils::TransformExtensions::Clear(_cellsParent.Get());
    for (const Pocket& pocket : ProductExtensions::AsPockets(ProductExtensions::AsSatchel(*product))) {
        // Skipped before the copy, so a dynamic car leaves no blank cell behind.
        if (pocket.SpecialType == SpecialType::DynamicCar) continue;
        const Engine::Ref<ShopOfferInfoCell> cell = _cellTemplate.Copy(_cellsParent.Get());
        co_await cell->RenderAsync(pocket);
        cell->BoxInfoRequestListener().Subscribe(*this, &ShopOfferInfoOverlay::OpenBoxInfo);
        cell->CarInfoRequestListener().Subscribe(*this, &ShopOfferInfoOverlay::OpenCarInfo);
    }
}

Engine::Task<> ShopOfferInfoOverlay::OpenBoxInfo(Shared<Box> box) {
    co_await Context().Ui().OpenOverlayAsync<BoxInfoOverlay>(box);
}

Engine::Task<> ShopOfferInfoOverlay::OpenCarInfo(Shared<Car> car) {
    co_await Context().Ui().OpenOverlayAsync<CarInfoOverlay>(car);
}

}
