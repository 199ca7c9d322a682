#pragma once

#include "base/audio_track_service.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct ICarAssetsService;
struct ICarService;
struct IPilotService;
}
namespace Tumble {
class CarObjectBehaviour;
}

namespace Tavren::Ui {

// The selected car on the podium of its road, which changes its form now and then:
//   <CarLayoutView template="garage/CarLayout"/>
class CarLayoutView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float MaxHeight = 2.8f;  // metres; what is higher is shown smaller, with its podium

    CarLayoutView();
    ~CarLayoutView() override;

    // Does nothing while the right car stands there already.
    void Render() { Engine::Start(RenderAsync()); }

private:
    void OnEnable() override;
    Engine::Task<> RenderAsync();
    void BeginTransformations();
    void FitHeight();
    void TransformAfter(double seconds);
    void Transform();

    FIELD(Engine::SceneObject, _parent);
    INJECT(Services::ICarAssetsService, _carAssets);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::IAudioTrackService, _audioTrackService);

    Models::Shared<Models::Car> _shownCar;
    Models::Shared<Models::Pilot> _shownPilot;
    Engine::Ref<Tumble::CarObjectBehaviour> _carObjectBehaviour;
    Engine::SubscriptionSlot _transformations;
    bool _isBuffActive = false;
};

}
