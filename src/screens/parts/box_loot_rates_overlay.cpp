#include "screens/parts/box_loot_rates_overlay.h"

#include <algorithm>

#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/values.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxLootRatesOverlay)

using namespace Models;

void BoxLootRatesOverlay::OnInjectComplete() {
    const auto text = [this](const char* key) { return Engine::ToLower(Context().Localization().GetString(key)); };
    _carStr = text("car");
    _newStr = text("box_new");
    _existingStr = text("existing");
    _boxStep = text("box_step");
    _boxChance = text("box_chance");
    _singleChance = text("box_chance.single");
    _surfaceChance = text("surface_chance");
    _randomStr = text("random");
}

Engine::Task<> BoxLootRatesOverlay::RenderAsync(Shared<BoxLootRatesContext> args) {
    if (!args->Box) co_return;
    co_await _boxTitleView->RenderAsync(args->Box);
    _league = co_await _progressService->CurrentLeagueAsync();
    FillLootRates(*args->Box);
}

void BoxLootRatesOverlay::FillLootRates(const Box& box) {
    List<BoxStepsPool> pools;
    const List<BoxStepsPool>& all = ParamsOf(Context().Params())->Boxes->Pools;
    for (const std::string& id : box.Steps) {
        const auto pool = FindBy(all, &BoxStepsPool::Id, id);
        if (pool && !pool->Reward) pools.push_back(pool);
    }
    std::string rates;
    for (std::size_t i = 0; i < pools.size(); ++i) {
        rates += pools.size() > 1 ? Engine::Format(_boxStep, i + 1) : "- ";
        std::string separator;
        for (const BoxPoolValue& value : pools[i]->Values()) {
            const std::string chance = GetStepStr(value);
            if (chance.empty()) continue;
            rates += std::exchange(separator, ", ") + chance;
        }
        rates += "\n\n";
    }
    _descriptionText->SetText(rates);
    _descriptionText->Object().SetActive(!rates.empty());
}

std::string BoxLootRatesOverlay::GetStepStr(const BoxPoolValue& value) const {
    using namespace Services;
    const Lumo::ILocalizationService& texts = Context().Localization();
    const float percent = value.Rate * 100.0f;
    if (percent == 0.0f) return "";
    if (value.Type == BoxRewardType::Car) {
        const CarPoolValue car = value.CarValue ? *value.CarValue : CarPoolValue();
        const int most = LeagueExtensions::WithBonus(value.Max, _league->CardsFactor);
        return Engine::Format(most == 1 ? _singleChance : _boxChance, percent, most) +
               (car.NonExistent ? _newStr : _existingStr) + " " +
               Engine::ToLower(LnExtensions::GradeTitle(texts, car.GradeType)) + " " + _carStr;
    }
    if (!BoxRewardTypeExtensions::IsSurfaceType(value.Type)) return "";
    const GradeType grade =
        ValuesExtensions::SurfaceGradeByCount(*ParamsOf(Context().Params())->Values->Default, value.Max);
    const std::string gradeStr = Engine::ToLower(LnExtensions::GradeTitle(texts, grade));
    if (value.Type == BoxRewardType::AnySurface) return Engine::Format(_surfaceChance, percent, _randomStr, gradeStr);
    return Engine::Format(_surfaceChance, percent, gradeStr,
                          Engine::ToLower(LnExtensions::BoxRewardTitle(texts, value.Type)));
}

}
