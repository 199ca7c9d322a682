/*
 * Ties car types to their document fields and answers questions about the level table. A CarLevel
 * is one row, for one car at one level; some functions work from a single row, such as the surface
 * and distance ones, and others search a list of rows by car id. None of the lookups needs the
 * rows sorted. AddCopies builds on them when it grants a car: it raises the count of an owned one
 * or starts a new one at its lowest level. Lists passed in are left unchanged, so the caller has
 * to store what comes back.
 */
#include "model/car.h"

#include <algorithm>

#include "model/find_by.h"

namespace Tavren::Models {

RECORD(Car, "Tavren.Models.Engine.Car, Tavren.Models") {
    type.Field("id", &Car::Id).Field("level", &Car::Level).Field("skinId", &Car::SkinId);
    type.Field("colorType", &Car::Color).Field("count", &Car::Count);
}

RECORD(CarLevel, "Tavren.Models.Engine.CarLevel, Tavren.Models") {
    // The row's key is "carId", but the member is Id, as in Car.
    type.Field("carId", &CarLevel::Id).Field("level", &CarLevel::Level).Field("gradeType", &CarLevel::GradeType);
    type.Field("mechanicsType", &CarLevel::MechanicsType).Field("carType", &CarLevel::CarType);
    type.Field("requiresCount", &CarLevel::RequiresCount).Field("levelUpSoftCost", &CarLevel::LevelUpSoftCost);
    type.Field("useCount", &CarLevel::UseCount).Field("useDistanceFactor", &CarLevel::UseDistanceFactor);
    type.Field("chargeDistanceFactor", &CarLevel::ChargeDistanceFactor);
    type.Field("accumulateSteps", &CarLevel::AccumulateSteps);
    type.Field("plainFactor", &CarLevel::PlainFactor).Field("offroadFactor", &CarLevel::OffRoadFactor);
    type.Field("icyFactor", &CarLevel::IcyFactor).Field("rainyFactor", &CarLevel::RainyFactor);
}

RECORD(CarSkin, "Tavren.Models.Engine.CarSkin, Tavren.Models") {
    type.Field("skinId", &CarSkin::SkinId).Field("gradeType", &CarSkin::GradeType).Field("hasColors", &CarSkin::Colors);
}

RECORD(CarRewardResult, "Tavren.Models.CarRewardResult, Tavren.Models") {
    type.Field("car", &CarRewardResult::Car).Field("exists", &CarRewardResult::Exists);
    type.Field("previousCount", &CarRewardResult::PreviousCount).Field("updatedCount", &CarRewardResult::UpdatedCount);
}

RECORD(CarDetails, "Tavren.Models.Meta.CarDetails, Tavren.Models") {
    type.Field("car", &CarDetails::Car).Field("surfaceType", &CarDetails::SurfaceType);
    type.Field("gradeType", &CarDetails::GradeType);
}

RECORD(CarLevelDetails, "Tavren.Models.Meta.CarLevelDetails, Tavren.Models") {
    type.Field("current", &CarLevelDetails::Current).Field("next", &CarLevelDetails::Next);
}

RECORD(CarLevelUpResult, "Tavren.Models.Meta.CarLevelUpResult, Tavren.Models") {
    type.Field("id", &CarLevelUpResult::Id).Field("level", &CarLevelUpResult::Level);
}

RECORD(CarLevelUpRequest, "Tavren.Models.Meta.CarLevelUpRequest, Tavren.Models") {
    type.Field("id", &CarLevelUpRequest::Id);
}

// Made on the first call and shared afterwards, so every caller gets the same object. Its id is
// the one that AddCopies gives to a new car.
Shared<CarSkin> CarSkin::Default() {
    static const Shared<CarSkin> skin = Share(CarSkin{.SkinId = "default"});
    return skin;
}

namespace CarExtensions {

// Needs one particular road: Any has no factor of its own and raises the error.
float AsSurfaceFactor(const CarLevel& level, SurfaceType type) {
    switch (type) {
        case SurfaceType::Plain:
            return level.PlainFactor;
        case SurfaceType::OffRoad:
            return level.OffRoadFactor;
        case SurfaceType::Icy:
            return level.IcyFactor;
        case SurfaceType::Rainy:
            return level.RainyFactor;
        default:
            throw Engine::ArgumentOutOfRangeException("type", Engine::EnumText(type) + " is no surface of a road.");
    }
}

std::vector<Surface> AsSurfaces(const CarLevel& level) {
    std::vector<Surface> surfaces{{SurfaceType::Plain, level.PlainFactor},
                                  {SurfaceType::OffRoad, level.OffRoadFactor},
                                  {SurfaceType::Rainy, level.RainyFactor},
                                  {SurfaceType::Icy, level.IcyFactor}};
    // Highest factor first. The sort is stable, so equal factors keep the order listed above: with
    // Plain 1, OffRoad 2, Rainy 2 and Icy 1 the result is OffRoad, Rainy, Plain, Icy.
    std::ranges::stable_sort(surfaces, std::greater(), &Surface::Value);
    return surfaces;
}

SurfaceType AsMainSurface(const CarLevel& level) {
    SurfaceType best = SurfaceType::Plain;
    for (const SurfaceType next : {SurfaceType::OffRoad, SurfaceType::Icy, SurfaceType::Rainy})
        if (AsSurfaceFactor(level, next) > AsSurfaceFactor(level, best)) best = next;
    return best;
}

// The price in soft currency alone; the copies needed, RequiresCount, aren't part of it.
CompositeCollectable Cost(const CarLevel& level) {
    return {{CollectableType::Soft, level.LevelUpSoftCost}};
}

// Sorts the factor into ranges that include their lower bound and exclude the upper one, so the
// bounds in Base have to ascend. With bounds of 1, 2, 3, 4 and 5, a factor of 2 is Short, 5 is
// VeryLong, and 0.5 lies below them all and gives None.
DistanceType AsDistanceType(const CarLevel& level, const Base& base) {
    // Comes first because an accumulator is VeryLong whatever its factor says.
    if (IsAccumulator(level)) return DistanceType::VeryLong;
    const float factor = level.UseDistanceFactor;
    const auto isWithin = [factor](float low, float high) { return low <= factor && factor < high; };
    if (isWithin(base.UseTimeVeryShortFactor, base.UseTimeShortFactor)) return DistanceType::VeryShort;
    if (isWithin(base.UseTimeShortFactor, base.UseTimeMediumFactor)) return DistanceType::Short;
    if (isWithin(base.UseTimeMediumFactor, base.UseTimeLongFactor)) return DistanceType::Medium;
    if (isWithin(base.UseTimeLongFactor, base.UseTimeVeryLongFactor)) return DistanceType::Long;
    return factor >= base.UseTimeVeryLongFactor ? DistanceType::VeryLong : DistanceType::None;
}

namespace {
std::string Colored(const char* color, const std::string& text) {
    return "<color=" + std::string(color) + ">" + text + "</color>";
}
}

std::string AsGradeStr(const CarLevel& level) {
    static constexpr const char* Colors[] = {"#2EE62E", "cyan", "#E62EE6", "yellow"};
    // The grade's number serves as the index, so the colours must follow the order of the
    // enumeration. As an unsigned number a negative value becomes huge, and the one comparison
    // below catches it too.
    const std::size_t grade = std::size_t(level.GradeType);
    if (grade >= std::size(Colors)) throw Engine::ArgumentOutOfRangeException("gradeType");
    std::string name = Engine::EnumText(level.GradeType);
    // Pads short names with spaces to 10 characters and never cuts a longer one: "Rare" gets six.
    // It has to happen before the colour is added, or the tag's characters would count as well.
    name.resize(std::max<std::size_t>(name.size(), 10), ' ');
    return Colored(Colors[grade], name);
}

// Indexes its colours by number like AsGradeStr, but adds no padding.
std::string AsMechanicStr(const CarLevel& level) {
    static constexpr const char* Colors[] = {"white", "cyan", "#E62EE6", "teal"};
    const std::size_t mechanics = std::size_t(level.MechanicsType);
    if (mechanics >= std::size(Colors)) throw Engine::ArgumentOutOfRangeException("mechanicsType");
    return Colored(Colors[mechanics], Engine::EnumText(level.MechanicsType));
}

bool IsAccumulator(const CarLevel& level) {
    return level.MechanicsType == MechanicsType::Accumulator;
}

// Returns a count and the factor to apply. The count is one more than the number of steps reached,
// and 0 for a car without steps. With steps at 0.2 (factor 1.5) and 0.6 (factor 2), a progress of
// 0.5, a buff of 2 and a default of 1, one step is reached and the result is 2 and 3.0.
std::pair<int, float> AccumulateInfo(const CarLevel& level, float progressValue, float baseBuffFactor,
                                     float defaultFactor) {
    if (level.AccumulateSteps.empty()) return {0, defaultFactor};
    int count = 1;
    float highest = defaultFactor;
    for (const Accumulate& step : level.AccumulateSteps) {
        // Skips instead of stopping, so the steps may come in any order. A step that starts
        // exactly at the progress counts as reached.
        if (step.StartsAt > progressValue) continue;
        ++count;
        // Starts from the default, so a step with a lower factor can't pull the result down.
        highest = std::max(highest, step.AppendFactor);
    }
    // The buff applies once a step has been reached; before that the default is returned unbuffed.
    return {count, count >= 2 ? highest * baseBuffFactor : defaultFactor};
}

// Gives null when the car has no row for that level, which HasLevel relies on.
Shared<CarLevel> FindLevel(const List<CarLevel>& levels, std::string_view carId, int level) {
    const auto found =
        std::ranges::find_if(levels, [&](const auto& row) { return row->Level == level && row->Id == carId; });
    return found == levels.end() ? nullptr : *found;
}

// Takes the first row in list order, whatever its level, so use it for data that doesn't depend on
// the level.
Shared<CarLevel> FindAnyLevel(const List<CarLevel>& levels, std::string_view carId) {
    return FindBy(levels, &CarLevel::Id, carId);
}

// Keeps one row for each car, in the order in which the cars first appear: A at 3, B at 1, A at 1
// gives A at 1, then B at 1. The rows are shared with the input, not copied.
List<CarLevel> LowestLevels(const List<CarLevel>& levels) {
    List<CarLevel> rows;
    for (const Shared<CarLevel>& level : levels) {
        const auto known = std::ranges::find(rows, level->Id, &CarLevel::Id);
        if (known == rows.end())
            rows.push_back(level);
        else if (level->Level < (*known)->Level)
            *known = level;
    }
    return rows;
}

// The skin table must contain at least one common skin; with several, the first one is used.
std::string CommonSkin(const List<CarSkin>& skins) {
    const auto skin = FindBy(skins, &CarSkin::GradeType, GradeType::Common);
    if (!skin) throw Engine::InvalidOperationException("There is no common skin.");
    return skin->SkinId;
}

bool HasLevel(const List<CarLevel>& levels, std::string_view carId, int level) {
    return FindLevel(levels, carId, level) != nullptr;
}

namespace {
template <class Better>
int Extreme(const List<CarLevel>& levels, std::string_view carId, Better better) {
    // Starts out empty instead of at 0, so any level can win and a car without rows is told apart
    // and raises the error.
    std::optional<int> best;
    for (const Shared<CarLevel>& row : levels)
        if (row->Id == carId && (!best || better(row->Level, *best))) best = row->Level;
    if (!best) throw Engine::InvalidOperationException("The car " + std::string(carId) + " has no levels.");
    return *best;
}
}

int Max(const List<CarLevel>& levels, std::string_view carId) {
    return Extreme(levels, carId, std::greater());
}

int Min(const List<CarLevel>& levels, std::string_view carId) {
    return Extreme(levels, carId, std::less());
}

// The flag in the result tells whether the car is new. An owned car with 5 copies that gets 3 more
// comes back with 8 and false, and its level, skin and colour stay as they were.
GrantedCar AddCopies(const List<Car>& owned, const List<CarLevel>& levels, std::string_view carId, int count) {
    if (const auto present = FindBy(owned, &Car::Id, carId)) {
        // Adding two ints could overflow, while a double holds their sum exactly. The result is
        // then held at the limit, so 2147483647 and one more stay at 2147483647.
        const int sum = Engine::SaturateToInt32(double(present->Count) + double(count));
        return {Car::Builder(present).Count(sum).Build(), false};
    }
    // The level table is consulted just for a new car, so a car without rows raises an error here
    // but can still gain copies once owned. The starting level is the lowest in the table, which
    // needn't be 1.
    return {Car::Builder()
                .Id(std::string(carId))
                .Count(count)
                .Level(Min(levels, carId))
                .SkinId("default")
                .Color(ColorType::Blue)
                .Build(),
            true};
}

}

}
