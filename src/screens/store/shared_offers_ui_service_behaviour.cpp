/*
 * Picks the template that an offer view is copied from: one button for all types, and a separate
 * cell for the two car types.
 */
#include "screens/store/shared_offers_ui_service_behaviour.h"

#include "model/product.h"

namespace Tavren::Services {

BEHAVIOUR(SharedOffersUiServiceBehaviour)

using Models::OfferType;

Engine::Ready<const Engine::Template*> SharedOffersUiServiceBehaviour::ButtonAsync(OfferType) {
    co_return _button.Source();
}

Engine::Ready<const Engine::Template*> SharedOffersUiServiceBehaviour::CellAsync(OfferType type) {
    co_return (type == OfferType::Epic1 || type == OfferType::Legendary1 ? _carCell : _cell).Source();
}

}
