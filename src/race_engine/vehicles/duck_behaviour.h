/*
 * Holds the parts, springs and tuning of a duck whose head and body trail behind its motion. The
 * base class's hooks drive it: one sets up the springs, one moves them in each physics step, and
 * the others handle the buff's animations.
 */
#pragma once

#include "engine/motion/animation_player.h"
#include "race_engine/car/spring_target.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

// A rubber duck: its head nods behind the car's motion, its body squashes and stretches.
class DuckBehaviour final : public UniqueVehicleBehaviour {
public:
    void ExternalFixedUpdate(float speed, float turnsTiltRatio) override;
    void Buff(bool immediately) override;
    void Debuff() override;

private:
    void InitializeBehaviour(CarUsePlace place) override;
    void UpdateBuffBehaviour(float buffRatio) override;
    void NodHead();
    void SquashBody();

    FIELD(Engine::AnimationPlayer, transformAnim);  // a pose for each buff ratio
    FIELD(Engine::AnimationPlayer, _wingsAnimation);
    VALUE(bool, _isPlayWingsAnimation, true);
    FIELD(Engine::SceneObject, _headPivot);
    FIELD(Engine::SceneObject, _body);
    FIELD(SpringTarget, _virtualSpringForHeadParameters);
    FIELD(SpringTarget, _virtualSpringForBodyHorizontalParameters);
    FIELD(SpringTarget, _virtualSpringForBodyVerticalParameters);
    // Reached at a stretch of -1, as _scaleUp is at 1.
    VALUE(Engine::Vector3, _scaleDown, Engine::Vector3(1.15f, 0.8f, 1.1f));
    VALUE(Engine::Vector3, _scaleUp, Engine::Vector3(0.9f, 1.2f, 0.92f));
    // Stretch for each unit of the spring's offset: at 4, a quarter of a unit gives a full
    // stretch.
    VALUE(float, _sensivityCoefHorizontal, 4.0f);
    VALUE(float, _sensivityCoefVertical, 4.0f);

    // All three are empty until InitializeBehaviour fills them together, so checking this one is
    // enough.
    std::optional<VirtualSpring> _headSpring;
    std::optional<VirtualSpring> _bodyHorizontalSpring;
    std::optional<VirtualSpring> _bodyVerticalSpring;
    CarUsePlace _carUsePlace = CarUsePlace::Core;
};

}
