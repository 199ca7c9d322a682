/*
 * Warns the player before an account is deleted and reports the decision. Nothing is deleted here:
 * the action button closes the overlay and then emits on _onActionClickedSubject, while the other
 * two buttons just close it.
 */
#include "settings/screens/delete_account_overlay.h"

#include "engine/core/text.h"
#include "framework/localization_service.h"

namespace Tavren::Ui {

BEHAVIOUR(DeleteAccountOverlay)

void DeleteAccountOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &DeleteAccountOverlay::OnActionButtonClick);
    _cancelButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> DeleteAccountOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(Engine::ToUpper(texts.GetString("warning")));
    _warningText->SetText(texts.GetString("delete_account_description"));
    _deleteText->SetText(Engine::ToUpper(texts.GetString("delete")));
    _cancelText->SetText(Engine::ToUpper(texts.GetString("cancel")));
    return {};
}

Engine::Task<> DeleteAccountOverlay::OnActionButtonClick() {
    // When Begin refuses, as for a second tap during the closing, nothing is closed or emitted
    // again.
    if (!_confirmed.Begin()) co_return;
    // Awaited first, so subscribers act after the overlay has closed.
    co_await CloseAsync();
    _onActionClickedSubject.Emit();
}

}
