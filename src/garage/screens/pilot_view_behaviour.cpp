/*
 * Switches the pilot's animation by setting the animator trigger of the wanted state.
 */
#include "garage/screens/pilot_view_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(PilotViewBehaviour)

void PilotViewBehaviour::Play(CharacterState state) {
    // Cleared first, so that a pending Idle can't fire after the new state. The order also lets
    // Play(Idle) end with its trigger set.
    _animator->ResetTrigger(CharacterStateExtensions::AsId(CharacterState::Idle));
    _animator->SetTrigger(CharacterStateExtensions::AsId(state));
}

}
