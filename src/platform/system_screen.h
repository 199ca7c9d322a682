#pragma once

#include <optional>

#include "engine/input/input.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/template.h"

// What the device and outside companies show over the game. Their templates are canvases above all others, and always
// live.
namespace Platform {

// While it is there, nothing else hears the player. It stays when scenes change.
class SystemScreen : public Engine::Behaviour {
protected:
    // The Escape key, or a phone's button. Only the uppermost screen hears it.
    virtual void OnBack() {}
    void OnWake() override;
    void OnStep() override;
    void OnDestroy() override;

private:
    std::optional<Engine::InputGuard> _guard;  // from waking on: templates keep one that never wakes
};

// From assets/templates/platform.
template <class T>
Engine::Ref<T> OpenSystemScreen(const std::string& name) {
    return Engine::Copy<T>(Engine::Templates::Load("platform/" + name));
}

}
