/*
 * Runs the result screen as a chain of coroutines. Enabling it starts the fall; the first tap
 * starts OpenBoxAsync, which shows each reward until WaitForTapAsync completes, then fills the
 * list of all rewards, leaves room for a bonus and closes. A skip cancels that chain, waits for it
 * to end, and then runs the choices that are left and the list itself. Both routes share _state,
 * _tap, _choice and the cancellation source. Initialize must have run, and SetState must have
 * moved the state on from None, before the first tap.
 */
#include "screens/boxes/box_result_overlay.h"

#include <algorithm>

#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/analytics_service.h"
#include "framework/localization_service.h"
#include "framework/utils/game_object_extensions.h"
#include "framework/utils/transform_extensions.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/params.h"
#include "model/player.h"
#include "model/values.h"
#include "race_engine/car/car_assets_service.h"
#include "race_engine/car/car_object.h"
#include "race_engine/car/car_object_behaviour.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxResultOverlay)

using namespace Models;
using namespace Utils::GameObjectExtensions;
using Engine::CancellationToken;
using Engine::Task;

namespace {
constexpr float CellDuration = 0.1f;  // seconds in which one more reward appears in the list
}

BoxResultOverlay::BoxResultOverlay() = default;
BoxResultOverlay::~BoxResultOverlay() = default;

void BoxResultOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &BoxResultOverlay::OnActionClick);
    _skipButton->ClickListener().Subscribe(*this, &BoxResultOverlay::OnOpenNowClick);
    _adContextButton->ClickListener().Subscribe(*this, [this] { _onBonusAdClickSubject.Emit(); });
    _purchaseContextButton->ClickListener().Subscribe(*this, [this] { _onBonusPurchaseClickSubject.Emit(); });
    // Completes the wait in OpenChoiceRewards, which reads the picked Reward from the step passed
    // here.
    _boxChoiceView->ClickListener().Subscribe(
        *this, [this](const Shared<BoxRewardStepResult>& choice) { _choice.Succeed(choice); });
}

void BoxResultOverlay::OnEnable() {
    // OnDisable leaves the source canceled, so a screen that is enabled again needs a fresh one,
    // or its first wait would throw.
    _cancellationTokenSource = {};
    _tapTween = LoopBounceTweener(_tapLayout);
    Engine::Start(DropInAsync());
}

void BoxResultOverlay::OnDisable() {
    OverlayBehaviour::OnDisable();
    _tapTween.Kill();
    _cancellationTokenSource.Cancel();
    // Nobody waits for a player who isn't there any more.
    _tap.Cancel();
    _choice.Cancel();
}

Task<> BoxResultOverlay::DropInAsync() {
    // The button stays away until the box has landed; otherwise a tap could open it in mid-fall.
    SetActionActive(false);
    co_await _animation->PlayRenderBoxPlayableAsync(_cancellationTokenSource.Token());
    _animation->PlayIdlePlayable();
    SetActionActive(true);
    _onBoxAppearedSubject.Emit();
}

Task<> BoxResultOverlay::RenderAsync(Shared<BoxResultContext> args) {
    // Kept first, because BestGradeAsync reads it here and ApplyChoiceAsync builds on it later.
    _result = args->Result;
    _boxImage->Render(_result->Box->Type);
    const GradeType best = co_await BestGradeAsync();
    // The colour goes in with zero alpha, so setting it lights nothing yet. For Common the image
    // keeps the colour it has.
    if (best != GradeType::Common) _innerLight->SetColor((co_await _assetsService->GradeColorAsync(best)).WithAlpha(0));
}

// Of what the box holds for certain.
Task<GradeType> BoxResultOverlay::BestGradeAsync() {
    // Common is the floor, so a box without a step that counts gives Common. The maximum relies on
    // the grades being declared from low to high.
    GradeType best = GradeType::Common;
    for (const Shared<BoxRewardStepResult>& step : _result->Steps) {
        // A step with choices is judged by its first one, since nothing has been picked yet.
        const Shared<BoxRewardResult> reward = step->Choices.empty() ? step->Reward : step->Choices.front();
        if (reward && !step->Pool->Reward) best = std::max(best, co_await GradeAsync(reward));
    }
    co_return best;
}

