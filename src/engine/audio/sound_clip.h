#pragma once

#include <atomic>

#include "engine/audio/audio_clip.h"
#include "engine/audio/sound_plan.h"
#include "engine/audio/synth.h"

namespace Engine {

// A clip as the device plays it.
class SoundClip final : public AudioClip {
public:
    SoundClip(std::string name, int length, std::shared_ptr<const SoundPlan> plan,
              std::shared_ptr<SoundSamples> samples)
        : AudioClip(std::move(name), length), _plan(std::move(plan)), _samples(std::move(samples)) {}
    ~SoundClip() override;

    // Where the finished samples are kept for the next start.
    void KeepIn(std::filesystem::path file) const { _cacheFile = std::move(file); }
    // Begins to work the samples out, when nobody has yet.
    void Prepare() const;
    bool IsReady() const { return _samples != nullptr; }
    // The device's buffer; 0 while the samples aren't ready.
    unsigned Buffer() const;

private:
    std::shared_ptr<const SoundPlan> _plan;  // null for samples made by code
    mutable std::shared_ptr<SoundSamples> _samples;
    mutable std::shared_ptr<std::atomic<bool>> _isUnwanted;
    mutable std::filesystem::path _cacheFile;  // empty: none
    mutable unsigned _buffer = 0;
    mutable int _device = 0;  // that the buffer belongs to
};

}
