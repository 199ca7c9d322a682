#include <algorithm>
#include <cctype>
#include <map>
#include <set>

#include "data_rules/rules.h"
#include "engine/core/text.h"
#include "model/cards.h"
#include "model/find_by.h"
#include "model/progress.h"
#include "model/values.h"

using namespace Tavren::Models;

namespace Tavren::Data {

void CheckValues(Findings& findings) {
    const BaseValuesWrapper& values = *findings.Data.Params->Values->Default;
    const auto require = [&](bool holds, const char* problem) { findings.Require(holds, &values, problem); };
    require(values.SurfaceRareCountFrom < values.SurfaceEpicCountFrom &&
                values.SurfaceEpicCountFrom < values.SurfaceLegendaryCountFrom,
            "SurfaceRareCountFrom, SurfaceEpicCountFrom and SurfaceLegendaryCountFrom don't ascend.");
    require(values.HardValuePerSoftValue > 0.0f, "HardValuePerSoftValue isn't above 0.");
    findings.Need(HasCar(findings.Data, values.BootstrapCarBaseId), &values, "BootstrapCarBaseId names no car.");
    require(values.AfterRacePauseRaceIndex >= 1, "AfterRacePauseRaceIndex is below 1: the first race can't be paused.");
    require(values.NitroValueSeconds > 0 && values.NitroRefreshSeconds > values.NitroValueSeconds,
            "NitroRefreshSeconds isn't above NitroValueSeconds.");
    require(values.AdsSpeedUpSeconds > 0 && values.AdsSpeedUpSeconds % 60 == 0,
            "AdsSpeedUpSeconds isn't a number of whole minutes.");
    require(values.TicketsMaxCount > 0 && values.SingleTicketRefreshSeconds > 0, "tickets never refill.");
    require(values.ShopDailyRefreshSeconds > 0, "ShopDailyRefreshSeconds isn't above 0.");
    const std::set<int> unlocks{values.ShopUnlockCupsCount, values.GarageUnlockCupsCount, values.EventsUnlockCupsCount,
                                values.PilotTraining2StartFrom};
    require(unlocks.size() == 4, "two of the cups that open the shop, the garage, the events and the hunt are equal.");
}

namespace {

void CheckBase(Findings& findings) {
    const Base& base = *findings.Data.Params->Cars->Base;
    const auto require = [&](bool holds, const char* problem) { findings.Need(holds, &base, problem); };
    require(base.CoreFactor > 0.0f, "CoreFactor isn't above 0.");
    const float classes[] = {base.UseTimeVeryShortFactor, base.UseTimeShortFactor, base.UseTimeMediumFactor,
                             base.UseTimeLongFactor, base.UseTimeVeryLongFactor};
    require(std::ranges::is_sorted(classes, std::ranges::less_equal()), "the UseTime factors don't ascend.");
    require(base.GradientFactorDenominator != 0.0f, "GradientFactorDenominator is 0.");
    require(base.DefaultGradientFactor > 0.0f, "DefaultGradientFactor isn't above 0.");
    require(base.MinCarLevelDeviation <= 0 && base.MaxCarLevelDeviation >= 0,
            "MinCarLevelDeviation and MaxCarLevelDeviation don't include 0.");
    require(base.DefaultPoolWeights && !base.DefaultPoolWeights->empty(), "DefaultPoolWeights has no weights.");
    for (const PoolWeight& weight : base.DefaultPoolWeights.value_or(std::vector<PoolWeight>())) {
        require(weight.Strategy != PoolStrategy::AllSandwichCars,
                "AllSandwichCars makes no line-up for a race; take it out of DefaultPoolWeights.");
        require(weight.Weight > 0, "a weight of DefaultPoolWeights isn't above 0.");
    }
    int highest = 0;
    for (const Shared<CarLevel>& row : findings.Data.Params->Cars->Levels)
        highest = std::max(highest, row->Level);
    require(int(base.MetaScoreByLevel.size()) >= highest,
            "CarsBaseMetaScoreByLevel has fewer entries than cars levels.");
    require(std::ranges::is_sorted(base.MetaScoreByLevel), "CarsBaseMetaScoreByLevel doesn't ascend.");
}

void CheckLevels(Findings& findings, const std::string& carId, const List<CarLevel>& levels) {
    const CarLevel& first = *levels.front();
    const auto require = [&](bool holds, const std::string& problem) {
        findings.Require(holds, &first, "the car '" + carId + "' " + problem);
    };
    const auto need = [&](bool holds, const std::string& problem) {
        findings.Need(holds, &first, "the car '" + carId + "' " + problem);
    };
    require(!carId.empty() && std::ranges::all_of(carId, [](unsigned char letter) { return std::isalpha(letter); }),
            "has an id with something else than letters: boxes couldn't name it.");
    for (const char* taken : {"none", "surface", "any", "plain", "offroad", "icy", "rainy", "common", "rare", "epic",
                              "legendary", "soft", "hard", "cups", "nitro", "tickets", "flags", "keys", "box"})
        require(!Engine::EqualsIgnoreCase(carId, taken), "has an id that means something else in rewards.");
    for (std::size_t i = 0; i < levels.size(); ++i) {
        const CarLevel& row = *levels[i];
        need(row.Level == first.Level + int(i), "has levels that aren't consecutive, lowest first.");
        require(row.GradeType == first.GradeType, "changes its grade between levels.");
        require(i == 0 || row.RequiresCount > 0, "levels up without cards.");
        require(i == 0 || row.LevelUpSoftCost > 0, "levels up without coins.");
    }
    require(std::ranges::any_of(levels, [](const auto& row) { return row->Level == 6; }),
            "has no level 6, by which events choose the player's car.");
    if (first.GradeType == GradeType::Legendary)
        for (const int needed : {9, 13})
            need(std::ranges::any_of(levels, [&](const auto& row) { return row->Level == needed; }),
                 "is legendary and has no level " + std::to_string(needed) + ", at which rivals drive it.");

    require(first.MechanicsType != MechanicsType::Charger, "is a charger, which no screen explains.");
    need(first.UseCount > 0 && first.UseDistanceFactor > 0.0f, "never uses its boost.");
    int homes = 0;
    for (const float factor : {first.PlainFactor, first.OffRoadFactor, first.IcyFactor, first.RainyFactor})
        homes += factor != 0.0f ? 1 : 0;
    require(homes == 1, "needs exactly one home surface: the driven race would differ from the planned one.");
    if (first.MechanicsType == MechanicsType::Accumulator) {
        need(!first.AccumulateSteps.empty(), "accumulates without steps.");
        float before = 0.0f;
        for (const Accumulate& step : first.AccumulateSteps) {
            require(step.StartsAt > before + 0.02f, "has accumulator steps that don't ascend by more than 0.02.");
            before = step.StartsAt;
        }
        require(before + 0.02f < first.UseDistanceFactor, "has an accumulator step that isn't below its use distance.");
    }

    const ProgressWrapper& progress = *findings.Data.Params->Progress;
    require(std::ranges::any_of(progress.ResearchesByType(ResearchType::Car),
                                [&](const auto& research) { return research->SubjectValue == carId; }),
            "has no research: nobody could own it.");
    require(std::ranges::any_of(progress.Leagues,
                                [&](const auto& league) {
                                    return std::ranges::find(league->UnlocksCars, carId) != league->UnlocksCars.end();
                                }),
            "stands in no league: no box would hold it.");
}

}

void CheckCars(Findings& findings) {
    const CarsWrapper& cars = *findings.Data.Params->Cars;
    CheckBase(findings);

    std::map<std::string, List<CarLevel>> byId;
    for (const Shared<CarLevel>& row : cars.Levels)
        byId[row->Id].push_back(row);
    std::map<GradeType, int> grades;
    std::map<SurfaceType, int> homes;
    for (const auto& [carId, levels] : byId) {
        CheckLevels(findings, carId, levels);
        ++grades[levels.front()->GradeType];
        ++homes[CarExtensions::AsMainSurface(*levels.front())];
    }
    for (const GradeType grade : {GradeType::Common, GradeType::Rare, GradeType::Epic, GradeType::Legendary})
        findings.Require(grades[grade] >= 2, &cars,
                         "fewer than two cars are " + Engine::EnumText(grade) + ": rewards couldn't offer a choice.");
    for (const SurfaceType home : {SurfaceType::Plain, SurfaceType::OffRoad, SurfaceType::Icy, SurfaceType::Rainy})
        findings.Require(homes[home] >= 2, &cars, "fewer than two cars are at home on " + Engine::EnumText(home) + ".");

    const auto common = FindBy(cars.Skins, &CarSkin::GradeType, GradeType::Common);
    findings.Require(common && common->SkinId == "default", &cars, "the first common skin isn't 'default'.");
    for (const CardType type :
         {CardType::SurfaceSlippery, CardType::SurfaceSlow, CardType::SurfaceGood, CardType::HiEnd, CardType::LowEnd,
          CardType::Base1, CardType::Base2, CardType::Base3, CardType::Base4})
        findings.Need(std::ranges::any_of(cars.Cards, [&](const auto& card) { return card->Type == type; }), &cars,
                      "there is no handling card " + Engine::EnumText(type) + ".");
}

}
