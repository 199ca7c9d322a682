#pragma once

#include "framework/inject_context_behaviour.h"

namespace Tavren::Ui {

// The hub's way to the dice board.
class DiceGameButtonView final : public Lumo::InjectContextBehaviour {
public:
    Engine::Stream<Engine::Unit>& ClickListener() { return _onClickSubject; }
    void Render();

private:
    Engine::Subject<Engine::Unit> _onClickSubject;
};

}
