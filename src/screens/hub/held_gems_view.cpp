/*
 * Writes the player's Hard amount into one text at each user update, straight from the player's
 * properties and without counting up.
 */
#include "screens/hub/held_gems_view.h"

#include "framework/user_service.h"
#include "model/player.h"
#include "model/properties.h"

namespace Tavren::Ui {

BEHAVIOUR(HeldGemsView)

void HeldGemsView::OnInjectComplete() {
    Context().User().UpdateListener().Subscribe(*this, [this] {
        const Models::Shared<Models::Properties> player = Models::PlayerOf(Context().User());
        _valueText->SetText(std::to_string(player->Collectables.Safe(Models::CollectableType::Hard)));
    });
}

}
