#pragma once

#include "race_engine/car/car_sound.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

// A motorbike: leans into bends, and rides its boost on the back wheel.
class MotoBehaviour final : public UniqueVehicleBehaviour {
public:
    const CarSound& UniqueCarSound() override;
    void ExternalFixedUpdate(float speed, float turnsTiltRatio) override;
    void Buff(bool immediately) override;
    void Debuff() override { _buffed = false; }
    void RemovePilot() override;

private:
    void UpdateBuffBehaviour(float buffRatio) override { _invertBuffRatio = 1.0f - buffRatio; }
    Engine::Routine RunWheelie();
    void ApplyRotation() { carGfxTr->SetLocalAngles({_wheelieAngle, 0.0f, _tiltAngle}); }

    FIELD(Engine::SceneObject, carGfxTr);  // turns around the back wheel's contact with the road
    VALUE(float, maxTilt, 35.0f);          // degrees
    VALUE(float, maxWheelieAngle, -35.0f);
    VALUE(float, oscSpeed, 1.0f);           // of the curve below, a second
    VALUE(float, wheelieLerp, 3.0f);        // a second, 1 for the whole way up
    VALUE(Engine::Curve, oscWheelieCurve);  // 0 to 1: how high it holds itself
    OPTIONAL_FIELD(Engine::SceneObject, pilotBody);
    VALUE(const Engine::AudioClip*, _customNormalEngineSound, nullptr);
    VALUE(const Engine::AudioClip*, _customBuffedEngineSound, nullptr);

    std::optional<CustomEngineCarSound> _carSound;
    Engine::RoutineHandle _wheelie;
    bool _buffed = false;
    float _invertBuffRatio = 1.0f;
    float _oscTime = 0.0f;
    float _wheelieAngle = 0.0f;
    float _tiltAngle = 0.0f;
};

}
