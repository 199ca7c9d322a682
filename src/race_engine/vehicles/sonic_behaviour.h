#pragma once

#include "engine/motion/animation_player.h"
#include "race_engine/car/car_sound.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

// Folds itself up into a ball of armour and rolls.
class SonicBehaviour final : public UniqueVehicleBehaviour {
public:
    const CarSound& UniqueCarSound() override;
    void ExternalFixedUpdate(float speed, float turnsTiltRatio) override;
    void Buff(bool immediately) override;
    void Debuff() override;

private:
    void OnPhysicsStep() override { _lastTurn = std::exchange(_turn, 0.0f); }
    void OnLateStep() override;
    void InitializeBehaviour(CarUsePlace place) override;
    void UpdateBuffBehaviour(float buffRatio) override;

    LIST_FIELD(Engine::SceneObject, screens_Trs);  // plates of the armour
    VALUE(std::vector<float>, screen_Angles);      // of each while it is a ball, degrees
    FIELD(Engine::SceneObject, ballArmorRotator);
    VALUE(float, rotationSpeed, 200.0f);  // degrees for each unit of way
    FIELD(Engine::AnimationPlayer, animations);
    FIELD(Engine::SceneObject, carGFX_Tr);  // makes itself small inside
    VALUE(Engine::Vector3, carGFXTargetScale, Engine::Vector3(0.5f, 0.5f, 0.5f));
    OPTIONAL_FIELD(Engine::SceneObject, carShadow_Tr);
    FIELD(Engine::SceneObject, snowBallGFX);
    VALUE(const Engine::AudioClip*, _customBuffedSurfaceSound, nullptr);

    std::optional<CustomSurfaceMutedEngineCarSound> _carSound;
    float _rotatorAngle = 0.0f;
    float _turn = 0.0f;      // in this step
    float _lastTurn = 0.0f;  // in the one that is seen; none once the car stands
    bool _isFolded = false;
    Engine::Vector3 _carGFXDefaultScale = Engine::Vector3::One();
};

}
