#include "screens/garage/car_info_view.h"

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/params.h"
#include "model/player.h"
#include "model/track.h"
#include "screens/parts/car_boost.h"
#include "services/garage/car_service.h"
#include "services/progress/activity_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarInfoView)

using Engine::ToUpper;
using namespace Models;
using namespace Services;

CarInfoView::CarInfoView() = default;
CarInfoView::~CarInfoView() = default;

void CarInfoView::OnInjectComplete() {
    const auto follow = [this] {
        if (!_hasOwnCar) Render();
    };
    _activityService->BeginListener().Subscribe(*this, follow);
    _activityService->CompleteListener().Subscribe(*this, follow);
    _activityService->RemoveListener().Subscribe(*this, follow);
    Context().User().UpdateListener().Subscribe(*this, follow);
}

void CarInfoView::Render(Shared<Car> car) {
    _hasOwnCar = car != nullptr;
    Engine::Start(RenderAsync(std::move(car)));
}

Engine::Task<> CarInfoView::RenderAsync(Shared<Car> car) {
    if (!car) car = co_await _carService->SelectedAsync();
    const Lumo::ILocalizationService& texts = Context().Localization();
    const auto upper = [&texts](std::string_view key) { return ToUpper(texts.GetString(key)); };
    const Shared<CarLevel> level = (co_await _carService->DescribeLevelAsync(car))->Current;
    const SurfaceType surface = (co_await _carService->SurfaceAsync(car)).Type;

    _titleText->SetText(ToUpper(co_await _carService->TitleAsync(car)));
    _gradeText->SetText(ToUpper(LnExtensions::GradeTitle(texts, level->GradeType)));
    _gradeImage->SetColor(co_await _assetsService->GradeColorAsync(level->GradeType));

    if (level->MechanicsType > MechanicsType::Infinity) throw Engine::ArgumentOutOfRangeException("MechanicsType");
    const bool isEndless = level->MechanicsType == MechanicsType::Infinity;
    const DistanceType distance = CarExtensions::AsDistanceType(*level, *ParamsOf(Context().Params())->Cars->Base);
    const std::string road = Engine::Format(co_await _assetsService->SurfaceTextFormatAsync(surface, _surfaceTextColor),
                                            LnExtensions::SurfaceTitle(texts, surface));
    _notesText->SetText(Engine::Format(
        texts.GetString(CarExtensions::IsAccumulator(*level) ? "accum_buff_note" : "common_buff_note"), road));
    _boostValueText->SetText(Engine::Format("+{0}%", BoostPercent(*level, surface)));
    _usesValueText->SetText(isEndless ? upper("infinity") : std::to_string(level->UseCount));
    _distanceValueText->SetText(isEndless ? upper("infinity")
                                          : texts.GetString(Engine::ToLower(Engine::EnumText(distance))));
}

}
