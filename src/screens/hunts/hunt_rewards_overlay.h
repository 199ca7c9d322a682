/*
 * Declares the overlay that shows what a hunt box gave, and the context that carries those rewards
 * to it. Each kind of reward has its own cell template.
 */
#pragma once

#include "base/audio_track_service.h"
#include "base/overlay.h"
#include "engine/ui/layout.h"
#include "screens/parts/collectable_reward_cell_behaviour.h"
#include "screens/parts/reward_cells.h"

namespace Tavren::Ui {

// What a box of the hunt has given; the player has it already.
struct HuntRewardsContext {
    // Order within a list matters only between entries of equal rank, as the overlay sorts stably.
    // No entry in Cars or Surfaces may be null, since the overlay reads through each one.
    std::vector<Models::Collectable> Collectables;
    Models::List<Models::CarRewardResult> Cars;
    Models::List<Models::BoxSurfaceRewardResult> Surfaces;
};

class HuntRewardsOverlay final : public Services::BaseOverlay<HuntRewardsContext> {
public:
    static constexpr float CellDuration = 0.1f;  // seconds in which one appears

    HuntRewardsOverlay();
    ~HuntRewardsOverlay() override;
    Engine::Task<> RenderAsync(Models::Shared<HuntRewardsContext> args) override;

private:
    // Defined in the cpp, which is enough while the calls to it stay there; a call from another
    // file would need the definition here.
    template <class TView, class TReward>
    Engine::Task<> RenderView(Engine::TemplateField<TView>& view, TReward reward);

    FIELD(Engine::Text, _tapText);
    FIELD(Engine::GridLayout, _rewardsParent);
    TEMPLATE_FIELD(CollectableRewardCellBehaviour, _collectableView);
    TEMPLATE_FIELD(CarRewardCellBehaviour, _carView);
    TEMPLATE_FIELD(PilotMetaScoreRewardCellBehaviour, _metascoreView);
    FIELD(Engine::Text, _congratsTitleText);
    FIELD(Engine::Text, _congratsNotesText);
    FIELD(Engine::SceneObject, _congratsBoxLayout);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    bool _isFirst = true;  // no cell has appeared yet
};

}