Task<GradeType> BoxResultOverlay::GradeAsync(Shared<BoxRewardResult> reward) {
    // A car has its own grade; points are graded by their count, and a reward with neither is
    // graded as a count of 0.
    if (reward->Car) co_return co_await _carService->GradeAsync(reward->Car->Car);
    co_return ValuesExtensions::SurfaceGradeByCount(*ParamsOf(Context().Params())->Values->Default,
                                                    reward->Surface ? reward->Surface->Value : 0);
}

void BoxResultOverlay::Initialize(std::vector<Collectable> collectables, List<CarRewardResult> carSteps,
                                  List<BoxSurfaceRewardResult> pilotSteps, List<BoxRewardStepResult> choiceSteps) {
    // Steps without choices go before the count is taken, and OpenChoiceRewards reads the front
    // choice unchecked. With 2 collectables, 1 car, 1 pilot step and 2 choice steps of which one
    // is empty, the counter starts at 2 + 1 + 1 + 1 = 5.
    std::erase_if(choiceSteps, [](const Shared<BoxRewardStepResult>& step) { return step->Choices.empty(); });
    _collectables = std::move(collectables);
    _carSteps = std::move(carSteps);
    _pilotSteps = std::move(pilotSteps);
    _choiceSteps = std::move(choiceSteps);
    _stepsLeft = int(_collectables.size() + _carSteps.size() + _pilotSteps.size() + _choiceSteps.size());
    _stepsLeftText->SetText(std::to_string(_stepsLeft));
}

// ---- The player's taps

Task<> BoxResultOverlay::OnActionClick() {
    if (_state == BoxResultState::None) throw Engine::InvalidOperationException("State must be initialized here");
    // Hidden at once, so a quick second tap can't complete the same wait twice. WaitForTapAsync
    // brings the button back.
    SetActionActive(false);
    // The first tap starts the flow without waiting for it, and keeps the task so that
    // OnOpenNowClick can wait for its end. Each later tap, also on the close button of the bonus
    // offer, completes the current wait.
    if (_state == BoxResultState::WaitingForInitialAction)
        _mainFlow = OpenBoxAsync();
    else
        _tap.Succeed();
    return {};
}

Task<> BoxResultOverlay::WaitForTapAsync() {
    // After a skip this must throw before a new _tap is made. OnOpenNowClick has canceled the old
    // one already and waits for the flow to settle; a new one would be canceled by nobody, and
    // both would hang.
    _cancellationTokenSource.Token().ThrowIfCancellationRequested();
    // A fresh completion has to be in place before the button shows, or a fast tap would go to the
    // one already used.
    _tap = {};
    SetActionActive(true);
    return _tap.Task();
}

// Whatever is going on ends here. Choices are still to be made.
Task<> BoxResultOverlay::OnOpenNowClick() {
    if (_state == BoxResultState::ForceShowingRewards) co_return;
    // Set before anything is canceled, so a second click while the old flow winds down returns
    // above.
    _state = BoxResultState::ForceShowingRewards;
    _skipButton->SetActive(false);
    _cancellationTokenSource.Cancel();
    _tap.Cancel();
    // The source is renewed only after the old flow has ended. With a new token any earlier, that
    // flow would no longer see the cancellation and would go on beside this one.
    co_await _mainFlow.Settled();
    _cancellationTokenSource = {};
    SetActionActive(false);
    HideSteps();
    // The counter jumps over the skipped steps: with three choice steps and none picked yet it
    // shows 3, whatever it showed before.
    ShowStepsLeft(int(_choiceSteps.size() - _chosen.size()));
    co_await OpenChoiceRewards();
    // The page of all rewards rests.
    _sunRaysFx->SetActive(false);
    _pattern->SetEnabled(false);
    co_await RenderRewardsAsync();
}

// ---- One reward after the other

