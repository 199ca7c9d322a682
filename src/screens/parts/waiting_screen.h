#pragma once

#include "engine/scene/object.h"
#include "engine/scene/world.h"

namespace Tavren::Ui {

// For screens that may be opened hidden, to be shown in their turn: nothing is seen or heard of them before.
inline Engine::Task<> ShownAsync(const Engine::SceneObject& screen) {
    while (screen.IsAlive() && !screen.IsActive())
        co_await Engine::WaitFrame();
}

}
