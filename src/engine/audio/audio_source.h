#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/scene/object.h"

namespace Engine {

// Plays one clip at a time. The play position goes by the world's clock, whether or not anything can be heard: without
// a sound device a sound takes as long as with one. A source that is disabled or inactive stops.
//   <AudioSource name="_skidding" clip="Skid" isLooping="true" mixerGroup="Car_SFX_Volume"/>
class AudioSource final : public Behaviour {
public:
    AudioSource();
    ~AudioSource() override;

    const AudioClip* Clip() const { return _clip; }
    void SetClip(const AudioClip* clip);  // stops what plays
    void SetClip(std::shared_ptr<const AudioClip> clip);

    void Play();  // from the play position on, or from the start when it is playing already
    void Stop();  // and goes back to the start
    bool IsPlaying() const { return _isPlaying; }

    float Volume() const { return _volume; }
    void SetVolume(float volume) { _volume = volume < 0.0f ? 0.0f : volume > 1.0f ? 1.0f : volume; }
    float Pitch() const { return _pitch; }
    void SetPitch(float pitch) { _pitch = pitch; }
    bool IsMuted() const { return _isMuted; }  // plays on without being heard
    void SetMuted(bool isMuted) { _isMuted = isMuted; }
    void SetLooping(bool isLooping) { _isLooping = isLooping; }
    int PlayPosition() const { return int(_position); }  // in samples
    void SetPlayPosition(int samples);

private:
    friend class AudioSystem;
    void OnEnable() override;
    void OnDisable() override;

    std::shared_ptr<const AudioClip> _owned;
    bool _isPlaying = false;
    double _position = 0.0;
    int _voice = -1;

    VALUE(const AudioClip*, _clip, nullptr);
    VALUE(float, _volume, 1.0f);  // 0 to 1
    VALUE(float, _pitch, 1.0f);
    VALUE(bool, _isMuted, false);
    VALUE(bool, _isLooping, false);
    VALUE(bool, _playOnEnable, false);
    VALUE(std::string, _mixerGroup);  // a parameter of the AudioMixer; empty means none
};

// The ears of the player; there must be exactly one. The volume belongs to all listeners together.
class AudioListener final : public Behaviour {
public:
    static float Volume();
    static void SetVolume(float volume);       // 0 to 1
    static std::vector<AudioListener*> All();  // enabled ones, in the order of enabling

private:
    void OnEnable() override;
    void OnDisable() override;
};

}
