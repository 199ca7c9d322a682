#pragma once

#include <string>

#include "engine/scene/object.h"

namespace Engine {

class AudioClip;

// The sounds of clips: each object has as many sources as play there at once.
const AudioClip* FindClipSound(const std::string& name);  // null when there is none
void PlayClipSound(SceneObject& object, const AudioClip& sound, float volume);

}
