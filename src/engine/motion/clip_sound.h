#pragma once

#include <string>

#include "engine/scene/object.h"

namespace Engine {

// The sounds of clips. An object has as many sources as play there at once.
bool IsClipSound(const std::string& name);
void PlayClipSound(SceneObject& object, const std::string& name, float volume);

}
