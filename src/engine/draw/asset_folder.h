#pragma once

#include <filesystem>

namespace Engine {

// Where the files of the game are: the world's folder, or assets/ in the working directory while there is no world.
std::filesystem::path AssetFolder();

}
