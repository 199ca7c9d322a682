#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/audio_track_service.h"
#include "framework/audio_service.h"
#include "framework/haptic_service.h"
#include "framework/localization_service.h"

// What screens are heard, felt and read by, for tests of screens.

// Remembers what was played: "Tap1 1.00", "loop NitroLoop 0.20", "stop NitroLoop".
struct TestAudio final : Lumo::IAudioService, Tavren::Services::IAudioTrackService {
    std::vector<std::string> Played;

    float Volume() const override { return 1.0f; }
    void SetVolume(float) override {}
    void Play(Engine::AudioSource&, float, OnComplete) override {}
    void Play(Lumo::AudioClipPtr clip, float volume, OnComplete) override;
    Engine::Task<bool> PlayAsync(Engine::AudioSource&, float) override { return true; }
    Engine::Task<bool> PlayAsync(Lumo::AudioClipPtr clip, float volume) override;
    void Loop(Engine::AudioSource&, float) override {}
    void Loop(Lumo::AudioClipPtr clip, float volume) override;
    void Stop(Engine::AudioSource&) override {}
    void Stop(Lumo::AudioClipPtr clip) override;
    void Stop() override {}
    bool Active(const Engine::AudioSource&) const override { return false; }
    bool Active(Lumo::AudioClipPtr) const override { return false; }
    Engine::Task<Lumo::AudioClipPtr> LoadClipAsync(Tavren::Services::AudioTrackType type) override;
    void Play(Tavren::Services::AudioTrackType type, float volume) override;
    void Loop(Tavren::Services::AudioTrackType type, float volume) override;
    void Stop(Tavren::Services::AudioTrackType type) override;
    bool Active(Tavren::Services::AudioTrackType) const override { return false; }
};

// Remembers the ids of what was to be felt.
struct TestHaptic final : Lumo::IHapticService {
    std::vector<std::string> Felt;

    bool Enabled() const override { return true; }
    void Vibrate(Lumo::HapticClipPtr clip) override { Felt.push_back(clip->Id()); }
    Engine::Task<> VibrateAsync(Lumo::HapticClipPtr clip, Engine::CancellationToken) override;
    void Accumulate(Lumo::HapticClipPtr clip, std::shared_ptr<const Lumo::IAccumulateOptions>) override {
        Felt.push_back(clip->Id());
    }
    Engine::Task<> AccumulateAsync(Lumo::HapticClipPtr clip, std::shared_ptr<const Lumo::IAccumulateOptions>,
                                   Engine::CancellationToken) override;
    void Acquire() override {}
    void Release() override {}
};

// The game's own English texts, from assets/strings; a key without one is itself.
class GameTexts final : public Lumo::ILocalizationService {
public:
    GameTexts();
    std::string GetString(std::string_view key, std::optional<std::string_view> fallback) const override;

    std::map<std::string, std::string> Table;
};
