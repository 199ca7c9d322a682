#pragma once

#include "engine/core/stream.h"
#include "engine/motion/animation_player.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace Lumo {
struct IContext;
}
namespace Tavren::Services {
enum class AudioTrackType;
struct IAudioTrackService;
}

namespace Tumble {

// The race engine's own part of the head-up display: countdown, place, speed, progress. A race that nobody watches has
// one without any labels.
class UI_Manager final : public Engine::Behaviour {
public:
    static constexpr float CountdownDelay = 0.72f;  // seconds before the first number
    static constexpr float CountdownStepDuration = 0.6f;
    static constexpr float RaceAutomaticTipDuration = 1.5f;

    // Gold, silver, bronze, white for the others.
    struct PlaceColor {
        Engine::Color Top;
        Engine::Color Bottom;
    };
    static PlaceColor GetCarPlaceColor(int carPlace);  // from 1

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
    void OnStart() override;
    void OnCountdownTick(int secondsLeft);
    Engine::Task<> OnCountdownCompleted();
    void ShowCountdown(const std::string& text);
    Engine::Task<> PlayCountdownAudioAsync(int secondsLeft);
    void PlayPlaceAudio(Tavren::Services::AudioTrackType track);
    Engine::Task<> OnRaceAutomaticTipClick();
    void SetSpeedText(int speed);
    std::string Localized(const std::string& key) const;

    OPTIONAL_FIELD(Engine::Text, countdownTime_Text);
    OPTIONAL_FIELD(Engine::AnimationPlayer, countdownTime_Anim);
    OPTIONAL_FIELD(Engine::Text, place_Text);
    OPTIONAL_FIELD(Engine::Text, _place_TextBig);
    OPTIONAL_FIELD(Engine::Image, placeBack_Image);
    OPTIONAL_FIELD(Engine::Text, speed_Text);
    OPTIONAL_FIELD(Engine::Text, speedEnd_Text);
    OPTIONAL_FIELD(Engine::Image, speedBoost_Image);
    OPTIONAL_FIELD(Engine::Text, playerProgressText);
    OPTIONAL_FIELD(Engine::SceneObject, _nitroButton);  // comes after the countdown
    OPTIONAL_FIELD(Engine::Button, _openRaceAutomaticTipButton);
    OPTIONAL_FIELD(Engine::Text, _raceAutomaticTipText);
    OPTIONAL_FIELD(Engine::SceneObject, _raceAutomaticTip);
    // By place; the last ones serve all later places, too.
    VALUE(std::vector<std::string>, _placesEndings, {"st", "nd", "rd", "th"});
    VALUE(std::vector<std::string>, _placeBacks);  // sprites

    int _prevPlayerPlace = -1;
    int _shownSpeed = -1;
    int _shownProgress = -1;
    Engine::Subject<Engine::Unit> _onCountDownFinished;
};

}
