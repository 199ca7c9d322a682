/*
 * Joins the saved player record with the car level rows of the parameters. Reads of the whole
 * garage start from KnownCars, which hides cars without rows and lowers levels that no longer
 * exist; rows are then looked up through LevelOf or DescribeLevelAsync. Changes build a new record
 * from the current one and hand it to the user service in one update, and nothing is cached here.
 * Ranking adds the demands of the track service, and rewards add the cars unlocked in the league
 * from the progress service.
 */
#include "services/garage/default_car_service.h"

#include <algorithm>

#include "engine/core/random.h"
#include "framework/localization_service.h"
#include "framework/params_service.h"
#include "model/analytics_events.h"
#include "model/box.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/race_rules.h"
#include "model/scores.h"
#include "services/progress/progress_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// What a track that is all home road adds to a car's score when cars are ranked. It decides between those of one level
// and boost, whose scores differ by less than 0.001, by rounding alone, and is too little for anything else.
constexpr float HomeRoadScore = 0.1f;

template <class T>
Shared<T> FindById(const List<T>& list, std::string_view id) {
    return FindBy(list, &T::Id, id);
}

// Only the title and the grade go by the shown id; levels, selection and rewards go by Id.
const std::string& ShownId(const Car& car) {
    return car.DisplayId.empty() ? car.Id : car.DisplayId;
}

Engine::InvalidOperationException UnknownCar(std::string_view carId) {
    return Engine::InvalidOperationException("There is no car with the id '" + std::string(carId) + "'.");
}

// An update of the parameters may have taken levels away: what is above the highest counts as that one.
Shared<CarLevel> LevelOf(const List<CarLevel>& levels, std::string_view carId, int level) {
    const Shared<CarLevel>* reached = nullptr;
    // The highest row not above the asked level wins: with rows 1 to 3, level 5 gives row 3 and
    // level 2 gives row 2.
    for (const Shared<CarLevel>& row : levels)
        if (row->Level <= level && (!reached || row->Level > (*reached)->Level) && row->Id == carId) reached = &row;
    if (reached) return *reached;
    // Nothing reached means either that the car has no rows or that the level is below its lowest
    // row; the two get different errors.
    if (!CarExtensions::FindAnyLevel(levels, carId)) throw UnknownCar(carId);
    throw Engine::InvalidOperationException("The car '" + std::string(carId) + "' has no level " +
                                            std::to_string(level) + ".");
}

}

DefaultCarService::DefaultCarService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                     Lumo::ILocalizationService& localizationService,
                                     Lumo::IAnalyticsService& analyticsService, IProgressService& progressService,
                                     ITracksService& tracksService)
    : _userService(userService),
      _paramsService(paramsService),
      _localizationService(localizationService),
      _analyticsService(analyticsService),
      _progressService(progressService),
      _tracksService(tracksService) {}

// A car that the parameters don't know any more stays in the record, and nobody can drive it.
List<Car> DefaultCarService::KnownCars() const {
    const List<CarLevel>& levels = ParamsOf(_paramsService)->Cars->Levels;
    List<Car> cars;
    for (const CarPtr& car : PlayerOf(_userService)->Cars) {
        // Skipping the car here keeps LevelOf from raising its unknown car error for the whole
        // list.
        if (!CarExtensions::FindAnyLevel(levels, car->Id)) continue;
        const int level = LevelOf(levels, car->Id, car->Level)->Level;
        // The level is lowered only in the returned copy. The saved record keeps its own, which
        // counts again if the rows come back.
        cars.push_back(level == car->Level ? car : Car::Builder(car).Level(level).Build());
    }
    return cars;
}

Engine::Ready<List<Car>> DefaultCarService::ListAsync(bool includeLocked) {
    List<Car> cars = KnownCars();
    if (!includeLocked) co_return cars;
    // Marks where the owned cars end, because stubs are appended to the same list while it is
    // being searched.
    const std::size_t owned = cars.size();
    for (const Shared<CarLevel>& row : CarExtensions::LowestLevels(ParamsOf(_paramsService)->Cars->Levels)) {
        const auto isThis = [&](const Shared<Car>& car) { return car->Id == row->Id; };
        if (std::none_of(cars.begin(), cars.begin() + std::ptrdiff_t(owned), isThis))
            cars.push_back(Car::Builder().Id(row->Id).Level(row->Level).Build());
    }
    co_return cars;
}

Engine::Ready<List<CarDetails>> DefaultCarService::ListDetailsAsync(bool includeLocked) {
    List<CarDetails> details;
    for (const CarPtr& car : co_await ListAsync(includeLocked)) {
        const Surface surface = co_await SurfaceAsync(car);
        details.push_back(Share(CarDetails{car, surface.Type, co_await GradeAsync(car)}));
    }
    co_return details;
}

