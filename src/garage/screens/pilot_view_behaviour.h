#pragma once

#include "engine/motion/animator.h"
#include "framework/inject_context_behaviour.h"
#include "garage/character_state.h"

namespace Tavren::Ui {

// The pilot on his own feet: trains, cheers or sulks.
class PilotViewBehaviour final : public Lumo::InjectContextBehaviour {
public:
    void Play(CharacterState state);

private:
    FIELD(Engine::Animator, _animator);
};

}
