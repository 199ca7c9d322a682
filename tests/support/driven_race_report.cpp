#include "support/driven_race_report.h"

#include <gtest/gtest.h>

#include <ostream>
#include <set>

#include "engine/core/format.h"
#include "model/progress.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/driving/car_path_finder.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

constexpr double LongestRace = 90.0;  // seconds
constexpr double LongestRoll = 10.0;  // behind the finish
constexpr float RoadEdge = 1.6f;      // from the middle
constexpr float Fall = 1.0f;          // below the road, or above it

// The tracks of events have no surfaces of their own: each borrows those of another one.
const Shared<ParamsWrapper>& ParamsWithAllSurfaces() {
    static const Shared<ParamsWrapper> params = [] {
        RacesWrapper races = *DrivenRace::GameParams()->Races;
        std::size_t donorIndex = 0;
        for (Shared<Track>& track : races.Tracks) {
            if (!TrackExtensions::DynamicSurfaces(*track)) continue;
            const Track& donor = *races.Tracks[donorIndex += 50];
            track = Track::Builder(track)
                        .PoolId(donor.PoolId)
                        .PlainSurfaces(donor.PlainSurfaces)
                        .OffRoadSurfaces(donor.OffRoadSurfaces)
                        .IcySurfaces(donor.IcySurfaces)
                        .RainySurfaces(donor.RainySurfaces)
                        .Build();
        }
        return ParamsWrapper::Builder(DrivenRace::GameParams()).Races(Share(races)).Build();
    }();
    return params;
}

// The track as it is for the player's race of that number there.
const Track& TrackOfRace(const std::string& trackId, int race) {
    const List<Track>& tracks = ParamsWithAllSurfaces()->Races->Tracks;
    const auto find = [&tracks](const std::string& id) {
        return std::ranges::find(tracks, id, [](const Shared<Track>& track) { return track->IndexedTrackId; });
    };
    const auto ofRace = find(trackId + ":" + std::to_string(race));
    return ofRace != tracks.end() ? **ofRace : **find(trackId);
}

}

std::vector<std::string> DrivenRaceReport::RacedTracks() {
    std::vector<std::string> ids;
    for (const Shared<Track>& track : DrivenRace::GameParams()->Races->Tracks)
        if (!track->RequiredRaceIndex()) ids.push_back(track->IndexedTrackId);
    return ids;
}

std::vector<std::string> DrivenRaceReport::RacedLayouts() {
    std::vector<std::string> ids = RacedTracks();
    std::set<std::string> layouts;
    std::erase_if(ids, [&layouts](const std::string& id) {
        return !layouts.insert(TrackExtensions::AsBaseTrackId({.IndexedTrackId = id})).second;
    });
    return ids;
}

void DrivenRaceReport::DriveOn(const std::string& trackId, int races, bool isBalanced) {
    static const std::vector<std::string> cars{"pepper", "tractor", "mitten",    "frog",
                                               "meteor", "badger",  "monowheel", "shark"};
    // Another car begins on each track, so that a single round has them all, too.
    const int firstCar = _firstCar++;
    for (int i = 0; i < races; ++i) {
        const Track& track = TrackOfRace(trackId, i);
        const TrackPool& pool = **std::ranges::find(ParamsWithAllSurfaces()->Races->Pools, track.PoolId,
                                                    [](const Shared<TrackPool>& one) { return one->Id; });
        DrivenRace race({.TrackId = track.IndexedTrackId,
                         .CarId = cars[std::size_t(firstCar + i) % cars.size()],
                         .CarLevel = std::clamp(pool.RequiredCarLevel + i % 3 - 1, 1, 13),
                         .Skill = pool.AvgRequiredBaseMetaScore() * (0.8f + 0.1f * float(i % 5)),
                         .RaceIndex = 3 + i,
                         .UseDynamicBalance = isBalanced,
                         .IsReal = true,
                         .Params = ParamsWithAllSurfaces()});
        Drive(race);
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

    float before = 0.0f;
    for (std::size_t i = 0; i < race.Finishers().size(); ++i) {
        const DrivenCar& car = race.Finishers()[i];
        EXPECT_EQ(car.Place, int(i) + 1) << car.CarId << " is told a wrong place";
        EXPECT_GE(car.Time, before) << car.CarId << " is told a wrong time";
        before = car.Time;
        _arrivals.push_back({race.Track().TrackId(), car});
    }
}

// The planned winner, planned and driven; how late cars are, in the middle and at worst; places as planned.
std::string DrivenRaceReport::Summary(const Filter& isMeant) const {
    std::vector<float> delays;
    float planned = 0.0f;
    float driven = 0.0f;
    int winners = 0;
    int places = 0;
    for (const Arrival& arrival : _arrivals) {
        if (!isMeant(arrival)) continue;
        delays.push_back(arrival.Delay());
        places += arrival.Car.Place == arrival.Car.PlannedPlace;
        if (arrival.Car.PlannedPlace != 1) continue;
        planned += arrival.Car.PlannedTime;
        driven += arrival.Car.Time;
        ++winners;
    }
    if (delays.empty()) return " - | - | - | - |";
    std::ranges::sort(delays);
    const float worst = std::ranges::max(delays, {}, [](float delay) { return std::fabs(delay); });
    return Format(" {0:F2} / {1:F2} | {2:F2} | {3:F2} | {4:F0} % |", planned / float(winners), driven / float(winners),
                  delays[delays.size() / 2], worst, 100.0f * float(places) / float(delays.size()));
}

void DrivenRaceReport::Write(std::ostream& out, const DrivenRaceReport& balanced, const DrivenRaceReport& free) {
    out << "| | winner, planned / driven | median delay | worst | places as planned "
           "| without balance: winner | median | worst | places |\n|---|---|---|---|---|---|---|---|---|\n";
    const auto writeRow = [&](const std::string& name, const Filter& isMeant) {
        out << "| " << name << " |" << balanced.Summary(isMeant) << free.Summary(isMeant) << "\n";
    };
    for (const std::string& track : RacedTracks())
        writeRow(track, [&](const Arrival& arrival) { return arrival.TrackId == track; });
    for (const MechanicsType mechanics : {MechanicsType::Simple, MechanicsType::Accumulator, MechanicsType::Infinity})
        writeRow(EnumText(mechanics), [&](const Arrival& arrival) { return arrival.Car.Mechanics == mechanics; });
    writeRow("all", [](const Arrival&) { return true; });
}