Task<> BoxResultOverlay::OpenBoxAsync() {
    _skipButton->SetActive(false);
    // An empty token, so the opening itself can't be cut short; the skip button is hidden for the
    // same time.
    co_await _animation->PlayOpenBoxPlayableAsync({});
    co_await RunMainFlowAsync();
    // A skip during a step leaves RunMainFlowAsync by cancellation, so these lines don't run then
    // and the list isn't rendered twice; OnOpenNowClick renders it.
    _state = BoxResultState::ShowingRewards;
    co_await RenderRewardsAsync();
}

Task<> BoxResultOverlay::RunMainFlowAsync() {
    HideSteps();
    _stepsLeftObject->SetActive(_stepsLeft > 0);
    _skipButton->SetActive(true);
    // The state is set before each group starts, so whoever reads ResultState when a step is
    // signaled sees the group that the step belongs to.
    _state = BoxResultState::OpeningCollectablesRelatedContent;
    co_await OpenCollectablesRewards();
    _state = BoxResultState::OpeningCarRelatedContent;
    co_await OpenCarRewards(_cancellationTokenSource.Token());
    _state = BoxResultState::OpeningPilotRelatedContent;
    co_await OpenPilotRewards();
    _state = BoxResultState::OpeningChoiceRelatedContent;
    co_await OpenChoiceRewards();
}

void BoxResultOverlay::ShowStepsLeft(int count) {
    _stepsLeft = count;
    _stepsLeftText->SetText(std::to_string(count));
    _stepsLeftObject->SetActive(count > 0);
}

// Called before the first step, after a skip and before the list, so it switches off each part
// without asking which one is visible. The counter, the blur and the buttons are left to the
// caller.
void BoxResultOverlay::HideSteps() {
    _boxImage->Object().SetActive(false);
    _shadow->SetActive(false);
    _defaultRaysFxCanvasGroup->SetAlpha(0.0f);
    _collectableRewardView->Object().SetActive(false);
    _boxTitledCarResultStepView->Object().SetActive(false);
    _boxPilotResultStepView->Object().SetActive(false);
    _boxChoiceView->Object().SetActive(false);
    _newCarLayout->SetActive(false);
    _newCarLight->SetActive(false);
    _newCarText->Object().SetActive(false);
    Utils::TransformExtensions::Clear(_carRoot.Get());
}

Task<> BoxResultOverlay::OpenCollectablesRewards() {
    // Taken by reference because the test for the first one compares addresses: a copy would never
    // match, while a later reward with equal values must still be signaled.
    for (const Collectable& collectable : _collectables) {
        _collectableRewardView->Render(collectable);
        // The first one comes with the sound of the box itself.
        if (&collectable != &_collectables.front()) _onBoxStepAppearingSubject.Emit();
        co_await WaitForTapAsync();
        _collectableRewardView->Object().SetActive(false);
        ShowStepsLeft(_stepsLeft - 1);
    }
}

Task<> BoxResultOverlay::OpenCarRewards(CancellationToken token) {
    for (const Shared<CarRewardResult>& step : _carSteps) {
        co_await ShowCarStepInterfaceAsync(step, false, token);
        co_await WaitForTapAsync();
        co_await HideCarStepInterfaceAsync(step, token);
        ShowStepsLeft(_stepsLeft - 1);
    }
}

Task<> BoxResultOverlay::ShowCarStepInterfaceAsync(Shared<CarRewardResult> rewardStep, bool isBonus,
                                                   CancellationToken token) {
    _defaultBlurImage->SetActive(true);
    SetActionActive(false);
    const Shared<Car>& car = rewardStep->Car;
    _gradeObjects->Show((co_await _carService->DescribeLevelAsync(car))->Current->GradeType);
    // A bonus car that this box has just given may still be marked as not existing. If car 7 was
    // among the steps and the bonus is car 7 again, it gets the plain view and not the new car
    // scene a second time.
    const bool isShown =
        isBonus && std::ranges::any_of(_carSteps, [&](const auto& step) { return step->Car->Id == car->Id; });
    if (rewardStep->Exists || isShown) {
        _boxTitledCarResultStepView->Render(rewardStep, isBonus);
        _onBoxStepAppearingSubject.Emit();
    } else {
        _defaultBlurImage->SetActive(false);
        _newCarLight->SetActive(true);
        // Texts and model load while the timeline runs, and neither is waited for. RenderCarLayout
        // switches the layout on and sends the signal for a new car, so the usual step signal
        // isn't sent in this branch.
        Engine::Start(RenderCarLayout(car));
        Engine::Start(CreateCar(car));
        _newCarText->Object().SetActive(false);
        co_await Engine::WhenAll(
            {_animation->PlayRenderNewCarPlayableAsync(token), ShowBounceAsync(_newCarText, token)});
    }
    SetActionActive(true);
}

