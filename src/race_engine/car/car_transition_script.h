#pragma once

#include "engine/motion/animation_player.h"
#include "engine/motion/curve.h"
#include "engine/stage/particles.h"
#include "race_engine/car/car_object_behaviour.h"

namespace Tumble {

class CarMainScript;
class CarSoundsController;
class CarVariantScript;

// Changes the car between its normal form and the one that it has on its home surface, and lets it swim. The clips of
// its AnimationPlayer show the change; without one a car changes at once.
class CarTransitionScript final : public Engine::Behaviour {
public:
    CarTransitionScript();
    ~CarTransitionScript() override;
    // For a car that drives; null when it is in no race. Begins in the normal form.
    void Initialize(CarMainScript* car);
    void SetSoundController(CarSoundsController& controller);

    void Buff(bool immediate);
    void Debuff(bool immediate);
    void SetDebuffedHeight();  // the normal form's, on the surface under the car
    float DebuffedHeightBySurface(Tavren::Models::SurfaceType type) const {
        return FindValue(_debuffedHeightBySurface, type);
    }
    // For display, at once.
    void MetaBuff();
    void MetaDebuff();
    void InWater();
    void OutWater();

    float ToSideRatio = 0.0f;  // how far beside the middle of the road the car is; 1 at its right edge

    // Animated by the clips.
    VALUE(float, CarBodyHeight_K, 0.0f);  // 0 in the normal form, 1 in the boosted one
    VALUE(float, CarBodyJump_K, 0.0f);
    VALUE(float, PlayerJump_K, 0.0f);  // seen only while the body's height changes
    // Called by them. Without WheelsLanded the car stays in the air for ever.
    void OnBuffAction();
    void OnDebuffAction();
    void DropBuffWheels();
    void DropDebuffWheels();
    void WheelsLanded();
    void SetTransmissionHeight(float height);
    ACTION(OnBuffAction);
    ACTION(OnDebuffAction);
    ACTION(DropBuffWheels);
    ACTION(DropDebuffWheels);
    ACTION(WheelsLanded);
    ACTION(SetTransmissionHeight);
    ACTION(MetaDebuff);

private:
    // A part that flies off, as a copy that is used again and again.
    struct ThrowablePart {
        Engine::SceneObject* Source = nullptr;
        Engine::Ref<Engine::SceneObject> Copy;
        Engine::RoutineHandle Fall;
        Engine::RoutineHandle Shrink;
    };

    void OnWake() override;
    void OnEnable() override;
    void OnLateStep() override;
    void OnDestroy() override;
    void Change(bool toBuff, bool immediate);
    void Pose(const std::string& clip);
    void SetHeight(float height);
    std::vector<ThrowablePart> PrepareParts(const Engine::ListField<Engine::SceneObject>& parts);
    void Throw(std::vector<ThrowablePart>& parts);
    Engine::Routine Fall(Engine::Ref<Engine::SceneObject> part, Engine::Vector3 velocity, float groundLevel);
    Engine::Routine Shrink(Engine::Ref<Engine::SceneObject> part);
    Engine::Routine Swim();

    VALUE(std::string, buffAnimation, "Buff");
    VALUE(std::string, debuffAnimation, "Debuff");
    VALUE(float, animationSpeed, 1.5f);
    OPTIONAL_FIELD(Engine::SceneObject, carGFXTr);        // all of the car that goes up and down
    OPTIONAL_FIELD(Engine::SceneObject, playerPlace_Tr);  // the seat
    OPTIONAL_FIELD(Engine::Particles, waterTrailPS);
    OPTIONAL_FIELD(Engine::SceneObject, _wake);  // on the water, the longer the faster it swims
    VALUE(float, carBodyMaxHeight, 0.0f);
    VALUE(float, carBodyJump_Height, 0.6f);
    VALUE(float, playerJump_Height, 0.5f);
    VALUE(float, _buffedHeight, 0.0f);
    VALUE(std::vector<SurfaceFloatPair>, _debuffedHeightBySurface);
    VALUE(Engine::Curve, toSideDepth, Engine::Curve::Linear(-1, 1, 1, 1));   // of the height in water, by ToSideRatio
    VALUE(Engine::Curve, toSideSlide, Engine::Curve::Linear(-1, -6, 1, 6));  // degrees
    VALUE(float, _buffTransmissionHeight, 0.1f);                             // how far the wheels may hang
    VALUE(float, _debuffTransmissionHeight, 0.1f);
    // What flies off when the car leaves a form; its wheels, unless there are lists.
    LIST_FIELD(Engine::SceneObject, buffParts);
    LIST_FIELD(Engine::SceneObject, debuffParts);
    VALUE(float, throwScaleDelay, 0.0f);     // seconds
    VALUE(float, throwScaleDuration, 0.5f);  // seconds
    VALUE(Engine::Curve, throwScaleCurve, Engine::Curve::Linear());

    Engine::Handle<CarMainScript> _car;
    CarVariantScript* _variant = nullptr;  // the model that this is a part of; null while nobody drives it
    Engine::Handle<CarSoundsController> _sounds;
    Engine::AnimationPlayer* _transitionAnim = nullptr;
    bool _hasThrowableParts = false;
    std::vector<ThrowablePart> _buffThrowableParts;
    std::vector<ThrowablePart> _debuffThrowableParts;
    Engine::Vector3 _carBodyDefaultPos;
    Engine::Vector3 _playerPlaceStartPos;
    float _onSurfaceHeight = 0.0f;
    float _prevOnSurfaceHeight = 0.0f;  // on its way there
    float _prevBuffRatio = -1.0f;       // not told yet
    bool _isInWater = false;
    bool _updateWaterDepth = false;
    float _inWaterRatio = 0.0f;
    Engine::RoutineHandle _swim;
};

}
