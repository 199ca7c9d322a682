/*
 * Makes DefaultWebboService the container's implementation of IWebboService.
 */
#include "http/register.h"

#include "engine/core/container.h"
#include "http/default_webbo_service.h"

void RegisterHttp(Engine::Container& container) {
    container.Single<Lumo::IWebboService, Lumo::DefaultWebboService>();
}
