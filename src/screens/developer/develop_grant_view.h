#pragma once

#include "engine/ui/value_controls.h"

namespace Tavren::Ui {

// A number to type and the button that gives as much. Nothing happens for what is no whole number.
class DevelopGrantView final : public Engine::Behaviour {
public:
    Engine::Stream<int>& GrantListener() { return _onGrantSubject; }
    void SetInteractable(bool isInteractable) { _button->SetInteractable(isInteractable); }

protected:
    void OnWake() override;

private:
    FIELD(Engine::TextField, _input);
    FIELD(Engine::Button, _button);
    Engine::Subject<int> _onGrantSubject;
};

}
