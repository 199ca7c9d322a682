/*
 * Explains the roulette and opens the loot rates on request; its own rendering only sets the
 * closing hint bouncing and has nothing to wait for.
 */
#include "screens/roulette/roulette_info_overlay.h"

#include "framework/utils/game_object_extensions.h"
#include "screens/roulette/roulette_loot_rates_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(RouletteInfoOverlay)

void RouletteInfoOverlay::OnInjectComplete() {
    _openLootRatesButton->ClickListener().Subscribe(
        *this, [this] { return Context().Ui().OpenOverlayAsync<RouletteLootRatesOverlay>(); });
}

Engine::Task<> RouletteInfoOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    Utils::GameObjectExtensions::LoopBounce(_closeText);
    return {};
}

}
