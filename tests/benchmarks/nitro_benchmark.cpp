/*
 * Drives planned races with physics and prints, for each stage of a career, how much the use of
 * nitro and the choice of car change the result. PlanRaces lets a robot play through the career
 * and, at chosen races, has PlanNext simulate the race with the best and the worst scoring car.
 * Drive runs such a plan with a Thumb pressing nitro in one Style and sums it up in an Outcome.
 * The benchmark compares the styles with an untouched run of the same plan and repeat, and gathers
 * the means in a Table.
 */
#include <benchmark/benchmark.h>

#include <iostream>

#include "engine/core/format.h"
#include "model/scores.h"
#include "model/values.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/car_turns_detector.h"
#include "robot_player/robot.h"
#include "services/garage/car_service.h"
#include "services/race/race_service.h"
#include "services/tracks/tracks_service.h"
#include "support/driven_race.h"

// Whether races are the player's: those of somebody's first half year, driven by nobody's hand, with nitro used in
// several ways, and with the wrong car.

using namespace Tavren;
using namespace Tavren::Models;

namespace {

// Held: whenever it is full, until it is empty. LetGo: the same, but only up to half distance. Taps: three short ones a
// second.
enum class Style { Untouched, Held, LetGo, Taps, Straights };

struct Stage {
    const char* Name;
    int FromRace;  // of the player's career
    int ToRace;
    int Every;    // one race of so many
    int Repeats;  // with other chances on the road
};
// ToRace itself is not included. Every thins out the long stages: 8 to 110 in steps of 3 gives 34
// races, 480 to 1400 in steps of 24 gives 39. The first stage has one race and makes up for it
// with 16 repeats.
constexpr std::array Stages{Stage{"the first race", 0, 1, 1, 16}, Stage{"races 2 to 8", 1, 8, 1, 6},
                            Stage{"the first week", 8, 110, 3, 1}, Stage{"two months", 110, 480, 10, 1},
                            Stage{"half a year", 480, 1400, 24, 1}};

struct PlannedRace {
    Shared<RaceResult> BestCar;
    Shared<RaceResult> WrongCar;  // null: the player has only one
};

PlannedRace PlanNext(Robot::RobotWorld& world) {
    const Shared<Track> track = world.Wait(world.Get<Services::ITracksService>().CurrentTrackAsync());
    const Shared<Properties> player = world.Player();
    const CarsWrapper& cars = *world.Params().Cars;
    // A car's worth depends on the track, so it is scored on the surfaces of this very race and
    // with the player's pilot.
    const auto score = [&](const Shared<Car>& car) {
        const CarLevel& level = *CarExtensions::FindLevel(cars.Levels, car->Id, car->Level);
        const Surfaces surfaces(level, *track, cars.Base->BaseBuffFactor, 0.0f);
        return Scores(surfaces, *player->Pilot, level, *cars.Base).ResultMetaScore();
    };
    const auto plan = [&](const Shared<Car>& car) {
        return world.Wait(world.Get<Services::IRaceService>().SimulateAsync(
            Share(RaceBase{.Pilot = player->Pilot, .Car = car, .Track = track})));
    };
    // Among equal scores minmax_element gives the first car as worst and the last as best, so the
    // two coincide only when there is a single car. The player needs at least one, as both are
    // dereferenced.
    const auto [worst, best] = std::ranges::minmax_element(player->Cars, {}, score);
    return {plan(*best), worst == best ? nullptr : plan(*worst)};
}

std::vector<PlannedRace> PlanRaces(const Stage& stage) {
    Robot::RobotWorld world(DrivenRace::GameParams());
    Robot::Robot robot(world);
    std::vector<PlannedRace> races;
    for (int race = 0; race < stage.ToRace; ++race) {
        // Planned before the robot plays this race, so the plan sees the player as at its start.
        // With FromRace 8 and Every 3, races 8, 11, 14 and so on are kept; the others are played
        // just to move the career on.
        if (race >= stage.FromRace && (race - stage.FromRace) % stage.Every == 0) races.push_back(PlanNext(world));
        robot.Play(1);
        // Ten races at first, then eight a day.
        if (race >= 10 && race % 2 == 0) world.Pass(Engine::Duration::FromHours(6));
    }
    return races;
}

// Uses nitro as the button gives it.
class Thumb {
public:
    explicit Thumb(Style style) : _style(style) {}

