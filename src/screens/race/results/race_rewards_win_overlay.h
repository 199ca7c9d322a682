#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "screens/race/results/base_race_rewards_overlay.h"

namespace Tavren::Ui {

// A race is won: confetti, the car, what it paid, and an advertisement that pays more.
class RaceRewardsWinOverlay final : public CarRaceRewardsOverlay {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::RaceRewardsContext> args) override;

private:
    void OnInjectComplete() override;
    bool HasAdOffer() const;
    void InitAdRewardText(const Models::RaceResult& result);
    Engine::Task<> Hide() override;
    Engine::Task<> OnActionClick();
    Engine::Task<> OnAdClick();
    Engine::Task<> PayBonusAsync();

    FIELD(Engine::SceneObject, _confettiFx);
    FIELD(Engine::SceneObject, _adLayout);
    FIELD(ContextButtonBehaviour, _adButton);
    FIELD(Engine::Text, _rewardAmountText);

    int _bonus = 0;  // coins for the advertisement
};

}
