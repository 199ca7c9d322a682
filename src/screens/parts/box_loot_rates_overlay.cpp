/*
 * Writes out the chances that a box offers, one paragraph for each step drawn from a pool.
 * RenderAsync draws the title and fetches the league, FillLootRates collects the pools of the
 * box's steps, and GetStepStr turns a pool value into a phrase or an empty string. Words and
 * patterns are looked up once on injection. The league has to be set before a car phrase is built,
 * as its factor is read there.
 */
#include "screens/parts/box_loot_rates_overlay.h"

#include <algorithm>

#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "model/car.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/values.h"
#include "services/garage/car_service.h"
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
    co_await FillLootRates(args->Box);
}

Engine::Ready<> BoxLootRatesOverlay::FillLootRates(Shared<Box> box) {
    List<BoxStepsPool> pools;
    const List<BoxStepsPool>& all = ParamsOf(Context().Params())->Boxes->Pools;
    for (const std::string& id : box->Steps) {
        const auto pool = FindBy(all, &BoxStepsPool::Id, id);
        // Steps with an unknown id or a Reward set on their pool are left out, and the numbers run
        // over the rest: if the second of three drops out, the others become 1 and 2.
        if (pool && !pool->Reward) pools.push_back(pool);
    }
    std::string rates;
    for (std::size_t i = 0; i < pools.size(); ++i) {
        rates += pools.size() > 1 ? Engine::Format(_boxStep, i + 1) : "- ";
        std::string separator;
        for (const BoxPoolValue& value : pools[i]->Values()) {
            const std::string chance = co_await GetStepStr(value);
            if (chance.empty()) continue;
            // The exchange hands out the old separator, so the first phrase gets none and later
            // ones a comma. Empty phrases are skipped before this and leave no stray comma.
            rates += std::exchange(separator, ", ") + chance;
        }
        rates += "\n\n";
    }
    _descriptionText->SetText(rates);
    _descriptionText->Object().SetActive(!rates.empty());
}

// Who has all new cars of his league gets cards of those.
Engine::Ready<bool> BoxLootRatesOverlay::IsKnownCarAsync(Shared<CarPoolValue> wanted) {
    const std::optional<std::string> carId = co_await _carService->CarRewardAsync(wanted, "", nullptr);
    // An empty optional equals no string, so without a car id nothing matches and the car counts
    // as new.
    co_return std::ranges::any_of(PlayerOf(Context().User())->Cars,
                                  [&](const Shared<Car>& owned) { return owned->Id == carId; });
}

Engine::Ready<std::string> BoxLootRatesOverlay::GetStepStr(BoxPoolValue value) {
    using namespace Services;
    const Lumo::ILocalizationService& texts = Context().Localization();
    // A rate of 0.25 becomes 25. A zero rate gives an empty string, which FillLootRates skips.
    const float percent = value.Rate * 100.0f;
    if (percent == 0.0f) co_return "";
    if (value.Type == BoxRewardType::Car) {
        const std::optional<GradeType> grade = value.CarValue ? value.CarValue->GradeType : std::nullopt;
        // The league's bonus is applied first, so the choice between the single and the plural
        // pattern depends on the final amount.
        const int most = LeagueExtensions::WithBonus(value.Max, _league->CardsFactor);
        co_return Engine::Format(most == 1 ? _singleChance : _boxChance, percent, most) +
            (co_await IsKnownCarAsync(value.CarValue) ? _existingStr : _newStr) + " " +
            Engine::ToLower(LnExtensions::GradeTitle(texts, grade)) + " " + _carStr;
    }
    // Rewards that are neither cars nor surfaces get no phrase.
    if (!BoxRewardTypeExtensions::IsSurfaceType(value.Type)) co_return "";
    // The grade is that of Max, the largest amount this value can give.
    const GradeType grade =
        ValuesExtensions::SurfaceGradeByCount(*ParamsOf(Context().Params())->Values->Default, value.Max);
    const std::string gradeStr = Engine::ToLower(LnExtensions::GradeTitle(texts, grade));
    if (value.Type == BoxRewardType::AnySurface)
        co_return Engine::Format(_surfaceChance, percent, _randomStr, gradeStr);
    co_return Engine::Format(_surfaceChance, percent, gradeStr,
                             Engine::ToLower(LnExtensions::BoxRewardTitle(texts, value.Type)));
}

}
