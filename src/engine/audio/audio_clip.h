#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// A sound: assets/sounds/NAME.xml, or samples made by code. Its name and length are there at once; the samples are
// worked out beside the main thread and kept.
class AudioClip {
public:
    static constexpr int SampleRate = 44100;

    // Null when there is no such sound; the case of letters doesn't matter.
    static const AudioClip* Load(std::string_view name);
    // Every sound there is, sorted.
    static std::vector<std::string> AllNames();
    // Works them out before somebody plays them, and leaves them in the folder, where the next start finds them. Music
    // takes time and memory, so only the one that is named is prepared.
    static void PrepareAll(std::string_view music, const std::filesystem::path& cache);
    static std::shared_ptr<const AudioClip> Create(std::string name, std::vector<float> samples);

    virtual ~AudioClip() = default;
    const std::string& Name() const { return _name; }
    int LengthInSamples() const { return _length; }
    float Seconds() const { return float(_length) / float(SampleRate); }

protected:
    AudioClip(std::string name, int length) : _name(std::move(name)), _length(length) {}

private:
    std::string _name;
    int _length;
};

// So that templates can name them: clip="Tap1", and a list of them. Raises a format error for an unknown one.
void ParseValue(std::string_view text, const AudioClip*& clip);
void ParseValue(std::string_view text, std::vector<const AudioClip*>& clips);

}
