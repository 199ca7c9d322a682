/*
 * Runs the hub page from its activation to its offers. SetActive starts RenderAsync, which draws
 * the sockets and the score and then begins RefreshOffers, at once or when the store becomes
 * available. Offers come round again: an expired or a bought one leads back to RefreshOffers, and
 * _offersCount tells an older run that a newer one has taken over. User updates redraw the score
 * and the dice button independently of that.
 */
#include "screens/hub/hub_behaviour.h"

#include "common/tabs_service.h"
#include "engine/scene/world.h"
#include "framework/store_service.h"
#include "framework/user_service.h"
#include "framework/utils/transform_extensions.h"
#include "screens/buying/buy_product.h"
#include "screens/dice/dice_game_overlay.h"
#include "screens/store/default_offer_overlay.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/events/events_service.h"
#include "services/hunts/hunt_service.h"
#include "services/progress/progress_service.h"
#include "services/store/offers_service.h"
#include "services/store/store_apply_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HubBehaviour)

using namespace Engine;
using namespace Models;

HubBehaviour::HubBehaviour() = default;
HubBehaviour::~HubBehaviour() = default;

void HubBehaviour::OnInjectComplete() {
    _diceGameButtonView->ClickListener().Subscribe(*this, &HubBehaviour::OnDiceClick);
    Context().User().UpdateListener().Subscribe(*this, &HubBehaviour::OnUserRefreshed);
    Start(_boxesUiService->ResumeAsync());
    Start(_huntService->ResumeAsync());
}

void HubBehaviour::SetActive(TabOptions args) {
    LayoutBehaviour::SetActive(args);
    // When TrySetActive says no, neither the tab service nor the rendering is started.
    if (!TrySetActive(args)) return;
    Start(_tabsService->ShowAsync());
    Start(RenderAsync(args.Alert));
}

Task<> HubBehaviour::RenderAsync(bool isAlert) {
    _boxSocketsListView->Render();
    _boxSocketsListView->RenderSocketsLightAnim();
    co_await _metascoreView->RenderAsync();
    if (isAlert) _timerAlertView->Render();
    if (Context().Store().Available())
        Start(RefreshOffers());
    else
        _storeOpening = Context().Store().AvailableListener().Subscribe(*this, &HubBehaviour::RefreshOffers);
}

void HubBehaviour::OnDisable() {
    // Otherwise a store that becomes available after the page is left would still run
    // RefreshOffers.
    _storeOpening.Clear();
}

// Boxes and workouts make the pilot better while the page is shown.
Task<> HubBehaviour::OnUserRefreshed() {
    _diceGameButtonView->Object().SetActive(co_await _eventsService->HasDiceEventActive());
    co_await _metascoreView->RenderAsync();
}

Task<> HubBehaviour::OnDiceClick() {
    co_await Context().Ui().OpenOverlayAsync<DiceGameOverlay>(
        Share(DiceGameContext{.SourceType = DiceOpenSourceType::Main}));
}

// ---- Offers: those beside the car, then those that greet the player

Task<> HubBehaviour::RefreshOffers() {
    // A run that finds another number after its wait has been overtaken: if a purchase starts run
    // 2 while run 1 waits, 1 no longer equals 2, and only run 2 may greet the player.
    const int refresh = ++_offersCount;
    const bool isShopOpen = co_await _progressService->HasUnlockedTab(TabType::Shop);
    Utils::TransformExtensions::Clear(_leftOffersParent.Get());
    _leftOffersParent->SetActive(isShopOpen);
    // By now the old offers have been cleared too, so a closed shop leaves an empty, hidden
    // parent.
    if (!isShopOpen) co_return;
    for (const auto& view : co_await _offersService->RenderAsync(_leftOffersParent.Get(), DisplayType::Left)) {
        view->PurchaseListener().Subscribe(*this, &HubBehaviour::OnOfferClick);
        view->ExpireListener().Subscribe(*this, [this] { return RefreshOffers(); });
    }
    co_await Delay(EntryOffersDelay);
    // Who has set out for something else meanwhile isn't held up.
    if (refresh != _offersCount || _tabsService->CurrentTab() != TabType::Hub || !Context().Ui().Overlays().empty())
        co_return;
    co_await _offersService->PresentAsync(DisplayType::Entry,
                                          [this](const Shared<Product>& product) { Start(PurchaseAsync(product)); });
}

Task<> HubBehaviour::OnOfferClick(Shared<Product> product) {
    // Taps are dropped until the overlay has opened and its purchases are subscribed to, so a
    // double tap opens it once.
    const auto turn = _openingOffer.Take();
    if (!turn) co_return;
    const auto offer = co_await Context().Ui().OpenOverlayAsync<DefaultOfferOverlay>(
        Share(DefaultOfferContext{product, DisplayType::Entry}));
    offer->PurchaseListener().Subscribe(*this, &HubBehaviour::PurchaseAsync);
}

Task<> HubBehaviour::PurchaseAsync(Shared<Product> product) {
    // The offers are drawn anew only when BuyAsync reports success; otherwise they stay as they
    // are.
    if (co_await BuyAsync(Context(), *_applyService, product)) co_await RefreshOffers();
}

}
