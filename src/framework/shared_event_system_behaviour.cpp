#include "framework/shared_event_system_behaviour.h"

#include "engine/input/input.h"

namespace Lumo {

BEHAVIOUR(SharedEventSystemBehaviour)

bool SharedEventSystemBehaviour::IsEnabled() const {
    return Engine::Input::IsSwitchedOn();
}

void SharedEventSystemBehaviour::Enabled(bool isEnabled) {
    Engine::Input::SetSwitchedOn(isEnabled);
}

}
