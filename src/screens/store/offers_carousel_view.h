#pragma once

#include "engine/ui/control.h"
#include "engine/ui/scroll_view.h"
#include "framework/inject_context_behaviour.h"
#include "model/product.h"

namespace Tavren::Services {
struct IOffersService;
struct IStoreApplyService;
}

namespace Tavren::Ui {

// The offers of one place, page by page. They turn by themselves, and what is tapped is sold here.
class OffersCarouselView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr double SnapDelay = 4.0;  // seconds

    // False: there are none.
    Engine::Task<bool> RenderAsync(Models::DisplayType place);
    void Play();  // from the first one on, until it is hidden

private:
    void OnDisable() override { _interval.Clear(); }
    Engine::Task<> ApplyPurchase(Models::Shared<Models::Product> product);

    FIELD(Engine::PagingScrollView, _offersScroll);
    FIELD(Engine::SceneObject, _offersTogglesParent);
    TEMPLATE_FIELD(Engine::Toggle, _toggleTemplate);
    INJECT(Services::IOffersService, _offersService);
    INJECT(Services::IStoreApplyService, _applyService);

    Models::DisplayType _place = Models::DisplayType::Loose;
    Engine::SubscriptionSlot _interval;
};

}
