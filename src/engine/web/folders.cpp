/*
 * Gives the two folders of the current world and turns asset addresses into file addresses.
 */
#include "engine/web/folders.h"

#include "engine/core/error.h"
#include "engine/scene/world.h"

namespace Engine::Folders {

std::filesystem::path PersistentData() {
    return World::Current().Settings().PersistentData;
}

std::filesystem::path Assets() {
    return World::Current().Settings().Assets;
}

std::string ResolveAddress(std::string_view url) {
    constexpr std::string_view scheme = "assets://";
    if (!url.starts_with(scheme)) return std::string(url);
    // Normalizing moves each ".." that climbs out to the front: "a/../../b" becomes "../b", so
    // looking at the first part is enough.
    const std::filesystem::path path = std::filesystem::path(url.substr(scheme.size())).lexically_normal();
    if (path.empty() || path.is_absolute() || *path.begin() == "..")
        throw ArgumentException(std::string(url) + " is not in the asset folder.", "url");
    return "file://" + (std::filesystem::absolute(Assets()) / path).string();
}

}
