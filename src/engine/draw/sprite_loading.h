#pragma once

#include <string>

#include "engine/core/task.h"
#include "engine/draw/sprite.h"

namespace Engine::Sprites {

bool Exists(std::string_view name);
// Like Load, for pictures that come into view while the player scrolls: photographs are decoded beside the main thread.
Task<SpritePtr> LoadAsync(std::string name);

}
