/*
 * Turns the button's two streams into effects. A change of the press starts or stops the engine's
 * nitro, the sounds and the count of held seconds; a change of the charge redraws the button and
 * may warn of a sideways slide. Vibration runs on a timer of its own and asks only whether nitro
 * is active.
 */
#include "screens/race/scene/player_nitro_behaviour.h"

#include "base/audio_track_service.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/car_controller.h"
#include "services/analytics/haptic_clips.h"

namespace Tavren::Scenes {

BEHAVIOUR(PlayerNitroBehaviour)

using Services::AudioTrackType;

namespace {
constexpr float StartVolume = 0.2f;
constexpr float LoopVolume = 0.2f;
constexpr float StopVolume = 0.4f;
constexpr double LoopStart = 0.1;  // seconds after the press
constexpr float TipSpeed = 30.0f;  // sideways, from which on nitro is wasted
}

PlayerNitroBehaviour::PlayerNitroBehaviour() = default;
PlayerNitroBehaviour::~PlayerNitroBehaviour() = default;

void PlayerNitroBehaviour::OnInjectComplete() {
    _uiBehaviour->NitroButton().ValueProperty().Subscribe(*this, &PlayerNitroBehaviour::OnNitroChanged);
    _uiBehaviour->NitroButton().PressedListener().Subscribe(*this, &PlayerNitroBehaviour::OnNitroPressed);
    Engine::Every(LoopInterval, [this] { Vibrate(); }, false, Engine::TimerClock::Unscaled).Until(*this);
}

void PlayerNitroBehaviour::Render(bool isUltra) {
    _isUltra = isUltra;
    _uiBehaviour->RenderNitro(isUltra);
}

void PlayerNitroBehaviour::Silence() {
    // Stops the waiting start as well as the sound; otherwise a release within the first 0.1
    // seconds would be followed by a loop that nobody ends.
    _loop.Clear();
    _audioTrackService->Stop(AudioTrackType::NitroLoop);
}

float PlayerNitroBehaviour::UsedSeconds() const {
    // Adds the press that is still going on: with 1.5 seconds stored, pressed at 10.0 and now
    // 10.5, it gives 2.0.
    return _usedSeconds + (_isActive ? float(Engine::Time::Game() - _pressedAt) : 0.0f);
}

void PlayerNitroBehaviour::OnNitroPressed(bool isPressed) {
    if (!_raceManager->Initialzed()) return;
    // Has to come before _isActive and _pressedAt change, because UsedSeconds reads both. After
    // them, the press that ends here would be lost from the sum.
    _usedSeconds = UsedSeconds();
    _isActive = isPressed;
    _wasUsed |= isPressed;
    _uiBehaviour->RenderNitroPress(isPressed);
    if (isPressed) {
        _pressedAt = Engine::Time::Game();
        _raceManager->StartPlayerNitro(_isUltra);
        _audioTrackService->Play(AudioTrackType::NitroStart, StartVolume);
        const auto loop = [this] { _audioTrackService->Loop(AudioTrackType::NitroLoop, LoopVolume); };
        _loop = Engine::After(LoopStart, loop, Engine::TimerClock::Unscaled).Until(*this);
    } else {
        _raceManager->StopPlayerNitro();
        _audioTrackService->Stop(AudioTrackType::NitroStart);
        Silence();
        _audioTrackService->Play(AudioTrackType::NitroStop, StopVolume);
    }
}

void PlayerNitroBehaviour::OnNitroChanged(float value) {
    const Tumble::CarMainScript* car = _isActive ? _raceManager->GetPlayerCar() : nullptr;
    // Counts slides to both sides, so -35 warns just like 35. Without a car, or while nitro is
    // off, only the charge is shown.
    if (car && std::fabs(car->CarController->LocalVelocityOpposite().X) > TipSpeed)
        _uiBehaviour->RenderNitroTip(Context().Localization().GetString("race_nitro_turn"), TipDuration);
    _uiBehaviour->SetNitro(value);
}

void PlayerNitroBehaviour::Vibrate() {
    if (_isActive) Context().Haptic().Accumulate(Services::NitroActiveClip());
}

}
