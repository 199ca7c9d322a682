/*
 * Declares the hub page: the calls that activate and render it, the views it draws into and the
 * services it starts work on. The services are only forward-declared, so including this header
 * doesn't pull them in. Work that can overlap is kept in order by a counter for the offer
 * refreshes and a latch for opening an offer, while a slot holds the wait for the store.
 */
#pragma once

#include "common/widgets/layout_behaviour.h"
#include "engine/core/latch.h"
#include "screens/boxes/box_sockets_list_view.h"
#include "screens/dice/dice_game_button_view.h"
#include "screens/hub/hub_timer_views.h"
#include "screens/parts/meta_score_view.h"

namespace Tavren::Services {
struct IBoxesUiService;
struct IEventsService;
struct IHuntService;
struct IOffersService;
struct IProgressService;
struct IStoreApplyService;
struct ITabsService;
}

namespace Tavren::Ui {

// The page that races start from: the box slots, the pilot's strength and the ways to everything else. The car and the
// pilot stand behind it, in the hub's 3D place.
class HubBehaviour final : public LayoutBehaviour {
public:
    static constexpr double EntryOffersDelay = 0.5;  // seconds after the page has come

    // Both are defaulted in the .cpp, which includes the service headers that this one leaves out.
    HubBehaviour();
    ~HubBehaviour() override;

    Models::TabType Type() const override { return Models::TabType::Hub; }
    void SetActive(Models::TabOptions args) override;
    // With isAlert the timer alert is drawn too, once the score has been rendered.
    Engine::Task<> RenderAsync(bool isAlert);
    Ui::BoxSocketsListView& BoxSocketsListView() const { return *_boxSocketsListView; }
    MetaScoreView& MetascoreView() const { return *_metascoreView; }

private:
    void OnInjectComplete() override;
    void OnDisable() override;
    Engine::Task<> OnUserRefreshed();
    Engine::Task<> OnDiceClick();
    Engine::Task<> RefreshOffers();
    Engine::Task<> OnOfferClick(Models::Shared<Models::Product> product);
    Engine::Task<> PurchaseAsync(Models::Shared<Models::Product> product);

    FIELD(HubTimerAlertView, _timerAlertView);
    FIELD(Ui::BoxSocketsListView, _boxSocketsListView);
    FIELD(Engine::SceneObject, _leftOffersParent);
    FIELD(DiceGameButtonView, _diceGameButtonView);
    FIELD(MetaScoreView, _metascoreView);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IBoxesUiService, _boxesUiService);
    INJECT(Services::IHuntService, _huntService);
    INJECT(Services::IOffersService, _offersService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::IStoreApplyService, _applyService);

    // Filled only when the store isn't available at render time, and cleared in OnDisable.
    Engine::SubscriptionSlot _storeOpening;
    int _offersCount = 0;  // refreshes of them
    // Taken from the tap on an offer until its overlay has opened.
    Engine::Latch _openingOffer;
};

}
