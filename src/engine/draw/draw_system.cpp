#include "engine/draw/picture_atlas.h"
#include "engine/draw/sprite.h"
#include "engine/scene/world.h"

namespace Engine {

namespace {

// Lets go of pictures together with the world's other assets.
class DrawSystem final : public WorldSystem {
public:
    explicit DrawSystem(World&) {}
    void ReleaseUnused() override {
        Sprites::ReleaseUnused();
        // What is still on the screen is drawn anew, which is worth it only when there is much to win.
        if (PictureAtlas::Get().Fullness() > 0.4f) PictureAtlas::Get().Clear();
    }
};

WORLD_SYSTEM(DrawSystem, 0)

}

}
