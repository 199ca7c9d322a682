#pragma once

#include <exception>

#include "engine/core/any.h"

namespace Lumo {

struct ISceneReference;

struct FluentProgress {
    float Value = 0.0f;  // 0 to 1
    Engine::AnyMap Args;
};

// Fills the bar of the loading screen from outside a scene switch; does nothing while there is none.
struct ILoadingService {
    virtual ~ILoadingService() = default;
    virtual void Report(const FluentProgress& progress) = 0;
};

// The loading screen as the scene switcher drives it.
struct ILoadingRenderer {
    virtual ~ILoadingRenderer() = default;
    virtual void Enable(const ISceneReference* scene) = 0;
    virtual void Disable(const ISceneReference* scene) = 0;
    virtual void Report(const FluentProgress& progress) = 0;
    // Tells the player that the game can't go on.
    virtual void RenderException(const std::exception_ptr& error) = 0;
};

}
