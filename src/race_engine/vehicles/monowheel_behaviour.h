#pragma once

#include "engine/motion/curve.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

// One big wheel around its pilot. It grows wide and puts out suckers, one after another, to hold on to ice.
class MonowheelBehaviour final : public UniqueVehicleBehaviour {
public:
    void ExternalFixedUpdate(float speed, float turnsTiltRatio) override;
    void Buff(bool immediately) override;
    void Debuff() override { _buffed = false; }
    void RemovePilot() override;

private:
    void OnWake() override;
    void UpdateBuffBehaviour(float buffRatio) override;
    Engine::Routine RunBuff();
    Engine::Routine AppearSucker(Engine::SceneObject& sucker);
    Engine::Routine DisappearSucker(Engine::SceneObject& sucker);

    FIELD(Engine::SceneObject, tiltingTr);
    VALUE(float, maxTilt, 20.0f);  // degrees
    LIST_FIELD(Engine::SceneObject, suckersTrs);
    VALUE(float, interSuckersTime, 0.05f);                             // seconds from one to the next
    VALUE(float, suckerAppearTime, 0.25f);                             // seconds for each
    VALUE(Engine::Curve, suckerAppearCurve, Engine::Curve::Linear());  // its size while it appears
    VALUE(Engine::Curve, wheelScaleCurve, Engine::Curve::Linear(0.0f, 1.0f, 1.0f, 1.5f));  // the width by buff ratio
    FIELD(Engine::SceneObject, wheelTr);
    OPTIONAL_FIELD(Engine::SceneObject, pilotBody);

    Engine::RoutineHandle _buffRun;
    bool _buffed = false;
};

}
