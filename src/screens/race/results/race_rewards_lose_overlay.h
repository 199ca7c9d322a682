#pragma once

#include "engine/core/latch.h"
#include "screens/race/results/base_race_rewards_overlay.h"
#include "screens/race/results/race_rewards_hints_view.h"
#include "screens/store/offers_carousel_view.h"

namespace Tavren::Services {
struct IEventsService;
struct ITracksService;
}

namespace Tavren::Ui {

// A race is lost: the car drives away again, and its place is taken by what would have helped.
class RaceRewardsLoseOverlay final : public CarRaceRewardsOverlay {
public:
    static constexpr double RenderTipsDelay = 0.3;  // seconds in which the car is seen
    static constexpr float RewardMoveDuration = 0.5f;
    static constexpr float RewardTarget = 380.0f;  // where the rewards make room
    static constexpr float TipsTarget = -200.0f;   // where the tips are without offers below them

    Engine::Task<> RenderAsync(Models::Shared<Models::RaceRewardsContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderHints();
    Engine::Task<> RenderOffers();
    Engine::Task<std::vector<Models::RaceHintType>> HintTypesAsync() const;
    Engine::Task<> Hide() override;
    Engine::Task<> OnActionClick(Models::TabType tab);
    Engine::Task<> OpenHintsOverlay(Models::RaceHintType type);
    const Models::RaceSubject* PlayerSubject() const;

    FIELD(Engine::SceneObject, _rewardsTransform);
    FIELD(Engine::SceneObject, _tipsTransform);
    FIELD(Engine::SceneObject, _tipsTitleLayout);
    FIELD(Engine::SceneObject, _tipsLayout);
    FIELD(RaceRewardsHintsView, _hintsView);
    FIELD(Engine::SceneObject, _offersLayout);
    FIELD(OffersCarouselView, _offersView);
    INJECT(Services::ITracksService, _tracksService);
    INJECT(Services::IEventsService, _eventsService);

    Models::Shared<Models::RaceResult> _result;
    Engine::Latch _openingHints;
};

}
