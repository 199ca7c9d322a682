#pragma once

#include "race_engine/car/car_sound.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

// Sets a sail on the water and switches its engine off.
class SharkBehaviour final : public UniqueVehicleBehaviour {
public:
    const CarSound& UniqueCarSound() override;
    void Buff(bool immediately) override;
    void Debuff() override { _isBuffed = false; }

private:
    void InitializeBehaviour(CarUsePlace place) override;
    Engine::Routine RunMast(bool immediately);
    void ScaleMast(float time);

    VALUE(float, appearTime, 0.5f);  // seconds
    FIELD(Engine::SceneObject, mastTr);
    VALUE(Engine::Vector3, buffedScale, Engine::Vector3::One());
    VALUE(Engine::Curve, sailScaleCurve, Engine::Curve::Linear());  // from its small size to the one above
    VALUE(const Engine::AudioClip*, _customSurfaceSound, nullptr);

    std::optional<CustomSurfaceMutedEngineCarSound> _carSound;
    Engine::Vector3 _defaultScale;
    Engine::RoutineHandle _mastRun;
    bool _isBuffed = false;
};

}
