#pragma once

#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"

namespace Tavren::Ui {

// The player's power beside the power that the track asks for.
//   <LowMetaScoreView name="_lowMetaScoreView" template="race/LowMetaScore"/>
class LowMetaScoreView final : public Lumo::InjectContextBehaviour {
public:
    void Render(int lowMetascoreValue, int enoughMetascoreValue);

private:
    FIELD(Engine::Text, _lowMetascoreValueText);
    FIELD(Engine::Text, _enoughMetascoreValueText);
};

}
