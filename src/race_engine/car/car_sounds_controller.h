#pragma once

#include <optional>

#include "engine/audio/audio_source.h"
#include "engine/motion/curve.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "model/track.h"
#include "race_engine/car/car_sound.h"

namespace Lumo {
class IHapticService;
}

namespace Tumble {

class CarMainScript;

// Everything that is heard of the player's car. Other cars are silent.
class CarSoundsController final : public Engine::Behaviour {
public:
    CarSoundsController();
    ~CarSoundsController() override;
    void SetupCar(CarMainScript& car);

    void StartEngine();
    void StopEngine();
    void SetEngineSounds(float speedRatio);  // each physics step, 0 to 1
    void UpdateEngine();                     // takes the engine that the car has now
    float SpeedTransmissionRatio() const { return _speedRatio; }
    bool IsBuffActivated() const { return _isBuffActivated; }
    void SetBuffActivated(bool isActivated);

    void PlayEngineClatter();
    void PlayCarCollision();
    void PlayPropsCollision();
    void StartSkidding();
    void StopSkidding();
    void StartOffroad();
    void StopOffroad();
    void StartRoadEffects(Tavren::Models::SurfaceType newRoadType);
    void StopRoadEffects();
    void PlayCarTransform_In();
    void PlayCarTransform_Out();
    void StartSuperNitro();
    void StopSuperNitro();
    void MuteRoadEffects();  // while a race is being set up
    void UnmuteRoadEffects();
    void FullStopOnFinish();

    Lumo::IHapticService* UnsafeHaptic = nullptr;  // may be missing

private:
    using Clips = std::vector<const Engine::AudioClip*>;
    // What rolls on a surface.
    struct Surface {
        Engine::AudioSource* Source = nullptr;
        const Engine::AudioClip* DefaultClip = nullptr;  // null: nothing is heard on it
    };

    void OnWake() override;
    Engine::Routine RunEngineStart();
    Engine::Routine RunSuperNitro();
    void HearCommonEngine();
    void FadeIn(Engine::AudioSource& source);
    void FadeOut(Engine::AudioSource& source);
    // Another clip than the last time.
    void PlayAny(Engine::AudioSource& source, const Clips& clips, int& previous);
    void ChangeLoop(Engine::AudioSource& source, const Engine::AudioClip* clip);
    Engine::AudioSource& Skid(bool isOffroad) const { return isOffroad ? *offroadSkidding_AS : *skidding_AS; }
    std::optional<Surface> SurfaceOf(Tavren::Models::SurfaceType type) const;
    void StartSurfaceSound(const Surface& surface, const CarAudioClip& choice);
    void TweenLevel(Engine::Tween& tween, std::string_view parameter, float decibels, float seconds);

    FIELD(Engine::AudioSource, engineStart_AS);
    FIELD(Engine::AudioSource, engineLow_AS);  // these two follow the speed
    FIELD(Engine::AudioSource, engineHigh_AS);
    FIELD(Engine::AudioSource, engineCustom_AS);  // of cars with an engine of their own
    FIELD(Engine::AudioSource, engineBuffed_AS);  // and while their boost runs
    FIELD(Engine::AudioSource, engineClatter_AS);
    FIELD(Engine::AudioSource, offroad_AS);
    FIELD(Engine::AudioSource, offroadSkidding_AS);
    FIELD(Engine::AudioSource, skidding_AS);
    LIST_FIELD(Engine::AudioSource, propsCollisions);
    FIELD(Engine::AudioSource, carCollisions_AS);
    FIELD(Engine::AudioSource, plainRoad_AS);
    FIELD(Engine::AudioSource, dirtRoad_AS);
    FIELD(Engine::AudioSource, snowRoad_AS);
    FIELD(Engine::AudioSource, wetRoad_AS);
    FIELD(Engine::AudioSource, carTransform_In);
    FIELD(Engine::AudioSource, carTransform_Out);
    FIELD(Engine::AudioSource, superNitro_Start);
    FIELD(Engine::AudioSource, superNitro_Loop);
    FIELD(Engine::AudioSource, superNitro_Stop);

    VALUE(Clips, engineClatter_Clips);
    VALUE(Clips, carCollisions_Clips);
    VALUE(const Engine::AudioClip*, defaultDirtSound, nullptr);
    VALUE(const Engine::AudioClip*, defaultSnowSound, nullptr);
    VALUE(const Engine::AudioClip*, defaultWetSound, nullptr);
    VALUE(Engine::Curve, speed_Curve, Engine::Curve::Linear());  // from the car's speed to the engine's, both 0 to 1
    VALUE(Engine::Curve, lowVolumePerSpeed_Curve);               // and from the engine's speed to what is heard
    VALUE(Engine::Curve, lowPitchPerSpeed_Curve);
    VALUE(Engine::Curve, highVolumePerSpeed_Curve);
    VALUE(Engine::Curve, highPitchPerSpeed_Curve);
    VALUE(float, fadeTime, 0.25f);  // seconds

    Engine::Handle<CarMainScript> _playerCar;
    bool _isBuffActivated = false;
    Tavren::Models::SurfaceType _thisRoadType = Tavren::Models::SurfaceType::Plain;
    bool _isOffroad = false;
    bool _isSkidding = false;
    bool _superNitroOn = false;
    Engine::RoutineHandle _engineStart;
    Engine::RoutineHandle _superNitro;
    int _previousClatter = -1;
    int _previousCarCollision = -1;
    int _propsCollision = 0;

    bool _isEngineRunning = false;
    float _speedRatio = 0.0f;  // of the engine
    // Which engine is heard. Volumes say it, for a pause mutes all sources and unmutes them again.
    bool _isCommonEngineHeard = true;
    float _startVolume = 1.0f;  // as the template has them
    float _clatterVolume = 1.0f;
    float _customVolume = 1.0f;
    float _buffedVolume = 1.0f;

    float _roadEffectsMaxVolume = 0.0f;  // decibels
    Engine::Tween _roadEffectsLevel;
    Engine::Tween _carLevel;
};

}
