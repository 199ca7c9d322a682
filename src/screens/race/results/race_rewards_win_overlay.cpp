/*
 * Plays the screen after a won race: car, rewards and box in turn, then an optional advertisement
 * for extra coins, and at last the tap prompt and working buttons. The bonus is worked out once
 * while rendering, and the same number is shown on the button and paid out later. There are two
 * ways out: the plain tap, and the advertisement, which pays first and then leaves with the
 * watched flag set. Both must get past BeginLeaving, and an advertisement not watched to its end
 * gives the screen back through StayAfterAll.
 */
#include "screens/race/results/race_rewards_win_overlay.h"

#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "framework/ads_service.h"
#include "framework/analytics_service.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "framework/utils/game_object_extensions.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "screens/race/results/race_titles.h"

namespace Tavren::Ui {

BEHAVIOUR(RaceRewardsWinOverlay)

using namespace Models;
using namespace Utils::GameObjectExtensions;
using Engine::Task;
using Services::DoubleSoftReward;

void RaceRewardsWinOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &RaceRewardsWinOverlay::OnActionClick);
    _adButton->ClickListener().Subscribe(*this, &RaceRewardsWinOverlay::OnAdClick);
}

Task<> RaceRewardsWinOverlay::RenderAsync(Shared<RaceRewardsContext> args) {
    const int place = RaceResultExtensions::AsPlayerPlace(*args->Result);
    _actionButton->SetInteractable(false);
    _adButton->SetInteractable(false);
    _adLayout->SetActive(false);
    _tapLayout->SetActive(false);
    // Confetti is for places 1 to 3.
    _confettiFx->SetActive(place < 4);
    _placesView->Render(place);
    InitAdRewardText(*args->Result);
    // Asked once before the animations, so a change in availability meanwhile doesn't alter the
    // layout.
    const bool withAds = HasAdOffer();
    std::vector<Collectable> won(args->Result->Rewards.begin(), args->Result->Rewards.end());
    std::erase_if(won, [](const Collectable& reward) { return reward.Amount <= 0; });
    PlayAudioEffect();
    co_await TryAsync(CreateCar());
    co_await TryAsync(EnterAsync());
    co_await TryAsync(RenderRewards(won));
    co_await TryAsync(RenderBox());
    if (withAds) {
        // Reported only when the offer is about to appear, not when it was merely possible.
        Context().Analytics().Event(Services::RewardedOffer(DoubleSoftReward()));
        co_await ShowBounceAsync(_adLayout);
        LoopBounce(_adLayout);
    }
    co_await ShowBounceAsync(_tapLayout);
    LoopBounce(_tapLayout);
    _actionButton->SetInteractable(true);
    _adButton->SetInteractable(true);
}

bool RaceRewardsWinOverlay::HasAdOffer() const {
    const BaseValuesWrapper& values = *Context().Params().Current<ParamsWrapper>()->Values->Default;
    if (!Context().Ads().Available(DoubleSoftReward())) return false;
    // Only the multiplying reward waits for a number of races. With a threshold of 3, a count of 4
    // passes (4 - 1 = 3) and a count of 3 doesn't; the other types are offered at once.
    return values.AfterRaceAdsRewardType != AfterRaceAdsRewardType::MultiplyValue ||
           BaseRaceIndex(Context()) - 1 >= values.DoubleSoftAdsRaceIndex;
}

void RaceRewardsWinOverlay::InitAdRewardText(const RaceResult& result) {
    const BaseValuesWrapper& values = *Context().Params().Current<ParamsWrapper>()->Values->Default;
    const bool isFixed = values.AfterRaceAdsRewardType == AfterRaceAdsRewardType::FixedValue;
    _bonus = ValuesExtensions::RaceBonus(values, result.Rewards.Safe(CollectableType::Soft));
    // A bonus of 50 reads "50" when the value is fixed and "+50" otherwise.
    _rewardAmountText->SetText((isFixed ? "" : "+") + std::to_string(_bonus));
}

Task<> RaceRewardsWinOverlay::Hide() {
    // The car waits until all four layouts have gone, then drives off.
    co_await Engine::WhenAll({HideBounceAsync(_placeLayout), HideBounceAsync(_rewardsLayout),
                              HideBounceAsync(_adLayout), HideBounceAsync(_tapLayout)});
    co_await DriveAwayAsync();
}

Task<> RaceRewardsWinOverlay::OnActionClick() {
    if (BeginLeaving()) co_await LeaveAsync({false, TabType::Hub}, true);
}

Task<> RaceRewardsWinOverlay::OnAdClick() {
    // Claimed before the advertisement starts, so that a tap on the other button can't leave the
    // screen underneath it.
    if (!BeginLeaving()) co_return;
    const Task<bool> watching = Context().Ads().RewardedAsync(std::make_shared<const DoubleSoftReward>());
    // Waits for the end without throwing. A failure is reported and then treated like an
    // advertisement broken off: no bonus, and the screen stays.
    co_await watching.Settled();
    if (watching.Status() == Engine::TaskStatus::Failed) Engine::ReportUnhandled(watching.Failure());
    if (!watching.IsDone() || !watching.Result()) co_return StayAfterAll();
    // Paid before waiting for the advertisement to close, so the coins don't depend on when the
    // player dismisses it.
    co_await TryAsync(PayBonusAsync());
    co_await Context().Ads().ClosedAsync();
    co_await LeaveAsync({true, TabType::Hub}, false);
}

Task<> RaceRewardsWinOverlay::PayBonusAsync() {
    const Collectable bonus{CollectableType::Soft, _bonus};
    const Shared<Properties> player = PlayerOf(Context().User());
    // The builder starts from the present player and replaces only the collectables: 200 coins and
    // a bonus of 50 make 250. If the update throws, the analytics event below isn't sent.
    co_await Context().User().UpdateAsync(
        Properties::Builder(player).Collectables(player->Collectables.Increase({bonus})).Build());
    Context().Analytics().Event(Services::ResourceReceived(bonus, Services::ResourceSourceType::AdReward));
}

}
