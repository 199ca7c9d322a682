/*
 * Starts the close text bouncing and returns an empty task, having nothing to wait for.
 */
#include "screens/dice/dice_info_overlay.h"

#include "framework/utils/game_object_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(DiceInfoOverlay)

Engine::Task<> DiceInfoOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    Utils::GameObjectExtensions::LoopBounce(_closeText);
    return {};
}

}
