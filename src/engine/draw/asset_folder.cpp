/*
 * Asks the current world at each call; an empty setting also gives "assets".
 */
#include "engine/draw/asset_folder.h"

#include "engine/scene/world.h"

namespace Engine {

std::filesystem::path AssetFolder() {
    if (World::Exists() && !World::Current().Settings().Assets.empty()) return World::Current().Settings().Assets;
    return "assets";
}

}
