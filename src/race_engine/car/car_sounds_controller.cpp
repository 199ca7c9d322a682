/*
 * Plays the car's engine, road, collision and nitro sounds from the calls it receives. The engine
 * loops run together once started, and their volumes decide which is heard, while road and skid
 * loops are faded in and stopped after fading out. The car's own CarSound is asked for clips
 * whenever the boost or the surface changes. Two mixer levels lie above the sources, one for the
 * whole car and one for road effects. SetupCar has to come before a car's own sounds can be heard;
 * until then the defaults are used.
 */
#include "race_engine/car/car_sounds_controller.h"

#include "engine/audio/audio_mixer.h"
#include "engine/core/random.h"
#include "race_engine/car/car_main_script.h"
#include "services/analytics/haptic_clips.h"

namespace Tumble {

BEHAVIOUR(CarSoundsController)

using namespace Engine;
using Tavren::Models::SurfaceType;

namespace {
constexpr std::string_view CarLevel = "Car_SFX_Volume";
constexpr std::string_view RoadEffectsLevel = "RoadEffectsVolume";
constexpr float Silence = -80.0f;  // decibels
constexpr float MutedRoadEffects = -40.0f;
}

CarSoundsController::CarSoundsController() = default;
CarSoundsController::~CarSoundsController() = default;

void CarSoundsController::OnWake() {
    // The last race may have left them low.
    AudioMixer::SetDecibels(CarLevel, 0.0f);
    AudioMixer::SetDecibels(RoadEffectsLevel, 0.0f);
    // Kept because UpdateEngine sets these volumes to zero and needs the template's values to
    // bring them back.
    _startVolume = engineStart_AS->Volume();
    _clatterVolume = engineClatter_AS->Volume();
    _customVolume = engineCustom_AS->Volume();
    _buffedVolume = engineBuffed_AS->Volume();
}

void CarSoundsController::SetupCar(CarMainScript& car) {
    _playerCar = car;
    UpdateEngine();
}

// The surface sound is stopped and started again so that its clip is chosen anew for the new boost
// state. If the new choice has a clip, FadeIn cancels the fade-out just begun on the same source;
// if it is silent, the fade-out simply runs to its end.
void CarSoundsController::SetBuffActivated(bool isActivated) {
    _isBuffActivated = isActivated;
    UpdateEngine();
    StopRoadEffects();
    StartRoadEffects(_thisRoadType);
}

// --- the engine

void CarSoundsController::StartEngine() {
    // Ends a start still under way, so that two of them do not both start the loops.
    _engineStart.Stop();
    _engineStart = StartRoutine(RunEngineStart());
}

void CarSoundsController::StopEngine() {
    // The routine goes first, or a stop within the first second would be undone when it starts the
    // loops.
    _engineStart.Stop();
    _isEngineRunning = false;
    for (AudioSource* source :
         {engineStart_AS.Get(), engineLow_AS.Get(), engineHigh_AS.Get(), engineCustom_AS.Get(), engineBuffed_AS.Get()})
        source->Stop();
}

// The starter is heard after 0.25 seconds and the loops join at 1.0. All four loops play from then
// on, even the muted ones, so a change of engine needs just new volumes.
Routine CarSoundsController::RunEngineStart() {
    co_await GameSeconds(0.25f);
    engineStart_AS->Play();
    co_await GameSeconds(0.75f);
    _isEngineRunning = true;
    for (AudioSource* source : {engineLow_AS.Get(), engineHigh_AS.Get(), engineCustom_AS.Get(), engineBuffed_AS.Get()})
        source->Play();
    SetEngineSounds(0.0f);
}

void CarSoundsController::SetEngineSounds(float speedRatio) {
    // The engine's speed is stored so that UpdateEngine can set the volumes again without knowing
    // the car's speed.
    _speedRatio = speed_Curve->Evaluate(speedRatio);
    HearCommonEngine();
}

void CarSoundsController::HearCommonEngine() {
    const float heard = _isCommonEngineHeard ? 1.0f : 0.0f;
    engineLow_AS->SetVolume(heard * lowVolumePerSpeed_Curve->Evaluate(_speedRatio));
    engineLow_AS->SetPitch(lowPitchPerSpeed_Curve->Evaluate(_speedRatio));
    engineHigh_AS->SetVolume(heard * highVolumePerSpeed_Curve->Evaluate(_speedRatio));
    engineHigh_AS->SetPitch(highPitchPerSpeed_Curve->Evaluate(_speedRatio));
}

// Silence mutes the starter and the clatter too, while a custom clip replaces just the two loops
// that follow the speed. For a car with a clip for its boost alone, the boost brings the low and
// high loops to zero and engineBuffed_AS to its template volume; its end reverses that.
void CarSoundsController::UpdateEngine() {
    const CarAudioClip engine =
        _playerCar ? _playerCar->CarSound().GetEngineSound(_isBuffActivated) : CarAudioClip::UseDefault();
    const bool isSilent = engine.ThisMode == CarAudioClip::Mode::Silence;
    const bool isCustom = engine.ThisMode == CarAudioClip::Mode::CustomSound;
    engineStart_AS->SetVolume(isSilent ? 0.0f : _startVolume);
    engineClatter_AS->SetVolume(isSilent ? 0.0f : _clatterVolume);
    _isCommonEngineHeard = !isSilent && !isCustom;
    if (isCustom) ChangeLoop(_isBuffActivated ? *engineBuffed_AS : *engineCustom_AS, engine.Clip);
    engineCustom_AS->SetVolume(isCustom && !_isBuffActivated ? _customVolume : 0.0f);
    engineBuffed_AS->SetVolume(isCustom && _isBuffActivated ? _buffedVolume : 0.0f);
    HearCommonEngine();
}

void CarSoundsController::ChangeLoop(AudioSource& source, const AudioClip* clip) {
    // Setting the same clip again would restart the loop audibly on each update. Before the engine
    // runs, a new clip just waits for RunEngineStart to play it.
    if (source.Clip() == clip) return;
    source.SetClip(clip);
    if (_isEngineRunning) source.Play();
}

// --- single sounds

void CarSoundsController::PlayAny(AudioSource& source, const Clips& clips, int& previous) {
    if (clips.empty()) return;
    const int count = int(clips.size());
    int next = SharedRandom::Between(0, count);
    // Draws until the clip differs from the last one. With a single clip that could never end,
    // hence the check of count. The first draw is free, as previous starts at -1.
    while (next == previous && count > 1)
        next = SharedRandom::Between(0, count);
    previous = next;
    source.SetClip(clips[std::size_t(next)]);
    source.Play();
}

void CarSoundsController::PlayEngineClatter() {
    PlayAny(*engineClatter_AS, engineClatter_Clips, _previousClatter);
}

void CarSoundsController::PlayCarCollision() {
    PlayAny(*carCollisions_AS, carCollisions_Clips, _previousCarCollision);
    // Felt even when there are no clips, since PlayAny then leaves out just the sound.
    if (UnsafeHaptic) UnsafeHaptic->Accumulate(Tavren::Services::CarCollisionClip());
}

void CarSoundsController::PlayPropsCollision() {
    if (!propsCollisions.empty()) {
        // Takes the sources in turn, so quick hits in a row can overlap instead of cutting each
        // other off. Three sources play in the order 1, 2, 0.
        _propsCollision = (_propsCollision + 1) % int(propsCollisions.size());
        propsCollisions[std::size_t(_propsCollision)]->Play();
    }
    if (UnsafeHaptic) UnsafeHaptic->Accumulate(Tavren::Services::PropsCollisionClip());
}

void CarSoundsController::PlayCarTransform_In() {
    carTransform_In->Play();
}

void CarSoundsController::PlayCarTransform_Out() {
    carTransform_Out->Play();
}

// --- the road

void CarSoundsController::StartSkidding() {
    // Remembered so that StartOffroad and StopOffroad can swap the skid loop while the car is
    // still skidding.
    _isSkidding = true;
    FadeIn(Skid(_isOffroad));
}

void CarSoundsController::StopSkidding() {
    _isSkidding = false;
    FadeOut(Skid(_isOffroad));
}

void CarSoundsController::StartOffroad() {
    _isOffroad = true;
    FadeIn(*offroad_AS);
    TweenLevel(_roadEffectsLevel, RoadEffectsLevel, 0.0f, 1.0f);
    // A skid that goes on across the road's edge changes its loop here; StopSkidding later picks
    // the offroad one because _isOffroad is already set.
    if (!_isSkidding) return;
    FadeOut(Skid(false));
    FadeIn(Skid(true));
}

void CarSoundsController::StopOffroad() {
    _isOffroad = false;
    FadeOut(*offroad_AS);
    // Returns to the level last stored by MuteRoadEffects, or 0 decibels if there was none.
    TweenLevel(_roadEffectsLevel, RoadEffectsLevel, _roadEffectsMaxVolume, 1.0f);
    if (!_isSkidding) return;
    FadeOut(Skid(true));
    FadeIn(Skid(false));
}

std::optional<CarSoundsController::Surface> CarSoundsController::SurfaceOf(SurfaceType type) const {
    switch (type) {
        case SurfaceType::Plain:
            // Without a default clip, a plain road is heard only when the car brings its own
            // surface sound.
            return Surface{plainRoad_AS.Get(), nullptr};
        case SurfaceType::OffRoad:
            return Surface{dirtRoad_AS.Get(), defaultDirtSound};
        case SurfaceType::Icy:
            return Surface{snowRoad_AS.Get(), defaultSnowSound};
        case SurfaceType::Rainy:
            return Surface{wetRoad_AS.Get(), defaultWetSound};
        default:
            return std::nullopt;
    }
}

void CarSoundsController::StartRoadEffects(SurfaceType newRoadType) {
    // Stored even for a surface without a source, so StopRoadEffects then has nothing to fade.
    // Call StopRoadEffects before changing to another surface: it knows only the latest one, and
    // the earlier loop would play on.
    _thisRoadType = newRoadType;
    const std::optional<Surface> surface = SurfaceOf(newRoadType);
    if (!surface) return;
    StartSurfaceSound(
        *surface, _playerCar ? _playerCar->CarSound().GetSurfaceSound(_isBuffActivated) : CarAudioClip::UseDefault());
}

void CarSoundsController::StartSurfaceSound(const Surface& surface, const CarAudioClip& choice) {
    if (choice.ThisMode == CarAudioClip::Mode::Silence) return;
    const AudioClip* clip = choice.ThisMode == CarAudioClip::Mode::CustomSound ? choice.Clip : surface.DefaultClip;
    if (!clip) return;  // what was heard there fades out
    surface.Source->SetClip(clip);
    FadeIn(*surface.Source);
}

void CarSoundsController::StopRoadEffects() {
    if (const std::optional<Surface> surface = SurfaceOf(_thisRoadType)) FadeOut(*surface->Source);
}

// --- nitro

void CarSoundsController::StartSuperNitro() {
    // A restart drops the old run before its closing sound, and the loop fades in afresh.
    _superNitro.Stop();
    _superNitro = StartRoutine(RunSuperNitro());
}

void CarSoundsController::StopSuperNitro() {
    // The routine sees the flag, fades the loop and plays the closing sound, so nothing is stopped
    // here directly.
    _superNitroOn = false;
}

Routine CarSoundsController::RunSuperNitro() {
    _superNitroOn = true;
    superNitro_Start->Play();
    FadeIn(*superNitro_Loop);
    co_await While([this] { return _superNitroOn; });
    FadeOut(*superNitro_Loop);
    superNitro_Stop->Play();
}

// --- levels

// Loops begin anywhere, so that two of them never sound alike.
void CarSoundsController::FadeIn(AudioSource& source) {
    source.Stop();
    if (const AudioClip* clip = source.Clip())
        source.SetPlayPosition(int(SharedRandom::Between(0.0f, 1.0f) * float(clip->LengthInSamples())));
    // Old tweens have to go before the new fade: a fade-out still running would pull the volume
    // down and then stop the source. Volume is zeroed before Play to avoid a burst at the old
    // loudness.
    Tween::KillAll(source);
    source.SetVolume(0.0f);
    source.Play();
    Tween::Volume(source, 1.0f, fadeTime);
}

void CarSoundsController::FadeOut(AudioSource& source) {
    Tween::KillAll(source);
    // Stopping waits for the end of the fade, as an earlier stop would cut the sound off.
    Tween::Volume(source, 0.0f, fadeTime).OnComplete(source, &AudioSource::Stop);
}

void CarSoundsController::TweenLevel(Tween& tween, std::string_view parameter, float decibels, float seconds) {
    tween.Kill();
    // Starts from the level the mixer has now, so a change in the middle of another one makes no
    // jump.
    tween = Tween::Value(*this, AudioMixer::Decibels(parameter), decibels, seconds,
                         [parameter](float value) { AudioMixer::SetDecibels(parameter, value); });
}

void CarSoundsController::MuteRoadEffects() {
    // A tween still running would overwrite the muted level on its next step. The current level is
    // stored before it is lowered, for UnmuteRoadEffects to return to.
    _roadEffectsLevel.Kill();
    _roadEffectsMaxVolume = AudioMixer::Decibels(RoadEffectsLevel);
    AudioMixer::SetDecibels(RoadEffectsLevel, MutedRoadEffects);
}

void CarSoundsController::UnmuteRoadEffects() {
    TweenLevel(_roadEffectsLevel, RoadEffectsLevel, _roadEffectsMaxVolume, 0.5f);
}

void CarSoundsController::FullStopOnFinish() {
    StopRoadEffects();
    StopEngine();
    // Lowers the whole car level as well, which also takes down sounds that the two calls above do
    // not stop.
    TweenLevel(_carLevel, CarLevel, Silence, 0.25f);
}

}
