#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/audio/synth.h"

// Finished sounds in a folder, so that the next start needn't work them out again. Reading and writing are safe on any
// thread.
namespace Engine::SoundCache {

// Says all that a sound is made from: its own text, that of the instruments, and how this program plays them.
std::string NameOf(std::string_view xml, std::string_view instruments);
// Null when there is none, or when it is damaged: then it is deleted.
std::shared_ptr<SoundSamples> Read(const std::filesystem::path& file);
// Leaves one that is there already. A disk that takes nothing only costs the next start its time.
void Write(const std::filesystem::path& file, const SoundSamples& samples);
// Deletes whatever else is in the folder.
void KeepOnly(const std::filesystem::path& folder, const std::vector<std::string>& names);

}
