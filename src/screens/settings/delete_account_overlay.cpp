/*
 * Warns with the path of the local data folder and, once confirmed, closes and then tells its
 * listeners; the deletion itself is not done here.
 */
#include "screens/settings/delete_account_overlay.h"

#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"

namespace Tavren::Ui {

BEHAVIOUR(DeleteAccountOverlay)

void DeleteAccountOverlay::OnInjectComplete() {
    const std::string folder = Engine::World::Current().Settings().PersistentData.string();
    _warningText->SetText(Engine::Format(Context().Localization().GetString("delete_account_description"), folder));
    _actionButton->ClickListener().Subscribe(*this, &DeleteAccountOverlay::OnActionButtonClick);
}

Engine::Task<> DeleteAccountOverlay::OnActionButtonClick() {
    // Further taps while the overlay closes are dropped.
    if (!_confirmed.Begin()) co_return;
    co_await CloseAsync();
    _onActionClickedSubject.Emit();
}

}
