/*
 * Plays the screen after a lost race as a fixed chain: car, rewards, box, hints, offers,
 * interstitial, and only then the tap prompt and working buttons. The hints are chosen by
 * comparing the player with the track's present requirement and with the rivals on the first three
 * places. A tap on a hint leads to the page where it can be acted on, by way of an events overlay
 * if events are active. The exits here meet in OnActionClick, where BeginLeaving decides whether
 * leaving goes ahead. The result stored at the start of RenderAsync serves the later steps and the
 * tap handlers.
 */
#include "screens/race/results/race_rewards_lose_overlay.h"

#include <algorithm>

#include "engine/scene/world.h"
#include "framework/params_service.h"
#include "framework/utils/game_object_extensions.h"
#include "framework/utils/transform_extensions.h"
#include "model/car.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/product.h"
#include "model/race_rules.h"
#include "model/track.h"
#include "model/values.h"
#include "screens/race/results/race_hints_overlay.h"
#include "services/events/events_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RaceRewardsLoseOverlay)

using namespace Models;
using namespace Utils::GameObjectExtensions;
using Engine::Task;
using Engine::Tween;

void RaceRewardsLoseOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, [this] { return OnActionClick(TabType::Hub); });
    _hintsView->ClickListener().Subscribe(*this, &RaceRewardsLoseOverlay::OpenHintsOverlay);
}

Task<> RaceRewardsLoseOverlay::RenderAsync(Shared<RaceRewardsContext> args) {
    _result = args->Result;
    _actionButton->SetInteractable(false);
    // Each of these is shown by a later step: the tips by RenderHints, the offers by RenderOffers,
    // the tap prompt at the very end.
    for (Engine::SceneObject* later :
         {_tapLayout.Get(), _tipsTitleLayout.Get(), _tipsLayout.Get(), _offersLayout.Get()})
        later->SetActive(false);
    _placesView->Render(RaceResultExtensions::AsPlayerPlace(*_result));
    std::vector<Collectable> changes(_result->Rewards.begin(), _result->Rewards.end());
    // Only exact zeros are dropped; a negative amount, something the race has cost, still goes to
    // RenderRewards.
    std::erase_if(changes, [](const Collectable& reward) { return reward.Amount == 0; });
    PlayAudioEffect();
    co_await TryAsync(CreateCar());
    co_await TryAsync(EnterAsync());
    co_await TryAsync(RenderRewards(changes));
    co_await TryAsync(RenderBox());
    co_await TryAsync(RenderHints());
    co_await TryAsync(RenderOffers());
    co_await ShowInterstitialAsync();
    co_await ShowBounceAsync(_tapLayout);
    LoopBounce(_tapLayout);
    // Taps are accepted only from here, when no stage is left that leaving could interrupt.
    _actionButton->SetInteractable(true);
    _hintsView->SetInteractable(true);
}

Task<> RaceRewardsLoseOverlay::RenderHints() {
    co_await Engine::Delay(RenderTipsDelay);
    // The car has to be gone first, because the hints take over its space and its objects are
    // cleared below.
    co_await DriveAwayAsync();
    co_await Tween::MoveAnchored(_rewardsTransform, Engine::Axis::Y, RewardTarget, RewardMoveDuration)
        .Ease(Engine::Ease::InOutBack)
        .Finished();
    // The overlay may have been destroyed during the waits above, and its fields must not be
    // touched then.
    if (!IsAlive()) co_return;
    ShowBounce(_tipsTitleLayout);  // where the rewards have just passed
    _tipsLayout->SetActive(true);
    Utils::TransformExtensions::Clear(_carParent.Get());
    co_await _hintsView->Render(co_await HintTypesAsync());
}

Task<> RaceRewardsLoseOverlay::RenderOffers() {
    if (!IsAlive()) co_return;  // the views in it have never woken
    _offersLayout->SetActive(true);
    // On false the offers' layout is switched off again, and the tips slide to TipsTarget, -200,
    // since nothing stands below them.
    if (!co_await _offersView->RenderAsync(DisplayType::Loose)) {
        _offersLayout->SetActive(false);
        co_return co_await Tween::MoveAnchored(_tipsTransform, Engine::Axis::Y, TipsTarget, EffectsDuration).Finished();
    }
    co_await ShowBounceAsync(_offersLayout);
    _offersView->Play();
}

