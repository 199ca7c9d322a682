/*
 * Declares the cells of an offer and the view that fills them. A cell has no logic of its own: its
 * fields are public so that the view can set them. The view decides how many cells to use and gets
 * data and sprites from injected services.
 */
#pragma once

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "model/product.h"
#include "screens/parts/car_surface_view.h"

namespace Tavren::Services {
struct IAssetsService;
struct IBoxesService;
struct ICarService;
}

namespace Tavren::Ui {

// One thing that an offer grants.
class OfferItemCell final : public Engine::Behaviour {
public:
    FIELD(Engine::Image, backgroundImage);
    FIELD(Engine::Image, iconImage);
    FIELD(Engine::Text, noticeText);
    // Not every layout has it, so it is checked before each use.
    OPTIONAL_FIELD(CarSurfaceView, surfaceView);
};

// The first few things that an offer grants.
class OffersCellsView final : public Lumo::InjectContextBehaviour {
public:
    // Upper limits only: fewer pockets or fewer cells in the layout lower the number shown.
    static constexpr std::size_t MaxDefaultLayoutCells = 3;
    static constexpr std::size_t MaxCarLayoutCells = 4;

    OffersCellsView();
    ~OffersCellsView() override;
    Engine::Task<> RenderAsync(Models::Shared<Models::Product> product);

private:
    Engine::Task<> RenderBoxAsync(OfferItemCell& cell, Models::Pocket pocket);
    Engine::Task<> RenderCarAsync(OfferItemCell& cell, Models::Pocket pocket);
    int FindMetaScoreValue(const Models::Box& box, int count) const;

    VALUE(std::string, _metaScoreIcon);
    LIST_FIELD(OfferItemCell, _offerItemCells);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::ICarService, _carService);
};

}
