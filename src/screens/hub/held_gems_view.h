#pragma once

#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"

namespace Tavren::Ui {

// How many gems the player has, for a screen that asks for some where no currency bar is:
//   <HeldGemsView template="widgets/HeldGems"/>
class HeldGemsView final : public Lumo::InjectContextBehaviour {
private:
    void OnInjectComplete() override;

    FIELD(Engine::Text, _valueText);
};

}