Engine::Ready<ICarService::CarPtr> DefaultCarService::FindAsync(std::string carId) {
    // Locked cars are included, so a car that isn't owned comes back as a stub with its lowest
    // level, not as null.
    co_return FindById(co_await ListAsync(true), carId);
}

Engine::Ready<ICarService::CarPtr> DefaultCarService::FindByIndexAsync(int index) {
    if (index < 0) throw Engine::ArgumentOutOfRangeException("index");
    const List<Car> cars = KnownCars();
    // The index counts known cars in record order, so a car without rows takes up no place.
    co_return std::size_t(index) < cars.size() ? cars[std::size_t(index)] : nullptr;
}

Engine::Ready<Shared<CarLevelDetails>> DefaultCarService::DescribeLevelAsync(CarPtr car) {
    const List<CarLevel>& levels = ParamsOf(_paramsService)->Cars->Levels;
    // Current falls back to a lower row, but Next is looked up from the car's own level: with rows
    // up to 5, a car at 7 gets row 5 and, as there is no row 8, no Next.
    co_return Share(CarLevelDetails{LevelOf(levels, car->Id, car->Level),
                                    CarExtensions::FindLevel(levels, car->Id, car->Level + 1)});
}

Engine::Ready<std::string> DefaultCarService::TitleAsync(CarPtr car) {
    co_return _localizationService.GetString(ShownId(*car), _localizationService.GetString("unknown"));
}

// This read may also save: when the stored selection isn't a known car, the first known one is
// selected and stored, so that later calls agree.
Engine::Ready<ICarService::CarPtr> DefaultCarService::SelectedAsync() {
    const List<Car> cars = KnownCars();
    if (const CarPtr selected = FindById(cars, PlayerOf(_userService)->SelectedCarId)) co_return selected;
    if (cars.empty()) throw Engine::InvalidOperationException("Can't select car instance. User has none.");
    const CarPtr first = cars.front();
    co_await SelectAsync(first->Id);
    co_return first;
}

// The id is stored unchecked; SelectedAsync replaces it if it matches no known car.
Engine::Ready<> DefaultCarService::SelectAsync(std::string carId) {
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService)).SelectedCarId(carId).Build());
}

Engine::Ready<> DefaultCarService::AcquireAsync(std::string carId) {
    const Shared<Properties> player = PlayerOf(_userService);
    // Looks in the raw record, not in KnownCars, so a car that has lost its rows isn't overwritten
    // by a fresh one.
    if (FindById(player->Cars, carId)) co_return;

    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    const CarPtr car = Car::Builder()
                           .Id(carId)
                           .Level(CarExtensions::Min(params->Cars->Levels, carId))
                           .SkinId(CarExtensions::CommonSkin(params->Cars->Skins))
                           .Color(ColorType::Blue)
                           .Count(1)
                           .Build();

    const List<Research> researches = params->Progress->ResearchesByType(ResearchType::Car);
    const auto research = FindBy(researches, &Research::SubjectValue, carId);
    // Raised before the update, so this failure leaves the record as it was.
    if (!research) throw Engine::InvalidOperationException("can't find research data for car " + carId);
    // The default serves only a player without an entry for this research; an existing entry is
    // kept as it is.
    Shared<IUnlockable> unlockable = ProgressExtensions::AsDefaultUnlockable(*research);
    for (const Shared<IUnlockable>& owned : player->Unlockables) {
        if (owned->Type != ResearchType::Car || owned->ResearchId != research->Id) continue;
        // An entry marked as a car must also be of the car class; otherwise nothing is saved.
        if (!dynamic_cast<const UnlockableCar*>(owned.get()))
            throw Engine::InvalidCastException("The player's research '" + owned->ResearchId + "' is no car.");
        unlockable = owned;
        break;
    }
    // Car and research go in one update, so that neither is saved alone.
    co_await _userService.UpdateAsync(Properties::Builder(player).Car(car).Unlockable(unlockable).Build());
}

Engine::Ready<Shared<CarLevelUpResult>> DefaultCarService::LevelUpAsync(std::string carId) {
    const Shared<Properties> player = PlayerOf(_userService);
    const CarPtr car = FindById(player->Cars, carId);
    if (!car) throw UnknownCar(carId);
    const Shared<CarLevelDetails> levels = co_await DescribeLevelAsync(car);
    if (!levels->Next) throw Engine::InvalidOperationException("The car '" + carId + "' has no further level.");

    const CompositeCollectable cost = CarExtensions::Cost(*levels->Next);
    // Copies are spent as well as money: 12 copies with 10 required leave 2.
    const CarPtr levelled =
        Car::Builder(car).Level(car->Level + 1).Count(car->Count - levels->Next->RequiresCount).Build();
    co_await _userService.UpdateAsync(
        Properties::Builder(player).Car(levelled).Collectables(player->Collectables.Decrease(cost)).Build());

    // Reported after the update, so a save that throws sends no event. Each spent resource gets an
    // event, then the level itself.
    for (const Collectable& spent : cost)
        _analyticsService.Event(ResourceSpent(spent, ResourceSinkType::CarLevelUp));
    // Current was read before the update, so it names the level that the car had before.
    _analyticsService.Event(MetaCarLevelUp(carId, levels->Current->Level,
                                           Collectable{CollectableType::Soft, levels->Next->LevelUpSoftCost}));
    co_return Share(CarLevelUpResult{carId, levelled->Level});
}

