/*
 * Plays the result of a car's level-up as one sequence. RenderAsync fills in the texts, icons and
 * grade while taps are locked, lets the car model load on its own, and then waits for the opening
 * timeline. The boost is counted up beside that timeline by a delayed tween, so both depend on the
 * same timing. Taps are unlocked at the very end, and OnActionClick then plays the closing
 * timeline and closes the overlay.
 */
#include "screens/rewards/car_level_up_result_overlay.h"

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "framework/utils/async_extensions.h"
#include "framework/utils/game_object_extensions.h"
#include "framework/utils/ui_utils.h"
#include "model/car.h"
#include "model/track.h"
#include "race_engine/car/car_assets_service.h"
#include "race_engine/car/car_object_behaviour.h"
#include "screens/parts/car_boost.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarLevelUpResultOverlay)

using Engine::ToUpper;
using namespace Models;
using namespace Services;
using namespace Utils;

namespace {
// The boost counts up when the timeline has brought it in.
constexpr float ProgressDelay = 1.1f;  // seconds
// Together with the delay, the count ends 1.8 seconds after RenderProgress has started it, so a
// change to the opening timeline may need a change here.
constexpr float ProgressDuration = 0.7f;
}

CarLevelUpResultOverlay::CarLevelUpResultOverlay() = default;
CarLevelUpResultOverlay::~CarLevelUpResultOverlay() = default;

void CarLevelUpResultOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &CarLevelUpResultOverlay::OnActionClick);
}

Engine::Task<> CarLevelUpResultOverlay::RenderAsync(Shared<CarLevelUpResultContext> args) {
    // Locked before the first co_await, so a tap during loading or during the timeline can't start
    // the closing sequence.
    _actionButton->SetInteractable(false);
    _tapLayout->SetActive(false);
    const SurfaceType surface = (co_await _carService->SurfaceAsync(args->Car)).Type;
    const std::string icon = co_await _assetsService->SurfaceIconAsync(surface);
    for (Engine::Image* image : _surfaceIcons)
        image->SetSprite(icon);
    _carNameText->SetText(ToUpper(co_await _carService->TitleAsync(args->Car)));
    // The car passed in is shown one level up: a Level of 3 gives the number 4. Only the word goes
    // through ToUpper.
    _carLevelText->SetText(ToUpper(Context().Localization().GetString("level")) + " " +
                           std::to_string(args->Car->Level + 1));
    RenderProgress(*args->Level, surface);
    _gradeObjects->Show(args->Level->Current->GradeType);
    // Started without waiting, so the texts and the timeline don't depend on how long the car's
    // resources take to load.
    Engine::Start(CreateCar(args->Car->Id));
    _carLevelSlider->Render(args->Car, {.WithFullProgress = true});  // from what there was
    _carLevelSlider->RenderLevelUpEffect(args->Car);
    _audioTrackService->Play(AudioTrackType::Congrats);

    co_await AsyncExtensions::PlayAsync(*_playableDirector, _renderPlayable);
    co_await GameObjectExtensions::ShowBounceAsync(_tapLayout);
    GameObjectExtensions::LoopBounce(_tapLayout);
    _actionButton->SetInteractable(true);
}

// Needs levels.Next as well as levels.Current, since both are dereferenced without a check.
void CarLevelUpResultOverlay::RenderProgress(const CarLevelDetails& levels, SurfaceType surface) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    for (Engine::Text* text : _progressTitleTexts)
        text->SetText(LnExtensions::SurfaceBoostTitle(texts, surface));
    const int before = BoostPercent(*levels.Current, surface);
    const std::string boost = Engine::Format("+{0}%", before);
    // Both texts start from the old boost, and only the second one moves. With 10 before and 15
    // next, both read "+10%", and after the delay the second counts up to "+15%".
    _progressPrevValueText->SetText(boost);
    _progressNextValueText->SetText(boost);
    UiUtils::Recount(*_progressNextValueText, before, BoostPercent(*levels.Next, surface), ProgressDuration, {},
                     "+{0}%")
        .Delay(ProgressDelay)
        .Unscaled();
}

// The id is taken by value, so the coroutine has its own copy while it runs on after its caller
// has moved ahead.
Engine::Task<> CarLevelUpResultOverlay::CreateCar(std::string carId) {
    const Shared<Car> car = co_await _carService->FindAsync(carId);
    const auto resources = co_await _carAssetsService->LoadResourcesAsync(Tumble::ResourceType::Meta, car, nullptr);
    resources->InstantiateSafe(_carRoot.Get());
}

Engine::Task<> CarLevelUpResultOverlay::OnActionClick() {
    _actionButton->SetInteractable(false);
    const Engine::Task<> tap = GameObjectExtensions::HideBounceAsync(_tapLayout);
    co_await AsyncExtensions::PlayAsync(*_playableDirector, _hidePlayable);
    // The hint's hiding was begun before the timeline and is awaited after it, so the overlay
    // closes when both are done, whichever takes longer.
    co_await tap;
    co_await CloseAsync();
}

}
