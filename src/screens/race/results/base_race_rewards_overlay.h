#pragma once

#include "base/overlay.h"
#include "engine/core/latch.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/layout.h"
#include "model/race.h"
#include "model/screens.h"
#include "screens/parts/box_reward_cell_behaviour.h"
#include "screens/parts/collectable_reward_cell_behaviour.h"
#include "screens/parts/race_reward_places_behaviour.h"
#include "screens/parts/race_rewards_overlay.h"

namespace Tavren::Services {
struct IAudioTrackService;
struct IBoxesService;
struct ICarAssetsService;
struct ICarService;
struct IOffersService;
struct IPilotService;
}

namespace Tavren::Ui {

// What the screens that end a race have in common. Whatever fails on one of them, the player gets home, and only once.
class BaseRaceRewardsOverlay : public Services::BaseOverlay<Models::RaceRewardsContext>, public IRaceRewardsOverlay {
public:
    static constexpr float EffectsDuration = 0.3f;  // seconds

    BaseRaceRewardsOverlay();
    ~BaseRaceRewardsOverlay() override;

    Engine::Stream<RaceContinue>& ContinueListener() final { return _onContinueSubject; }

protected:
    virtual Engine::Task<> Hide() = 0;  // everything moves out

    // Finishes with it; its failure is only logged.
    static Engine::Task<> TryAsync(Engine::Task<> step);
    void PlayAudioEffect();
    // Between two races, with the offers that it unlocks.
    Engine::Task<> ShowInterstitialAsync();
    // True for the first one who wants to leave; all others have come too late until it is false again.
    bool BeginLeaving() { return _leaving.Begin(); }
    void StayAfterAll() { _leaving.Reset(); }
    bool IsLeaving() const { return _leaving.HasBegun(); }
    Engine::Task<> LeaveAsync(RaceContinue way, bool withInterstitial);

    FIELD(Engine::Button, _actionButton);
    FIELD(RaceRewardPlacesBehaviour, _placesView);
    FIELD(Engine::SceneObject, _placeLayout);
    FIELD(Engine::CanvasGroup, _shineGroup);
    FIELD(Engine::SceneObject, _tapLayout);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::IOffersService, _offersService);

private:
    Engine::Task<> PlayInterstitialAsync();

    Engine::Subject<RaceContinue> _onContinueSubject;
    Engine::Once _leaving;
};

// Those after ordinary races: the player's car drives in, and what the race paid pops up below it.
class CarRaceRewardsOverlay : public BaseRaceRewardsOverlay {
public:
    static constexpr double CreateCellDuration = 0.15;  // seconds after each reward
    static constexpr float CarPositionOffset = 1500.0f;

    CarRaceRewardsOverlay();
    ~CarRaceRewardsOverlay() override;

protected:
    Engine::Task<> CreateCar();
    Engine::Task<> EnterAsync();
    Engine::Task<> DriveAwayAsync();
    Engine::Task<> RenderRewards(std::vector<Models::Collectable> rewards);
    Engine::Task<> RenderBox();  // behind them

    FIELD(Engine::SceneObject, _carTransform);
    FIELD(Engine::SceneObject, _carParent);
    FIELD(Engine::SceneObject, _rewardsLayout);
    FIELD(Engine::GridLayout, _cellsParent);
    TEMPLATE_FIELD(CollectableRewardCellBehaviour, _cellTemplate);
    TEMPLATE_FIELD(BoxRewardCellBehaviour, _boxCellTemplate);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::ICarAssetsService, _carAssetsService);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::IBoxesService, _boxesService);

private:
    Engine::Task<> RenderReward(Models::Collectable reward);
};

}
