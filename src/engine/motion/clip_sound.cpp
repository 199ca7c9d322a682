#include "engine/motion/clip_sound.h"

namespace Engine {

// Until sounds can be played.
const AudioClip* FindClipSound(const std::string&) {
    return nullptr;
}
void PlayClipSound(SceneObject&, const AudioClip&, float) {}

}
