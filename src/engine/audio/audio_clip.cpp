#include "engine/audio/audio_clip.h"

#include <algorithm>
#include <map>

#include "engine/audio/audio_device.h"
#include "engine/audio/sound_cache.h"
#include "engine/audio/sound_clip.h"
#include "engine/core/file.h"
#include "engine/core/text.h"
#include "engine/core/worker.h"
#include "engine/draw/asset_folder.h"

namespace Engine {

namespace {

// The sounds of one asset folder, by lower-case name. Clips stay: others keep plain pointers to them.
struct Library {
    std::filesystem::path Folder;
    std::string Instruments;
    std::map<std::string, std::filesystem::path> Files;
    std::map<std::string, std::unique_ptr<SoundClip>> Clips;
};

Library& TheLibrary() {
    static std::map<std::filesystem::path, Library> libraries;
    const std::filesystem::path folder = AssetFolder() / "sounds";
    Library& library = libraries[folder];
    if (!library.Folder.empty()) return library;
    library.Folder = folder;
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(folder, error)) {
        const std::string name = file.path().stem().string();
        if (file.path().extension() != ".xml" || name == "mixer") continue;
        if (name == "instruments")
            library.Instruments = ReadFile(file.path());
        else
            library.Files[ToLower(name)] = file.path();
    }
    return library;
}

}

SoundClip::~SoundClip() {
    if (_isUnwanted) *_isUnwanted = true;
    if (_buffer && _device == AudioDevice::Generation()) AudioDevice::DeleteBuffer(_buffer);
}

void SoundClip::Prepare() const {
    if (_samples || _isUnwanted || !_plan) return;
    _isUnwanted = std::make_shared<std::atomic<bool>>(false);
    // Shared, because a copy of a long sound would hold a frame up.
    using Samples = std::shared_ptr<SoundSamples>;
    const Task<Samples> rendering = Workers::Run([plan = _plan, file = _cacheFile, isUnwanted = _isUnwanted] {
        Samples samples = SoundCache::Read(file);
        return samples ? samples : std::make_shared<SoundSamples>(RenderSound(*plan, isUnwanted.get()));
    });
    rendering.OnFinished([this, isUnwanted = _isUnwanted](const Task<Samples>& rendering) {
        if (*isUnwanted) return;
        _samples = rendering.IsDone() ? rendering.Result() : std::make_shared<SoundSamples>();
        // Behind all the others that somebody may be waiting for.
        if (!_cacheFile.empty())
            Start(Workers::Run([file = _cacheFile, samples = _samples] { SoundCache::Write(file, *samples); }));
    });
}

unsigned SoundClip::Buffer() const {
    Prepare();
    if (_samples && _device != AudioDevice::Generation()) {
        _device = AudioDevice::Generation();
        _buffer = AudioDevice::CreateBuffer(*_samples);
    }
    return _device == AudioDevice::Generation() ? _buffer : 0;
}

const AudioClip* AudioClip::Load(std::string_view name) {
    Library& library = TheLibrary();
    const std::string key = ToLower(name);
    if (const auto known = library.Clips.find(key); known != library.Clips.end()) return known->second.get();
    const auto file = library.Files.find(key);
    if (file == library.Files.end()) return nullptr;
    const std::string ownName = file->second.stem().string();
    std::shared_ptr<const SoundPlan> plan = ReadSoundPlan(ownName, ReadFile(file->second), library.Instruments);
    const int length = plan->LengthInSamples();
    return (library.Clips[key] = std::make_unique<SoundClip>(ownName, length, std::move(plan), nullptr)).get();
}

std::vector<std::string> AudioClip::AllNames() {
    std::vector<std::string> names;
    for (const auto& [key, file] : TheLibrary().Files)
        names.push_back(file.stem().string());
    std::ranges::sort(names);
    return names;
}

void AudioClip::PrepareAll(std::string_view music, const std::filesystem::path& cache) {
    constexpr float longestEffect = 10.0f;  // seconds
    const auto prepare = [](const AudioClip* clip) { static_cast<const SoundClip*>(clip)->Prepare(); };
    const Library& library = TheLibrary();
    std::vector<std::string> kept;
    for (const auto& [key, file] : library.Files) {
        kept.push_back(SoundCache::NameOf(ReadFile(file), library.Instruments));
        static_cast<const SoundClip*>(Load(key))->KeepIn(cache / kept.back());
    }
    SoundCache::KeepOnly(cache, kept);
    if (const AudioClip* clip = Load(music)) prepare(clip);
    for (const std::string& name : AllNames())
        if (const AudioClip* clip = Load(name); clip->Seconds() < longestEffect) prepare(clip);
}

std::shared_ptr<const AudioClip> AudioClip::Create(std::string name, std::vector<float> samples) {
    auto values = std::make_shared<SoundSamples>();
    for (const float sample : samples)
        values->Values.push_back(std::int16_t(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767.0f)));
    return std::make_shared<const SoundClip>(std::move(name), int(samples.size()), nullptr, std::move(values));
}

void ParseValue(std::string_view text, const AudioClip*& clip) {
    clip = text.empty() ? nullptr : AudioClip::Load(text);
    if (!clip && !text.empty()) throw FormatException("There is no sound '" + std::string(text) + "'.");
}

void ParseValue(std::string_view text, std::vector<const AudioClip*>& clips) {
    clips.clear();
    for (const std::string& name : Split(text, ' '))
        if (!name.empty()) ParseValue(name, clips.emplace_back());
}

}
