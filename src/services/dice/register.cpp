/*
 * Registers DefaultDiceService with the container as the implementation behind IDiceService, so
 * that users need just the interface.
 */
#include "services/dice/register.h"

#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "services/dice/default_dice_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Services {

void RegisterDice(Engine::Container& container) {
    container.Single<IDiceService, DefaultDiceService>();
}

}
