#pragma once

#include "base/audio_track_service.h"
#include "engine/audio/audio_source.h"
#include "framework/single_instance.h"

namespace Tavren::Services {

class TavrenAudioTrackService final : public Engine::Behaviour,
                                      public IAudioTrackService,
                                      public Lumo::SingleInstance<TavrenAudioTrackService> {
public:
    Engine::Task<Lumo::AudioClipPtr> LoadClipAsync(AudioTrackType type) override;
    void Play(AudioTrackType type, float volume) override;
    void Loop(AudioTrackType type, float volume) override;
    void Stop(AudioTrackType type) override;
    bool Active(AudioTrackType type) const override;

private:
    void OnWake() override { Claim(*this); }
};

// Every tap on a button is heard. Those that answer with the same sound aren't any louder.
class TapSoundBehaviour final : public Engine::Behaviour {
private:
    void OnWake() override;
};

// Mutes everything below the object tagged "CoreAudio" of the race scene.
class LazyBehaviourCoreAudioService final : public ICoreAudioService {
public:
    static constexpr std::string_view Tag = "CoreAudio";

    bool Enabled() const override { return _isEnabled; }
    void SetEnabled(bool isEnabled) override;

private:
    bool _isEnabled = false;
};

}
