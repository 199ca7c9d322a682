/*
 * Shows a collectable as a reward cell: the base class renders first, then a started task awaits
 * the icon and sets the amount, with zero coloured like a gain.
 */
#include "screens/parts/collectable_reward_cell_behaviour.h"

#include "common/amount_color.h"

namespace Tavren::Ui {

BEHAVIOUR(CollectableRewardCellBehaviour)

void CollectableRewardCellBehaviour::Render(Models::Collectable reward) {
    BaseRewardCellBehaviour::Render(reward);
    Engine::Start(RenderAsync(reward));
}

Engine::Task<> CollectableRewardCellBehaviour::RenderAsync(Models::Collectable reward) {
    _iconImage->SetSprite(co_await _assetsService->CollectableIconAsync(reward.Type));
    _amountText->SetText(std::to_string(reward.Amount));
    _amountText->SetColor(AmountColor(reward.Amount >= 0));
}

}
