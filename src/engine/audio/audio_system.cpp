/*
 * Keeps a play position for each registered source and makes the device follow it. Sources
 * register for as long as they exist, listeners while they are enabled; Play and Stop on a source
 * reach the device through the system's Start and Stop. Animate then moves the positions on, ends
 * or wraps the sounds that are through, and refreshes gain and pitch of the rest. As the position
 * is counted here and not asked of the device, a source can lose its voice and get another one at
 * the right place.
 */
#include "engine/audio/audio_system.h"

#include <algorithm>
#include <cmath>
#include <pugixml.hpp>

#include "engine/audio/audio_device.h"
#include "engine/audio/audio_mixer.h"
#include "engine/audio/sound_clip.h"
#include "engine/core/log.h"

namespace Engine {

WORLD_SYSTEM(AudioSystem, 40)
BEHAVIOUR(AudioSource)
BEHAVIOUR(AudioListener)

namespace {

// Between two looks at whether the device is still there.
constexpr double LookSeconds = 3.0;

// A group enters the list before those inside it, so a parent's index is lower than its
// children's. With B inside A and C after A, the parents are -1 for A, 0 for B and -1 for C.
void ReadGroups(const pugi::xml_node& parent, int parentIndex, std::vector<AudioSystem::Group>& groups) {
    for (const pugi::xml_node& node : parent.children("Group")) {
        groups.push_back({node.attribute("parameter").as_string(), parentIndex});
        ReadGroups(node, int(groups.size()) - 1, groups);
    }
}

}

AudioSystem::AudioSystem(World& world) : _isAudible(world.Settings().HasPicture) {
    pugi::xml_document mixer;
    // Without a readable file there are no groups: GainOf then leaves the source's volume as it
    // is, and FindGroup throws for any name.
    if (mixer.load_file((world.Settings().Assets / "sounds" / "mixer.xml").c_str()))
        ReadGroups(mixer.child("Mixer"), -1, _groups);
    _pause = PauseListener().Subscribe([this](bool isPaused) {
        // Set on pausing and on resuming alike, so the next Animate counts no time after either.
        _wasPaused = true;
        if (_isAudible) AudioDevice::SetPaused(isPaused);
    });
}

AudioSystem::~AudioSystem() {
    _pause.Dispose();
    for (AudioSource* source : _sources)
        Stop(*source);
    if (_isAudible) AudioDevice::Close();
}

AudioSystem* AudioSystem::Find() {
    return World::Exists() ? &World::Current().System<AudioSystem>() : nullptr;
}

void AudioSystem::Remove(AudioSource& source) {
    Stop(source);
    std::erase(_sources, &source);
}

void AudioSystem::Add(AudioListener& listener) {
    _listeners.push_back(&listener);
    if (_listeners.size() > 1)
        Log::Warning("[Audio]: There are " + std::to_string(_listeners.size()) +
                     " listeners. Please ensure there is always exactly one audio listener in the scene.");
}

AudioSystem::Group& AudioSystem::FindGroup(std::string_view parameter) {
    const auto found = std::ranges::find(_groups, parameter, &Group::Parameter);
    if (found == _groups.end())
        throw ArgumentException("The mixer has no parameter '" + std::string(parameter) + "'.", "parameter");
    return *found;
}

// Each group up to the top multiplies the volume by 10^(dB/20). Volume 0.5 in a group at -20 dB
// inside another at -20 dB gives 0.5 * 0.1 * 0.1 = 0.005. Groups that boost can't lift the result
// above 1.
float AudioSystem::GainOf(const AudioSource& source) const {
    if (source._isMuted) return 0.0f;
    float gain = source._volume;
    const auto group = std::ranges::find(_groups, source._mixerGroup.Get(), &Group::Parameter);
    for (int i = group == _groups.end() ? -1 : int(group - _groups.begin()); i >= 0; i = _groups[std::size_t(i)].Parent)
        gain *= std::pow(10.0f, _groups[std::size_t(i)].Decibels / 20.0f);
    return std::min(gain, 1.0f);
}

void AudioSystem::Start(AudioSource& source) {
    if (!_isAudible || !source._clip) return;
    AudioDevice::Open();
    Hear(source);
}

// Gives a playing source a voice as soon as its samples are ready.
void AudioSystem::Hear(AudioSource& source) {
    // Working a sound out takes a while, and without a device nobody hears it.
    if (!AudioDevice::Generation()) return;
    const float gain = GainOf(source);
    // A source that has a voice keeps it and only gets its present values, so volume and mixer
    // changes are heard without a new start.
    if (source._voice >= 0) return AudioDevice::Adjust(source._voice, source._isLooping, gain, source._pitch);
    const AudioClip* clip = source._clip;
    const unsigned buffer = static_cast<const SoundClip*>(clip)->Buffer();
    source._voice = AudioDevice::Play(buffer, int(source._position), source._isLooping, gain, source._pitch);
}

// Its samples are being worked out: it begins when it can be heard.
bool AudioSystem::IsAwaited(const AudioClip* clip) const {
    // Without a device nothing is awaited, and the position moves on unheard.
    if (!_isAudible || !clip || !AudioDevice::Generation()) return false;
    const auto& sound = *static_cast<const SoundClip*>(clip);
    sound.Prepare();
    return !sound.IsReady();
}

void AudioSystem::Stop(AudioSource& source, bool hasEnded) {
    if (source._voice < 0) return;
    if (hasEnded)
        AudioDevice::Release(source._voice);
    else
        AudioDevice::Stop(source._voice);
    // Marks the source as silent, so that another Stop does nothing and Hear asks for a new voice.
    source._voice = -1;
}

// Sounds that play while it is gone are heard again when there is another one.
void AudioSystem::LookForDevice() {
    if (!_isAudible || Time::Real() < _nextLook) return;
    _nextLook = Time::Real() + LookSeconds;
    // After a failed Open, _isDeviceLost makes every later look try again until there is a
    // generation.
    if (!_isDeviceLost && !AudioDevice::IsLost()) return;
    // Only the voices go. _isPlaying and _position stay, so Hear can take each sound up where it
    // has got to.
    for (AudioSource* source : _sources)
        Stop(*source);
    // No volume between 0 and 1 equals this, so Animate sends it to the new device.
    _sentVolume = -1.0f;
    AudioDevice::Close();
    AudioDevice::Open();
    _isDeviceLost = !AudioDevice::Generation();
}

void AudioSystem::Animate() {
    LookForDevice();
    // Nothing is heard of a window that the player has turned away from.
    const float volume = World::Current().HasFocus() ? Volume : 0.0f;
    if (_isAudible && volume != _sentVolume && AudioDevice::Generation()) AudioDevice::SetVolume(_sentVolume = volume);
    // While the game was away the device stood still, and no sound came nearer to its end.
    const bool wasAway = std::exchange(_wasPaused, false);
    const double samples = wasAway ? 0.0 : double(Time::UnscaledDelta()) * AudioClip::SampleRate;
    for (std::size_t i = 0; i < _sources.size(); ++i) {
        AudioSource& source = *_sources[i];
        if (!source._isPlaying) continue;
        const AudioClip* clip = source._clip;
        if (IsAwaited(clip)) continue;
        // Without a clip the length is 0, and the source ends in this very frame.
        const double length = clip ? double(clip->LengthInSamples()) : 0.0;
        source._position += samples * double(source._pitch);
        if (source._position >= length) {
            if (source._isLooping && length > 0.0) {
                // Keeps what ran over: 2300 in a loop of 1000 samples goes on at 300.
                source._position = std::fmod(source._position, length);
            } else {
                source._isPlaying = false;
                source._position = 0.0;
                Stop(source, true);
                // Going on to Hear would give the ended source a new voice.
                continue;
            }
        }
        if (_isAudible) Hear(source);
    }
}

AudioSource::AudioSource() {
    if (AudioSystem* system = AudioSystem::Find()) system->Add(*this);
}

AudioSource::~AudioSource() {
    if (AudioSystem* system = AudioSystem::Find()) system->Remove(*this);
}

void AudioSource::SetClip(const AudioClip* clip) {
    Stop();
    _owned.reset();
    _clip = clip;
}

void AudioSource::SetClip(std::shared_ptr<const AudioClip> clip) {
    Stop();
    _owned = std::move(clip);
    _clip = _owned.get();
}

void AudioSource::Play() {
    if (!IsActiveAndEnabled() || !_clip.Get()) return;
    // Starts a playing source from 0 again. One that isn't playing keeps its position, so
    // SetPlayPosition(1000) before Play begins at sample 1000.
    if (_isPlaying) Stop();
    _isPlaying = true;
    if (AudioSystem* system = AudioSystem::Find()) system->Start(*this);
}

void AudioSource::Stop() {
    _isPlaying = false;
    _position = 0.0;
    if (AudioSystem* system = AudioSystem::Find()) system->Stop(*this);
}

void AudioSource::SetPlayPosition(int samples) {
    _position = std::max(0, samples);
    if (AudioSystem* system = _isPlaying ? AudioSystem::Find() : nullptr) {
        // Adjust can't move a voice, so it takes a new one. The source's own Stop would set the
        // position back to 0.
        system->Stop(*this);
        system->Start(*this);
    }
}

void AudioSource::OnEnable() {
    if (_playOnEnable) Play();
}

void AudioSource::OnDisable() {
    Stop();
}

void AudioListener::OnEnable() {
    if (AudioSystem* system = AudioSystem::Find()) system->Add(*this);
}

void AudioListener::OnDisable() {
    if (AudioSystem* system = AudioSystem::Find()) system->Remove(*this);
}

std::vector<AudioListener*> AudioListener::All() {
    const AudioSystem* system = AudioSystem::Find();
    return system ? system->Listeners() : std::vector<AudioListener*>();
}

float AudioListener::Volume() {
    const AudioSystem* system = AudioSystem::Find();
    return system ? system->Volume : 1.0f;
}

void AudioListener::SetVolume(float volume) {
    if (AudioSystem* system = AudioSystem::Find()) system->Volume = Clamp01(volume);
}

// Unlike the calls on AudioListener, this needs a world, and a name that the mixer lacks throws.
float AudioMixer::Decibels(std::string_view parameter) {
    return World::Current().System<AudioSystem>().FindGroup(parameter).Decibels;
}

void AudioMixer::SetDecibels(std::string_view parameter, float decibels) {
    World::Current().System<AudioSystem>().FindGroup(parameter).Decibels = decibels;
}

}
