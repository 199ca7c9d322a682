#pragma once

#include "engine/core/stream.h"
#include "engine/scene/object.h"

namespace Lumo {
struct IContext;
}
namespace Tavren::Services {
struct IAudioTrackService;
}

namespace Tumble {

// The race engine's own part of the head-up display: countdown, place, speed, progress.
class UI_Manager final : public Engine::Behaviour {
public:
    static constexpr float CountdownDelay = 0.72f;  // seconds before the first number
    static constexpr float CountdownStepDuration = 0.6f;

    UI_Manager();
    ~UI_Manager() override;
    // Ends when the cars may go.
    Engine::Task<> StartCountdown(int stepsCount);
    // When the countdown says "go".
    Engine::Stream<Engine::Unit>& CountdownFinishedListener() { return _onCountDownFinished; }
    // Each physics step; the place counts from 0.
    void UpdatePlayerInfo(int playerPlace, float playerSpeedRatio, float playerMaxSpeed, float playerProgress);
    void SetPlaceText(int place, const std::string& postfix);  // from 1

    Lumo::IContext* UnsafeContext = nullptr;  // may be missing
    Tavren::Services::IAudioTrackService* UnsafeAudioTracksService = nullptr;

private:
    void OnCountdownTick(int secondsLeft);
    void OnCountdownCompleted();
    Engine::Task<> PlayCountdownAudioAsync(int secondsLeft);

    Engine::Subject<Engine::Unit> _onCountDownFinished;
};

}
