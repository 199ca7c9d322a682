#pragma once

#include <filesystem>
#include <string>
#include <string_view>

// The two folders of the running world, and the addresses of the files in them.
namespace Engine::Folders {

std::filesystem::path PersistentData();  // what the player owns
std::filesystem::path Assets();          // read-only

// "assets://strings/strings-en.json" gives "file://" and the full path; every other address stays as it is. Raises an
// argument error for a path that would leave the asset folder.
std::string ResolveAddress(std::string_view url);

}
