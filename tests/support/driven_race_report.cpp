#include "support/driven_race_report.h"

#include <gtest/gtest.h>

#include <ostream>
#include <set>

#include "engine/core/format.h"
#include "race_engine/car_main_script.h"
#include "race_engine/car_path_finder.h"

using namespace Tavren::Models;

namespace {
float WorstOf(const std::vector<float>& delays) {
    return std::ranges::max(delays, {}, [](float delay) { return std::fabs(delay); });
}
}

void DrivenRaceReport::Add(const DrivenRace& race) {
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

float DrivenRaceReport::WorstDelay() const {
    float worst = 0.0f;
    for (const auto& [name, delays] : _delays)
        worst = std::max(worst, std::fabs(WorstOf(delays)));
    return worst;
}

void DrivenRaceReport::Write(std::ostream& out, const std::string& title) const {
    out << Engine::Format("{0}: {1} races; as planned: {2:F1} % of places, {3:F1} % of players, {4:F1} % of winners\n",
                          title, _races, 100.0f * PlacesAsPlanned(), 100.0f * PlayersAsPlanned(),
                          100.0f * WinnersAsPlanned());
    for (auto [name, delays] : _delays) {
        std::ranges::sort(delays);
        out << Engine::Format("| {0} | {1} cars | median {2:F2} s | worst {3:F2} s |\n", name, delays.size(),
                              delays[delays.size() / 2], WorstOf(delays));
    }
}

DrivenRaceReport DrivenRaceReport::OfEveryLayout(const std::vector<std::string>& cars, bool isBalanced) {
    DrivenRaceReport report;
    std::set<std::string> layouts;
    int count = 0;
    for (const Shared<Track>& track : DrivenRace::GameParams()->Races->Tracks) {
        if (TrackExtensions::DynamicSurfaces(*track) || track->RequiredRaceIndex()) continue;
        if (!layouts.insert(TrackExtensions::AsBaseTrackId(*track)).second) continue;
        for (const std::string& car : cars) {
            ++count;
            DrivenRace race({.TrackId = track->IndexedTrackId,
                             .CarId = car,
                             .CarLevel = 1 + count % 10,
                             .Skill = 10.0f + float(count % 7) * 15.0f,
                             .RaceIndex = 3 + count,
                             .UseDynamicBalance = isBalanced});
            race.Countdown();
            float furthest = 0.0f;
            while (int(race.Finishers().size()) < race.CarCount() && Engine::Time::Game() < 90.0) {
                race.World.Frames();
                for (const auto& each : race.Manager->CarsInRace())
                    furthest = std::max(furthest, std::fabs(each->CarPathFinder->CarRoadXOffset()));
            }
            EXPECT_EQ(int(race.Finishers().size()), race.CarCount()) << track->IndexedTrackId << ": somebody is stuck";
            EXPECT_LT(furthest, 1.6f) << track->IndexedTrackId << ": somebody left the road";
            for (std::size_t i = 0; i < race.Finishers().size(); ++i)
                EXPECT_EQ(race.Finishers()[i].Place, int(i) + 1) << track->IndexedTrackId;
            report.Add(race);
        }
    }
    return report;
}
