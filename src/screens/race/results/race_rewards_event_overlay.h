#pragma once

#include "screens/events/event_progress_reward_view.h"
#include "screens/parts/pilot_view_behaviour.h"
#include "screens/race/results/base_race_rewards_overlay.h"

namespace Tavren::Ui {

// After a race of an event: how far the event is, and how the pilot takes it. The event itself has paid.
class RaceRewardsEventOverlay final : public BaseRaceRewardsOverlay {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::RaceRewardsContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> EnterAsync();
    Engine::Task<> Hide() override;
    Engine::Task<> OnActionClick();

    FIELD(PilotViewBehaviour, _pilotViewBehaviour);
    FIELD(EventProgressRewardView, _eventProgressReward);
    FIELD(Engine::SceneObject, _shinePlaceLayout);
    FIELD(Engine::SceneObject, _confettiLayout);
    FIELD(Engine::SceneObject, _progressLayout);
    FIELD(Engine::SceneObject, _pilotSunraysFx);
};

}
