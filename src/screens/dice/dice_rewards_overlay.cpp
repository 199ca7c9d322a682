/*
 * Adds the rewards of a dice move together in one CompositeCollectable and shows its entries one
 * after another. The overlay awaits each cell's RenderAsync before it copies the next one, and
 * keeps the close button off until the last has been shown.
 */
#include "screens/dice/dice_rewards_overlay.h"

#include "common/assets_service.h"
#include "engine/core/format.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "framework/utils/game_object_extensions.h"
#include "framework/utils/transform_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(DiceRewardCellView)
BEHAVIOUR(DiceRewardsOverlay)

using namespace Models;
using Services::AudioTrackType;

Engine::Task<> DiceRewardCellView::RenderAsync(Collectable collectable) {
    _rewardIcon->SetSprite(co_await _assetsService->CollectableIconAsync(collectable.Type));
    _rewardText->SetText(Engine::Format("x{0}", collectable.Amount));
    const Engine::Vector3 scale = _root->LocalScale();
    // The tween runs from twice the scale back to the one read above: a root of scale 1 shrinks
    // from 2 to 1 in 0.1 seconds.
    co_await Engine::Tween::Scale(_root, scale, RenderDuration).From(scale * ScaleAmount).Finished();
}

Engine::Task<> DiceRewardsOverlay::RenderAsync(Shared<DiceRewardsContext> args) {
    CompositeCollectable rewards;
    for (const Shared<DiceReward>& reward : args->Rewards)
        if (reward->Collectable) rewards = rewards.Increase(reward->Collectable->Type, reward->Collectable->Amount);
    _closeButton->SetInteractable(false);
    _tapText->Object().SetActive(false);
    Utils::TransformExtensions::Clear(&_rewardsParent->Object());
    _rewardsParent->SetPlaces(rewards.Collectables().size());
    bool isFirst = true;
    for (const Collectable& reward : rewards) {
        // The cell before was awaited, and the overlay may have gone in the meantime; its fields
        // must not be touched then.
        if (!IsAlive()) co_return;
        const Engine::Ref<DiceRewardCellView> cell = _rewardCell.Copy(&_rewardsParent->Object());
        _audioTrackService->Play(std::exchange(isFirst, false) ? AudioTrackType::LuckyRideRewardsAppear
                                                               : AudioTrackType::LuckyRideRewardsCount);
        co_await cell->RenderAsync(reward);
    }
    _closeButton->SetInteractable(true);
    _tapText->Object().SetActive(true);
    Utils::GameObjectExtensions::LoopBounce(_tapText);
}

}
