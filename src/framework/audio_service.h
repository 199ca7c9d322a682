#pragma once

#include <functional>
#include <memory>

#include "engine/core/enum.h"
#include "engine/core/task.h"

namespace Engine {
class AudioClip;
class AudioSource;
}

namespace Lumo {

using AudioClipPtr = std::shared_ptr<const Engine::AudioClip>;

// Plays sounds by clip, or through a source that stands in a scene.
struct IAudioService {
    // True when the sound ended by itself, false when it was stopped.
    using OnComplete = std::function<void(bool hasEnded)>;

    virtual ~IAudioService() = default;
    virtual float Volume() const = 0;  // of everything, 0 to 1
    virtual void SetVolume(float volume) = 0;

    // A source that already plays isn't started again, and the callback is never called.
    virtual void Play(Engine::AudioSource& source, float volume, OnComplete onComplete = {}) = 0;
    // A missing clip is silent.
    virtual void Play(AudioClipPtr clip, float volume, OnComplete onComplete = {}) = 0;
    virtual Engine::Task<bool> PlayAsync(Engine::AudioSource& source, float volume) = 0;
    virtual Engine::Task<bool> PlayAsync(AudioClipPtr clip, float volume) = 0;
    // Again and again until it is stopped.
    virtual void Loop(Engine::AudioSource& source, float volume) = 0;
    virtual void Loop(AudioClipPtr clip, float volume) = 0;
    virtual void Stop(Engine::AudioSource& source) = 0;
    virtual void Stop(AudioClipPtr clip) = 0;
    virtual void Stop() = 0;  // every sound that was started by clip
    virtual bool Active(const Engine::AudioSource& source) const = 0;
    virtual bool Active(AudioClipPtr clip) const = 0;
};

}
