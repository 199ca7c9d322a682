/*
 * Shows the flags collected and a row of rewards, each with a bar for the way from the step
 * before. RenderAsync comes first: it takes the total from the player, sorts the steps and makes a
 * view for each. AddFlagRewardsAsync then flies icons in, raises _lastFlagsValue by one per
 * landing, and afterwards refills the bars from that total and scrolls the row. The total shown is
 * therefore the view's own count, read from the player only on rendering.
 */
#include "screens/dice/dice_progress_view.h"

#include <algorithm>

#include "common/assets_service.h"
#include "engine/core/format.h"
#include "engine/core/random.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/parts/box_info_overlay.h"
#include "services/boxes/boxes_service.h"

namespace Tavren::Ui {

BEHAVIOUR(DiceProgressRewardView)
BEHAVIOUR(DiceProgressView)

using namespace Models;
using Engine::Tween;

namespace {

// How much of the way from one number of flags to the next is done. Two equal ones have no way between them.
float PartOf(int held, int from, int to) {
    // Also keeps the division below from a zero divisor.
    if (to <= from) return held >= to ? 1.0f : 0.0f;
    // Not limited to 0 and 1: from 10 to 20, holding 15 gives 0.5, 25 gives 1.5 and 5 gives -0.5.
    // Those who use it take 1 or more as completed.
    return float(held - from) / float(to - from);
}

}

// ---- One reward

void DiceProgressRewardView::OnInjectComplete() {
    _rewardButton->ClickListener().Subscribe(*this, &DiceProgressRewardView::OnRewardClick);
}

Engine::Task<> DiceProgressRewardView::RenderAsync(Shared<DiceProgressReward> step, float sliderProgress) {
    _step = std::move(step);
    _flagsAmountText->SetText(std::to_string(_step->Flags));
    _progressSlider->SetValue(sliderProgress);
    SetCompleted(sliderProgress >= 1.0f);
    const Shared<DiceReward> reward = _step->Reward;
    // A step without a reward still shows its flags and bar; the icon and text are left as they
    // were.
    if (!reward) co_return;
    // A box is shown by its icon alone, while a collectable also has an amount.
    _rewardText->Object().SetActive(!reward->BoxId);
    if (reward->BoxId) {
        const Shared<Box> box = co_await _boxesService->FindAsync(*reward->BoxId);
        _rewardIcon->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
    } else {
        _rewardIcon->SetSprite(co_await _assetsService->CollectableIconAsync(reward->Collectable->Type));
        _rewardText->SetText(Engine::Format("x{0}", reward->Collectable->Amount));
    }
}

void DiceProgressRewardView::SetCompleted(bool isCompleted) {
    _isCompleted = isCompleted;
    _completedLayout->SetActive(isCompleted);
}

Engine::Task<> DiceProgressRewardView::UpdateProgress(float newProgress) {
    // Full bars and those not reached yet return without a tween, so UpdateViewsProgress spends no
    // time on them.
    if (_progressSlider->Value() >= 1.0f || newProgress <= 0.0f) co_return;
    // The bar stops at 1, but the uncapped value decides completion: 1.5 fills it and marks it
    // completed.
    co_await Tween::Slide(_progressSlider, std::min(newProgress, 1.0f), FillDuration).Finished();
    SetCompleted(newProgress >= 1.0f);
}

Engine::Task<> DiceProgressRewardView::OnRewardClick() {
    // Only a box has more to show; a click before rendering finds no step and ends here too.
    if (!_step || !_step->Reward || !_step->Reward->BoxId) co_return;
    co_await Context().Ui().OpenOverlayAsync<BoxInfoOverlay>(co_await _boxesService->FindAsync(*_step->Reward->BoxId));
}

// ---- All of them

Engine::Task<> DiceProgressView::RenderAsync() {
    List<DiceProgressReward> steps = ParamsOf(Context().Params())->Dices->Progress;
    // The order matters because each bar begins at the flags of the step before it. Steps with
    // equal flags keep their order.
    std::ranges::stable_sort(steps, {}, &DiceProgressReward::Flags);
    _lastFlagsValue = PlayerOf(Context().User())->Collectables.Safe(CollectableType::Flags);
    _flagsValueText->SetText(std::to_string(_lastFlagsValue));
    // Its place is that of the first reward; the start lies before that.
    const float width = float(steps.size() + 1) * ProgressItemWidth;
    _rewardsParent->SetSize({width, _rewardsParent->Size().Y});
    // Puts the pivot one item from the left edge: four steps give a width of 1450, and 290 / 1450
    // = 0.2.
    _rewardsParent->SetPivot({ProgressItemWidth / width, 0.5f});
    int previous = 0;
    for (const Shared<DiceProgressReward>& step : steps) {
        const Engine::Ref<DiceProgressRewardView> view = _rewardView.Copy(&*_rewardsParent);
        // The size is read before the view is added, so the first stands at 290 and the second at
        // 580.
        view->Object().SetAnchoredPosition({float(_rewardViews.size() + 1) * ProgressItemWidth, 0.0f});
        view->Object().SetSiblingIndex(0);  // each lies over the next one's beginning
        _rewardViews.push_back(view);
        co_await view->RenderAsync(step, PartOf(_lastFlagsValue, previous, step->Flags));
        previous = step->Flags;
    }
    UpdateScrollPosition(0.0f);
}

void DiceProgressView::UpdateScrollPosition(float duration) {
    const auto last = std::ranges::find_if(_rewardViews.rbegin(), _rewardViews.rend(),
                                           [](const auto& view) { return view && view->Completed(); });
    // Index of the last completed reward, or -1 if there is none. With the third completed it is 2
    // and x is -590; with none, x is 280.
    const auto place = float(_rewardViews.rend() - last) - 1.0f;
    const float x = -place * ProgressItemWidth - ProgressItemOffset;
    if (duration > 0.0f)
        Tween::MoveAnchored(_rewardsParent, Engine::Axis::X, x, duration);
    else
        _rewardsParent->SetAnchoredPosition({x, _rewardsParent->AnchoredPosition().Y});
}

Engine::Task<> DiceProgressView::AddFlagRewardsAsync(int count, Engine::Vector3 from) {
    // With no icons nothing would ever count down to finish the wait below.
    if (count <= 0) co_return;
    const Engine::Vector3 target = _totalFlagsLayout->Position();
    const Engine::Completion<> landed;
    // Shared by the icons' callbacks; whichever lands last brings it to zero and ends the wait.
    const auto left = std::make_shared<int>(count);
    for (int i = 0; i < count; ++i) {
        const Engine::Ref<AppendCollectableView> icon = _appendView.Copy(&*_effectRoot);
        const auto shift = [] { return Engine::SharedRandom::Between(-AppendAxisOffset, AppendAxisOffset); };
        icon->Object().SetPosition(from + Engine::Vector3{shift(), shift(), 0.0f});
        icon->Initialize(CollectableType::Flags);
        icon->CompleteListener().Subscribe(*this, [this, left, landed] {
            DoPulseAnim();
            _flagsValueText->SetText(std::to_string(++_lastFlagsValue));
            if (--*left == 0) landed.Succeed();
        });
        // Icons set off one after another, at 0.15, 0.175, 0.2 seconds and so on.
        icon->Render(target, FlyDelayPerStart + float(i) * FlyDelayStep);
    }
    Start(PlayAudioWithDelay());
    Engine::Subscription([landed] {
        landed.Succeed();
    }).Until(*this);  // nobody waits for flags of a screen that is gone
    co_await landed.Task();
    // The wait also ends when this view is destroyed, so it must be checked before the bars are
    // touched.
    if (IsAlive()) co_await UpdateViewsProgress();
}

Engine::Task<> DiceProgressView::PlayAudioWithDelay() {
    // Matches the delay of the first icon, so the sound comes as the flight starts.
    co_await Engine::Delay(FlyDelayPerStart);
    if (IsAlive()) _audioTrackService->Play(Services::AudioTrackType::LuckyRideRewardsAppear);
}

Engine::Task<> DiceProgressView::UpdateViewsProgress() {
    int previous = 0;
    for (std::size_t i = 0; i < _rewardViews.size(); ++i) {
        const Engine::Ref<DiceProgressRewardView> view = _rewardViews[i].Get();
        // Views may vanish while an earlier bar is filling; the handle is then empty and the walk
        // stops.
        if (!view) co_return;
        // Awaited one by one, so a gain that spans several steps fills them in order, and the row
        // scrolls after each.
        co_await view->UpdateProgress(PartOf(_lastFlagsValue, previous, view->Flags()));
        UpdateScrollPosition(ProgressScrollDuration);
        previous = view->Flags();
    }
}

void DiceProgressView::DoPulseAnim() {
    Engine::Sequence(*this)
        .Append(Tween::Scale(_totalFlagsLayout, FlagPulseScale, FlagPulseDuration / 2))
        .Append(Tween::Scale(_totalFlagsLayout, 1.0f, FlagPulseDuration / 2));
}

}
