#pragma once

#include <span>

#include "engine/audio/synth.h"

// The loudspeakers. Where there are none, everything here does nothing.
namespace Engine::AudioDevice {

void Open();
void Close();
// Whether it has gone since it was opened: the sound server has ended, or a headset was pulled out.
bool IsLost();
// Changes with each opening; 0 while it is closed.
int Generation();
void SetPaused(bool isPaused);
void SetVolume(float volume);

unsigned CreateBuffer(const SoundSamples& samples);
void DeleteBuffer(unsigned buffer);

// Voices count from 0. -1 when all are taken, or without a device.
int Play(unsigned buffer, int fromSample, bool isLooping, float gain, float pitch);
void Adjust(int voice, bool isLooping, float gain, float pitch);
void Stop(int voice);  // fades within milliseconds
// Lets it ring out; the voice is free by itself afterwards.
void Release(int voice);

}
