/*
 * Draws the daily deals as cells below a parent and carries out what a tap on a cell asks for. A
 * cell's purchase stream leads to OnTryPurchaseSocket, which settles the price, and from there to
 * DisplayResultAsync, which applies the deal and draws all cells anew. The parent and the template
 * of the last RenderAsync are kept for that.
 */
#include "store/default_daily_ui_service.h"

#include "boxes/boxes_ui_service.h"
#include "engine/scene/template.h"
#include "framework/ads_service.h"
#include "framework/utils/transform_extensions.h"
#include "model/ads.h"
#include "model/daily.h"
#include "store/daily_service.h"

namespace Tavren::Services {

using namespace Models;

DefaultDailyUiService::DefaultDailyUiService(IBoxesUiService& boxesUiService, IDailyService& dailyService,
                                             Lumo::IAdsService& adsService)
    : _boxesUiService(boxesUiService), _dailyService(dailyService), _adsService(adsService) {}

Engine::Task<std::vector<Engine::Ref<IDailyView>>> DefaultDailyUiService::RenderAsync(
    Engine::Ref<Engine::SceneObject> parent, const Engine::Template* cell) {
    _parent = parent.Pointer();
    _cell = cell;
    const List<DailySocket> sockets = co_await _dailyService.ListAsync();
    // Ends the subscriptions to the cells of the last drawing before new ones are made.
    _cells.Clear();
    std::vector<Engine::Ref<IDailyView>> views;
    // The parent may have gone while the list was awaited.
    if (!_parent) co_return views;
    Utils::TransformExtensions::Clear(parent.Pointer());
    for (const Shared<DailySocket>& socket : sockets) {
        const Engine::Ref<IDailyView> view = Engine::Copy<IDailyView>(cell, parent.Pointer());
        views.push_back(view);
        co_await view->RenderAsync(socket);
        view->TryPurchaseListener().Subscribe(*this, &DefaultDailyUiService::OnTryPurchaseSocket).Until(_cells);
    }
    co_return views;
}

Engine::Task<> DefaultDailyUiService::OnTryPurchaseSocket(Shared<DailySocket> socket) {
    // What costs the game's own currencies is only sold by a screen that shows the price again.
    if (socket->PriceType == PriceType::Soft || socket->PriceType == PriceType::Hard) co_return;
    if (socket->PriceType == PriceType::Reward) {
        const auto placement = std::make_shared<const DailyRewardPlacement>();
        // Without an available ad none is requested, and without a reward from it the deal isn't
        // applied.
        if (!_adsService.Available(*placement) || !co_await _adsService.RewardedAsync(placement)) co_return;
    }
    co_await DisplayResultAsync(socket);
}

Engine::Task<> DefaultDailyUiService::DisplayResultAsync(Shared<DailySocket> socket) {
    co_await _dailyService.ApplyAsync(socket);
    // Boxes are opened after ApplyAsync has finished, since opening takes what is owed by then.
    if (socket->Reward->Type == DailyRewardType::Box) co_await _boxesUiService.OpenOwedAsync(Lumo::OpenType::Single);
    if (_parent) co_await RenderAsync(Engine::Ref<Engine::SceneObject>(_parent.Get()), _cell);
}

}
