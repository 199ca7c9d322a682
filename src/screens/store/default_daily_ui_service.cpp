/*
 * Fills a parent with one cell for each daily deal and takes a tapped deal through payment to its
 * reward. RenderAsync draws the cells and subscribes to them; OnTryPurchaseSocket then applies the
 * deal at once, plays an ad first, or opens a dialog whose purchase comes back through Listen.
 * These paths meet in DisplayResultAsync, which applies the deal, shows the reward and draws the
 * cells again. Because a day can end during any wait, HasNews is asked before a tap or a dialog
 * purchase is acted on, and overlapping renders are told apart by a number.
 */
#include "screens/store/default_daily_ui_service.h"

#include "engine/input/input.h"
#include "engine/scene/template.h"
#include "framework/ads_service.h"
#include "framework/utils/transform_extensions.h"
#include "model/ads.h"
#include "screens/rewards/car_research_result_overlay.h"
#include "screens/rewards/car_reward_overlay.h"
#include "screens/store/shop_apply_overlays.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/store/daily_service.h"

namespace Tavren::Services {

using namespace Models;

DefaultDailyUiService::DefaultDailyUiService(IBoxesService& boxesService, IBoxesUiService& boxesUiService,
                                             Lumo::IUiService& uiService, IDailyService& dailyService,
                                             Lumo::IAdsService& adsService)
    : _boxesService(boxesService),
      _boxesUiService(boxesUiService),
      _uiService(uiService),
      _dailyService(dailyService),
      _adsService(adsService) {}

// Each call takes a new number, and after a wait an older call sees that _render has moved on and
// stops. If render 1 is waiting for the list when render 2 starts, render 1 finds 1 != 2 and
// returns an empty list without touching the parent.
Engine::Task<std::vector<Engine::Ref<IDailyView>>> DefaultDailyUiService::RenderAsync(
    Engine::Ref<Engine::SceneObject> parent, const Engine::Template* cell) {
    const int render = ++_render;
    // Kept with the cell so that RenderAgainAsync can repeat this render later.
    _parent = parent.Pointer();
    _cell = cell;
    const List<DailySocket> sockets = co_await _dailyService.ListAsync();
    std::vector<Engine::Ref<IDailyView>> views;
    // Must come before the clearing below, or an outdated call would remove the cells of a newer
    // one.
    if (!_parent || render != _render) co_return views;
    // Ends the subscriptions to the previous cells before those cells are removed.
    _cells.Clear();
    // The exchange stores the new end and compares it with the old one in a single step, so a
    // repeated render within the same day emits nothing. When the end has moved, dialogs opened by
    // Listen are told.
    if (const Engine::DateTime end = _dailyService.NextRefreshAt(); std::exchange(_dayEnd, end) != end)
        _dayEnded.Emit();
    Utils::TransformExtensions::Clear(parent.Pointer());
    for (const SocketPtr& socket : sockets) {
        const Engine::Ref<IDailyView> view = Engine::Copy<IDailyView>(cell, parent.Pointer());
        views.push_back(view);
        // The wait may let another render start, hence the check after it; a cell of an outdated
        // render is never subscribed.
        co_await view->RenderAsync(socket);
        if (render != _render) co_return views;
        view->TryPurchaseListener().Subscribe(*this, &DefaultDailyUiService::OnTryPurchaseSocket).Until(_cells);
    }
    co_return views;
}

// Chooses the way to pay by price type. The turn is held until the coroutine ends, so a second tap
// during an ad or while a dialog opens is dropped. If the day's deals have changed, the tap sells
// nothing and redraws the cells instead.
Engine::Task<> DefaultDailyUiService::OnTryPurchaseSocket(SocketPtr socket) {
    const auto turn = _busy.Take();
    if (!turn) co_return;  // one deal at a time
    if (_dailyService.HasNews()) co_return co_await RenderAgainAsync();
    switch (socket->PriceType) {
        // A free deal goes straight to DisplayResultAsync below the switch.
        case PriceType::None:
            break;
        case PriceType::Reward: {
            const auto placement = std::make_shared<const DailyRewardPlacement>();
            // Asked before Reserve, so with no ad available the deal is left as it was.
            if (!_adsService.Available(*placement)) co_return;
            _dailyService.Reserve(socket);
            // An ad that does not earn its reward ends the purchase here, before anything is
            // applied.
            if (!co_await _adsService.RewardedAsync(placement)) co_return;
            break;
        }
        case PriceType::Soft:
        case PriceType::Hard:
            // Opens the dialog and no more: nothing is applied until the player buys in it, which
            // Listen handles after this method has returned its turn.
            co_return co_await OpenDialogAsync(socket);
        default:
            throw Engine::ArgumentOutOfRangeException("PriceType");
    }
    co_await DisplayResultAsync(socket);
}

// Picks the overlay by reward: boxes and cars have their own, anything else gets the general one,
// which receives the socket itself. The guard lives until the overlay is open and Listen has
// subscribed.
Engine::Task<> DefaultDailyUiService::OpenDialogAsync(SocketPtr socket) {
    const Engine::InputGuard guard;
    const Collectable price = DailyExtensions::AsPriceCollectableOrDefault(*socket).value_or(Collectable());
    const DailyReward& reward = *socket->Reward;
    if (reward.Type == DailyRewardType::Box) {
        const Shared<Box> box = co_await _boxesService.FindAsync(reward.BoxId.value_or(""));
        Listen(co_await _uiService.OpenOverlayAsync<Ui::ShopApplyBoxOverlay>(
                   Share(ShopApplyBoxContext{price, box, nullptr})),
               socket);
    } else if (reward.Type == DailyRewardType::Car) {
        // The last value is how many the deal adds: with a previous count of 9 and an updated
        // count of 12 the dialog gets 3.
        const CarRewardResult& car = *reward.CarReward;
        Listen(co_await _uiService.OpenOverlayAsync<Ui::ShopApplyCarOverlay>(
                   Share(ShopApplyCarContext{price, car.Car, car.Exists, car.UpdatedCount - car.PreviousCount})),
               socket);
    } else {
        Listen(co_await _uiService.OpenOverlayAsync<Ui::ShopApplyPurchaseOverlay>(
                   Share(ShopApplyPurchaseContext{nullptr, socket})),
               socket);
    }
}

// The three dialogs share no type here but offer the same listeners, hence a template. The lambdas
// hold the socket by shared pointer, which keeps the deal alive while its dialog is open.
template <class Overlay>
void DefaultDailyUiService::Listen(Engine::Ref<Overlay> overlay, SocketPtr socket) {
    // HasNews is asked again because the day may have ended since the dialog opened; the old deal
    // is then not applied.
    overlay->PurchaseListener().Subscribe(
        *this, [this, socket] { return _dailyService.HasNews() ? RenderAgainAsync() : DisplayResultAsync(socket); });
    _dayEnded.Subscribe(*overlay, [&dialog = *overlay] { dialog.ShowOver(); });
    // The dialog closes before the shortage is announced, so a listener can open something in its
    // place. The price type comes from the socket, which reached this point with a Soft or Hard
    // price.
    overlay->NotEnoughListener().Subscribe(
        *this, [this, socket, &dialog = *overlay](Shared<NotEnoughContext> missing) -> Engine::Task<> {
            co_await dialog.CloseAsync();
            _notEnough.Emit({missing, DailyExtensions::AsPriceCollectableOrDefault(*socket)->Type});
        });
}

// Applies the deal before showing anything, so the overlays present a reward already granted. For
// a car already owned it waits until the card overlay is closed; for a new car it goes on once the
// overlay is open. A collectable shows no overlay here.
Engine::Task<> DefaultDailyUiService::DisplayResultAsync(SocketPtr socket) {
    co_await _dailyService.ApplyAsync(socket);
    const DailyReward& reward = *socket->Reward;
    switch (reward.Type) {
        case DailyRewardType::Box:
            co_await _boxesUiService.OpenOwedAsync(Lumo::OpenType::Single);
            break;
        case DailyRewardType::Collectable:
            break;
        case DailyRewardType::Car:
            if (reward.CarReward->Exists) {
                const auto cards = co_await _uiService.OpenOverlayAsync<Ui::CarRewardOverlay>(reward.CarReward);
                co_await cards->ClosedAsync();
            } else {
                co_await _uiService.OpenOverlayAsync<Ui::CarResearchResultOverlay>(
                    Share(CarResearchResultContext{reward.CarReward->Car->Id}));
            }
            break;
        default:
            throw Engine::ArgumentOutOfRangeException("Type", "Reward not supported yet");
    }
    // The applied deal has changed the list, so the cells are drawn anew.
    co_await RenderAgainAsync();
}

// Does nothing if the parent is gone or nothing has been rendered yet.
Engine::Task<> DefaultDailyUiService::RenderAgainAsync() {
    if (_parent) co_await RenderAsync(Engine::Ref<Engine::SceneObject>(_parent.Get()), _cell);
}

}
