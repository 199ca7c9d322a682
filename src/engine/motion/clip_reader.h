#pragma once

#include <algorithm>
#include <map>

#include "engine/core/error.h"
#include "engine/core/task.h"
#include "engine/motion/clip_data.h"
#include "engine/motion/motion_file.h"

namespace Engine {

// Reads the content of a <Clip> or of a state that holds its clip itself.
class ClipReader {
public:
    static std::shared_ptr<const Clip> Read(const MotionFile& file, pugi::xml_node node, std::string path);

private:
    explicit ClipReader(const MotionFile& file) : _file(file) {}
    void ReadTrack(pugi::xml_node node);
    void ReadCall(pugi::xml_node node);
    void ReadPlay(pugi::xml_node node);
    ClipKey ReadKey(pugi::xml_node node, const std::string& text, const ClipTrack& track, std::size_t& count);
    void AddTrack(pugi::xml_node node, ClipTrack track);
    void AddCall(ClipCall call);

    const MotionFile& _file;
    std::shared_ptr<ClipData> _clip = std::make_shared<ClipData>();
};

// Kept for good: they are small, and there are few. Each belongs to the assets of one world.
template <class T>
std::shared_ptr<const T> LoadOnce(std::string_view path,
                                  std::shared_ptr<const T> (*read)(const MotionFile& file, std::string path)) {
    static std::map<std::string, std::shared_ptr<const T>> loaded;
    static std::vector<std::string> loading;
    const MotionFile::Place place(path);
    if (const auto found = loaded.find(place.File.string()); found != loaded.end()) return found->second;
    if (std::find(loading.begin(), loading.end(), place.Name) != loading.end())
        throw FormatException(place.Name + " plays itself.");
    loading.push_back(place.Name);
    const ScopeGuard leave([] { loading.pop_back(); });
    return loaded[place.File.string()] = read(MotionFile::Open(place), std::string(path));
}

}
