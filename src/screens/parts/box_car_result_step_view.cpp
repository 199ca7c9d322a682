/*
 * Fills the view of a won car in one of two ways: Render pops it up and lets the slider count the
 * cards, RenderWithoutSliderRecount shows it at rest. Both start a task and return without waiting
 * for its end. Both tasks go through the virtual RenderInternal, where the titled variant adds its
 * texts, and draw the slider after that has finished.
 */
#include "screens/parts/box_car_result_step_view.h"

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxCarResultStepView)
BEHAVIOUR(BoxTitledCarResultStepView)

using namespace Models;
using Engine::Task;

BoxCarResultStepView::BoxCarResultStepView() = default;
BoxCarResultStepView::~BoxCarResultStepView() = default;

void BoxCarResultStepView::Render(Shared<CarRewardResult> rewardResult, bool isBonus) {
    Engine::Start(RenderAsync(std::move(rewardResult), isBonus));
}

Task<> BoxCarResultStepView::RenderAsync(Shared<CarRewardResult> rewardResult, bool isBonus) {
    _popIn.Play(Object());
    co_await RenderInternal(rewardResult);
    co_await _slider->RenderAsync(rewardResult, isBonus, {.WithRecount = true, .WithFullProgress = true});
}

void BoxCarResultStepView::RenderWithoutSliderRecount(Shared<CarRewardResult> rewardResult) {
    Engine::Start(RenderStillAsync(std::move(rewardResult)));
}

Task<> BoxCarResultStepView::RenderStillAsync(Shared<CarRewardResult> rewardResult) {
    co_await RenderInternal(rewardResult);
    _levelText->Object().SetActive(false);
    _slider->Render(rewardResult->Car, {.WithFullProgress = true});
}

Task<> BoxCarResultStepView::RenderInternal(Shared<CarRewardResult> rewardResult) {
    Object().SetActive(true);
    // The reference stays valid across the awaits because the coroutine holds its own share of
    // rewardResult.
    const Shared<Car>& car = rewardResult->Car;
    const Shared<CarLevelDetails> level = co_await _carService->DescribeLevelAsync(car);
    _gradeType = level->Current->GradeType;
    _background->SetSprite(co_await _assetsService->GradeCardShineAsync(_gradeType));
    _icon->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(car->Id));
    // Shows the gain, not the total: going from 7 to 12 cards gives x5.
    _countText->SetText("x" + std::to_string(rewardResult->UpdatedCount - rewardResult->PreviousCount));
    const Lumo::ILocalizationService& texts = Context().Localization();
    // Without a Next level the level number is shown. With 10 cards required, exactly 10 already
    // count as ready.
    const bool isReady = level->Next && car->Count >= level->Next->RequiresCount;
    _levelText->SetText(isReady ? texts.GetString("upgrade_available")
                                : texts.GetString("level") + " " + std::to_string(level->Current->Level));
    _carSurfaceView->Render(car);
    // The label is an optional field, so a layout may lack it.
    if (_newLabel) _newLabel->SetActive(!rewardResult->Exists);
}

Task<> BoxTitledCarResultStepView::RenderInternal(Shared<CarRewardResult> rewardResult) {
    // The base part comes first because it sets _gradeType, which the type text below reads.
    co_await BoxCarResultStepView::RenderInternal(rewardResult);
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(co_await _carService->TitleAsync(rewardResult->Car));
    _typeText->SetText(Engine::ToUpper(Services::LnExtensions::GradeTitle(texts, _gradeType)) + " " +
                       Engine::ToUpper(texts.GetString("car")));
}

}
