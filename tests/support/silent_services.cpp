/*
 * Turns sound and haptic calls into lists of strings, and looks game texts up in a table read from
 * a JSON file. Calls by track type first resolve the type to a clip and then go through the
 * overload that takes a clip, so both kinds leave the same entries.
 */
#include "support/silent_services.h"

#include <filesystem>

#include "engine/audio/audio_clip.h"
#include "engine/core/file.h"
#include "engine/core/format.h"
#include "engine/core/json.h"

using namespace Engine;

void TestAudio::Play(Lumo::AudioClipPtr clip, float volume, OnComplete) {
    // A null clip leaves no entry. The volume is written with two decimals, so 0.5 becomes "0.50"
    // and expected strings need both digits.
    if (clip) Played.push_back(Format("{0} {1:F2}", clip->Name(), volume));
}

Task<bool> TestAudio::PlayAsync(Lumo::AudioClipPtr clip, float volume) {
    Play(std::move(clip), volume, {});
    // True comes back at once, even for a null clip that left no entry.
    return true;
}

void TestAudio::Loop(Lumo::AudioClipPtr clip, float volume) {
    if (clip) Played.push_back(Format("loop {0} {1:F2}", clip->Name(), volume));
}

void TestAudio::Stop(Lumo::AudioClipPtr clip) {
    if (clip) Played.push_back("stop " + clip->Name());
}

Task<Lumo::AudioClipPtr> TestAudio::LoadClipAsync(Tavren::Services::AudioTrackType type) {
    // The clip is loaded by the enum's text. Built over an empty owner, the pointer does not own
    // the clip, and dropping it frees nothing.
    return Lumo::AudioClipPtr(std::shared_ptr<void>(), AudioClip::Load(EnumText(type)));
}

void TestAudio::Play(Tavren::Services::AudioTrackType type, float volume) {
    Play(LoadClipAsync(type).Result(), volume, {});
}

void TestAudio::Loop(Tavren::Services::AudioTrackType type, float volume) {
    Loop(LoadClipAsync(type).Result(), volume);
}

void TestAudio::Stop(Tavren::Services::AudioTrackType type) {
    Stop(LoadClipAsync(type).Result());
}

Task<> TestHaptic::VibrateAsync(Lumo::HapticClipPtr clip, CancellationToken) {
    Vibrate(std::move(clip));
    return {};
}

Task<> TestHaptic::AccumulateAsync(Lumo::HapticClipPtr clip, std::shared_ptr<const Lumo::IAccumulateOptions> options,
                                   CancellationToken) {
    // A broken motor throws here, before a task exists, so the exception leaves the call itself
    // and not the await.
    Accumulate(std::move(clip), std::move(options));
    return {};
}

GameTexts::GameTexts()
    : Table(FromJson<decltype(Table)>(ReadFile("assets/strings/strings-default.json"), JsonProfile::Strings)) {}

std::string GameTexts::GetString(std::string_view key, std::optional<std::string_view> fallback) const {
    // The map is keyed by std::string, so the view is copied for the search. For a missing key
    // "play", fallback "Go" gives "Go" and no fallback gives "play".
    const auto found = Table.find(std::string(key));
    return found != Table.end() ? found->second : std::string(fallback.value_or(key));
}
