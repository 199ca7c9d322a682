#pragma once

#include "race_engine/vehicles/ik_arachnoid_leg.h"
#include "race_engine/vehicles/meta_legs_controller.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

// Grows legs and walks on them, rocking from side to side.
class SpiderBehaviour final : public UniqueVehicleBehaviour {
public:
    void ExternalFixedUpdate(float speed, float turnsTiltRatio) override;
    void Buff(bool immediately) override;
    void Debuff() override;

private:
    void InitializeBehaviour(CarUsePlace place) override;
    void UpdateBuffBehaviour(float buffRatio) override;
    bool IsWalking() const;

    FIELD(Engine::SceneObject, _carBody);  // rocks
    VALUE(float, _maxAngle, 10.0f);        // degrees
    VALUE(float, _speedCoef, 0.1f);        // of the way to one side, for each unit of way
    LIST_FIELD(IKArachnoidLeg, legs);
    FIELD(MetaLegsController, metaLegsLeft);
    FIELD(MetaLegsController, metaLegsRight);

    CarUsePlace _carUsePlace = CarUsePlace::Core;
    Engine::Vector3 _defaultScale = Engine::Vector3::One();  // of its own object, outside of races
    bool _isBuffActive = false;
    float _buffRatio = 0.0f;     // shown outside of races
    float _bodyTiltCoef = 0.0f;  // -1 to 1
    bool _isTiltRight = true;
};

}
