/*
 * Plays the game as one player would, through the game's own services and in a world whose clock
 * the robot moves on itself. A sitting in Play alternates races with chores, so that what a race
 * brings is put to use before the next one. Do wraps races and most chores: it compares what the
 * player holds before and after, and books the difference to a named source. Drive is the way from
 * a track to a result: it chooses the car, simulates the race and may better the place with nitro.
 * Along the way the diary, paces, rivals and past are filled for later reports.
 */
#include "robot_player/robot.h"

#include <algorithm>
#include <ranges>

#include "engine/core/format.h"
#include "model/activity.h"
#include "model/daily.h"
#include "model/product.h"
#include "model/progress.h"
#include "model/race_rules.h"
#include "model/race_time.h"
#include "model/roulette.h"
#include "model/values.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/progress_service.h"
#include "services/race/race_service.h"
#include "services/roulette/roulette_service.h"
#include "services/store/daily_service.h"
#include "services/tracks/tracks_service.h"

using namespace Tavren::Models;
using namespace Tavren::Services;
using Engine::Duration;

namespace Tavren::Robot {

namespace {

constexpr double RaceMinutes = 1.5;  // with what is looked at around it
constexpr double NitroGain = 0.9;    // of races, in which nitro that is held whenever it is full wins a place

}

int Robot::Holds(CollectableType type) {
    return _world.Player()->Collectables.Safe(type);
}

void Robot::Play(int races) {
    DoChores();
    for (int race = 0; race < races; ++race) {
        Do("races", &Robot::Race);
        DoChores();
    }
    Do("events", &Robot::RaceEvents);
    DoChores();
}

// The order matters: researches, boxes, workouts and the shop can bring cars, cards and coins,
// which LevelUpCars then finds. Levelling up runs outside Do, so the coins it spends are in no
// source's gains.
void Robot::DoChores() {
    Do("research road", &Robot::TakeResearches);
    Do("boxes", &Robot::OpenBoxes);
    Do("roulette", &Robot::Train);
    Do("shop", &Robot::VisitShop);
    LookAtNewCars();
    LevelUpCars();
    Do("dice", &Robot::RollDice);
    Do("hunts", &Robot::Hunt);
}

// Takes a member function so that the count before and the count after enclose the whole part. If
// coins go from 500 to 420, the source is booked -80, while _past.Coins adds up gains alone and
// gets 0.
void Robot::Do(const char* source, void (Robot::*part)()) {
    const auto count = [this] {
        const Shared<Properties> player = _world.Player();
        Gains held;
        for (const Collectable& one : player->Collectables)
            held[Engine::EnumText(one.Type)] = one.Amount;
        // The same factor of 4 as in PrintLine, so that gains and the skill column are in one
        // unit.
        held["skill"] = double(PilotExtensions::BaseMetaScore(*player->Pilot)) * 4.0;
        for (const Shared<Car>& car : player->Cars)
            held["cards"] += car->Count;
        return held;
    };
    const Gains before = count();
    (this->*part)();
    // Has to run before the second count, so that the contents of a box bought or won in this part
    // are credited to the same source.
    OpenOwedBoxes();
    for (const auto& [what, amount] : count()) {
        const auto old = before.find(what);
        // A kind that was not held before is missing from the map and counts from zero.
        const double gain = amount - (old == before.end() ? 0.0 : old->second);
        _gains[source][what] += gain;
        if (what == Engine::EnumText(CollectableType::Soft)) _past.Coins += std::max(gain, 0.0);
    }
}

// Keeps the rhythm of one activity. Done at hours 0, 20 and 55, it has pauses of 20 and 35 hours:
// the longest is 35, and one is over 30.
void Robot::Did(const char* what) {
    Pace& pace = _paces[what];
    const Duration now = _world.Age();
    if (pace.Count++ == 0)
        pace.First = now;
    else
        pace.LongestPause = std::max(pace.LongestPause, now - pace.Last);
    // Count is already raised here, so the first occurrence, which has no earlier one to measure
    // from, is left out.
    if (pace.Count > 1 && now - pace.Last > Duration::FromHours(30.0)) ++pace.LongPauses;
    pace.Last = now;
}

// Takes whatever the present cups allow and has not been taken. The list of taken items is read
// once at the start, and its size serves at the end to tell whether anything was added.
void Robot::TakeResearches() {
    IProgressService& progress = _world.Get<IProgressService>();
    const List<IUnlockable> taken = _world.Wait(progress.ListUnlockablesAsync());
    const int cups = Holds(CollectableType::Cups);
    const std::size_t before = taken.size();
    for (const Shared<Rank>& rank : _world.Wait(progress.ListRanksAsync(false))) {
        if (rank->Cups > cups) continue;
        for (const Shared<Research>& research : rank->Researches) {
            if (std::ranges::any_of(taken, [&](const auto& item) { return item->ResearchId == research->Id; }))
                continue;
            // A car may have come out of a box before.
            const bool isCar = research->Type == ResearchType::Car;
            // The player is read anew for each research, because an earlier turn of this loop may
            // have added a car.
            const bool isOwned = isCar && std::ranges::any_of(_world.Player()->Cars, [&](const auto& car) {
                                     return car->Id == research->SubjectValue;
                                 });
            // A car not yet owned is acquired through the car service; one that is owned already
            // goes through ResearchAsync like any other research, and is noted as an empty stop.
            if (isCar && !isOwned)
                _world.Wait(_world.Get<ICarService>().AcquireAsync(research->SubjectValue));
            else
                _world.Wait(progress.ResearchAsync(research->Id));
            _past.CarStops += isCar;
            _past.EmptyCarStops += isOwned;
            Did("research");
        }
    }
    // Several researches taken in one visit make a single stop, noted with the age of the world.
    if (_world.Wait(progress.ListUnlockablesAsync()).size() > before) _past.Stops.push_back(_world.Age());
    // VisitShop runs later in the same chores and compares MaxCups with the cups that unlock the
    // shop, so the maximum is brought up to date here.
    _world.Wait(progress.UpdateMaxCupsAsync());
}

// With the skill that the pilot lacks most.
Shared<BoxResult> Robot::Chosen(Shared<BoxResult> result) {
    IBoxesService& boxes = _world.Get<IBoxesService>();
    const Shared<Pilot> pilot = _world.Player()->Pilot;
    // Loops over a copy of the steps, because result is replaced inside the loop by the one in
    // which the choice is applied.
    for (const Shared<BoxRewardStepResult>& step : List<BoxRewardStepResult>(result->Steps)) {
        if (step->Choices.empty()) continue;
        int choice = 0;
        // Compares scores when both options are skills. With 12 for the first and 9 for the second
        // the choice is 1; a tie, or any other kind of choice, takes the first.
        if (step->Choices.size() == 2 && step->Choices[0]->Surface && step->Choices[1]->Surface)
            choice = PilotExtensions::SurfaceMetaScore(*pilot, step->Choices[1]->Surface->Type) <
                             PilotExtensions::SurfaceMetaScore(*pilot, step->Choices[0]->Surface->Type)
                         ? 1
                         : 0;
        result = _world.Wait(boxes.ApplyChoiceAsync(result, _world.Wait(boxes.ChoiceAsync(step, choice))));
    }
    return result;
}

// Choices are settled before the result is persisted, so no step is stored with its choice still
// open.
void Robot::Pay(Shared<BoxResult> result) {
    _world.Wait(_world.Get<IBoxesService>().PersistAsync(Chosen(std::move(result)), false));
}

void Robot::OpenOwedBoxes() {
    IBoxesService& boxes = _world.Get<IBoxesService>();
    // Ends when the service has no more owed boxes, so it relies on the calls inside to use up the
    // one just paid. Setting and resetting the pending state must name the same box and source.
    while (const Shared<BoxResultContext> owed = _world.Wait(boxes.NextOwedAsync())) {
        _world.Wait(boxes.SetPendingAsync(owed->Result->Box->Id, owed->SourceType, ""));
        Pay(owed->Result);
        _world.Wait(boxes.ResetPendingAsync(owed->Result->Box->Id, owed->SourceType, ""));
    }
}

// Works in two passes: it empties the slots that are ready, then starts one new opening if none is
// still running.
void Robot::OpenBoxes() {
    IBoxesService& boxes = _world.Get<IBoxesService>();
    bool isBusy = false;
    for (const Shared<BoxSocket>& socket : _world.Wait(boxes.ListSocketsAsync())) {
        if (!socket->Box) continue;
        // A box without opening time is ready even though no activity was started for it. One
        // whose time ends exactly now is ready as well.
        const bool isReady =
            socket->Box->OpenTimeSeconds == 0 || (socket->Activity && socket->Activity->EndsAt <= _world.Now());
        if (isReady) {
            Pay(_world.Wait(boxes.ApplyAsync(socket->Box)));
            _world.Wait(boxes.CompleteOpenAsync(socket));
            ++_diary.Boxes;
            Did("box from a slot");
            _diary.BoxHours += socket->Box->OpenTimeSeconds / 3600.0;
        } else if (socket->Activity) {
            isBusy = true;
        }
    }
    if (isBusy) return;
    // The quickest one first.
    Shared<BoxSocket> next;
    // The sockets are listed again because the first pass may have emptied some. Among equally
    // quick boxes the first one is kept.
    for (const Shared<BoxSocket>& socket : _world.Wait(boxes.ListSocketsAsync()))
        if (socket->Box && !socket->Activity && (!next || socket->Box->OpenTimeSeconds < next->Box->OpenTimeSeconds))
            next = socket;
    if (next) _world.Wait(boxes.StartOpenAsync(next));
}

void Robot::Train() {
    IRouletteService& roulette = _world.Get<IRouletteService>();
    _world.Wait(roulette.RefreshFreeSpinAsync());
    _world.Wait(roulette.RefreshSkipTimerAsync());
    // Both conditions are asked again on each turn, since a spin uses up what it costs and may set
    // a new waiting time.
    while (_world.Player()->RouletteIndex->NextSpinAvailableAt < _world.Now() &&
           _world.Wait(roulette.HasEnoughAsync())) {
        const List<RouletteItemContext> rewards = _world.Wait(roulette.RewardsAsync());
        // Free spins are used up before dumbbells are spent.
        if (_world.Player()->RouletteIndex->FreeSpinCount > 0)
            _world.Wait(roulette.SpendFreeSpinAsync());
        else
            _world.Wait(roulette.SpendDumbbellsAsync());
        _world.Wait(_world.Get<IPilotService>().UpgradeAsync(rewards));
        _world.Wait(roulette.ApplySpinAsync());
        // Moves the clock by the time a workout takes, so later checks of timers see it.
        _world.Pass(Duration::FromSeconds(10));
        ++_diary.Workouts;
        Did("workout");
    }
}

// Takes the free deal of the day, buys others with gems, and cards when it has coins for much more.
void Robot::VisitShop() {
    if (_world.Player()->MaxCups < _world.Params().Values->Default->ShopUnlockCupsCount) return;
    IDailyService& deals = _world.Get<IDailyService>();
    for (const Shared<DailySocket>& deal : _world.Wait(deals.ListAsync())) {
        // Coins must be ten times the price: a deal for 200 is taken from 2000 coins on. For gems
        // HasPlenty decides, and a deal without a price passes the next line regardless.
        const bool isCheap =
            (deal->PriceType == PriceType::Soft && Holds(CollectableType::Soft) >= 10 * deal->PriceValue) ||
            (deal->PriceType == PriceType::Hard && HasPlenty({CollectableType::Hard, deal->PriceValue}));
        if (deal->Acquired || (deal->PriceType != PriceType::None && !isCheap)) continue;
        _world.Wait(deals.ApplyAsync(deal));
        Did("deal of the day");
    }
    BuyBoxes(CollectableType::Hard, 2);
    BuyBoxes(CollectableType::Soft, 10);
}

// The dearest one that such a currency buys, while there is enough for so many.
void Robot::BuyBoxes(CollectableType currency, int reserve) {
    // Starting from 0 with a strict comparison skips products that cost nothing in this currency,
    // and leaves boxId empty if none is found.
    Collectable price{currency, 0};
    std::string boxId;
    for (const Shared<Lumo::Product>& product : _world.Params().Store->Products) {
        if (!ProductExtensions::Has(*product, {TagType::Shop, TagType::Boxes})) continue;
        const int amount = ProductExtensions::AsSubtract(*product).Collectables.Safe(currency);
        if (amount <= price.Amount) continue;
        price.Amount = amount;
        boxId = ProductExtensions::AsSatchel(*product).Boxes.front();
    }
    // The empty id has to stop the loop, because a price of 0 would be affordable forever. With a
    // price of 100, a reserve of 2 and 350 gems, it buys at 350 and 250 and stops at 150.
    while (!boxId.empty() && Holds(currency) >= reserve * price.Amount) {
        const Shared<Properties> player = _world.Player();
        // The price and the owed box go into one save, so neither is stored without the other. Do
        // opens the box afterwards through OpenOwedBoxes.
        _world.Save(Properties::Builder(player)
                        .Collectables(player->Collectables.Decrease(CompositeCollectable{price}))
                        .OwedBox(Share(OwedBox{boxId, BoxSourceType::Store})));
        Did(currency == CollectableType::Hard ? "box for gems" : "box for coins");
    }
}

void Robot::LookAtNewCars() {
    // Copied first, because marking a car changes the player whose list is being walked.
    for (const std::string& car : std::vector<std::string>(_world.Player()->NewCars))
        _world.Wait(_world.Get<ICarService>().MarkNotNewAsync(car));
}

// The best car of each surface goes first; others only when coins are plenty, or when the last level is a day ago.
void Robot::LevelUpCars() {
    ICarService& cars = _world.Get<ICarService>();
    // One level is bought per turn, then everything is read anew, since coins, cards and the best
    // car of a surface may have changed. It ends with a turn that buys nothing.
    for (bool hasChanged = true; hasChanged;) {
        hasChanged = false;
        std::map<SurfaceType, std::pair<float, std::string>> best;
        const List<Car> owned = _world.Wait(cars.ListAsync(false));
        for (const Shared<Car>& car : owned) {
            const Surface home = _world.Wait(cars.SurfaceAsync(car));
            // Levels count from 1 and the table from 0. A surface value of 1.5 with a table score
            // of 40 gives 1.5 * (60 + 40) = 150.
            const float value =
                home.Value * float(60 + _world.Params().Cars->Base->MetaScoreByLevel[std::size_t(car->Level - 1)]);
            if (auto& champion = best[home.Type]; value > champion.first) champion = {value, car->Id};
        }
        for (const Shared<Car>& car : owned) {
            const auto details = _world.Wait(cars.DescribeLevelAsync(car));
            if (!details->Next || car->Count < details->Next->RequiresCount) continue;
            const bool isBest =
                std::ranges::any_of(best, [&](const auto& one) { return one.second.second == car->Id; });
            const Collectable price{CollectableType::Soft, details->Next->LevelUpSoftCost};
            // The wait is over after more than 18 hours, and each level bought for any car starts
            // it again.
            const bool hasWaited = _world.Age() - _paces["level of a car"].Last > Duration::FromHours(18.0);
            // The condition before the question mark is the whole of isBest or hasWaited: such a
            // car needs just the price, any other needs plenty.
            if (isBest || hasWaited ? Holds(price.Type) < price.Amount : !HasPlenty(price)) continue;
            _world.Wait(cars.LevelUpAsync(car->Id));
            ++_diary.LevelUps;
            Did("level of a car");
            hasChanged = true;
            break;
        }
    }
}

// Without an event all cars of the player compete. With one, a car must fit both its grades and
// its surfaces, where an empty list allows everything. Gives null when no car is ranked, which
// Drive passes on as a null result.
Shared<Car> Robot::BestCar(Shared<Track> track, Shared<EventContext> event) {
    ICarService& cars = _world.Get<ICarService>();
    const Shared<Event> rules = event ? _world.Wait(_world.Get<IEventsService>().FindAsync(event->Socket)) : nullptr;
    const auto allows = [](const auto& list, auto value) {
        return list.empty() || std::ranges::find(list, value) != list.end();
    };
    List<Car> allowed;
    for (const Shared<CarDetails>& details : _world.Wait(cars.ListDetailsAsync(false)))
        if (!rules || (allows(rules->AllowedGradeTypes, details->GradeType) &&
                       allows(rules->AllowedSurfaceTypes, details->SurfaceType)))
            allowed.push_back(details->Car);
    const std::vector<CarChance> ranked = _world.Wait(cars.RankAsync(allowed, track, event ? event->Chain : nullptr));
    return ranked.empty() ? nullptr : ranked.front().Car;
}

Shared<RaceResult> Robot::Drive(Shared<Track> track, Shared<EventContext> event) {
    const Shared<Car> car = BestCar(track, event);
    if (!car) return nullptr;
    _world.Wait(_world.Get<ICarService>().SelectAsync(car->Id));
    const auto base =
        Share(RaceBase{.Pilot = _world.Player()->Pilot, .Car = car, .Track = track, .EventContext = event});
    const Shared<RaceResult> result = UseNitro(_world.Wait(_world.Get<IRaceService>().SimulateAsync(base)));
    // Time passes after the simulation, so openings of boxes and waits for spins go on while the
    // robot races.
    _world.Pass(Duration::FromMinutes(RaceMinutes));
    return result;
}

// Relies on the subjects standing in order of place. From place 4 it swaps indices 3 and 2 and
// asks for place 3. A winner has nobody to pass, and is returned before a random number is drawn.
Shared<RaceResult> Robot::UseNitro(Shared<RaceResult> planned) {
    const int place = RaceResultExtensions::AsPlayerPlace(*planned);
    if (place == 1 || _random.Unit() >= NitroGain) return planned;
    List<RaceSubject> subjects = planned->Subjects;
    std::swap(subjects[std::size_t(place) - 1], subjects[std::size_t(place) - 2]);
    return _world.Wait(_world.Get<IRaceService>().AdjustAsync(
        planned, {.Subjects = std::move(subjects), .PlaceOverride = place - 1, .HasNitro = true}));
}

// Needs at least one rival, as the maximum of an empty range is undefined. If three of five rivals
// drive the same car, MostAlike[3] grows by one; Namesakes grows by at most one a race, however
// many share a name.
void Robot::Compare(const RaceResult& race) {
    std::map<std::string, int> cars, names;
    for (const Shared<RaceSubject>& subject : race.Subjects) {
        if (subject->Type != RaceSubjectType::Rival) continue;
        ++cars[subject->Car->Id];
        ++names[subject->Pilot->Name];
    }
    const auto most = [](const std::map<std::string, int>& counts) {
        return std::ranges::max(counts | std::views::values);
    };
    ++_rivals.Races;
    ++_rivals.MostAlike[std::size_t(most(cars))];
    _rivals.Namesakes += most(names) > 1;
}

void Robot::Remember(const RaceResult& race, int place) {
    // A month is 30 days, so an age of 45 days falls under index 1. Months without a race are
    // filled in as empty entries by the resize.
    const std::size_t month = std::size_t(_world.Age().TotalDays() / 30.0);
    if (_past.Months.size() <= month) _past.Months.resize(month + 1);
    ++_past.Months[month].Races;
    _past.Months[month].Won += place == 1;
    const int score = race.Subjects[std::size_t(place) - 1]->DisplayMetaScore;
    _past.Months[month].Warnings +=
        RaceRules::IsPilotTooWeak(score, *race.Race->Pool, *_world.Params().Values->Default);

    std::string surfaces;
    // Builds a text from each surface and where it ends, to two decimals, so roads that differ by
    // less can count as the same.
    for (const RawSurface& span : RawSurfaceExtensions::AsOrderedSurfaces(*race.Race->Track))
        surfaces += Engine::Format("{0} {1:F2}, ", span.Type, span.EndsAt);
    std::vector<std::string>& last = _roads[race.Race->Track->TrackId()];
    ++_past.Races;
    // The search comes before the new road is added, or each road would be found as known. The
    // last three roads of each track are kept.
    _past.KnownRoads += std::ranges::find(last, surfaces) != last.end();
    last.push_back(surfaces);
    if (last.size() > 3) last.erase(last.begin());
}

void Robot::Race() {
    IBoxesService& boxes = _world.Get<IBoxesService>();
    const auto sockets = _world.Wait(boxes.ListSocketsAsync());
    // Looked at before the race, because a box won in it could take the last free slot.
    if (std::ranges::none_of(sockets, [](const auto& socket) { return socket->Empty(); })) ++_diary.RacesWithoutBoxRoom;
    const Shared<RaceResult> result = Drive(_world.Wait(_world.Get<ITracksService>().CurrentTrackAsync()), nullptr);
    _world.Wait(_world.Get<IRaceService>().PersistAsync(result));
    // The rewards show a box that the race has brought; a later race would call it new again.
    for (const Shared<BoxSocket>& socket : _world.Wait(boxes.ListSocketsAsync()))
        if (!socket->Viewed) _world.Wait(boxes.ViewAsync(socket));
    Compare(*result);
    ++_diary.Races;
    Did("race");
    const int place = RaceResultExtensions::AsPlayerPlace(*result);
    ++_diary.Places[std::size_t(place)];
    Remember(*result, place);
    // The last checkpoint holds the finishing time. If the subjects finish between 92 and 97.5
    // seconds, RaceSeconds grows by the 92 of the fastest, whoever that is, and Spread by 5.5.
    const auto [first, last] = std::ranges::minmax(
        result->Subjects | std::views::transform([](const auto& car) { return car->CheckPoints.back().Time; }));
    _diary.RaceSeconds += first;
    _diary.Spread += last - first;
}

}
