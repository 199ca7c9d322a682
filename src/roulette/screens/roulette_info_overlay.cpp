/*
 * Explains the roulette in a few fixed texts and leads to the loot rates. The texts and both
 * buttons are set up once at injection, as none of them depends on the render arguments; rendering
 * only starts the bounce of the closing hint.
 */
#include "roulette/screens/roulette_info_overlay.h"

#include "framework/localization_service.h"
#include "framework/utils/game_object_extensions.h"
#include "roulette/screens/roulette_loot_rates_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(RouletteInfoOverlay)

void RouletteInfoOverlay::OnInjectComplete() {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(texts.GetString("roulette_info.title"));
    _notesText->SetText(texts.GetString("roulette_info.notes"));
    _closeText->SetText(texts.GetString("tap_to_close"));
    _step1Text->SetText(texts.GetString("roulette_info.step1"));
    _step2Text->SetText(texts.GetString("roulette_info.step2"));
    _step3Text->SetText(texts.GetString("roulette_info.step3"));
    _openLootRatesText->SetText(texts.GetString("loot_rates"));
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
    // Opens the rates with this overlay left open, and returns the opening task to the
    // subscription.
    _openLootRatesButton->ClickListener().Subscribe(
        *this, [this] { return Context().Ui().OpenOverlayAsync<RouletteLootRatesOverlay>(); });
}

Engine::Task<> RouletteInfoOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    Utils::GameObjectExtensions::LoopBounce(_closeText);
    return {};
}

}
