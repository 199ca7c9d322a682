/*
 * Gives tests of screens recording or switchable versions of the audio, haptic and text services.
 * The recorders append to public vectors in call order, which a test reads or clears directly,
 * while public flags choose how a service answers. The asynchronous forms record before they
 * return, so an entry is there even if the task is not awaited.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/audio_track_service.h"
#include "base/nop_services.h"
#include "engine/core/error.h"

// What screens are heard, felt and read by, for tests of screens.

// Remembers what was played: "Tap1 1.00", "loop NitroLoop 0.20", "stop NitroLoop".
struct TestAudio final : Lumo::NopAudioService, Tavren::Services::IAudioTrackService {
    using NopAudioService::Active, NopAudioService::Loop, NopAudioService::Play, NopAudioService::PlayAsync,
        NopAudioService::Stop;
    std::vector<std::string> Played;

    void Play(Lumo::AudioClipPtr clip, float volume, OnComplete) override;
    Engine::Task<bool> PlayAsync(Lumo::AudioClipPtr clip, float volume) override;
    void Loop(Lumo::AudioClipPtr clip, float volume) override;
    void Stop(Lumo::AudioClipPtr clip) override;
    Engine::Task<Lumo::AudioClipPtr> LoadClipAsync(Tavren::Services::AudioTrackType type) override;
    void Play(Tavren::Services::AudioTrackType type, float volume) override;
    void Loop(Tavren::Services::AudioTrackType type, float volume) override;
    void Stop(Tavren::Services::AudioTrackType type) override;
    // Stays false even after Loop with the same type; what was started can be read only from
    // Played.
    bool Active(Tavren::Services::AudioTrackType) const override { return false; }
};

// Holds the switch in a plain field, so a test can set it before the screen is made and read it
// after a tap.
struct TestCoreAudio final : Tavren::Services::ICoreAudioService {
    bool IsEnabled = true;
    bool Enabled() const override { return IsEnabled; }
    void SetEnabled(bool isEnabled) override { IsEnabled = isEnabled; }
};

// Remembers the ids of what was to be felt.
struct TestHaptic final : Lumo::NopHapticService {
    std::vector<std::string> Felt;
    // Affects Accumulate only; Vibrate goes on recording.
    bool IsBroken = false;

    bool Enabled() const override { return true; }
    // The clip must not be null here, unlike in TestAudio, where null is skipped.
    void Vibrate(Lumo::HapticClipPtr clip) override { Felt.push_back(clip->Id()); }
    Engine::Task<> VibrateAsync(Lumo::HapticClipPtr clip, Engine::CancellationToken) override;
    void Accumulate(Lumo::HapticClipPtr clip, std::shared_ptr<const Lumo::IAccumulateOptions>) override {
        // Thrown before the entry is added, so a failed call leaves Felt unchanged.
        if (IsBroken) throw Engine::InvalidOperationException("The motor is stuck.");
        Felt.push_back(clip->Id());
    }
    Engine::Task<> AccumulateAsync(Lumo::HapticClipPtr clip, std::shared_ptr<const Lumo::IAccumulateOptions>,
                                   Engine::CancellationToken) override;
};

// The game's own English texts, from assets/strings; a key without one is itself.
class GameTexts final : public Lumo::ILocalizationService {
public:
    GameTexts();
    std::string GetString(std::string_view key, std::optional<std::string_view> fallback) const override;

    // Read on every GetString, so a text that a test changes here counts from the next lookup.
    std::map<std::string, std::string> Table;
};
