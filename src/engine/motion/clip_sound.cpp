/*
 * Plays sounds on a scene object through a behaviour that holds the object's audio sources and
 * adds another only when none of them is idle.
 */
#include "engine/motion/clip_sound.h"

#include "engine/audio/audio_source.h"

namespace Engine {

namespace {
class ClipSpeakers final : public Behaviour {
public:
    AudioSource& FindIdle() {
        for (const Handle<AudioSource>& source : _sources)
            if (source && !source->IsPlaying()) return *source;
        return *_sources.emplace_back(Object().Add<AudioSource>());
    }

private:
    std::vector<Handle<AudioSource>> _sources;
};
}

bool IsClipSound(const std::string& name) {
    return AudioClip::Load(name);
}

void PlayClipSound(SceneObject& object, const std::string& name, float volume) {
    ClipSpeakers* speakers = object.Get<ClipSpeakers>();
    if (!speakers) speakers = &object.Add<ClipSpeakers>();
    // A sound that starts while another plays gets a source of its own; one that starts later
    // takes the first idle source.
    AudioSource& source = speakers->FindIdle();
    source.SetClip(AudioClip::Load(name));
    source.SetVolume(volume);
    source.Play();
}

}
