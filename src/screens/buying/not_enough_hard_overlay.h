#pragma once

#include "base/overlay.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "model/offers.h"

namespace Tavren::Services {
struct IProgressService;
struct ITabsService;
}

namespace Tavren::Ui {

// Gems are missing: it leads to the shop, or to a few packs that would do.
class NotEnoughHardOverlay final : public Services::BaseOverlay<Models::NotEnoughContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::NotEnoughContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnShopButtonClick();
    Engine::Task<> OnCloseClick() override;

    FIELD(ContextButtonBehaviour, _shopButton);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::IProgressService, _progressService);

    Models::Shared<Models::NotEnoughContext> _lastRenderArgs;
    Engine::Latch _leaving;
};

}
