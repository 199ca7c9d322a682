#pragma once

#include "engine/scene/object.h"
#include "model/track.h"

namespace Tumble {

class CarMainScript;
class CarSoundsController;

// Changes the car between its normal form and the one that it has on its home surface, and lets it swim.
class CarTransitionScript final : public Engine::Behaviour {
public:
    CarTransitionScript();
    ~CarTransitionScript() override;
    // Begins in the normal form.
    void Initialize(CarMainScript& car);
    void SetSoundController(CarSoundsController& controller);

    void Buff(bool immediate);
    void Debuff(bool immediate);
    void SetDebuffedHeight();  // the normal form's, on the surface under the car
    float DebuffedHeightBySurface(Tavren::Models::SurfaceType type) const;
    // For display, at once.
    void MetaBuff();
    void MetaDebuff();
    void InWater();
    void OutWater();

    float ToSideRatio = 0.0f;  // how far beside the middle of the road the car is; 1 at its right edge

    // Animated by the clips of the change.
    VALUE(float, CarBodyHeight_K, 0.0f);
    VALUE(float, CarBodyJump_K, 0.0f);
    VALUE(float, PlayerJump_K, 0.0f);
    // Called by them.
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
    void SetHeight(float height);

    VALUE(float, _buffedHeight, 0.0f);
    VALUE(float, _buffTransmissionHeight, 0.1f);  // how far the wheels may hang
    VALUE(float, _debuffTransmissionHeight, 0.1f);

    Engine::Handle<CarMainScript> _car;
    Engine::Handle<CarSoundsController> _sounds;
    float _onSurfaceHeight = 0.0f;
};

}
