/*
 * Declares the overlay for the rewards of a dice move and the cell it copies for them. A cell's
 * task ends with its tween, and as the overlay waits for that, RenderDuration also paces the row.
 */
#pragma once

#include "base/audio_track_service.h"
#include "base/overlay.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "engine/ui/text.h"
#include "model/dice.h"

namespace Tavren::Services {
struct IAssetsService;
}

namespace Tavren::Ui {

class DiceRewardCellView final : public Lumo::InjectContextBehaviour {
public:
    // Multiplies the root's own scale, which is where a cell starts before it shrinks to normal.
    static constexpr float ScaleAmount = 2.0f;
    static constexpr float RenderDuration = 0.1f;

    Engine::Task<> RenderAsync(Models::Collectable collectable);

private:
    FIELD(Engine::SceneObject, _root);
    FIELD(Engine::Image, _rewardIcon);
    FIELD(Engine::Text, _rewardText);
    INJECT(Services::IAssetsService, _assetsService);
};

// What a move has brought. The player has it already.
class DiceRewardsOverlay final : public Services::BaseOverlay<Models::DiceRewardsContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::DiceRewardsContext> args) override;

private:
    FIELD(Engine::Text, _tapText);
    FIELD(Engine::GridLayout, _rewardsParent);
    TEMPLATE_FIELD(DiceRewardCellView, _rewardCell);
    INJECT(Services::IAudioTrackService, _audioTrackService);
};

}
