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

// The offers of one place, page by page. They turn by themselves, but never under a pointer, and what is tapped is sold
// here.
class OffersCarouselView final : public Lumo::InjectContextBehaviour, public Engine::PointerReceiver {
public:
    static constexpr double SnapDelay = 4.0;  // seconds

    // False: there are none.
    Engine::Task<bool> RenderAsync(Models::DisplayType place);
    void Play();  // until it is hidden

    void OnPointerEnter(const Engine::PointerEvent&) override { ++_pointersOver; }
    void OnPointerExit(const Engine::PointerEvent&) override;

private:
    void OnDisable() override { _interval.Clear(); }
    Engine::Task<> ApplyPurchase(Models::Shared<Models::Product> product);

    FIELD(Engine::PagingScrollView, _offersScroll);
    FIELD(Engine::SceneObject, _offersTogglesParent);
    TEMPLATE_FIELD(Engine::Toggle, _toggleTemplate);
    INJECT(Services::IOffersService, _offersService);
    INJECT(Services::IStoreApplyService, _applyService);

    Models::DisplayType _place = Models::DisplayType::Loose;
    int _pointersOver = 0;
    Engine::SubscriptionSlot _interval;
};

}
