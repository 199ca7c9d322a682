/*
 * Shows one won collectable with its sound and closes on a tap; nothing is awaited, so RenderAsync
 * returns an empty task instead of being a coroutine.
 */
#include "screens/rewards/collectable_reward_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(CollectableRewardOverlay)

void CollectableRewardOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> CollectableRewardOverlay::RenderAsync(Models::Shared<Models::Collectable> collectable) {
    _collectableRewardView->Render(*collectable);
    _audioTrackService->Play(Services::AudioTrackType::BoxResultCard);
    return {};
}

}