Engine::Ready<int> DefaultCarService::LevelUpAvailableCountAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    int count = 0;
    for (const CarPtr& car : KnownCars()) {
        const Shared<CarLevel> next = (co_await DescribeLevelAsync(car))->Next;
        // Each car is weighed against the whole balance: with 100 coins, two cars that cost 80
        // each both count, though only one of them can be paid.
        if (next && car->Count >= next->RequiresCount && player->Collectables.Enough(CarExtensions::Cost(*next)))
            ++count;
    }
    co_return count;
}

Engine::Ready<bool> DefaultCarService::LevelUpAvailableAsync(CarPtr car) {
    const Shared<CarLevel> next = (co_await DescribeLevelAsync(car))->Next;
    co_return next&& PlayerOf(_userService)->Collectables.Enough(CarExtensions::Cost(*next));
}

Engine::Ready<std::vector<Surface>> DefaultCarService::SurfacesAsync(std::string carId, int level) {
    co_return CarExtensions::AsSurfaces(*LevelOf(ParamsOf(_paramsService)->Cars->Levels, carId, level));
}

Engine::Ready<Surface> DefaultCarService::SurfaceAsync(CarPtr car) {
    // The first surface in the row's list stands for the car, so that list must not be empty.
    co_return (co_await SurfacesAsync(car->Id, car->Level)).front();
}

Engine::Ready<GradeType> DefaultCarService::GradeAsync(CarPtr car) {
    // Takes whichever row of the car is found, without regard to its level, so the rows of one car
    // must share a grade.
    const Shared<CarLevel> row = CarExtensions::FindAnyLevel(ParamsOf(_paramsService)->Cars->Levels, ShownId(*car));
    if (!row) throw UnknownCar(ShownId(*car));
    co_return row->GradeType;
}

Engine::Ready<> DefaultCarService::MarkNotNewAsync(std::string carId) {
    const Shared<Properties> player = PlayerOf(_userService);
    std::vector<std::string> newCars = player->NewCars;
    const auto listed = std::ranges::find(newCars, carId);
    // Returning here spares a save that would change nothing.
    if (listed == newCars.end()) co_return;
    newCars.erase(listed);
    co_await _userService.UpdateAsync(Properties::Builder(player).NewCars(std::move(newCars)).Build());
}

Engine::Ready<std::vector<CarChance>> DefaultCarService::RankAsync(List<Car> cars, Shared<Track> track,
                                                                   Shared<Chain> chain) {
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    const Shared<Pilot> pilot = PlayerOf(_userService)->Pilot;
    const Shared<TrackPool> pool = co_await _tracksService.CurrentPoolAsync(track, chain);
    // The demand depends on the track and pool, not on the car, so it is worked out once before
    // the loop.
    const float required = co_await _tracksService.RequiredMetaScoreAsync(track, pool);
    std::vector<CarChance> chances;
    for (const CarPtr& car : cars) {
        const Shared<CarLevel> level = (co_await DescribeLevelAsync(car))->Current;
        const auto surfaces = Share(Surfaces(*level, *track, 1.0f, 0.0f));
        const float score = Scores(*surfaces, *pilot, *level, *params->Cars->Base).ResultMetaScore();
        // How far the car is above or below the demand, measured by the gradient: a score of 5.2
        // against 5.0 with a factor of 0.5 gives 0.4. This picks the race scenario, and that the
        // place.
        const float difference =
            (score - required) / pool->GradientFactor.value_or(params->Cars->Base->DefaultGradientFactor);
        const int place =
            RaceExtensions::AsResultPosition(*RaceRules::FindScenario(params->Races->Scenarios, difference));
        const SurfaceType home = CarExtensions::AsMainSurface(*level);
        // Adds up the parts of the track whose surface is the car's main one.
        float homeRoad = 0.0f;
        for (const SurfaceTime& slice : surfaces->BaseTimes())
            if (slice.Type == home) homeRoad += slice.Length();
        // The pool's target is the worst place predicted: place 4 with target 2 becomes 2, while
        // place 1 stays. IsGoodPick is only half decided here; the rest needs the sorted list.
        chances.push_back({.Car = car,
                           .ResultMetaScore = score,
                           .HomeRoad = homeRoad,
                           .Place = std::min(place, pool->TargetPlace.value_or(place)),
                           .IsGoodPick = Cars(surfaces).BaseFactor() > 0.0f});
    }
    // Best first, and equal cars keep their incoming order. The bonus affects the order alone and
    // isn't added to ResultMetaScore: 5.00 with 0.8 of home road sorts as 5.08, before 5.00 with
    // 0.2 at 5.02.
    std::ranges::stable_sort(chances, std::greater(), [](const CarChance& chance) {
        return chance.ResultMetaScore + chance.HomeRoad * HomeRoadScore;
    });
    // Has to follow the sort, since front() must be the best car. A good pick is at most one place
    // worse: with the best at 2, place 3 passes and 4 doesn't.
    for (CarChance& chance : chances)
        chance.IsGoodPick = chance.IsGoodPick && chance.Place < chances.front().Place + 2;
    co_return chances;
}

