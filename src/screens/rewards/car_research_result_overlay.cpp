/*
 * Presents a newly gained car, looked up by its id. RenderAsync first gathers all texts, then puts
 * the opening clip's first picture on the stage, and waits to be shown before the sound, the car
 * and the real run of the clip begin. Taps are accepted after that run, and OnActionClick plays
 * the closing clip and closes the overlay.
 */
#include "screens/rewards/car_research_result_overlay.h"

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "framework/utils/async_extensions.h"
#include "framework/utils/game_object_extensions.h"
#include "framework/utils/string_extensions.h"
#include "framework/utils/transform_extensions.h"
#include "model/car.h"
#include "model/track.h"
#include "race_engine/car/car_assets_service.h"
#include "race_engine/car/car_object_behaviour.h"
#include "screens/parts/waiting_screen.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarResearchResultOverlay)

using Engine::ToUpper;
using namespace Models;
using namespace Services;
using namespace Utils;

CarResearchResultOverlay::CarResearchResultOverlay() = default;
CarResearchResultOverlay::~CarResearchResultOverlay() = default;

void CarResearchResultOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &CarResearchResultOverlay::OnActionClick);
}

Engine::Task<> CarResearchResultOverlay::RenderAsync(Shared<CarResearchResultContext> args) {
    const Shared<Car> car = co_await _carService->FindAsync(args->CarId);
    // An unknown id fails here, before any text or picture is touched and before the car is used
    // by the calls below.
    if (!car) throw Engine::ArgumentException("There is no car '" + args->CarId + "'.");
    const GradeType grade = co_await _carService->GradeAsync(car);
    // Awaited before the stage is set, so the name, grade and note are complete when the clip
    // starts.
    co_await RenderTexts(car, grade);
    _actionButton->SetInteractable(false);
    _tapLayout->SetActive(false);
    _gradeObjects->Show(grade);
    _playableDirector->Play(_renderPlayable);  // its first picture is the dark stage
    // The sound, the car and the awaited run come after this, so none of them is spent while the
    // overlay is still out of sight.
    co_await ShownAsync(Object());
    _audioTrackService->Play(AudioTrackType::Congrats);
    // Not awaited: the clip runs on even if the car's resources arrive late.
    Engine::Start(CreateCar(car));
    // The same clip is asked for again, this time with its end awaited, because the tap hint may
    // come only after it.
    co_await AsyncExtensions::PlayAsync(*_playableDirector, _renderPlayable);
    co_await GameObjectExtensions::ShowBounceAsync(_tapLayout);
    GameObjectExtensions::LoopBounce(_tapLayout);
    _actionButton->SetInteractable(true);
}

Engine::Task<> CarResearchResultOverlay::RenderTexts(Shared<Car> car, GradeType grade) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    const SurfaceType surface = (co_await _carService->SurfaceAsync(car)).Type;
    const Shared<CarLevel> level = (co_await _carService->DescribeLevelAsync(car))->Current;
    _carNameText->SetText(ToUpper(co_await _carService->TitleAsync(car)));
    _carGradeText->SetText(ToUpper(LnExtensions::GradeTitle(texts, grade)));
    _carGradeText->SetColor(co_await _assetsService->GradeTextColorAsync(grade));
    // Formatting goes in two steps: the surface's title is put into the surface's own text format,
    // and the result fills the placeholder of the note. With a format of "<b>{0}</b>" and a title
    // "Dirt", the note receives "<b>Dirt</b>".
    const std::string road = Engine::Format(co_await _assetsService->SurfaceTextFormatAsync(surface),
                                            LnExtensions::SurfaceTitle(texts, surface));
    _carNotesText->SetText(Engine::Format(
        texts.GetString(CarExtensions::IsAccumulator(*level) ? "accum_buff_note" : "common_buff_note"), road));
}

Engine::Task<> CarResearchResultOverlay::CreateCar(Shared<Car> car) {
    const auto resources = co_await _carAssetsService->LoadResourcesAsync(Tumble::ResourceType::Meta, car, nullptr);
    // Clearing waits until the new resources are loaded, so the root isn't emptied early, and it
    // comes before instantiating, or the new car would be cleared too.
    TransformExtensions::Clear(_carRoot.Get());
    resources->InstantiateSafe(_carRoot.Get());
}

Engine::Task<> CarResearchResultOverlay::OnActionClick() {
    // Switched off at once, so a second tap can't start another closing sequence while this one is
    // awaited.
    _actionButton->Object().SetActive(false);
    const Engine::Task<> tap = GameObjectExtensions::HideBounceAsync(_tapLayout);
    co_await AsyncExtensions::PlayAsync(*_playableDirector, _hidePlayable);
    co_await tap;
    co_await CloseAsync();
}

}
