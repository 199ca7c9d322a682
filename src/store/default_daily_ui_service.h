/*
 * Declares the service that keeps the daily deals on screen between purchases. Each RenderAsync
 * replaces the remembered parent, template and subscriptions, and DisplayResultAsync draws with
 * them again, so the two methods share their state.
 */
#pragma once

#include "engine/core/subscription.h"
#include "engine/scene/ref.h"
#include "store/daily_ui_service.h"

namespace Lumo {
struct IAdsService;
}

namespace Tavren::Services {

struct IBoxesUiService;
struct IDailyService;

// Shows the daily deals as cells and sells them.
class DefaultDailyUiService final : public IDailyUiService {
public:
    DefaultDailyUiService(IBoxesUiService& boxesUiService, IDailyService& dailyService, Lumo::IAdsService& adsService);

    Engine::Task<std::vector<Engine::Ref<IDailyView>>> RenderAsync(Engine::Ref<Engine::SceneObject> parent,
                                                                   const Engine::Template* cell) override;
    Engine::Task<> DisplayResultAsync(Models::Shared<Models::DailySocket> socket) override;
    Engine::Stream<std::pair<Models::Shared<Models::NotEnoughContext>, Models::CollectableType>>& NotEnoughListener()
        override {
        return _notEnough;
    }

private:
    Engine::Task<> OnTryPurchaseSocket(Models::Shared<Models::DailySocket> socket);

    IBoxesUiService& _boxesUiService;
    IDailyService& _dailyService;
    Lumo::IAdsService& _adsService;
    Engine::Subject<std::pair<Models::Shared<Models::NotEnoughContext>, Models::CollectableType>> _notEnough;
    // Bounds the subscriptions to the cells now shown; it is cleared in every RenderAsync.
    Engine::Lifetime _cells;
    // A handle, tested before use, because the parent can be destroyed between two drawings.
    Engine::Handle<Engine::SceneObject> _parent;
    // Borrowed: the template must live as long as deals can still be bought.
    const Engine::Template* _cell = nullptr;
};

}
