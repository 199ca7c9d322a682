#pragma once

#include "race_engine/car/spring_target.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

// A crane with a wrecking ball that swings behind the car's motion.
class RevenantBehaviour final : public UniqueVehicleBehaviour {
public:
    void ExternalFixedUpdate(float speed, float turnsTiltRatio) override;

private:
    void InitializeBehaviour(CarUsePlace place) override;
    void HangBall();

    FIELD(Engine::SceneObject, _craneBase);  // turns away from its spring
    FIELD(Engine::SceneObject, _craneTop);   // thread and ball hang from it
    FIELD(Engine::SceneObject, _thread);     // one unit high, around its middle
    FIELD(Engine::SceneObject, _ball);
    VALUE(Engine::Vector2, _minMaxTheadLength, Engine::Vector2(0.25f, 4.0f));  // in the world
    FIELD(SpringTarget, _virtualSpringForBallParameters);
    FIELD(SpringTarget, _virtualSpringForCraneParameters);

    std::optional<VirtualSpring> _ballSpring;
    std::optional<VirtualSpring> _craneSpring;
    CarUsePlace _carUsePlace = CarUsePlace::Core;
};

}
