#include "engine/draw/asset_folder.h"

namespace Engine {

std::filesystem::path AssetFolder() {
    return "assets";
}

}