Task<> BoxResultOverlay::HideCarStepInterfaceAsync(Shared<CarRewardResult> rewardStep, CancellationToken token) {
    _boxTitledCarResultStepView->Object().SetActive(false);
    // A car that existed before had only the view hidden above; there is no scene to play out and
    // no model to remove.
    if (rewardStep->Exists) co_return;
    SetActionActive(false);
    co_await Engine::WhenAll({_animation->PlayHideNewCarPlayableAsync(token), HideBounceAsync(_newCarText, token)});
    _newCarLayout->SetActive(false);
    _newCarLight->SetActive(false);
    Utils::TransformExtensions::Clear(_carRoot.Get());
}

Task<> BoxResultOverlay::RenderCarLayout(Shared<Car> car) {
    const Shared<CarLevelDetails> level = co_await _carService->DescribeLevelAsync(car);
    const Surface surface = co_await _carService->SurfaceAsync(car);
    const Lumo::ILocalizationService& texts = Context().Localization();
    const std::string surfaceText = Engine::Format(co_await _assetsService->SurfaceTextFormatAsync(surface.Type),
                                                   Services::LnExtensions::SurfaceTitle(texts, surface.Type));
    const GradeType grade = level->Current->GradeType;
    _carNameText->SetText(Engine::ToUpper(co_await _carService->TitleAsync(car)));
    _carGradeText->SetText(Engine::ToUpper(Services::LnExtensions::GradeTitle(texts, grade)));
    _carGradeText->SetColor(co_await _assetsService->GradeTextColorAsync(grade));
    const bool isAccumulator = level->Current->MechanicsType == MechanicsType::Accumulator;
    _carNotesText->SetText(
        Engine::Format(texts.GetString(isAccumulator ? "accum_buff_note" : "common_buff_note"), surfaceText));
    // Shown only after the last await, so the texts of the car before are never seen under the new
    // one.
    _newCarLayout->SetActive(true);
    _onNewCarStepSubject.Emit();
}

Task<> BoxResultOverlay::CreateCar(Shared<Car> car) {
    const auto resources = co_await _carAssetsService->LoadResourcesAsync(Tumble::ResourceType::Meta, car, nullptr);
    // Cleared after loading and right before the new model is put in, with no await between, so
    // two overlapping loads can't leave two cars under the root.
    Utils::TransformExtensions::Clear(_carRoot.Get());
    resources->InstantiateSafe(_carRoot.Get());
}

// Takes no token, since nothing here is played: a skip is noticed in WaitForTapAsync.
Task<> BoxResultOverlay::OpenPilotRewards() {
    _defaultBlurImage->SetActive(true);
    const Shared<BaseValuesWrapper> values = ParamsOf(Context().Params())->Values->Default;
    for (const Shared<BoxSurfaceRewardResult>& step : _pilotSteps) {
        _gradeObjects->Show(ValuesExtensions::SurfaceGradeByCount(*values, step->Value));
        _boxPilotResultStepView->Render(step);
        _onBoxStepAppearingSubject.Emit();
        co_await WaitForTapAsync();
        _boxPilotResultStepView->Object().SetActive(false);
        ShowStepsLeft(_stepsLeft - 1);
    }
}

