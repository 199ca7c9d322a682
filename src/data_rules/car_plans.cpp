#include <algorithm>
#include <cmath>

#include "data_rules/plans.h"
#include "engine/core/error.h"
#include "model/car.h"

using namespace Tavren::Models;

namespace Tavren::Data {

// A car with all its levels. Only its home surface has a factor, so that the planned race and the driven one agree.
struct CarPlan {
    std::string CarId;
    GradeType Grade = GradeType::Common;
    SurfaceType Home = SurfaceType::Plain;
    MechanicsType Mechanics = MechanicsType::Simple;
    int UseCount = 0;          // boosts in a race
    float UseDistance = 0.0f;  // of one boost, share of the track
    float Factor = 0.0f;       // at level 1
    // Of an accumulator: {distance, share of the factor}.
    std::vector<Accumulate> Steps;

    static void Describe(Engine::Description<CarPlan>& type);
};

RECORD(CarPlan, "Tavren.Data.CarPlan, Tavren.Data") {
    type.Field("id", &CarPlan::CarId).Field("grade", &CarPlan::Grade).Field("home", &CarPlan::Home);
    type.Field("mechanics", &CarPlan::Mechanics).Field("uses", &CarPlan::UseCount);
    type.Field("distance", &CarPlan::UseDistance).Field("factor", &CarPlan::Factor).Field("steps", &CarPlan::Steps);
}

// What the levels of all cars of a grade ask for; the first entry belongs to level 2.
struct GradeGrowth {
    GradeType Grade = GradeType::Common;
    float FactorPerLevel = 0.0f;  // share of the first level's factor that each further level adds
    std::vector<int> Cards;
    std::vector<int> Soft;

    static void Describe(Engine::Description<GradeGrowth>& type);
};

RECORD(GradeGrowth, "Tavren.Data.GradeGrowth, Tavren.Data") {
    type.Field("grade", &GradeGrowth::Grade).Field("factorPerLevel", &GradeGrowth::FactorPerLevel);
    type.Field("cards", &GradeGrowth::Cards).Field("soft", &GradeGrowth::Soft);
}

namespace {

float Rounded(float value) {
    return std::round(value * 1000.0f) / 1000.0f;
}

}

void ApplyCarPlans(GroupSource& cars) {
    const auto growths = ReadPlans<GradeGrowth>(cars.TakeRows("growth"));
    for (const auto& [car, place] : ReadPlans<CarPlan>(cars.TakeRows("roster"))) {
        const auto found = std::ranges::find_if(growths, [&](const auto& one) { return one.Plan.Grade == car.Grade; });
        if (found == growths.end()) throw Engine::FormatException(place + ": no growth for the grade of this car.");
        const GradeGrowth& growth = found->Plan;
        if (growth.Cards.size() != growth.Soft.size())
            throw Engine::FormatException(found->Place + ": as many prices as numbers of cards are needed.");
        for (int level = 1; level <= int(growth.Cards.size()) + 1; ++level) {
            const float factor = Rounded(car.Factor * (1.0f + growth.FactorPerLevel * float(level - 1)));
            std::vector<Accumulate> steps = car.Steps;
            for (Accumulate& step : steps)
                step.AppendFactor = Rounded(step.AppendFactor * factor);
            const Shared<CarLevel> row = CarLevel::Builder()
                                             .CarId(car.CarId)
                                             .Level(level)
                                             .GradeType(car.Grade)
                                             .MechanicsType(car.Mechanics)
                                             .RequiresCount(level == 1 ? 0 : growth.Cards[std::size_t(level - 2)])
                                             .LevelUpSoftCost(level == 1 ? 0 : growth.Soft[std::size_t(level - 2)])
                                             .UseCount(car.UseCount)
                                             .UseDistanceFactor(car.UseDistance)
                                             .AccumulateSteps(steps)
                                             .PlainFactor(car.Home == SurfaceType::Plain ? factor : 0.0f)
                                             .OffRoadFactor(car.Home == SurfaceType::OffRoad ? factor : 0.0f)
                                             .IcyFactor(car.Home == SurfaceType::Icy ? factor : 0.0f)
                                             .RainyFactor(car.Home == SurfaceType::Rainy ? factor : 0.0f)
                                             .Build();
            cars.AddRow("levels", Engine::ToJson(*row), place);
        }
    }
}

}
