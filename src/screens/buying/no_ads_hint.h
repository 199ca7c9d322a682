#pragma once

#include "engine/scene/world.h"
#include "engine/ui/control.h"

namespace Tavren::Ui {

inline constexpr double NoAdsHintTime = 2.0;  // seconds

// There is nothing to watch now: the button says so, and rests for that long.
inline void ShowNoAdsHint(Engine::Button& button, Engine::SceneObject& hint) {
    hint.SetActive(true);
    button.SetInteractable(false);
    Engine::After(NoAdsHintTime, [&button, &hint] {
        hint.SetActive(false);
        button.SetInteractable(true);
    }).Until(button);
}

}
