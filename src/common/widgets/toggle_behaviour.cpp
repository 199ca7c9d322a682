#include "common/widgets/toggle_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(ToggleBehaviour)

void ToggleBehaviour::OnWake() {
    _button->ClickListener().Subscribe(*this, [this] { Set(!_isActive); });
}

void ToggleBehaviour::Set(bool isActive) {
    _isActive = isActive;
    _contentOn->SetActive(isActive);
    _contentOff->SetActive(!isActive);
    _toggleSubject.Emit(isActive);
}

}
