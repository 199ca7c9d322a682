#pragma once

#include "engine/ui/image.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IAssetsService;
}

namespace Tavren::Ui {

// The big picture of an offer: one of its kind, or the car that it is for.
class OffersContentView final : public Lumo::InjectContextBehaviour {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::Product> product);

private:
    FIELD(Engine::SceneObject, _offerIconLayouts);  // each has the name of its kind
    FIELD(Engine::SceneObject, _carLayout);
    FIELD(Engine::Image, _carImage);
    FIELD(Engine::Image, _backgroundGlowImage);
    INJECT(Services::IAssetsService, _assetsService);
};

}
