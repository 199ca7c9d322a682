#pragma once

#include "engine/core/latch.h"
#include "engine/motion/tween.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tumble {
class CarObjectBehaviour;
}
namespace Tavren::Services {
class IActivityService;
struct ICarAssetsService;
struct ICarService;
}

namespace Tavren::Ui {

// The car that stands behind the hub's page: one that is being levelled up, else the selected one.
class HubRootBehaviour final : public Lumo::InjectContextBehaviour {
public:
    // Local places of the car's root.
    static constexpr float CarTargetX = 15.0f;  // out of sight
    static constexpr float CarOriginX = 0.5f;
    static constexpr float MoveDuration = 0.3f;

    HubRootBehaviour();
    ~HubRootBehaviour() override;

    // One car at a time: while it is exchanged, another change waits.
    Engine::Task<> RenderAsync();
    Engine::Task<> Hide(float duration);
    Engine::Task<> Show(float duration);

private:
    void OnInjectComplete() override;
    Engine::Task<Models::Shared<Models::Car>> FindCarAsync();
    Engine::Task<> ExchangeAsync(Models::Shared<Models::Car> car);

    FIELD(Engine::SceneObject, _carRoot);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::ICarAssetsService, _carAssets);
    INJECT(Services::IActivityService, _activityService);

    std::string _carId;
    Engine::Ref<Tumble::CarObjectBehaviour> _carObject;
    Engine::Latch _rendering;
    bool _isStale = false;
};

}