Task<> BoxResultOverlay::OpenChoiceRewards() {
    // The number of picks is also the index of the next step, so a second call goes on where the
    // first stopped: with one of three made, it takes _choiceSteps[1].
    while (_chosen.size() < _choiceSteps.size()) {
        const Shared<BoxRewardStepResult> step = _choiceSteps[_chosen.size()];
        SetActionActive(false);
        // A choice can't be skipped, and the button isn't shown again after it.
        _skipButton->SetActive(false);
        _defaultBlurImage->SetActive(true);
        _gradeObjects->Show(co_await GradeAsync(step->Choices.front()));

        // Renewed before the view can be clicked; the completion of the previous step is already
        // used up.
        _choice = {};
        _boxChoiceView->Object().SetActive(true);
        const Shared<Pilot> pilot = co_await _pilotService->CurrentAsync();
        co_await _boxChoiceView->RenderAsync(Share(ChoiceContext{.Step = step, .Pilot = pilot}));
        const Shared<BoxRewardStepResult> choice = co_await _choice.Task();
        // The returned result replaces the old one, so the next choice is applied on top of this
        // one. The pick is recorded only afterwards: if applying fails, the step still counts as
        // open.
        _result = co_await _boxesService->ApplyChoiceAsync(_result, choice);
        const Shared<BoxRewardResult> reward = choice->Reward;
        _chosen.push_back(reward);
        // Sent right after the pick and not after the tap, so listeners know of the reward even if
        // the player leaves while it is on show.
        if (reward->Surface) _onChoiceSurfaceSubject.Emit(reward->Surface);
        if (reward->Car) _onChoiceCarSubject.Emit(reward->Car);

        _boxChoiceView->Object().SetActive(false);
        _gradeObjects->Show(co_await GradeAsync(reward));
        if (reward->Surface) _boxPilotResultStepView->Render(reward->Surface);
        if (reward->Car) _boxTitledCarResultStepView->Render(reward->Car, false);
        _onBoxStepAppearingSubject.Emit();
        co_await WaitForTapAsync();
        _boxPilotResultStepView->Object().SetActive(false);
        _boxTitledCarResultStepView->Object().SetActive(false);
        ShowStepsLeft(_stepsLeft - 1);
    }
}

// ---- All rewards, and the bonus

Task<> BoxResultOverlay::RenderRewardsAsync() {
    if (_state != BoxResultState::ShowingRewards && _state != BoxResultState::ForceShowingRewards)
        throw Engine::InvalidOperationException("The rewards aren't known yet.");
    HideSteps();
    SetActionActive(false);
    _skipButton->SetActive(false);
    _stepsLeftObject->SetActive(false);
    _defaultBlurImage->SetActive(true);
    _gradeObjects->Show(GradeType::Common);
    // Each pick fills one place, as a surface or as a car. With 2 collectables, 1 car, 1 pilot
    // step and 1 pick that makes 5 places.
    _rewardsRoot->SetPlaces(_collectables.size() + _carSteps.size() + _pilotSteps.size() + _chosen.size());
    co_await ShowBounceAsync(_rewardsLayout, CellDuration);

    // Copies a template cell into the grid and fills it before it bounces in. Each call is
    // awaited, so the cells come in turn: five take about 5 × 0.1 = 0.5 seconds.
    const auto add = [this](const auto& cell, const auto& reward) {
        const auto copy = cell.Copy(&_rewardsRoot->Object());
        copy->Render(reward);
        return ShowBounceAsync(copy, CellDuration, _cancellationTokenSource.Token());
    };
    for (const Collectable& collectable : _collectables)
        co_await add(_collectableRewardCell, collectable);
    for (const Shared<CarRewardResult>& step : _carSteps)
        co_await add(_carRewardCellBehaviour, step);
    for (const Shared<BoxSurfaceRewardResult>& step : _pilotSteps)
        co_await add(_metaScoreRewardCellBehaviour, step);
    for (const Shared<BoxRewardResult>& reward : _chosen) {
        if (reward->Surface) co_await add(_metaScoreRewardCellBehaviour, reward->Surface);
        if (reward->Car) co_await add(_carRewardCellBehaviour, reward->Car);
    }

    _onReadyToCheckBonusSubject.Emit();
    // A listener of the signal above may have closed or disabled the screen; waiting for a tap
    // would then be pointless.
    if (!IsActiveAndEnabled()) co_return;
    // The wait is made first because making it shows the action button. If a listener has put up
    // the bonus, the button is hidden again, and the close button of the offer completes the same
    // wait.
    const Task<> tap = WaitForTapAsync();
    if (_bonusLayout->ActiveSelf()) SetActionActive(false);
    co_await tap;
    // Sent as well when no bonus was offered.
    _onDiscardBonusSubject.Emit();
    Close();
}

