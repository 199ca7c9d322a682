#pragma once

#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
class IActivityService;
struct ICarService;
}

namespace Tavren::Ui {

// Sparks while the selected car is worked on.
class CarActivityParticle final : public Lumo::InjectContextBehaviour {
public:
    CarActivityParticle();
    ~CarActivityParticle() override;

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderAsync();

    FIELD(Engine::SceneObject, _upgradingLevelEffect);
    INJECT(Services::IActivityService, _activityService);
    INJECT(Services::ICarService, _carService);
};

}
