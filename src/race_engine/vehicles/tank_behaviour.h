/*
 * Declares a vehicle that spreads the calls of its base class over a list of tracks. The tracks
 * hold the moving state; the vehicle itself keeps only its sound.
 */
#pragma once

#include "race_engine/car/car_sound.h"
#include "race_engine/vehicles/tank_track_controller.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

// Drives on two tracks, which grow while its boost runs.
class TankBehaviour final : public UniqueVehicleBehaviour {
public:
    const CarSound& UniqueCarSound() override;
    void ExternalFixedUpdate(float speed, float turnsTiltRatio) override;
    void Buff(bool immediately) override;
    void Debuff() override;

private:
    void InitializeBehaviour(CarUsePlace place) override;
    void UpdateBuffBehaviour(float buffRatio) override;

    LIST_FIELD(TankTrackController, trackControllers);
    VALUE(const Engine::AudioClip*, _customNormalEngineSound, nullptr);
    VALUE(const Engine::AudioClip*, _customBuffedEngineSound, nullptr);

    // Empty until the sound is first asked for, so the clips above are read then and not at
    // construction.
    std::optional<CustomEngineCarSound> _carSound;
};

}
