#include "engine/motion/clip_sound.h"

namespace Engine {

// Until sounds can be played.
bool IsClipSound(const std::string&) {
    return false;
}
void PlayClipSound(SceneObject&, const std::string&, float) {}

}
