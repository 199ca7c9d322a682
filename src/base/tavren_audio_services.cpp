/*
 * Plays named tracks through the shared audio behaviour, sounds a tap for buttons and mutes the
 * race's audio sources. Track calls turn the type into a clip and pass it on; without an audio
 * behaviour they do nothing.
 */
#include "base/tavren_audio_services.h"

#include "engine/scene/world.h"
#include "engine/ui/control.h"
#include "framework/mono_audio_behaviour.h"

namespace Tavren::Services {

BEHAVIOUR(TavrenAudioTrackService)
BEHAVIOUR(TapSoundBehaviour)

using Lumo::MonoAudioBehaviour;

namespace {
// The engine keeps its clips as long as the world lives.
Lumo::AudioClipPtr ClipOf(AudioTrackType type) {
    // The enum's name is the clip's name, so renaming a value means renaming its asset.
    const Engine::AudioClip* clip = Engine::AudioClip::Load(Engine::EnumText(type));
    // A shared_ptr with an empty owner: it points to the clip but never deletes it.
    return clip ? Lumo::AudioClipPtr(std::shared_ptr<void>(), clip) : nullptr;
}
}

Engine::Task<Lumo::AudioClipPtr> TavrenAudioTrackService::LoadClipAsync(AudioTrackType type) {
    co_return ClipOf(type);
}

void TavrenAudioTrackService::Play(AudioTrackType type, float volume) {
    if (auto* audio = MonoAudioBehaviour::Instance()) audio->Play(ClipOf(type), volume, {});
}

void TavrenAudioTrackService::Loop(AudioTrackType type, float volume) {
    if (auto* audio = MonoAudioBehaviour::Instance()) audio->Loop(ClipOf(type), volume);
}

void TavrenAudioTrackService::Stop(AudioTrackType type) {
    if (auto* audio = MonoAudioBehaviour::Instance()) audio->Stop(ClipOf(type));
}

bool TavrenAudioTrackService::Active(AudioTrackType type) const {
    const auto* audio = MonoAudioBehaviour::Instance();
    // False when there is no audio behaviour.
    return audio && audio->Active(ClipOf(type));
}

void TapSoundBehaviour::OnWake() {
    Engine::Button::TapListener().Subscribe(*this, [] {
        // Looked up at each tap, so the subscription holds no pointer to the track service.
        if (auto* tracks = TavrenAudioTrackService::Instance()) tracks->Play(AudioTrackType::Tap1, 1.0f);
    });
}

void LazyBehaviourCoreAudioService::SetEnabled(bool isEnabled) {
    // Stored even if the tagged object doesn't exist, so Enabled() reports the last request.
    _isEnabled = isEnabled;
    const Engine::SceneObject* core = Engine::FindByTag(Tag);
    if (!core) return;
    // Reaches the sources that exist at the time of the call.
    for (Engine::AudioSource* source : core->FindAll<Engine::AudioSource>())
        source->SetMuted(!isEnabled);
}

}
