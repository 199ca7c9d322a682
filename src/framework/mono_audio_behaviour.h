#pragma once

#include "engine/audio/audio_source.h"
#include "framework/audio_service.h"
#include "framework/single_instance.h"

namespace Lumo {

class MonoAudioBehaviour final : public Engine::Behaviour,
                                 public IAudioService,
                                 public SingleInstance<MonoAudioBehaviour> {
public:
    float Volume() const override;
    void SetVolume(float volume) override;
    void Play(Engine::AudioSource& source, float volume, OnComplete onComplete) override;
    void Play(AudioClipPtr clip, float volume, OnComplete onComplete) override;
    Engine::Task<bool> PlayAsync(Engine::AudioSource& source, float volume) override;
    Engine::Task<bool> PlayAsync(AudioClipPtr clip, float volume) override;
    void Loop(Engine::AudioSource& source, float volume) override;
    void Loop(AudioClipPtr clip, float volume) override;
    void Stop(Engine::AudioSource& source) override;
    void Stop(AudioClipPtr clip) override;
    void Stop() override;
    bool Active(const Engine::AudioSource& source) const override;
    bool Active(AudioClipPtr clip) const override;

private:
    struct Sound {
        Engine::Ref<Engine::AudioSource> Source;
        OnComplete Complete;
        bool IsDynamic = false;  // made for this one sound, and gone with it
    };

    void OnWake() override;
    void OnPhysicsStep() override;
    void KeepOwnListener();
    Engine::Task<> LoopAsync(Engine::Ref<Engine::AudioSource> source, float volume);
    Engine::Task<> LoopAsync(AudioClipPtr clip, float volume);
    void Start(Engine::AudioSource& source, float volume, OnComplete onComplete, bool isDynamic);
    void End(const Engine::AudioSource* source, bool hasEnded);
    std::vector<Engine::Ref<Engine::AudioSource>> Playing(const Engine::AudioClip* clip) const;  // null: any

    std::vector<Sound> _audioInstances;  // what plays, or has ended since the last step
};

}
