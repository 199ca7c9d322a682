#include "dice/screens/dice_info_overlay.h"

#include "framework/localization_service.h"
#include "framework/utils/game_object_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(DiceInfoOverlay)

void DiceInfoOverlay::OnInjectComplete() {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(texts.GetString("dice_info.title"));
    _notesText->SetText(texts.GetString("dice_info.notes"));
    _closeText->SetText(texts.GetString("tap_to_close"));
    _step1Text->SetText(texts.GetString("dice_info.step1"));
    _step2Text->SetText(texts.GetString("dice_info.step2"));
    _step3Text->SetText(texts.GetString("dice_info.step3"));
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> DiceInfoOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    Utils::GameObjectExtensions::LoopBounce(_closeText);
    return {};
}

}
