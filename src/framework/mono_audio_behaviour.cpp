/*
 * Plays sounds for the whole game and reports how they ended. Callers pass a source of their own
 * or just a clip, for which a child object with a source is made. Start enters both kinds in one
 * list, OnPhysicsStep finds those that have finished, and End removes them and calls back with
 * true for a natural end and false for a stop. The async and looping forms are built on that
 * callback.
 */
#include "framework/mono_audio_behaviour.h"

#include <algorithm>

#include "engine/core/log.h"
#include "engine/core/worker.h"

namespace Lumo {

BEHAVIOUR(MonoAudioBehaviour)

namespace {
// Of one clip that starts again so soon, nobody hears more than that it is louder.
constexpr int SameMoment = Engine::AudioClip::SampleRate / 25;
// Part of what the engine says when a scene has brought ears of its own.
constexpr std::string_view SafeMarker = "ensure there is always exactly one audio listener";
}

void MonoAudioBehaviour::OnWake() {
    if (!Claim(*this)) return;
    const auto hear = [](const Engine::LogMessage& message) {
        if (message.Text.find(SafeMarker) == std::string::npos) return;
        // Scene objects are changed on the main thread, and the log line may come from another.
        // The instance is asked for only when the call runs, as it may be gone by then.
        Engine::Workers::CallOnMain([] {
            if (MonoAudioBehaviour* audio = Instance()) audio->KeepOwnListener();
        });
    };
    // Ends the listening together with this behaviour.
    Engine::Subscription(Engine::Log::Listen(hear)).Until(*this);
}

void MonoAudioBehaviour::KeepOwnListener() {
    const auto* own = Object().Get<Engine::AudioListener>();
    // Without a listener of its own it leaves the others alone, or nothing would be heard at all.
    if (!own) return;
    for (Engine::AudioListener* other : Engine::AudioListener::All())
        if (other != own) other->DestroyNow();
}

float MonoAudioBehaviour::Volume() const {
    // The overall volume lives in the engine's listener and not here; it is separate from the
    // volume given for a single sound.
    return Engine::AudioListener::Volume();
}

void MonoAudioBehaviour::SetVolume(float volume) {
    Engine::AudioListener::SetVolume(volume);
}

void MonoAudioBehaviour::Start(Engine::AudioSource& source, float volume, OnComplete onComplete, bool isDynamic) {
    source.SetVolume(volume);
    source.Play();
    // Keeps at most one entry for each source. An ended sound may still be listed until the next
    // physics step, and End looks for the source's first entry only.
    std::erase_if(_audioInstances, [&](const Sound& one) { return one.Source == &source; });
    _audioInstances.push_back({source, std::move(onComplete), isDynamic});
}

void MonoAudioBehaviour::Play(Engine::AudioSource& source, float volume, OnComplete onComplete) {
    // A source that is already playing isn't restarted, and the new callback is dropped without a
    // call.
    if (!Active(source)) Start(source, volume, std::move(onComplete), false);
}

void MonoAudioBehaviour::Play(AudioClipPtr clip, float volume, OnComplete onComplete) {
    if (!clip) return;
    // Muted copies don't count. Of three starts at 0, 10 and 45 milliseconds the second is muted,
    // but the third is heard: the first is past 40 by then, and the second, at 35, is muted.
    const bool isHeard = std::ranges::any_of(Playing(clip.get()), [](const auto& source) {
        return source->IsPlaying() && !source->IsMuted() && source->PlayPosition() < SameMoment;
    });
    const Engine::Ref<Engine::SceneObject> object = Engine::SceneObject::Create("$dynamic-" + clip->Name(), &Object());
    Engine::AudioSource& source = object->Add<Engine::AudioSource>();
    source.SetClip(std::move(clip));
    // Muted but still played, so its callback comes when the clip ends, as for a sound that is
    // heard.
    source.SetMuted(isHeard);
    Start(source, volume, std::move(onComplete), true);
}

Engine::Task<bool> MonoAudioBehaviour::PlayAsync(Engine::AudioSource& source, float volume) {
    // Whoever comes while it plays hears nothing of its end.
    if (Active(source)) return false;
    // Reached only for a source that isn't playing. Play would otherwise drop the callback, and
    // the task would never end.
    const Engine::Completion<bool> ended;
    Play(source, volume, [ended](bool hasEnded) { ended.Succeed(hasEnded); });
    return ended.Task();
}

Engine::Task<bool> MonoAudioBehaviour::PlayAsync(AudioClipPtr clip, float volume) {
    if (!clip) return false;
    const Engine::Completion<bool> ended;
    Play(std::move(clip), volume, [ended](bool hasEnded) { ended.Succeed(hasEnded); });
    return ended.Task();
}

void MonoAudioBehaviour::Loop(Engine::AudioSource& source, float volume) {
    Engine::Start(LoopAsync(source, volume));
}

void MonoAudioBehaviour::Loop(AudioClipPtr clip, float volume) {
    Engine::Start(LoopAsync(std::move(clip), volume));
}

Engine::Task<> MonoAudioBehaviour::LoopAsync(Engine::Ref<Engine::AudioSource> source, float volume) {
    // Goes on after a natural end. It stops when Stop makes the result false, when the source was
    // already playing, or when it no longer exists.
    while (source && co_await PlayAsync(*source, volume)) {
    }
}

Engine::Task<> MonoAudioBehaviour::LoopAsync(AudioClipPtr clip, float volume) {
    // The clip is copied for each round, since PlayAsync uses up its argument. A null clip ends
    // the loop at once.
    while (co_await PlayAsync(clip, volume)) {
    }
}

std::vector<Engine::Ref<Engine::AudioSource>> MonoAudioBehaviour::Playing(const Engine::AudioClip* clip) const {
    std::vector<Engine::Ref<Engine::AudioSource>> sources;
    // Lists only sources made here for a clip; a null clip matches them all. The result is a list
    // of its own, so callers can end sounds while they walk through it.
    for (const Sound& one : _audioInstances)
        if (one.IsDynamic && (!clip || one.Source->Clip() == clip)) sources.push_back(one.Source);
    return sources;
}

void MonoAudioBehaviour::Stop(Engine::AudioSource& source) {
    // Does nothing if the source isn't listed.
    End(&source, false);
}

void MonoAudioBehaviour::Stop(AudioClipPtr clip) {
    if (!clip) return;
    for (const auto& source : Playing(clip.get()))
        End(source.Pointer(), false);
}

void MonoAudioBehaviour::Stop() {
    // Stops only sounds started from a clip. Sources that callers brought themselves play on and
    // must be stopped one by one.
    for (const auto& source : Playing(nullptr))
        End(source.Pointer(), false);
}

bool MonoAudioBehaviour::Active(const Engine::AudioSource& source) const {
    return std::ranges::any_of(_audioInstances,
                               [&](const Sound& one) { return one.Source == &source && one.Source->IsPlaying(); });
}

bool MonoAudioBehaviour::Active(AudioClipPtr clip) const {
    return clip && std::ranges::any_of(Playing(clip.get()), [](const auto& source) { return source->IsPlaying(); });
}

// Sounds that have ended by themselves.
void MonoAudioBehaviour::OnPhysicsStep() {
    // Collected first, because End removes entries and its callbacks may add new ones, which would
    // upset a walk over the list itself.
    std::vector<Engine::Ref<Engine::AudioSource>> ended;
    for (const Sound& one : _audioInstances)
        if (!one.Source || !one.Source->IsPlaying()) ended.push_back(one.Source);
    for (const auto& source : ended)
        End(source.Pointer(), true);
}

void MonoAudioBehaviour::End(const Engine::AudioSource* source, bool hasEnded) {
    const auto found = std::ranges::find_if(_audioInstances, [&](const Sound& one) { return one.Source == source; });
    if (found == _audioInstances.end()) return;
    // Taken out of the list before the callback runs: the callback may start the same source
    // again, as a loop does, and must then find it free.
    const Sound instance = std::move(*found);
    _audioInstances.erase(found);
    instance.Source->Stop();
    // Only objects made here for a clip are destroyed; a caller's source is just stopped.
    if (instance.IsDynamic) instance.Source->Object().DestroyNow();
    if (instance.Complete) instance.Complete(hasEnded);
}

}
