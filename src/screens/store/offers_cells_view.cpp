/*
 * Fills a fixed set of cells with the first things that a product grants. RenderAsync hides all
 * cells, then walks the product's pockets in order and chooses icon and text by pocket type, with
 * separate methods for boxes and cars. Cells are filled one after another, because each waits for
 * its own data and sprites.
 */
#include "screens/store/offers_cells_view.h"

#include <algorithm>

#include "common/assets_service.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "model/box.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(OfferItemCell)
BEHAVIOUR(OffersCellsView)

using namespace Models;

// Defaulted here rather than in the header, which only forward-declares the injected services.
OffersCellsView::OffersCellsView() = default;
OffersCellsView::~OffersCellsView() = default;

Engine::Task<> OffersCellsView::RenderAsync(Shared<Product> product) {
    for (OfferItemCell* cell : _offerItemCells) {
        cell->Object().SetActive(false);
        // Only a car turns the surface view on again, so a cell that is reused for something else
        // does not keep the old one.
        if (cell->surfaceView) cell->surfaceView->Object().SetActive(false);
    }
    const OfferType type = ProductExtensions::OfferType(*product);
    const bool isForCar = type == OfferType::Epic1 || type == OfferType::Legendary1;
    const std::vector<Pocket> pockets = ProductExtensions::AsPockets(ProductExtensions::AsSatchel(*product));
    // The smallest of three limits wins: with 5 pockets and 4 cells, a car offer shows 4 and any
    // other offer 3. Pockets past the count are left out.
    const std::size_t count =
        std::min({pockets.size(), _offerItemCells.size(), isForCar ? MaxCarLayoutCells : MaxDefaultLayoutCells});
    for (std::size_t i = 0; i < count; ++i) {
        OfferItemCell& cell = *_offerItemCells[i];
        const Pocket& pocket = pockets[i];
        cell.Object().SetActive(true);
        if (pocket.Type == PocketType::Collectable) {
            cell.iconImage->SetSprite(co_await _assetsService->CollectableIconAsync(pocket.Collectable->Type));
            cell.noticeText->SetText(std::to_string(pocket.Collectable->Amount));
        } else if (pocket.Type == PocketType::Box) {
            co_await RenderBoxAsync(cell, pocket);
        } else if (pocket.Type == PocketType::Car) {
            co_await RenderCarAsync(cell, pocket);
        } else if (pocket.SpecialType == SpecialType::NoAds) {
            cell.iconImage->SetSprite(co_await _assetsService->SpecialTypeIconAsync(SpecialType::NoAds));
            cell.noticeText->SetText(Engine::ToUpper(Context().Localization().GetString("shop_ads_title")));
        }
    }
}

// Boxes with skill say how much there is at least.
Engine::Task<> OffersCellsView::RenderBoxAsync(OfferItemCell& cell, Pocket pocket) {
    const Shared<Box> box = co_await _boxesService->FindAsync(*pocket.BoxId);
    const bool hasSkill = BoxTypeExtensions::AnySurface(box->Type);
    cell.iconImage->SetSprite(hasSkill ? _metaScoreIcon.Get() : co_await _assetsService->BoxIconAsync(box->Type));
    cell.noticeText->SetText(Engine::Format("x{0}", hasSkill ? FindMetaScoreValue(*box, pocket.Value) : pocket.Value));
}

// Takes the smallest Min among the surface values of each step's pool, adds these up and
// multiplies by the number of boxes. If one step has minimums 10 and 20 and another has 5, two
// boxes give (10 + 5) * 2 = 30. A step listed twice counts twice.
int OffersCellsView::FindMetaScoreValue(const Box& box, int count) const {
    int sum = 0;
    const List<BoxStepsPool>& pools = ParamsOf(Context().Params())->Boxes->Pools;
    for (const std::string& step : box.Steps) {
        const auto pool = FindBy(pools, &BoxStepsPool::Id, step);
        // Steps with no pool of that id, and pools that have a Reward, add nothing to the score.
        if (!pool || pool->Reward) continue;
        // Starts empty rather than at 0, since 0 would beat every positive minimum.
        std::optional<int> least;
        for (const BoxPoolValue& value : pool->Values())
            if (BoxRewardTypeExtensions::IsSurfaceType(value.Type))
                least = std::min(least.value_or(value.Min), value.Min);
        // A pool without surface values adds 0.
        sum += least.value_or(0);
    }
    return sum * count;
}

Engine::Task<> OffersCellsView::RenderCarAsync(OfferItemCell& cell, Pocket pocket) {
    const Shared<Car> car = co_await _carService->FindAsync(*pocket.CarId);
    // The grade belongs to the car's current level and picks the background below.
    const GradeType grade = (co_await _carService->DescribeLevelAsync(car))->Current->GradeType;
    cell.iconImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(car->Id));
    cell.noticeText->SetText(Engine::Format("x{0}", pocket.Value));
    cell.backgroundImage->SetSprite(co_await _assetsService->GradeCardShineAsync(grade));
    cell.backgroundImage->SetColor(Engine::Color::White());
    // A cell without a surface view is complete at this point, with icon, count and background
    // set.
    if (!cell.surfaceView) co_return;
    cell.surfaceView->Object().SetActive(true);
    cell.surfaceView->Render(car);
}

}
