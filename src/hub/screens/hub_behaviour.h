#pragma once

#include "boxes/screens/box_sockets_list_view.h"
#include "dice/screens/dice_game_button_view.h"
#include "engine/ui/text.h"
#include "hub/screens/layout_behaviour.h"
#include "hub/widgets/hub_timer_views.h"
#include "hub/widgets/meta_score_view.h"

namespace Tavren::Services {
struct IEventsService;
struct ITabsService;
}

namespace Tavren::Ui {

// The page that races start from: the box slots, the pilot's strength and the ways to everything else. The car and the
// pilot stand behind it, in the hub's 3D place.
class HubBehaviour final : public LayoutBehaviour {
public:
    HubBehaviour();
    ~HubBehaviour() override;

    Models::TabType Type() const override { return Models::TabType::Hub; }
    void SetActive(Models::TabOptions args) override;
    Engine::Task<> RenderAsync(bool isAlert);
    Ui::BoxSocketsListView& BoxSocketsListView() const { return *_boxSocketsListView; }
    MetaScoreView& MetascoreView() const { return *_metascoreView; }

private:
    void OnInjectComplete() override;
    Engine::Task<> RefreshButtons();
    Engine::Task<> OnDiceClick();

    FIELD(HubTimerAlertView, _timerAlertView);
    FIELD(Engine::Text, _raceButtonText);
    FIELD(Ui::BoxSocketsListView, _boxSocketsListView);
    FIELD(Engine::SceneObject, _leftOffersParent);
    FIELD(DiceGameButtonView, _diceGameButtonView);
    FIELD(MetaScoreView, _metascoreView);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::IEventsService, _eventsService);
};

}
