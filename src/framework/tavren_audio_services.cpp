#include "framework/tavren_audio_services.h"

#include "engine/scene/world.h"

namespace Tavren::Services {

BEHAVIOUR(TavrenAudioTrackService)

Engine::Task<Lumo::AudioClipPtr> TavrenAudioTrackService::LoadClipAsync(AudioTrackType type) {
    // The engine keeps its clips as long as the world lives.
    const Engine::AudioClip* clip = Engine::AudioClip::Load(Engine::EnumText(type));
    co_return clip ? Lumo::AudioClipPtr(std::shared_ptr<void>(), clip) : nullptr;
}

void LazyBehaviourCoreAudioService::SetEnabled(bool isEnabled) {
    _isEnabled = isEnabled;
    const Engine::SceneObject* core = Engine::FindByTag(Tag);
    if (!core) return;
    for (Engine::AudioSource* source : core->FindAll<Engine::AudioSource>())
        source->SetMuted(!isEnabled);
}

}
