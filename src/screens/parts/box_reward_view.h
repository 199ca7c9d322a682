/*
 * Declares the view that turns a box into reward cells and a button to its loot rates. Render is
 * the one call meant for outside and may return before the panels are filled, as the work waits
 * for the progress service and the assets. The cells are a fixed set, one for each grade or
 * collectable it can show, and are switched on and off rather than created.
 */
#pragma once

#include "engine/ui/control.h"
#include "screens/parts/card_cell_views.h"
#include "screens/parts/collectable_reward_cell_behaviour.h"

namespace Tavren::Services {
struct IProgressService;
}

namespace Tavren::Ui {

// The panel that says what a box may hold. Nothing is rolled for it.
class BoxRewardView final : public Lumo::InjectContextBehaviour {
public:
    BoxRewardView();
    ~BoxRewardView() override;

    void Render(Models::Shared<Models::Box> box);

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderAsync(Models::Shared<Models::Box> box);
    Engine::Task<> FillLeagueBonus(Models::Shared<Models::Box> box);
    void FillCollectables(const Models::Box& box, const Models::League& league);
    // Expects pools without a Reward, already filtered by the caller. If they hold no car cards,
    // the panel is hidden.
    void FillCarCards(const Models::List<Models::BoxStepsPool>& pools, const Models::League& league);
    void FillMetascoreCards(const Models::List<Models::BoxStepsPool>& pools);
    // Throws for a type other than Soft, Hard and Nitro.
    CollectableRewardCellBehaviour& GetCollectableView(Models::CollectableType type) const;
    Engine::Task<> OnLootRatesClick(Models::Shared<Models::Box> box);

    FIELD(Engine::SceneObject, _collectablesPanel);
    FIELD(CollectableRewardCellBehaviour, _softCollectable);
    FIELD(CollectableRewardCellBehaviour, _hardCollectable);
    FIELD(CollectableRewardCellBehaviour, _nitroCollectable);
    FIELD(Engine::SceneObject, _carCardsPanel);
    FIELD(CarCardCellView, _commonCarCardRewardCellBehaviour);
    FIELD(CarCardCellView, _rareCarCardRewardCellBehaviour);
    FIELD(CarCardCellView, _epicCarCardRewardCellBehaviour);
    FIELD(CarCardCellView, _legendaryCarCardRewardCellBehaviour);
    FIELD(Engine::SceneObject, _metascoreCardsPanel);
    FIELD(MetascoreCardCellView, _commonMetascoreCardRewardCellBehaviour);
    FIELD(MetascoreCardCellView, _rareMetascoreCardRewardCellBehaviour);
    FIELD(MetascoreCardCellView, _epicMetascoreCardRewardCellBehaviour);
    FIELD(MetascoreCardCellView, _legendaryMetascoreCardRewardCellBehaviour);
    FIELD(Engine::SceneObject, _leagueBonusPanel);
    FIELD(Engine::Text, _leagueBonusText);
    FIELD(Engine::Image, _leagueIconImage);
    FIELD(Engine::Button, _showLootRatesOverlayButton);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::IAssetsService, _assetsService);
    // An upper-case pattern, filled with the bonus and the percent sign.
    std::string _bonusStr;
    std::string _percentStr;
    // A member, so that the subscription outlasts the coroutine that made it.
    Engine::SubscriptionSlot _lootRatesClick;
};

}
