#include "screens/settings/delete_account_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(DeleteAccountOverlay)

void DeleteAccountOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &DeleteAccountOverlay::OnActionButtonClick);
    _cancelButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> DeleteAccountOverlay::OnActionButtonClick() {
    if (!_confirmed.Begin()) co_return;
    co_await CloseAsync();
    _onActionClickedSubject.Emit();
}

}
