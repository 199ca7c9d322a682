#pragma once

#include "engine/ui/control.h"

namespace Tavren::Ui {

// On or off, with a look for each. It shows what its template says until the first press or Initialize.
class ToggleBehaviour final : public Engine::Behaviour {
public:
    Engine::Stream<bool>& ToggleListener() { return _toggleSubject; }  // also when it stays as it is
    void Initialize(bool isActive) { Set(isActive); }

protected:
    void OnWake() override;

private:
    void Set(bool isActive);

    FIELD(Engine::Button, _button);
    FIELD(Engine::SceneObject, _contentOn);
    FIELD(Engine::SceneObject, _contentOff);
    Engine::Subject<bool> _toggleSubject;
    bool _isActive = false;
};

}