const RaceSubject* RaceRewardsLoseOverlay::PlayerSubject() const {
    // May be null if the result holds no player, so both callers check it.
    return FindBy(_result->Subjects, &RaceSubject::Type, RaceSubjectType::Player).get();
}

// What the track asks for now, and what those had who were faster; when neither explains it, both may help.
Task<std::vector<RaceHintType>> RaceRewardsLoseOverlay::HintTypesAsync() const {
    const Shared<TrackPool> pool = co_await _tracksService->CurrentPoolAsync(_result->Race->Track, nullptr);
    const RaceSubject* player = PlayerSubject();
    // Strictly below: with 100 required, a score of 99 is weak and 100 isn't. Without a player
    // neither flag is set.
    const bool isPilotWeak = player && player->DisplayMetaScore < pool->SumRequiredBaseMetaScore();
    // Looks only at rivals on places 1 to 3 with a higher level. For a player of level 5, a
    // third-placed rival of level 6 counts, a fourth-placed one of level 9 doesn't.
    const bool isCarWeak = player && std::ranges::any_of(_result->Subjects, [&](const Shared<RaceSubject>& subject) {
                               return subject->Type == RaceSubjectType::Rival && subject->ResultPlace < 4 &&
                                      subject->DisplayLevel > player->DisplayLevel;
                           });
    // Equal flags mean that neither reason holds or both do, and either way both hints are given,
    // pilot first. Past this line exactly one flag is true, so testing isPilotWeak is enough.
    if (isPilotWeak == isCarWeak) co_return std::vector{RaceHintType::Pilot, RaceHintType::Car};
    co_return std::vector{isPilotWeak ? RaceHintType::Pilot : RaceHintType::Car};
}

Task<> RaceRewardsLoseOverlay::Hide() {
    std::vector<Task<>> layouts;
    for (Engine::SceneObject* layout : {_placeLayout.Get(), _rewardsLayout.Get(), _tipsLayout.Get(),
                                        _tipsTitleLayout.Get(), _tapLayout.Get(), _offersLayout.Get()})
        layouts.push_back(HideBounceAsync(layout));
    // The layouts start hiding side by side, and the returned task ends when the last one has
    // gone.
    return Engine::WhenAll(std::move(layouts));
}

Task<> RaceRewardsLoseOverlay::OnActionClick(TabType tab) {
    // The button, a tapped hint and the hints overlay can all end up here, so leaving starts only
    // if BeginLeaving agrees.
    if (BeginLeaving()) co_await LeaveAsync({false, tab}, false);
}

Task<> RaceRewardsLoseOverlay::OpenHintsOverlay(RaceHintType type) {
    if (IsLeaving()) co_return;
    // The turn is held until this coroutine ends, so a second tap while the overlay is still being
    // opened gets none and is dropped.
    const auto turn = _openingHints.Take();
    if (!turn) co_return;
    const RaceSubject* player = PlayerSubject();
    // The pool the race was run with, whereas HintTypesAsync asks the service for the current one.
    const TrackPool& pool = *_result->Race->Pool;
    const int score = player ? player->DisplayMetaScore : 0;
    const RaceHintsContext context{.Type = type,
                                   .BaseMetaScore = score,
                                   .RequiredMetaScore = pool.SumRequiredBaseMetaScore(),
                                   .LowMetaScore = RaceRules::IsPilotTooWeak(
                                       score, pool, *Context().Params().Current<ParamsWrapper>()->Values->Default)};
    // Where what is advised can be done.
    const TabType page = type == RaceHintType::Pilot ? TabType::Pilot
                         : type == RaceHintType::Car ? TabType::Garage
                                                     : TabType::Hub;
    // The overlay is tried only while events are active. If it turns out empty it is closed and
    // the player goes straight to the page; otherwise this returns, and the two listeners decide
    // where to go.
    if (!(co_await _eventsService->ListActiveAsync(false)).empty()) {
        const Engine::Ref<RaceHintsOverlay> overlay =
            co_await Context().Ui().OpenOverlayAsync<RaceHintsOverlay>(Share(context));
        overlay->EventClickListener().Subscribe(*this, [this] { return OnActionClick(TabType::Events); });
        overlay->DismissListener().Subscribe(*this, [this, page] { return OnActionClick(page); });
        if (!overlay->IsEmpty()) co_return;
        co_await overlay->CloseAsync();
    }
    co_await OnActionClick(page);
}

}
