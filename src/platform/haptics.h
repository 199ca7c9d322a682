#pragma once

#include <string>

#include "engine/core/stream.h"

namespace Platform {

// A phone's vibration motor: one pattern at a time, a new one ends the one before. Frequencies and amplitudes are
// between 0 and 1.
class IHapticsDevice {
public:
    virtual ~IHapticsDevice() = default;
    virtual void Initialize() = 0;
    virtual void PlayEmphasis(float amplitude, float frequency) = 0;
    virtual void PlayConstant(float amplitude, float frequency, float seconds) = 0;
    virtual void PlayPreset(int preset) = 0;
    virtual void PlayClip(const std::string& data) = 0;
    virtual void Stop() = 0;
    // Stops what plays and lets the device go until the next Initialize.
    virtual void Release() = 0;
    // Once for every pattern that was asked for, however it ends.
    virtual Engine::Stream<Engine::Unit>& PlaybackStoppedListener() = 0;
};

// A machine without a motor: patterns take their time and do nothing.
class SilentHaptics final : public IHapticsDevice {
public:
    void Initialize() override { _isInitialized = true; }
    void PlayEmphasis(float amplitude, float frequency) override;
    void PlayConstant(float amplitude, float frequency, float seconds) override;
    void PlayPreset(int preset) override;
    void PlayClip(const std::string& data) override;
    void Stop() override;
    void Release() override;
    Engine::Stream<Engine::Unit>& PlaybackStoppedListener() override { return _stopped; }

private:
    void Play(double seconds);
    void End();

    bool _isInitialized = false;
    bool _isPlaying = false;
    Engine::Subject<Engine::Unit> _stopped;
    Engine::SubscriptionSlot _end;
};

}
