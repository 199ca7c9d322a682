/*
 * Declares the service that draws the daily deals and carries out their purchase. It remembers the
 * last parent and cell template, so it can redraw by itself after a sale or when the day has
 * changed. Missing currency is reported through a stream and left to the listener.
 */
#pragma once

#include "engine/core/clock.h"
#include "engine/core/latch.h"
#include "engine/core/subscription.h"
#include "engine/scene/ref.h"
#include "services/store/daily_ui_service.h"

namespace Lumo {
struct IAdsService;
class IUiService;
}

namespace Tavren::Services {

struct IBoxesService;
struct IBoxesUiService;
struct IDailyService;

// Shows the daily deals as cells and sells them.
class DefaultDailyUiService final : public IDailyUiService {
public:
    DefaultDailyUiService(IBoxesService& boxesService, IBoxesUiService& boxesUiService, Lumo::IUiService& uiService,
                          IDailyService& dailyService, Lumo::IAdsService& adsService);

    Engine::Task<std::vector<Engine::Ref<IDailyView>>> RenderAsync(Engine::Ref<Engine::SceneObject> parent,
                                                                   const Engine::Template* cell) override;
    // Applies the deal without asking for payment or checking for a new day; the caller must have
    // done both.
    Engine::Task<> DisplayResultAsync(Models::Shared<Models::DailySocket> socket) override;
    // Emits what is missing together with the type of the deal's price, after the dialog has
    // closed.
    Engine::Stream<std::pair<Models::Shared<Models::NotEnoughContext>, Models::CollectableType>>& NotEnoughListener()
        override {
        return _notEnough;
    }

private:
    using SocketPtr = Models::Shared<Models::DailySocket>;

    Engine::Task<> OnTryPurchaseSocket(SocketPtr socket);
    Engine::Task<> OpenDialogAsync(SocketPtr socket);
    // Also for a tap in the last second of a day, before the shelf has looked at the clock.
    Engine::Task<> RenderAgainAsync();
    template <class Overlay>
    void Listen(Engine::Ref<Overlay> overlay, SocketPtr socket);

    IBoxesService& _boxesService;
    IBoxesUiService& _boxesUiService;
    Lumo::IUiService& _uiService;
    IDailyService& _dailyService;
    Lumo::IAdsService& _adsService;
    Engine::Subject<std::pair<Models::Shared<Models::NotEnoughContext>, Models::CollectableType>> _notEnough;
    // Holds the subscriptions to the cells now shown; cleared at each render that goes through.
    Engine::Lifetime _cells;
    // Tells open purchase dialogs that their day is over.
    Engine::Subject<Engine::Unit> _dayEnded;
    // The end of the day last rendered, compared at the next render to notice a change.
    Engine::DateTime _dayEnd;
    // A handle, as the parent may be destroyed between renders; it is tested before use.
    Engine::Handle<Engine::SceneObject> _parent;
    // Not owned: the template must live as long as redraws can happen.
    const Engine::Template* _cell = nullptr;
    int _render = 0;  // the latest one; those before give way
    Engine::Latch _busy;
};

}
