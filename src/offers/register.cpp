/*
 * Binds the offers services in the container: one concrete type for IOffersService, and a lambda
 * that asks for the shared behaviour's instance when IOffersUiService is wanted.
 */
#include "offers/register.h"

#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "offers/default_offers_service.h"
#include "offers/shared_offers_ui_service_behaviour.h"
#include "progress/virtual_time_service.h"

namespace Tavren::Services {

void RegisterOffers(Engine::Container& container) {
    container.Single<IOffersService, DefaultOffersService>();
    container.Factory<IOffersUiService>([] { return SharedOffersUiServiceBehaviour::Instance(); });
}

}
