#include "support/driven_race_report.h"

#include <gtest/gtest.h>

#include <ostream>
#include <set>

#include "engine/core/format.h"
#include "race_engine/car_controller.h"
#include "race_engine/car_main_script.h"
#include "race_engine/car_path_finder.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

constexpr double LongestRace = 90.0;  // seconds
constexpr double LongestRoll = 10.0;  // behind the finish
constexpr float RoadEdge = 1.6f;      // from the middle
constexpr float Fall = 1.0f;          // below the road, or above it

// The tracks of events have no surfaces of their own: they borrow some, here always the same.
const Shared<ParamsWrapper>& ParamsWithAllSurfaces() {
    static const Shared<ParamsWrapper> params = [] {
        RacesWrapper races = *DrivenRace::GameParams()->Races;
        const Shared<Track> donor = races.Tracks.front();
        for (Shared<Track>& track : races.Tracks)
            if (TrackExtensions::DynamicSurfaces(*track))
                track = Track::Builder(track)
                            .PoolId(donor->PoolId)
                            .PlainSurfaces(donor->PlainSurfaces)
                            .OffRoadSurfaces(donor->OffRoadSurfaces)
                            .IcySurfaces(donor->IcySurfaces)
                            .RainySurfaces(donor->RainySurfaces)
                            .Build();
        return ParamsWrapper::Builder(DrivenRace::GameParams()).Races(Share(races)).Build();
    }();
    return params;
}

std::string MedianAndWorst(std::vector<float> delays) {
    if (delays.empty()) return "-";
    std::ranges::sort(delays);
    const float worst = std::ranges::max(delays, {}, [](float delay) { return std::fabs(delay); });
    return Format("{0:F2} / {1:F2}", delays[delays.size() / 2], worst);
}

}

void DrivenRaceReport::Drive(DrivenRace& race) {
    race.Countdown();
    SCOPED_TRACE(race.Track().IndexedTrackId + " with " + race.Manager->UnsafePlayerSubject->Car->Id);
    float aside = 0.0f;
    float height = 0.0f;
    const double start = Time::Game();
    while (int(race.Finishers().size()) < race.CarCount() && Time::Game() < start + LongestRace) {
        race.World.Frames();
        for (const auto& car : race.Cars()) {
            const Tumble::CarPathFinder& driver = *car->CarPathFinder;
            aside = std::max(aside, std::fabs(driver.CarRoadXOffset()));
            const Vector3 road = driver.GetSampleByPercent(driver.Current_Percent()).Position;
            height = std::max(height, std::fabs(car->Object().Position().Y - road.Y));
        }
    }
    EXPECT_EQ(int(race.Finishers().size()), race.CarCount()) << "somebody is stuck";
    EXPECT_LT(aside, RoadEdge) << "somebody left the road";
    EXPECT_LT(height, Fall) << "somebody fell or flew";
    const auto stands = [](const auto& car) { return !car->CarController->Enabled(); };
    const double end = Time::Game() + LongestRoll;
    while (!std::ranges::all_of(race.Cars(), stands) && Time::Game() < end)
        race.World.Frames();
    EXPECT_TRUE(std::ranges::all_of(race.Cars(), stands)) << "somebody never stops behind the finish";

    ++_races;
    float before = 0.0f;
    for (std::size_t i = 0; i < race.Finishers().size(); ++i) {
        const DrivenCar& car = race.Finishers()[i];
        EXPECT_EQ(car.Place, int(i) + 1) << car.CarId << " is told a wrong place";
        EXPECT_GE(car.Time, before) << car.CarId << " is told a wrong time";
        before = car.Time;
        _delays.push_back(
            {TrackExtensions::AsBaseTrackId(race.Track()), car.Mechanics, car.Home, car.Time - car.PlannedTime});
        if (car.Place != car.PlannedPlace) continue;
        ++_places;
        _players += car.IsPlayer;
        _winners += car.Place == 1;
    }
}

float DrivenRaceReport::WorstDelay() const {
    float worst = 0.0f;
    for (const Delay& delay : _delays)
        worst = std::max(worst, std::fabs(delay.Seconds));
    return worst;
}

void DrivenRaceReport::Write(std::ostream& out, const std::string& title) const {
    out << Format("{0}: {1} races; as planned: {2:F1} % of places, {3:F1} % of players, {4:F1} % of winners\n", title,
                  _races, 100.0f * PlacesAsPlanned(), 100.0f * PlayersAsPlanned(), 100.0f * WinnersAsPlanned());
    const auto of = [this](auto isMeant) {
        std::vector<float> delays;
        for (const Delay& delay : _delays)
            if (isMeant(delay)) delays.push_back(delay.Seconds);
        return MedianAndWorst(std::move(delays));
    };
    std::set<std::string> layouts;
    std::set<MechanicsType> mechanics;
    std::set<SurfaceType> homes;
    for (const Delay& delay : _delays) {
        layouts.insert(delay.Layout);
        mechanics.insert(delay.Mechanics);
        homes.insert(delay.Home);
    }

    out << "Seconds later than planned, median / worst\n| track | all |";
    for (const MechanicsType each : mechanics)
        out << " " << EnumText(each) << " |";
    out << "\n|---|---|";
    for (std::size_t i = 0; i < mechanics.size(); ++i)
        out << "---|";
    out << "\n";
    const auto writeRow = [&](const std::string& name, auto isMeant) {
        out << "| " << name << " | " << of(isMeant) << " |";
        for (const MechanicsType each : mechanics)
            out << " " << of([&](const Delay& delay) { return delay.Mechanics == each && isMeant(delay); }) << " |";
        out << "\n";
    };
    for (const std::string& layout : layouts)
        writeRow(layout, [&](const Delay& delay) { return delay.Layout == layout; });
    for (const SurfaceType home : homes)
        writeRow("cars at home on " + EnumText(home), [&](const Delay& delay) { return delay.Home == home; });
    writeRow("all", [](const Delay&) { return true; });
}

DrivenRaceReport DrivenRaceReport::OfEveryLayout(int racesOnEach, bool isBalanced) {
    const std::vector<std::string> cars{"pepper", "tractor", "mitten",    "frog",
                                        "meteor", "badger",  "monowheel", "shark"};
    DrivenRaceReport report;
    std::set<std::string> layouts;
    int count = 0;
    for (const Shared<Track>& track : ParamsWithAllSurfaces()->Races->Tracks) {
        if (track->RequiredRaceIndex() || !layouts.insert(TrackExtensions::AsBaseTrackId(*track)).second) continue;
        for (int i = 0; i < racesOnEach; ++i) {
            // Further on by one on each layout, so that a single round has them all, too.
            const std::string& car = cars[std::size_t(i + int(layouts.size())) % cars.size()];
            ++count;
            DrivenRace race({.TrackId = track->IndexedTrackId,
                             .CarId = car,
                             .CarLevel = 1 + count % 10,
                             .Skill = 10.0f + float(count % 7) * 15.0f,
                             .RaceIndex = 3 + count,
                             .UseDynamicBalance = isBalanced,
                             .IsReal = true,
                             .Params = ParamsWithAllSurfaces()});
            report.Drive(race);
        }
    }
    return report;
}