void BoxResultOverlay::SetActiveRewardsLayout(bool isActive) {
    _rewardsLayout->Object().SetActive(isActive);
}

// The cards that the same box has given count already.
Task<> BoxResultOverlay::RenderCarBonusView(Shared<BoxRewardResult> bonusReward, bool adButtonActive) {
    // A copy is changed, because the shared reward is still needed for the price in
    // ShowBonusLayoutAsync.
    CarRewardResult bonus = *bonusReward->Car;
    int given = 0;
    const auto count = [&](const Shared<CarRewardResult>& reward) {
        // Sums what this box has added for the same car. If a step took it from 10 to 14, given is
        // 4, and with a PreviousCount of 10 the bonus car is shown with 14.
        if (reward && reward->Car->Id == bonus.Car->Id) given += reward->UpdatedCount - reward->PreviousCount;
    };
    std::ranges::for_each(_carSteps, count);
    // A picked surface has no car, so the projection yields null, which count passes over.
    std::ranges::for_each(_chosen, count, &BoxRewardResult::Car);
    if (given > 0) bonus.Car = Car::Builder(bonus.Car).Count(bonus.PreviousCount + given).Build();
    _boxCarResultBonusStepView->RenderWithoutSliderRecount(Share(std::move(bonus)));
    return ShowBonusLayoutAsync(std::move(bonusReward), adButtonActive);
}

Task<> BoxResultOverlay::RenderPilotBonusView(Shared<BoxRewardResult> bonusReward, bool adButtonActive) {
    _boxPilotResultBonusStepView->Render(bonusReward->Surface);
    return ShowBonusLayoutAsync(std::move(bonusReward), adButtonActive);
}

Task<> BoxResultOverlay::ShowBonusLayoutAsync(Shared<BoxRewardResult> bonusReward, bool adButtonActive) {
    // The list moves up.
    Engine::Tween::Value(*_rewardsLayout, _rewardsLayout->Padding().Top, 0.0f, BounceShowDuration,
                         [this](float top) { _rewardsLayout->SetPadding({.Top = top}); });
    const Collectable price = co_await _boxesService->AsCollectableAsync(bonusReward);
    _skipButton->SetActive(false);
    SetActionActive(false);
    _bonusPriceText->SetText(std::to_string(price.Amount));
    const CancellationToken token = _cancellationTokenSource.Token();
    std::vector<Task<>> bounces{ShowBounceAsync(_bonusLayout, token), ShowBounceAsync(_purchaseContextButton, token),
                                ShowBounceAsync(_closeButton, token)};
    // Hidden first, as it may be left over from an earlier offer. Only an offer with an
    // advertisement shows it again and is reported to analytics.
    _adContextButton->SetActive(false);
    if (adButtonActive) {
        bounces.push_back(ShowBounceAsync(_adContextButton, token));
        Context().Analytics().Event(Services::RewardedOffer(Services::BoxRewardStepReward(bonusReward->Type)));
    }
    co_await Engine::WhenAll(std::move(bounces));
}

void BoxResultOverlay::HideBonusLayout() {
    _bonusLayout->SetActive(false);
    // RenderRewardsAsync is still waiting for its tap; with the offer gone, the action button must
    // be back to complete it.
    SetActionActive(true);
}

void BoxResultOverlay::Close() {
    SetActionActive(false);
    Engine::Start(CloseAsync());
}

}
