#pragma once

#include "offers/offers_ui_service.h"

namespace Tavren::Services {

// "offers/" and the kind of offer, then "Button" or "Cell"; null where there is no such template.
class DefaultOffersUiService final : public IOffersUiService {
public:
    Engine::Task<const Engine::Template*> ButtonAsync(Models::OfferType type) override;
    Engine::Task<const Engine::Template*> CellAsync(Models::OfferType type) override;
};

}
