#include "engine/audio/audio_device.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <array>

#include "engine/audio/audio_clip.h"
#include "engine/core/log.h"

namespace Engine::AudioDevice {

namespace {

struct Voice {
    ALuint Source = 0;
    bool IsTaken = false;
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
    for (std::size_t i = 0; i < device.Voices.size(); ++i) {
        Voice& voice = device.Voices[i];
        ALint state = AL_STOPPED;
        if (voice.Source) alGetSourcei(voice.Source, AL_SOURCE_STATE, &state);
        if (!voice.Source || voice.IsTaken || state == AL_PLAYING) continue;
        voice.IsTaken = true;
        alSourcei(voice.Source, AL_BUFFER, ALint(buffer));
        alSourcei(voice.Source, AL_SAMPLE_OFFSET, fromSample);
        Adjust(int(i), isLooping, gain, pitch);
        alSourcePlay(voice.Source);
        return int(i);
    }
    return -1;
}

void Adjust(int voice, bool isLooping, float gain, float pitch) {
    if (!IsValid(voice)) return;
    const ALuint source = device.Voices[std::size_t(voice)].Source;
    alSourcei(source, AL_LOOPING, isLooping ? AL_TRUE : AL_FALSE);
    alSourcef(source, AL_GAIN, gain);
    alSourcef(source, AL_PITCH, std::max(0.01f, pitch));
}

void Stop(int voice) {
    if (!IsValid(voice)) return;
    alSourceStop(device.Voices[std::size_t(voice)].Source);
    Release(voice);
}

void Release(int voice) {
    if (IsValid(voice)) device.Voices[std::size_t(voice)].IsTaken = false;
}

}
