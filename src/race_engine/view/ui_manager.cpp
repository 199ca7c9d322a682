/*
 * Runs the countdown before a race, then keeps the player's place, speed and progress on the
 * screen. StartCountdown turns the ticks of a CountDownTimer into numbers, sounds and vibration,
 * and its completion into the event that lets the cars go. UpdatePlayerInfo compares each number
 * with the one shown last and writes a label only when it has changed. Labels, context and sound
 * service may be missing, so they are checked before use.
 */
#include "race_engine/view/ui_manager.h"

#include "base/audio_track_service.h"
#include "engine/core/error.h"
#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "framework/context.h"
#include "framework/haptic_service.h"
#include "framework/localization_service.h"
#include "framework/utils/game_object_extensions.h"
#include "race_engine/view/count_down_timer.h"

namespace Tumble {

BEHAVIOUR(UI_Manager)

using namespace Engine;
using namespace Tavren::Utils;
using Tavren::Services::AudioTrackType;

namespace {
constexpr float SpeedMultiplier = 22.0f;  // km/h for one unit a second

void Show(const Field<Text>& label, std::string text) {
    if (label) label->SetText(std::move(text));
}
}

UI_Manager::UI_Manager() = default;
UI_Manager::~UI_Manager() = default;

void UI_Manager::OnStart() {
    if (_nitroButton) _nitroButton->SetActive(false);
}

std::string UI_Manager::Localized(const std::string& key) const {
    return UnsafeContext ? UnsafeContext->Localization().GetString(key) : key;
}

// --- countdown

Task<> UI_Manager::StartCountdown(int stepsCount) {
    co_await GameDelay(CountdownDelay);
    if (countdownTime_Text) countdownTime_Text->Object().SetActive(true);
    // The timer lives in this coroutine and has to last until RunAsync ends. It emits OnCompleted
    // before its task completes, so the tip is set up only after that event.
    CountDownTimer timer(stepsCount, CountdownStepDuration);
    timer.OnTick().Subscribe(*this, &UI_Manager::OnCountdownTick);
    timer.OnCompleted().Subscribe(*this, &UI_Manager::OnCountdownCompleted);
    co_await timer.RunAsync();
    Show(_raceAutomaticTipText, Localized("tutorial.step_10"));
    if (_openRaceAutomaticTipButton)
        _openRaceAutomaticTipButton->ClickListener().Subscribe(*this, &UI_Manager::OnRaceAutomaticTipClick);
}

void UI_Manager::OnCountdownTick(int secondsLeft) {
    // There are sounds for 3, 2, 1 and "go" only, and PlayCountdownAudioAsync throws for higher
    // numbers. From 5, the first two steps have just text and vibration.
    if (secondsLeft <= 3) Start(PlayCountdownAudioAsync(secondsLeft));
    if (UnsafeContext) UnsafeContext->Haptic().Vibrate(Lumo::DefaultCollapseClip());
    ShowCountdown(std::to_string(secondsLeft));
}

Task<> UI_Manager::OnCountdownCompleted() {
    ShowCountdown(Localized("countdown_go"));
    _onCountDownFinished.Emit();
    // Runs beside the delay, and the text goes when both are over: if the sound's task takes 1 s,
    // the text stays that long; if it takes 0.2 s, the text still stays for the 0.6 s of a step.
    const Task<> sound = PlayCountdownAudioAsync(0);
    // Where there is no sound, it can be read all the same.
    co_await GameDelay(CountdownStepDuration);
    co_await sound.Settled();
    if (countdownTime_Text) countdownTime_Text->Object().SetActive(false);
}

void UI_Manager::ShowCountdown(const std::string& text) {
    Show(countdownTime_Text, text);
    if (!countdownTime_Anim) return;
    // Stopped first, so that a run still going for the last number doesn't carry on into this one.
    countdownTime_Anim->Stop();
    countdownTime_Anim->Play();
}

Task<> UI_Manager::PlayCountdownAudioAsync(int secondsLeft) {
    if (secondsLeft < 0 || secondsLeft > 3) throw ArgumentOutOfRangeException("secondsLeft");
    if (!UnsafeContext || !UnsafeAudioTracksService) co_return;
    // Relies on the order of AudioTrackType: the tracks for 1, 2 and 3 have to lie directly before
    // CountdownStart, which itself serves 0. The range check above keeps the result within these
    // four.
    const auto track = AudioTrackType(int(AudioTrackType::CountdownStart) - secondsLeft);
    const Lumo::AudioClipPtr clip = co_await UnsafeAudioTracksService->LoadClipAsync(track);
    co_await UnsafeContext->Audio().PlayAsync(clip, 1.0f);
}

// --- the player's car

void UI_Manager::UpdatePlayerInfo(int playerPlace, float playerSpeedRatio, float playerMaxSpeed, float playerProgress) {
    // Rounded up: half of a maximum of 10.1 units a second is 5.05 * 22 = 111.1, shown as 112.
    const int speed = int(std::ceil(playerSpeedRatio * playerMaxSpeed * SpeedMultiplier));
    if (std::exchange(_shownSpeed, speed) != speed) SetSpeedText(speed);
    // Cut off, not rounded: 0.999 still shows 99%, and 100% needs the full value. The shown
    // numbers start at -1, so the first call writes the label even at 0.
    const int progress = int(Clamp01(playerProgress) * 100.0f);
    if (std::exchange(_shownProgress, progress) != progress) Show(playerProgressText, Format("{0}%", progress));
    if (speedBoost_Image) speedBoost_Image->SetFillAmount(playerSpeedRatio);

    const int before = std::exchange(_prevPlayerPlace, playerPlace);
    if (before == playerPlace) return;
    // At -1 there is no earlier place, so the first call sets the label without a sound. A lower
    // number is a better place: from 3 to 2 is Overtake, from 2 to 3 is Overtaken.
    if (before >= 0) PlayPlaceAudio(playerPlace < before ? AudioTrackType::Overtake : AudioTrackType::Overtaken);
    // Later places share the last ending: place 6 takes index 3 and reads "7th". The list needs at
    // least one entry, because its size less 1 is unsigned and would wrap.
    const auto place = std::min(std::size_t(playerPlace), _placesEndings->size() - 1);
    SetPlaceText(playerPlace + 1, Localized(_placesEndings.Get()[place]));
    // The index, already capped by the endings, is capped again by the sprites: with three of
    // them, fourth place takes the third.
    if (placeBack_Image && !_placeBacks->empty())
        placeBack_Image->SetSprite(_placeBacks.Get()[std::min(place, _placeBacks->size() - 1)]);
}

// Two cars side by side may change places again and again.
void UI_Manager::PlayPlaceAudio(AudioTrackType track) {
    if (UnsafeAudioTracksService && !UnsafeAudioTracksService->Active(track)) UnsafeAudioTracksService->Play(track);
}

void UI_Manager::SetSpeedText(int speed) {
    Show(speed_Text, std::to_string(speed));
    Show(speedEnd_Text, Localized("kmh"));
}

void UI_Manager::SetPlaceText(int place, const std::string& postfix) {
    const std::string text = Format("{0}<size=40>{1}</size>", place, postfix);
    Show(place_Text, text);
    if (!_place_TextBig) return;
    _place_TextBig->SetText(text);
    const auto [top, bottom] = GetCarPlaceColor(place);
    _place_TextBig->SetGradient(top, top, bottom, bottom);
}

UI_Manager::PlaceColor UI_Manager::GetCarPlaceColor(int carPlace) {
    switch (carPlace) {
        case 1:
            return {{0.94f, 1.0f, 0.37f}, {1.0f, 0.65f, 0.0f}};
        case 2:
            return {{0.94f, 0.94f, 1.0f}, {0.73f, 0.73f, 0.92f}};
        case 3:
            return {{1.0f, 0.77f, 0.64f}, {0.92f, 0.56f, 0.39f}};
        default:
            return {Color::White(), Color::White()};
    }
}

// --- what the car does by itself

Task<> UI_Manager::OnRaceAutomaticTipClick() {
    // A tip that is already active ignores the click, so its time isn't started again.
    if (!_raceAutomaticTip || _raceAutomaticTip->ActiveSelf()) co_return;
    co_await GameObjectExtensions::ShowBounceAsync(_raceAutomaticTip.Get());
    // The time counts from the end of the bounce. Until ties it to the tip's life, because the
    // callback still needs the tip.
    After(RaceAutomaticTipDuration, [this] {
        Start(GameObjectExtensions::HideBounceAsync(_raceAutomaticTip.Get()));
    }).Until(_raceAutomaticTip->Life());
}

}
