#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "engine/core/format.h"
#include "race_engine/car_main_script.h"
#include "race_engine/car_path_finder.h"
#include "support/driven_race.h"

using namespace Tavren::Models;

namespace {

// How driven races compare with their plans.
class Statistics {
public:
    void Add(const DrivenRace& race) {
        ++_races;
        for (const DrivenCar& car : race.Finishers()) {
            ++_cars;
            const float delay = car.Time - car.PlannedTime;
            _delays["track " + TrackExtensions::AsBaseTrackId(race.Track())].push_back(delay);
            _delays["mechanics " + Engine::EnumText(car.Mechanics)].push_back(delay);
            if (car.Place != car.PlannedPlace) continue;
            ++_places;
            _players += car.IsPlayer;
            _winners += car.Place == 1;
        }
    }
    float PlacesAsPlanned() const { return float(_places) / float(_cars); }
    float WinnersAsPlanned() const { return float(_winners) / float(_races); }
    float WorstDelay() const {
        float worst = 0.0f;
        for (const auto& [name, delays] : _delays)
            for (const float delay : delays)
                worst = std::max(worst, std::fabs(delay));
        return worst;
    }

    void Write(std::ostream& out, const std::string& title) {
        out << Engine::Format(
            "{0}: {1} races; {2:F1} % of places, {3:F1} % of players and {4:F1} % of winners as planned\n", title,
            _races, 100.0f * PlacesAsPlanned(), 100.0f * float(_players) / float(_races), 100.0f * WinnersAsPlanned());
        for (auto& [name, delays] : _delays) {
            std::ranges::sort(delays);
            const float worst = -delays.front() > delays.back() ? delays.front() : delays.back();
            out << Engine::Format("| {0} | {1} cars | median {2:F2} s | worst {3:F2} s |\n", name, delays.size(),
                                  delays[delays.size() / 2], worst);
        }
    }

private:
    int _races = 0;
    int _cars = 0;
    int _places = 0;
    int _players = 0;
    int _winners = 0;
    std::map<std::string, std::vector<float>> _delays;  // seconds later than planned
};

// On every layout with a car of every home surface. The figures are written into build/reports/driven_races.txt.
TEST(DrivenRaces, GoAsPlannedFromTheGridToTheLastFinish) {
    const char* cars[] = {"pepper", "badger", "mitten", "frog", "meteor", "tractor", "monowheel", "shark"};
    std::filesystem::create_directories("build/reports");
    std::ofstream report("build/reports/driven_races.txt");
    int count = 0;
    for (const bool isBalanced : {true, false}) {
        Statistics statistics;
        std::set<std::string> layouts;
        for (const Shared<Track>& track : DrivenRace::GameParams()->Races->Tracks) {
            if (TrackExtensions::DynamicSurfaces(*track) || track->RequiredRaceIndex()) continue;
            if (!layouts.insert(TrackExtensions::AsBaseTrackId(*track)).second) continue;
            for (int home = 0; home < 4; ++home, ++count) {
                DrivenRace race({.TrackId = track->IndexedTrackId,
                                 .CarId = cars[home + count / 4 % 2 * 4],
                                 .CarLevel = 1 + count % 10,
                                 .Skill = 10.0f + float(count % 7) * 15.0f,
                                 .RaceIndex = 3 + count,
                                 .UseDynamicBalance = isBalanced});
                race.Countdown();
                float furthest = 0.0f;
                while (int(race.Finishers().size()) < race.CarCount()) {
                    race.World.Frames();
                    for (const auto& car : race.Manager->CarsInRace())
                        furthest = std::max(furthest, std::fabs(car->CarPathFinder->CarRoadXOffset()));
                    ASSERT_LT(Engine::Time::Game(), 90.0) << track->IndexedTrackId << ": somebody is stuck";
                }
                EXPECT_LT(furthest, 1.5f) << track->IndexedTrackId << ": somebody left the road";
                for (std::size_t i = 0; i < race.Finishers().size(); ++i)
                    EXPECT_EQ(race.Finishers()[i].Place, int(i) + 1);
                statistics.Add(race);
            }
        }
        statistics.Write(report, isBalanced ? "With dynamic balance" : "Without");
        EXPECT_GT(statistics.PlacesAsPlanned(), 0.9f);
        EXPECT_GT(statistics.WinnersAsPlanned(), 0.9f);
        EXPECT_LT(statistics.WorstDelay(), isBalanced ? 1.0f : 2.0f);
    }
}

}
