#pragma once

#include <vector>

#include "engine/scene/object.h"

namespace Tavren::Utils::TransformExtensions {

inline constexpr float ScreenHeight = 2436.0f;  // of the reference screen

// Destroys all children, at the end of the frame unless at once. Null is fine and comes back.
Engine::SceneObject* Clear(Engine::SceneObject* transform, bool immediate = false);
std::vector<Engine::SceneObject*> GetChildren(const Engine::SceneObject* transform);
void SetLayerAllChildren(Engine::SceneObject& root, Engine::Layer layer);

// True and the place on the reference screen for something that lies in a screen; else false and the place in the
// world, or the origin for nothing.
bool TryGetCameraPosition(const Engine::SceneObject* target, Engine::Vector3& position);

}