    // Call it before the frame it is meant for. The decision uses the charge that the last step
    // left; only then is the charge moved on.
    void Step(DrivenRace& race, float seconds) {
        const BaseValuesWrapper& values = *DrivenRace::GameParams()->Values->Default;
        _time += seconds;
        const bool isPressed = WantsNitro(race);
        // Letting go ends the lock that an emptied charge sets below. Without the lock, a press
        // that outlasts the charge would start nitro again by itself.
        _hasLetGo &= isPressed;
        const bool isHeld = isPressed && !_hasLetGo;
        if (std::exchange(_isHeld, isHeld) != isHeld)
            isHeld ? race.Manager->StartPlayerNitro(false) : race.Manager->StopPlayerNitro();
        // Holding empties a full charge in NitroValueSeconds, and not holding fills an empty one
        // in NitroRefreshSeconds. If the first were 2 seconds, a step of 0.02 would take away
        // 0.01.
        _charge = Engine::Clamp01(
            _charge + seconds / (isHeld ? -float(values.NitroValueSeconds) : float(values.NitroRefreshSeconds)));
        // Set at zero and kept until the charge is full, which makes Held wait for a complete
        // refill. The exact comparisons with 0 and 1 rely on the clamp above.
        _fills = _charge == 0.0f || (_fills && _charge < 1.0f);
        _hasLetGo |= _charge == 0.0f;
    }

private:
    bool WantsNitro(DrivenRace& race) const {
        switch (_style) {
            case Style::Held:
                return !_fills;
            case Style::LetGo:
                return !_fills && race.Player().CarProgress() < 0.5f;
            case Style::Taps:
                // Down for the first half of each third of a second: at 0.40 the remainder is 0.07
                // and the button is down, at 0.55 it is 0.22 and up. _fills is not asked, so taps
                // also use a partly filled charge.
                return std::fmod(_time, 1.0f / 3.0f) < 1.0f / 6.0f;
            case Style::Straights:
                return !_fills && !race.Player().CarTurnsDetector->TurnAhead();
            default:
                return false;
        }
    }

