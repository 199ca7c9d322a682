#include "support/driven_race.h"

#include <gtest/gtest.h>

#include "data_rules/game_data.h"
#include "engine/core/random.h"
#include "model/progress.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/default_cards_service.h"
#include "race_engine/tracks/default_road_builder_service.h"
#include "race_engine/tracks/shared_track_assets_service.h"
#include "support/test_cars.h"
#include "support/test_tracks.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tumble;

namespace {

int IndexOf(const List<Track>& tracks, const std::string& id) {
    const auto found = std::ranges::find(tracks, id, [](const Shared<Track>& track) { return track->IndexedTrackId; });
    if (found == tracks.end()) throw ArgumentException("There is no track " + id, "id");
    return int(found - tracks.begin());
}

}

struct DrivenRace::Services {
    explicit Services(Shared<ParamsWrapper> params) : Race(std::move(params)) {}
    Tavren::Services::RaceWorld Race;
    TestTracks Tracks;
    TestCars Cars{*Race.Params.Params};
    Tavren::Services::DefaultCardsService Cards{Race.Params};
    Tavren::Services::DefaultRoadBuilderService Roads;
};

const Shared<ParamsWrapper>& DrivenRace::GameParams() {
    static const Shared<ParamsWrapper> params = Tavren::Data::ReadGameData("assets/params").Params;
    return params;
}

DrivenRace::DrivenRace(DrivenRaceOptions options)
    : _services(std::make_unique<Services>(options.Params ? options.Params : GameParams())) {
    SharedRandom::Seed(options.RaceIndex);
    Tavren::Services::RaceWorld& race = _services->Race;
    const ParamsWrapper& params = *race.Params.Params;
    race.Progress.UnlockedRivals.clear();
    for (const Shared<League>& league : params.Progress->Leagues)
        std::ranges::copy(league->UnlocksCars, std::back_inserter(race.Progress.UnlockedRivals));
    _services->Cars.AreReal = options.IsReal;
    if (options.IsReal) {
        static const std::vector<std::string> templates = Templates::AllPaths();
        std::erase_if(race.Progress.UnlockedRivals,
                      [](auto& id) { return std::ranges::find(templates, "cars/" + id) == templates.end(); });
    }
    race.User.Set(Properties::Builder().RaceIndex(Share(RaceIndex{.Base = options.RaceIndex})).Build());
    Tavren::Services::RaceOptions raceOptions;
    if (options.Alone) {
        raceOptions.OptionalRivalsCount = 0;
        raceOptions.OptionalDuel = false;
    }
    _result = options.Result ? options.Result
                             : race.Simulate(race.Base(IndexOf(params.Races->Tracks, options.TrackId), options.Skill,
                                                       options.CarId.c_str(), options.CarLevel),
                                             raceOptions);

    Manager = Copy<Race_Manager>(Templates::Load("race/RaceEngine"));
    Manager->FinalPlacingActive = options.FinalPlacing;
    Manager->UnsafeTrack = _result->Race->Track;
    for (const Shared<RaceSubject>& subject : _result->Subjects) {
        if (subject->Type == RaceSubjectType::Player)
            Manager->UnsafePlayerSubject = subject;
        else
            Manager->UnsafeRivalSubjects.push_back(subject);
    }
    Manager->UnsafeCarAssetsService = &_services->Cars;
    Manager->UnsafeTrackAssetsService = &_services->Tracks;
    if (options.IsReal) {
        Manager->UnsafeTrackAssetsService =
            &SceneObject::Create("TrackAssets")->Add<Tavren::Services::SharedTrackAssetsService>();
        Manager->DefaultRoadBuilderService = &_services->Roads;
    }
    Manager->UnsafeCardsService = &_services->Cards;
    Manager->UnsafeParamsService = &race.Params;
    Manager->UnsafeCarService = &race.Cars;
    Manager->DefaultLoggerService = &race.Logger;
    Manager->CarFinishedListener().Subscribe([this](const CarRenderResultContext& finish) {
        const RaceSubject& subject = *finish.RaceSubject;
        const CarLevel& level = *CarExtensions::FindAnyLevel(_services->Cars.Levels, subject.Car->Id);
        _finishers.push_back({.CarId = subject.Car->Id,
                              .Mechanics = level.MechanicsType,
                              .Home = CarExtensions::AsMainSurface(level),
                              .IsPlayer = finish.Player,
                              .PlannedPlace = subject.ResultPlace,
                              .Place = finish.Place + 1,
                              .PlannedTime = subject.CheckPoints.back().Time,
                              .Time = finish.RaceTimeSeconds});
    });

    RaceData data{.Track = _result->Race->Track,
                  .CarCount = CarCount(),
                  .Duel = _result->Race->Duel,
                  .UseDynamicBalance = options.UseDynamicBalance,
                  .StartPlace = options.Alone ? 1 : _result->Race->PlayerStartPlace};
    for (const RaceScenarioStep& step : _result->Race->Scenario->SimpleSteps)
        data.RacePlacesStats.push_back({step.TargetPlace, step.StartPercent});
    Start = Manager->StartRace(std::move(data));
}

DrivenRace::~DrivenRace() = default;

void DrivenRace::Countdown() {
    World.Until(Start);
}

void DrivenRace::Finish() {
    World.RunUntil([this] { return int(_finishers.size()) == CarCount(); }, 90.0);
}
