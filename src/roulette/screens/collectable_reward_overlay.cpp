/*
 * Shows one collectable with a sound and closes on a click of its action button. The prompt is set
 * at injection, the reward on each render.
 */
#include "roulette/screens/collectable_reward_overlay.h"

#include "framework/localization_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CollectableRewardOverlay)

void CollectableRewardOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
    _tapText->SetText(Context().Localization().GetString("tap_to_continue"));
}

Engine::Task<> CollectableRewardOverlay::RenderAsync(Models::Shared<Models::Collectable> collectable) {
    // Dereferenced without a check, so callers must pass a collectable.
    _collectableRewardView->Render(*collectable);
    _audioTrackService->Play(Services::AudioTrackType::BoxResultCard);
    return {};
}

}
