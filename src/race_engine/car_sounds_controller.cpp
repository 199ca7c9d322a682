/*
 * Holds the state that the car's sounds depend on: a handle to the player's car and whether its
 * boost is on. The methods that start, stop, play or mute sounds accept their calls without any
 * effect, so their order doesn't matter here.
 */
#include "race_engine/car_sounds_controller.h"

#include "race_engine/car_main_script.h"

namespace Tumble {

BEHAVIOUR(CarSoundsController)

CarSoundsController::CarSoundsController() = default;
CarSoundsController::~CarSoundsController() = default;

// Keeps a handle only; nothing on the car is changed or started.
void CarSoundsController::SetupCar(CarMainScript& car) {
    _playerCar = car;
}
// Sets the flag that IsBuffActivated reports and plays nothing itself.
void CarSoundsController::SetBuffActivated(bool isActivated) {
    _isBuffActivated = isActivated;
}

// The sounds themselves are still to come.
void CarSoundsController::StartEngine() {}
void CarSoundsController::StopEngine() {}
void CarSoundsController::SetEngineSounds(float) {}
void CarSoundsController::UpdateEngine() {}
void CarSoundsController::PlayEngineClatter() {}
void CarSoundsController::PlayCarCollision() {}
void CarSoundsController::PlayPropsCollision() {}
void CarSoundsController::StartSkidding() {}
void CarSoundsController::StopSkidding() {}
void CarSoundsController::StartOffroad() {}
void CarSoundsController::StopOffroad() {}
void CarSoundsController::StartRoadEffects(Tavren::Models::SurfaceType) {}
void CarSoundsController::StopRoadEffects() {}
void CarSoundsController::PlayCarTransform_In() {}
void CarSoundsController::PlayCarTransform_Out() {}
void CarSoundsController::StartSuperNitro() {}
void CarSoundsController::StopSuperNitro() {}
void CarSoundsController::MuteRoadEffects() {}
void CarSoundsController::UnmuteRoadEffects() {}
void CarSoundsController::FullStopOnFinish() {}

}
