#pragma once

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/track.h"

namespace Tavren::Services {
struct IAssetsService;
}

namespace Tavren::Ui {

// One surface with its share of the road.
class SurfaceShareView final : public Engine::Behaviour {
public:
    void Render(const std::string& icon, float share);

private:
    FIELD(Engine::Image, _iconImage);
    FIELD(Engine::Text, _shareText);
};

// Where the race is, and on what.
class TrackInfoView final : public Lumo::InjectContextBehaviour {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::Track> track);

private:
    void OnLateStep() override;

    LIST_FIELD(Engine::Image, _trackImages);
    // One of them is shown, whichever suits the window.
    FIELD(Engine::SceneObject, _uprightLayout);
    FIELD(Engine::SceneObject, _wideLayout);
    FIELD(Engine::Text, _trackNameText);
    FIELD(Engine::SceneObject, _sharesParent);
    TEMPLATE_FIELD(SurfaceShareView, _shareView);
    INJECT(Services::IAssetsService, _assetsService);
};

}