Engine::Ready<bool> DefaultCarService::VerifyRecommendedAsync(std::optional<List<Car>> filteredCars,
                                                              Shared<Track> track, Shared<Chain> chain) {
    // No value means that the known cars are ranked. An empty list is ranked as it is, and then
    // the answer is true.
    const std::vector<CarChance> ranked = co_await RankAsync(filteredCars ? *filteredCars : KnownCars(), track, chain);
    // About a third is recommended: 7 cars give 2 and 8 give 3. A single car rounds to 0 and is
    // raised to 1; 20 cars round to 7 and are cut to 4.
    const int third = int(std::lround(double(ranked.size()) / RecommendCount));
    const int recommended = std::clamp(third, 1, MaxRecommended);
    const CarPtr selected = co_await SelectedAsync();
    const auto chance = std::ranges::find(ranked, selected->Id, [](const CarChance& one) { return one.Car->Id; });
    // A car that isn't ranked is never advised against, nor is the best one.
    co_return chance == ranked.end() || chance == ranked.begin() ||
        (chance->IsGoodPick && chance - ranked.begin() < recommended);
}

Engine::Ready<std::optional<std::string>> DefaultCarService::CarRewardAsync(Shared<CarPoolValue> carValue,
                                                                            std::string excludeId,
                                                                            Engine::Random* seed) {
    if (!carValue) co_return std::nullopt;
    const List<Car> cars = KnownCars();
    const List<CarLevel> catalogue = CarExtensions::LowestLevels(ParamsOf(_paramsService)->Cars->Levels);
    const Shared<League> league = co_await _progressService.CurrentLeagueAsync();
    const std::vector<std::string> unlocked = co_await _progressService.ListUnlockedCarsAsync(league);

    // KnownCars leaves out cars without rows, so each lookup below has a row to find.
    List<CarLevel> ownedRows;
    for (const CarPtr& car : cars)
        ownedRows.push_back(FindById(catalogue, car->Id));
    // Without a grade the value names one car, which is given as it is: excludeId, ownership and
    // seed play no part.
    if (!carValue->GradeType) {
        const std::string carId = carValue->CarId.value_or("");
        if (!FindById(catalogue, carId)) throw UnknownCar(carId);
        co_return carId;
    }

    // New cars are those unlocked in the current league and not yet owned.
    List<CarLevel> newRows;
    std::ranges::copy_if(catalogue, std::back_inserter(newRows), [&](const Shared<CarLevel>& row) {
        return std::ranges::find(unlocked, row->Id) != unlocked.end() && !FindById(cars, row->Id);
    });
    List<CarLevel> reachable = ownedRows;
    reachable.insert(reachable.end(), newRows.begin(), newRows.end());

    // The search widens until a list has a match: what was asked for, then owned and new cars
    // together, then the whole catalogue, even locked cars. So if a new car is wanted but the
    // unlocked ones of that grade are all owned, an owned one is given.
    const List<CarLevel>& wanted = carValue->NonExistent ? newRows : ownedRows;
    // as_const gives the three pointers one type, which the braced list needs.
    for (const List<CarLevel>* candidates : {&wanted, &std::as_const(reachable), &catalogue}) {
        List<CarLevel> kept;
        std::ranges::copy_if(*candidates, std::back_inserter(kept), [&](const Shared<CarLevel>& row) {
            return row->GradeType == *carValue->GradeType && row->Id != excludeId;
        });
        if (kept.empty()) continue;
        // A single candidate is taken without a draw: boxes count on it.
        const int count = int(kept.size());
        const int index = count == 1 ? 0 : seed ? seed->Between(0, count) : Engine::Random().Between(0, count);
        co_return kept[std::size_t(index)]->Id;
    }
    co_return std::nullopt;
}

}