    Style _style;
    float _time = 0.0f;
    float _charge = 1.0f;
    bool _isHeld = false;
    bool _fills = false;
    bool _hasLetGo = false;  // an empty button waits for the next press
};

struct Outcome {
    int Place = 0;
    int PlannedPlace = 0;
    float Time = 0.0f;
    int AsPlanned = 0;  // cars
    int Near = 0;       // others within a second of the player at the line
    // In the last third.
    int Overtakes = 0;
    int Overtaken = 0;
};

Outcome Drive(const Shared<RaceResult>& plan, Style style, int repeat) {
    // Repeats stay below 31, so no two pairs of race and repeat share an index: race 1 with 16
    // repeats ends at 46, and race 2 starts at 62.
    DrivenRace race({.RaceIndex = plan->Race->RaceIndex * 31 + repeat,
                     .UseDynamicBalance = plan->Race->Track->UseDynamicBalance,
                     .FinalPlacing = plan->Race->Pool->Id == "greenValleyDay",
                     .IsReal = true,
                     .Result = plan});
    race.Countdown();
    Thumb thumb(style);
    Outcome outcome;
    const Tumble::CarMainScript& player = race.Player();
    // Ninety seconds of game time bound the loop, should a car never arrive.
    const double end = Engine::Time::Game() + 90.0;
    while (int(race.Finishers().size()) < race.CarCount() && Engine::Time::Game() < end) {
        // Places are compared across one frame, so going from 4 to 2 counts as two overtakes.
        const int before = player.CarPlace;
        if (player.CarProgress() < 1.0f) thumb.Step(race, Engine::Time::PhysicsStep());
        race.World.Frames();
        if (player.CarProgress() < 2.0f / 3.0f || player.CarProgress() >= 1.0f) continue;
        outcome.Overtakes += std::max(before - player.CarPlace, 0);
        outcome.Overtaken += std::max(player.CarPlace - before, 0);
    }
    for (const DrivenCar& car : race.Finishers()) {
        outcome.AsPlanned += car.Place == car.PlannedPlace;
        if (!car.IsPlayer) continue;
        outcome.Place = car.Place;
        outcome.PlannedPlace = car.PlannedPlace;
        outcome.Time = car.Time;
    }
    // Needs a second pass, as the player may cross the line after others and his time is known
    // only once the first pass is done.
    for (const DrivenCar& car : race.Finishers())
        outcome.Near += !car.IsPlayer && std::fabs(car.Time - outcome.Time) < 1.0f;
    return outcome;
}

// Means over races.
class Table {
public:
    // Finds the column by name or appends it, so columns are written in the order of their first
    // use. Each has its own count and may cover fewer races than the others. A bool goes in as 0
    // or 1, which makes its mean a share.
    void Add(std::string column, double value) {
        const auto known = std::ranges::find(_columns, column, &Column::Name);
        Column& cell = known == _columns.end() ? _columns.emplace_back(std::move(column)) : *known;
        cell.Sum += value;
        ++cell.Count;
    }
    void Write(std::ostream& out) const {
        for (const Column& column : _columns)
            out << Engine::Format("{0} {1:F2}; ", column.Name, column.Sum / column.Count);
        out << "\n";
    }

private:
    struct Column {
        explicit Column(std::string name) : Name(std::move(name)) {}
        std::string Name;
        double Sum = 0;
        int Count = 0;
    };
    std::vector<Column> _columns;
};

void DriveAsPlayersDo(benchmark::State& state) {
    for (auto _ : state) {
        const Stage& stage = Stages[std::size_t(state.range(0))];
        Table table;
        for (const PlannedRace& race : PlanRaces(stage))
            for (int repeat = 0; repeat < stage.Repeats; ++repeat) {
                const Outcome untouched = Drive(race.BestCar, Style::Untouched, repeat);
                table.Add("cars as planned", double(untouched.AsPlanned) / double(race.BestCar->Subjects.size()));
                table.Add("planned place", untouched.PlannedPlace);
                table.Add("place", untouched.Place);
                table.Add("won", untouched.Place == 1);
                for (const auto& [style, name] :
                     {std::pair(Style::Held, "nitro held"), std::pair(Style::LetGo, "let go at half distance"),
                      std::pair(Style::Taps, "taps"), std::pair(Style::Straights, "straights")}) {
                    const Outcome outcome = Drive(race.BestCar, style, repeat);
                    const std::string prefix = std::string(name) + ": ";
                    table.Add(prefix + "place", outcome.Place);
                    // Positive when nitro saved time: 61.0 untouched and 58.5 with nitro give 2.5.
                    table.Add(prefix + "seconds", untouched.Time - outcome.Time);
                    // Left out when the untouched run has already won, as there is no place to
                    // gain. For two places, an untouched 4 needs a 2 or better.
                    if (untouched.Place > 1) table.Add(prefix + "wins a place", outcome.Place < untouched.Place);
                    if (untouched.Place > 2) table.Add(prefix + "wins two", outcome.Place < untouched.Place - 1);
                    if (style != Style::Held) continue;
                    table.Add("others within a second", outcome.Near);
                    table.Add("last third: overtakes", outcome.Overtakes);
                    table.Add("is overtaken", outcome.Overtaken);
                }
                if (race.WrongCar) table.Add("wrong car: place", Drive(race.WrongCar, Style::Untouched, repeat).Place);
            }
        std::cout << stage.Name << ": ";
        table.Write(std::cout);
    }
}
BENCHMARK(DriveAsPlayersDo)->DenseRange(0, int(Stages.size()) - 1)->Unit(benchmark::kSecond)->Iterations(1);

}
