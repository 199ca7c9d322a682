/*
 * Declares a small overlay that hands its context, a single collectable, to the view that draws
 * it, plays a sound and closes when the button covering the screen is tapped.
 */
#pragma once

#include "base/audio_track_service.h"
#include "base/overlay.h"
#include "engine/ui/control.h"
#include "screens/parts/collectable_reward_view.h"

namespace Tavren::Ui {

// Some currency that the player has won.
class CollectableRewardOverlay final : public Services::BaseOverlay<Models::Collectable> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::Collectable> collectable) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _actionButton);  // the whole screen
    FIELD(CollectableRewardView, _collectableRewardView);
    INJECT(Services::IAudioTrackService, _audioTrackService);
};

}
