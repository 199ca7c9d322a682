#pragma once

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IAssetsService;
struct IBoxesService;
}

namespace Tavren::Ui {

// One reward on the strip of the fortune wheel.
class WheelRewardView final : public Lumo::InjectContextBehaviour {
public:
    enum class ViewType { Odd, Even, Legendary };

    void Render(Models::Shared<Models::EventReward> reward, ViewType viewType);

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::EventReward> reward);

    FIELD(Engine::Text, _countText);
    FIELD(Engine::Image, _boxImage);
    FIELD(Engine::Image, _carImage);
    FIELD(Engine::Image, _collectableImage);
    FIELD(Engine::SceneObject, _bgOdd);
    FIELD(Engine::SceneObject, _bgEven);
    FIELD(Engine::SceneObject, _bgLegendary);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IAssetsService, _assetsService);
};

}
