#include "engine/audio/audio_device.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <array>
#include <limits>

#include "engine/audio/audio_clip.h"
#include "engine/core/log.h"

namespace Engine::AudioDevice {

namespace {

constexpr ALCint64SOFT Never = std::numeric_limits<ALCint64SOFT>::max();

struct Voice {
    ALuint Source = 0;
    bool IsTaken = false;
    ALCint64SOFT StoppedAt = Never;  // by the device's clock; it plays on unheard
};

struct Device {
    ALCdevice* Output = nullptr;
    ALCcontext* Context = nullptr;
    std::array<Voice, 64> Voices;
    int Generation = 0;
};
Device device;
int generations = 0;
// There is no device: asking costs time, so it isn't asked again before the game has been away.
bool isMissing = false;
bool hasWarned = false;  // since the last one that could be opened

bool IsOpen() {
    return device.Context != nullptr;
}

bool IsValid(int voice) {
    return IsOpen() && voice >= 0 && voice < int(device.Voices.size()) && device.Voices[std::size_t(voice)].Source;
}

// Goes on with each piece that the device mixes, and stands still while it is paused.
ALCint64SOFT Clock() {
    static const auto read =
        reinterpret_cast<LPALCGETINTEGER64VSOFT>(alcGetProcAddress(nullptr, "alcGetInteger64vSOFT"));
    ALCint64SOFT time = 0;
    if (read) read(device.Output, ALC_DEVICE_CLOCK_SOFT, 1, &time);
    return time;
}

// Ends those that have faded since they were stopped. While all others are busy, the one that was stopped first has to
// do. -1 when there is none.
int FindVoice() {
    const ALCint64SOFT now = Clock();
    ALCint64SOFT best = Never;
    int found = -1;
    for (std::size_t i = 0; i < device.Voices.size(); ++i) {
        const Voice& voice = device.Voices[i];
        if (!voice.Source || voice.IsTaken) continue;
        if (voice.StoppedAt < now) alSourceStop(voice.Source);
        ALint state = AL_STOPPED;
        alGetSourcei(voice.Source, AL_SOURCE_STATE, &state);
        const ALCint64SOFT since = state == AL_PLAYING ? voice.StoppedAt : -1;
        if (since >= best) continue;
        best = since;
        found = int(i);
    }
    return found;
}

}

void Open() {
    if (IsOpen() || isMissing) return;
    device.Output = alcOpenDevice(nullptr);
    device.Context = device.Output ? alcCreateContext(device.Output, nullptr) : nullptr;
    if (!device.Context || !alcMakeContextCurrent(device.Context)) {
        if (!std::exchange(hasWarned, true)) Log::Warning("[Audio]: There is no sound device. The game stays silent.");
        Close();
        isMissing = true;
        return;
    }
    for (Voice& voice : device.Voices) {
        alGenSources(1, &voice.Source);
        if (alGetError() != AL_NO_ERROR) voice.Source = 0;
        if (voice.Source) alSourcei(voice.Source, AL_SOURCE_RELATIVE, AL_TRUE);
    }
    device.Generation = ++generations;
    hasWarned = false;
}

void Close() {
    if (device.Context) {
        for (Voice& voice : device.Voices)
            if (voice.Source) alDeleteSources(1, &voice.Source);
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(device.Context);
    }
    if (device.Output) alcCloseDevice(device.Output);
    device = {};
    isMissing = false;
}

bool IsLost() {
    if (!IsOpen()) return false;
    ALCint isConnected = ALC_TRUE;
    alcGetIntegerv(device.Output, ALC_CONNECTED, 1, &isConnected);
    return !isConnected;
}

int Generation() {
    return device.Generation;
}

void SetPaused(bool isPaused) {
    isMissing = false;
    if (!IsOpen()) return;
    static const auto pause = reinterpret_cast<LPALCDEVICEPAUSESOFT>(alcGetProcAddress(nullptr, "alcDevicePauseSOFT"));
    static const auto resume =
        reinterpret_cast<LPALCDEVICERESUMESOFT>(alcGetProcAddress(nullptr, "alcDeviceResumeSOFT"));
    if (const auto call = isPaused ? pause : resume) call(device.Output);
}

void SetVolume(float volume) {
    if (IsOpen()) alListenerf(AL_GAIN, volume);
}

unsigned CreateBuffer(const SoundSamples& samples) {
    if (!IsOpen() || samples.Values.empty()) return 0;
    // The device would spread a single channel between the loudspeakers, and so play it quieter than two equal ones.
    std::vector<std::int16_t> both;
    if (!samples.IsStereo) {
        both.resize(samples.Values.size() * 2);
        for (std::size_t i = 0; i < both.size(); ++i)
            both[i] = samples.Values[i / 2];
    }
    const std::vector<std::int16_t>& values = samples.IsStereo ? samples.Values : both;
    ALuint buffer = 0;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, AL_FORMAT_STEREO16, values.data(), ALsizei(values.size() * sizeof(std::int16_t)),
                 AudioClip::SampleRate);
    return buffer;
}

void DeleteBuffer(unsigned buffer) {
    if (!IsOpen()) return;
    for (const Voice& voice : device.Voices) {
        ALint played = 0;
        if (voice.Source) alGetSourcei(voice.Source, AL_BUFFER, &played);
        if (!voice.Source || unsigned(played) != buffer) continue;
        alSourceStop(voice.Source);
        alSourcei(voice.Source, AL_BUFFER, 0);
    }
    alDeleteBuffers(1, &buffer);
}

int Play(unsigned buffer, int fromSample, bool isLooping, float gain, float pitch) {
    if (!IsOpen() || !buffer) return -1;
    const int found = FindVoice();
    if (found < 0) return -1;
    Voice& voice = device.Voices[std::size_t(found)];
    voice.IsTaken = true;
    voice.StoppedAt = Never;
    alSourceStop(voice.Source);
    alSourcei(voice.Source, AL_BUFFER, ALint(buffer));
    // The device fades in whatever doesn't begin with its first sample. A loop has no beginning: it would click.
    alSourcei(voice.Source, AL_SAMPLE_OFFSET, isLooping ? std::max(fromSample, 1) : fromSample);
    Adjust(found, isLooping, gain, pitch);
    alSourcePlay(voice.Source);
    return found;
}

void Adjust(int voice, bool isLooping, float gain, float pitch) {
    if (!IsValid(voice)) return;
    const ALuint source = device.Voices[std::size_t(voice)].Source;
    alSourcei(source, AL_LOOPING, isLooping ? AL_TRUE : AL_FALSE);
    alSourcef(source, AL_GAIN, gain);
    alSourcef(source, AL_PITCH, std::max(0.01f, pitch));
}

// A wave that breaks off clicks, but a change of the gain takes the device some milliseconds.
void Stop(int voice) {
    if (!IsValid(voice)) return;
    alSourcef(device.Voices[std::size_t(voice)].Source, AL_GAIN, 0.0f);
    device.Voices[std::size_t(voice)].StoppedAt = Clock();
    Release(voice);
}

void Release(int voice) {
    if (IsValid(voice)) device.Voices[std::size_t(voice)].IsTaken = false;
}

}
