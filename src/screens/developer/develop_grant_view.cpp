/*
 * Parses the typed text on each click, limits the number to the int range and emits it.
 */
#include "screens/developer/develop_grant_view.h"

#include "engine/core/text.h"

namespace Tavren::Ui {

BEHAVIOUR(DevelopGrantView)

void DevelopGrantView::OnWake() {
    _button->ClickListener().Subscribe(*this, [this] {
        if (const auto number = Engine::ParseInteger(_input->Content()))
            _onGrantSubject.Emit(Engine::SaturateToInt32(double(*number)));
    });
}

}
