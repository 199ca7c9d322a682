#pragma once

#include "base/audio_track_service.h"
#include "engine/physics/collider.h"
#include "engine/stage/camera.h"
#include "framework/inject_context_behaviour.h"

namespace Tavren::Services {
struct ITabsService;
}

namespace Tavren::Ui {

class TabsBehaviour;

// Taps on the hub's 3D place: the pilot leads to his page, the car honks and leads to the garage.
class HubNavigationBehaviour final : public Lumo::InjectContextBehaviour {
public:
    HubNavigationBehaviour();
    ~HubNavigationBehaviour() override;

private:
    void OnInjectComplete() override;
    void OnStep() override;
    Engine::Task<> CastAsync(Engine::Vector2 point);

    FIELD(TabsBehaviour, _tabsBehaviour);
    FIELD(Engine::Camera, _camera);
    FIELD(Engine::Collider, _carCollider);
    FIELD(Engine::Collider, _pilotCollider);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::ITabsService, _tabsService);

    std::optional<Engine::Vector2> _press;  // began on the place, not on a control
};

}
