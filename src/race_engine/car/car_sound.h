/*
 * Lets a car say which engine and surface sounds it wants without playing them itself. Callers ask
 * with the boost state and get back a choice: the usual sound, silence or a given clip. The base
 * class answers with the usual sound, and subclasses override just the question in which they
 * differ. Sounds heard once take another path, emitted through a stream to whoever listens.
 */
#pragma once

#include <memory>

#include "engine/audio/audio_clip.h"
#include "engine/core/stream.h"

namespace Tumble {

// One choice of a sound.
struct CarAudioClip {
    enum class Mode { UseDefault, Silence, CustomSound };

    static CarAudioClip UseDefault() { return {}; }
    static CarAudioClip Silence() { return {Mode::Silence, nullptr}; }
    // The mode is CustomSound even for a null clip, so whoever reads the choice has to check Clip
    // as well.
    static CarAudioClip CustomClip(const Engine::AudioClip* clip) { return {Mode::CustomSound, clip}; }

    Mode ThisMode = Mode::UseDefault;
    const Engine::AudioClip* Clip = nullptr;  // of a custom sound
};

// Which engine and which rolling noise a car has, by itself and while its boost runs.
class CarSound {
public:
    virtual ~CarSound() = default;
    // Asked again whenever the boost changes, so an answer should depend on nothing but the car
    // and isBuffed.
    virtual CarAudioClip GetEngineSound(bool isBuffed) const { return CarAudioClip::UseDefault(); }
    virtual CarAudioClip GetSurfaceSound(bool isBuffed) const { return CarAudioClip::UseDefault(); }

    // For sounds that are heard once.
    Engine::Stream<CarAudioClip>& OneShotSoundPlaying() { return _oneShots; }
    void InvokeOneShotSoundPlaying(CarAudioClip clip) { _oneShots.Emit(clip); }

private:
    Engine::Subject<CarAudioClip> _oneShots;
};

class UseDefaultCarSound final : public CarSound {};

class CustomEngineCarSound final : public CarSound {
public:
    // Leaves the unboosted choice at UseDefault: the common engine is heard until the boost
    // starts, then the given clip.
    explicit CustomEngineCarSound(const Engine::AudioClip* buffedEngineClip)
        : _buffedEngineSound(CarAudioClip::CustomClip(buffedEngineClip)) {}
    CustomEngineCarSound(const Engine::AudioClip* defaultEngineClip, const Engine::AudioClip* buffedEngineClip)
        : _defaultEngineSound(CarAudioClip::CustomClip(defaultEngineClip)),
          _buffedEngineSound(CarAudioClip::CustomClip(buffedEngineClip)) {}
    CarAudioClip GetEngineSound(bool isBuffed) const override {
        return isBuffed ? _buffedEngineSound : _defaultEngineSound;
    }

private:
    CarAudioClip _defaultEngineSound;
    CarAudioClip _buffedEngineSound;
};

// Replaces the rolling noise during the boost and leaves the engine alone. Not final, since the
// variant with the muted engine builds on it.
class CustomSurfaceCarSound : public CarSound {
public:
    explicit CustomSurfaceCarSound(const Engine::AudioClip* buffedSurfaceClip)
        : _buffedSurfaceSound(CarAudioClip::CustomClip(buffedSurfaceClip)) {}
    CarAudioClip GetSurfaceSound(bool isBuffed) const override {
        return isBuffed ? _buffedSurfaceSound : CarAudioClip::UseDefault();
    }

private:
    CarAudioClip _buffedSurfaceSound;
};

// The boost is heard on the ground only.
class CustomSurfaceMutedEngineCarSound final : public CustomSurfaceCarSound {
public:
    using CustomSurfaceCarSound::CustomSurfaceCarSound;
    // Silence differs from UseDefault here: it also mutes the common engine, which would otherwise
    // play on under the custom surface sound.
    CarAudioClip GetEngineSound(bool isBuffed) const override {
        return isBuffed ? CarAudioClip::Silence() : CarAudioClip::UseDefault();
    }
};

}
