/*
 * Shows a car's card count against what the next level needs, either at once (Render) or as a
 * movement (RenderAsync, RenderLevelUpEffect). Each path first asks the car service for the level
 * and then calls StopMoving, because all of them share the same bar, text and tweens. Without a
 * next level there is nothing to count towards, and the top level is shown or the view stays
 * empty. The level-up effect empties the bar and then hands over to RenderAsync for the cards that
 * are left.
 */
#include "screens/parts/car_level_slider_view.h"

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "framework/utils/ui_utils.h"
#include "model/car.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarLevelSliderView)

using namespace Models;
using Engine::Tween;

namespace {

// Not capped: 12 cards of 10 needed give 1.2, which still counts as full. A need of 0 gives 1 and
// avoids the division.
float Ratio(int count, int needed) {
    return needed > 0 ? float(count) / float(needed) : 1.0f;
}

// Fills in only the need and leaves {0} for the count: 20 gives "{0}/20".
std::string OutOf(int needed) {
    return "{0}/" + std::to_string(needed);
}

}

CarLevelSliderView::CarLevelSliderView() = default;
CarLevelSliderView::~CarLevelSliderView() = default;

void CarLevelSliderView::SetSliderState(float value) {
    _readyArrow->SetActive(value >= 1.0f);
    _fillImage->SetSprite(value >= 1.0f ? _greenFillSprite.Get() : _blueFillSprite.Get());
}

// Whoever taps quickly sees the next card while the bar still moves for the one before.
void CarLevelSliderView::StopMoving() {
    // Cleared first, so that a last change of the bar while the tweens are killed does not reach
    // SetSliderState.
    _following.Clear();
    _slide.Kill(true);
    _recount.Kill(true);
}

void CarLevelSliderView::ShowTopLevel() {
    _levelSlider->Object().SetActive(true);
    _text->Object().SetActive(true);
    _text->SetText(Engine::ToUpper(Context().Localization().GetString("max")));
    _levelSlider->SetValue(0.0f);
    _readyArrow->SetActive(false);
}

void CarLevelSliderView::Render(Shared<Car> car, Options options) {
    Engine::Start(ShowAsync(std::move(car), options));
}

Engine::Task<> CarLevelSliderView::ShowAsync(Shared<Car> car, Options options) {
    const Shared<CarLevelDetails> level = co_await _carService->DescribeLevelAsync(car);
    // Comes after the await, so that a movement begun during the lookup is stopped as well.
    StopMoving();
    _levelSlider->Object().SetActive(false);
    _text->Object().SetActive(false);
    if (!level->Next) {
        _readyArrow->SetActive(false);
        if (options.WithFullProgress) ShowTopLevel();
        co_return;
    }
    const int needed = level->Next->RequiresCount;
    const float ratio = Ratio(car->Count, needed);
    _levelSlider->Object().SetActive(options.WithProgress || options.WithFullProgress);
    SetSliderState(ratio);
    if (!options.WithFullProgress) co_return;
    _text->Object().SetActive(true);
    _levelSlider->SetValue(ratio);
    _text->SetText(Engine::Format(OutOf(needed), car->Count));
}

Engine::Task<> CarLevelSliderView::RenderAsync(Shared<CarRewardResult> result, bool isBonus, Options options) {
    const Shared<Car> updated = co_await _carService->FindAsync(result->Car->Id);
    const Shared<CarLevelDetails> level = co_await _carService->DescribeLevelAsync(result->Car);
    StopMoving();
    if (!level->Next) {
        ShowTopLevel();
        co_return;
    }
    const int needed = level->Next->RequiresCount;
    // A bonus has been paid by now, on top of what the same box gave.
    const int to = isBonus ? updated->Count : result->UpdatedCount;
    // If the box took the count from 10 to 15 and it now stands at 18, a bonus runs from 18 - (15
    // - 10) = 13 to 18.
    const int from = isBonus ? to - (result->UpdatedCount - result->PreviousCount) : result->PreviousCount;
    if (options.WithFullProgress) {
        SetSliderState(Ratio(from, needed));
        _following = _levelSlider->ChangeListener().Subscribe(*this, &CarLevelSliderView::SetSliderState);
    }
    _levelSlider->SetValue(Ratio(from, needed));
    _text->SetText(Engine::Format(OutOf(needed), from));
    if (options.WithRecount) _recount = Utils::UiUtils::Recount(*_text, from, to, RenderDuration, {}, OutOf(needed));
    _slide = Tween::Slide(_levelSlider, Ratio(to, needed), LevelUpDuration);
    // Waits for the bar alone; the recount is shorter and ends before it.
    co_await _slide.Finished();
}

void CarLevelSliderView::RenderLevelUpEffect(Shared<Car> car) {
    Engine::Start(LevelUpAsync(std::move(car)));
}

Engine::Task<> CarLevelSliderView::LevelUpAsync(Shared<Car> car) {
    const Shared<CarLevelDetails> level = co_await _carService->DescribeLevelAsync(car);
    const int needed = level->Next ? level->Next->RequiresCount : 0;
    StopMoving();
    // StopMoving has dropped the listener, so the bar keeps this full look while it runs empty.
    SetSliderState(1.0f);
    _recount = Utils::UiUtils::Recount(*_text, needed, 0, LevelUpDuration, {}, OutOf(needed)).Delay(LevelUpDelay);
    _slide = Tween::Slide(_levelSlider, 0.0f, LevelUpDuration).Delay(LevelUpDelay);
    co_await _slide.Finished();
    // What is left counts for the next level.
    const Shared<Car> now = co_await _carService->FindAsync(car->Id);
    // PreviousCount keeps its default, and the bar fills from there to the cards that the car has
    // now.
    const CarRewardResult left{.Car = now, .UpdatedCount = now->Count};
    co_await RenderAsync(Share(left), false, {.WithRecount = true, .WithFullProgress = true});
}

}
