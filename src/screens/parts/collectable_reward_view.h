/*
 * Declares a view whose Render starts RenderAsync and returns without waiting for it.
 */
#pragma once

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/collectable.h"
#include "screens/parts/pop_in.h"

namespace Tavren::Services {
struct IAssetsService;
}

namespace Tavren::Ui {

// One currency as the reward that everybody looks at.
class CollectableRewardView final : public Lumo::InjectContextBehaviour {
public:
    // Defined in the .cpp, which includes assets_service.h; IAssetsService is only declared here.
    CollectableRewardView();
    ~CollectableRewardView() override;

    void Render(Models::Collectable collectable);

private:
    Engine::Task<> RenderAsync(Models::Collectable collectable);

    FIELD(Engine::Image, _icon);
    FIELD(Engine::Text, _countText);
    FIELD(Engine::Text, _titleText);
    INJECT(Services::IAssetsService, _assetsService);
    // Keeps the full size from its first Play, so it has to outlive a single Render.
    PopIn _popIn;
};

}
