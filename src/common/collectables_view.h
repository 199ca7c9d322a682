#pragma once

#include "engine/core/math.h"
#include "engine/core/task.h"
#include "model/collectable.h"

namespace Tavren::Services {

// What the currency bar on the object tagged "Collectables" does for the service.
struct ICollectablesView {
    virtual ~ICollectablesView() = default;
    virtual void UpdateAmount(Models::CollectableType type, int amount) = 0;
    // These run on by themselves.
    virtual void Append(Models::CollectableType type, int amount) = 0;
    virtual void Subtract(Models::CollectableType type, int amount) = 0;
    // Flies to a point of the screen.
    virtual Engine::Task<> SubtractAsync(Models::CollectableType type, Engine::Vector3 target) = 0;
};

}
