#pragma once

#include "engine/scene/object.h"
#include "model/track.h"

namespace Lumo {
class IHapticService;
}

namespace Tumble {

class CarMainScript;

// Everything that is heard of the player's car. Other cars are silent.
class CarSoundsController final : public Engine::Behaviour {
public:
    CarSoundsController();
    ~CarSoundsController() override;
    void SetupCar(CarMainScript& car);

    void StartEngine();
    void StopEngine();
    void SetEngineSounds(float speedRatio);  // each physics step, 0 to 1
    void UpdateEngine();
    bool IsBuffActivated() const { return _isBuffActivated; }
    void SetBuffActivated(bool isActivated);

    void PlayEngineClatter();
    void PlayCarCollision();
    void PlayPropsCollision();
    void StartSkidding();
    void StopSkidding();
    void StartOffroad();
    void StopOffroad();
    void StartRoadEffects(Tavren::Models::SurfaceType newRoadType);
    void StopRoadEffects();
    void PlayCarTransform_In();
    void PlayCarTransform_Out();
    void StartSuperNitro();
    void StopSuperNitro();
    void MuteRoadEffects();  // while a race is being set up
    void UnmuteRoadEffects();
    void FullStopOnFinish();

    Lumo::IHapticService* UnsafeHaptic = nullptr;  // may be missing

private:
    Engine::Handle<CarMainScript> _playerCar;
    bool _isBuffActivated = false;
};

}
