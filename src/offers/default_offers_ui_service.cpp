/*
 * Builds a template path from the text of the offer type and loads it, so renaming an enum value
 * changes which template is looked up.
 */
#include "offers/default_offers_ui_service.h"

#include "engine/scene/template.h"
#include "model/product.h"

namespace Tavren::Services {

Engine::Task<const Engine::Template*> DefaultOffersUiService::ButtonAsync(Models::OfferType type) {
    co_return Engine::Templates::Load("offers/" + Engine::EnumText(type) + "Button");
}

Engine::Task<const Engine::Template*> DefaultOffersUiService::CellAsync(Models::OfferType type) {
    co_return Engine::Templates::Load("offers/" + Engine::EnumText(type) + "Cell");
}

}
