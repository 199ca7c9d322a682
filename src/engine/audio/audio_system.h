/*
 * Declares the one place in a world that knows its sources, listeners and mixer groups. Sources
 * and listeners call in to register, start and stop, and Animate does the work of each frame from
 * the state held here.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/audio/audio_source.h"
#include "engine/scene/world.h"

namespace Engine {

// Moves the play positions on and tells the device what is to be heard.
class AudioSystem final : public WorldSystem {
public:
    explicit AudioSystem(World& world);
    ~AudioSystem() override;
    static AudioSystem* Find();  // null without a world

    void Animate() override;

    void Add(AudioSource& source) { _sources.push_back(&source); }
    void Remove(AudioSource& source);
    void Start(AudioSource& source);
    void Stop(AudioSource& source, bool hasEnded = false);
    void Add(AudioListener& listener);
    void Remove(AudioListener& listener) { std::erase(_listeners, &listener); }
    const std::vector<AudioListener*>& Listeners() const { return _listeners; }

    float Volume = 1.0f;

    struct Group {
        std::string Parameter;
        // Index into _groups, -1 at the top.
        int Parent = -1;
        float Decibels = 0.0f;
    };
    Group& FindGroup(std::string_view parameter);

private:
    float GainOf(const AudioSource& source) const;
    void Hear(AudioSource& source);
    bool IsAwaited(const AudioClip* clip) const;
    void LookForDevice();

    // Set once from the world's settings. When false, positions still move on but the device is
    // left alone.
    bool _isAudible;
    // Not owned: each source takes itself out in its destructor.
    std::vector<AudioSource*> _sources;
    std::vector<Group> _groups;
    std::vector<AudioListener*> _listeners;
    Subscription _pause;
    bool _wasPaused = false;  // since the last frame
    float _sentVolume = -1.0f;
    double _nextLook = 0.0;
    bool _isDeviceLost = false;
};

}
