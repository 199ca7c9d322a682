/*
 * Plays the steps around a race's rewards: the car comes in, the rewards and a box pop up, and the
 * car drives off again. Derived screens decide when these steps run; LeaveAsync fixes the order of
 * hiding, ad, closing and telling the listeners. Steps that may fail go through TryAsync there, so
 * that a failed one is reported and the next still runs.
 */
#include "screens/race/results/base_race_rewards_overlay.h"

#include "base/audio_track_service.h"
#include "engine/scene/world.h"
#include "framework/ads_service.h"
#include "framework/analytics_service.h"
#include "framework/utils/game_object_extensions.h"
#include "framework/utils/transform_extensions.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "race_engine/car/car_assets_service.h"
#include "race_engine/car/car_object_behaviour.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/store/offers_service.h"

namespace Tavren::Ui {

using namespace Models;
using namespace Utils::GameObjectExtensions;
using Engine::Ease;
using Engine::Ref;
using Engine::Task;
using Engine::Tween;

BaseRaceRewardsOverlay::BaseRaceRewardsOverlay() = default;
BaseRaceRewardsOverlay::~BaseRaceRewardsOverlay() = default;

Task<> BaseRaceRewardsOverlay::TryAsync(Task<> step) {
    // Settled waits for the end without passing a failure on to the caller, so the status has to
    // be asked afterwards.
    co_await step.Settled();
    if (step.Status() == Engine::TaskStatus::Failed) Engine::ReportUnhandled(step.Failure());
}

void BaseRaceRewardsOverlay::PlayAudioEffect() {
    _audioTrackService->Play(Services::AudioTrackType::Congrats);
}

Task<> BaseRaceRewardsOverlay::PlayInterstitialAsync() {
    const auto placement = std::make_shared<const Services::AfterRaceInterstitial>();
    // Without an ad ready, no event is sent and no offers are unlocked here; ShowInterstitialAsync
    // makes its own call with true either way.
    if (!Context().Ads().Available(*placement)) co_return;
    Context().Analytics().Event(Services::InterstitialOffer(*placement));
    co_await Context().Ads().InterstitialAsync(placement);
    co_await _offersService->UnlockEntryOffersAsync(false);
}

Task<> BaseRaceRewardsOverlay::ShowInterstitialAsync() {
    co_await TryAsync(PlayInterstitialAsync());
    co_await TryAsync(_offersService->UnlockEntryOffersAsync(true));
}

Task<> BaseRaceRewardsOverlay::LeaveAsync(RaceContinue way, bool withInterstitial) {
    // Blocks further taps before the first wait. A failed animation, ad or close is reported on
    // the way and can't keep the choice from being emitted at the end.
    _actionButton->SetInteractable(false);
    co_await TryAsync(Hide());
    if (withInterstitial) co_await ShowInterstitialAsync();
    co_await TryAsync(CloseAsync());
    _onContinueSubject.Emit(way);
}

CarRaceRewardsOverlay::CarRaceRewardsOverlay() = default;
CarRaceRewardsOverlay::~CarRaceRewardsOverlay() = default;

Task<> CarRaceRewardsOverlay::CreateCar() {
    const Shared<Car> car = co_await _carService->SelectedAsync();
    const Shared<Pilot> pilot = co_await _pilotService->CurrentAsync();
    const auto resources = co_await _carAssetsService->LoadResourcesAsync(Tumble::ResourceType::Meta, car, pilot);
    // The old car is cleared after the new one has loaded, so it stays in view meanwhile, and a
    // failed load leaves it as it was.
    resources->InstantiateSafe(Utils::TransformExtensions::Clear(_carParent.Get()));
}

Task<> CarRaceRewardsOverlay::EnterAsync() {
    _placeLayout->SetActive(false);
    _rewardsLayout->SetActive(false);
    _shineGroup->SetAlpha(0.0f);
    // From (-1500, 1500) to the origin; DriveAwayAsync goes on to (1500, -1500), so the car
    // crosses the screen in one line.
    _carTransform->SetAnchoredPosition({-CarPositionOffset, CarPositionOffset});
    co_await Tween::MoveAnchored(_carTransform, {}, EffectsDuration).Ease(Ease::OutQuad).Finished();
    _audioTrackService->Play(Services::AudioTrackType::LuckyRideRewardsCount);
    co_await Engine::WhenAll(
        {Tween::Fade(_shineGroup, 1.0f, EffectsDuration).Finished(), ShowBounceAsync(_placeLayout)});
}

Task<> CarRaceRewardsOverlay::DriveAwayAsync() {
    _carTransform->SetAnchoredPosition({});
    co_await Engine::WhenAll(
        {Tween::Fade(_shineGroup, 0.0f, EffectsDuration).Finished(),
         Tween::MoveAnchored(_carTransform, {CarPositionOffset, -CarPositionOffset}, EffectsDuration)
             .Ease(Ease::InQuad)
             .Finished()});
}

Task<> CarRaceRewardsOverlay::RenderRewards(std::vector<Collectable> rewards) {
    _cellsParent->SetPlaces(rewards.size() + 1);  // the last one for the box
    ShowBounce(_rewardsLayout);
    co_await Engine::Delay(CreateCellDuration);
    // One after another, and a failing reward doesn't stop the rest. With three, the cells begin
    // to appear after about 0.15, 0.3 and 0.45 seconds.
    for (const Collectable& reward : rewards)
        co_await TryAsync(RenderReward(reward));
}

Task<> CarRaceRewardsOverlay::RenderReward(Collectable reward) {
    const Ref<CollectableRewardCellBehaviour> cell = _cellTemplate.Copy(&_cellsParent->Object());
    cell->Render(reward);
    ShowBounce(cell);
    co_await Engine::Delay(CreateCellDuration);
}

// The slot that the race has brought further, else a new box that the player hasn't seen yet. A race may also give
// nothing; then an empty slot says how boxes are won. None is left when all are full.
Task<> CarRaceRewardsOverlay::RenderBox() {
    const Ref<BoxRewardCellBehaviour> cell = _boxCellTemplate.Copy(&_cellsParent->Object());
    cell->Object().SetActive(false);
    Shared<BoxSocket> filling;
    Shared<BoxSocket> filled;
    Shared<BoxSocket> empty;
    for (const Shared<BoxSocket>& socket : co_await _boxesService->ListSocketsAsync()) {
        // A socket without a box counts as filling once its streak is above 0, else as empty.
        // Within each kind the last one found wins.
        if (!socket->Box)
            (socket->StreakIndex > 0 ? filling : empty) = socket;
        else if (!socket->Viewed)
            filled = socket;
    }
    // Null if every socket holds a box that was already viewed; Render and ViewAsync then get the
    // null as it is.
    const Shared<BoxSocket> shown = filling ? filling : filled ? filled : empty;
    cell->Render(shown);
    co_await _boxesService->ViewAsync(shown);
    co_await ShowBounceAsync(cell);
}

}
