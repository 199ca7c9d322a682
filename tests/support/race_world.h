#pragma once

#include "boxes/boxes_service.h"
#include "events/events_service.h"
#include "garage/car_service.h"
#include "progress/progress_service.h"
#include "race/default_race_service.h"
#include "race/default_rivals_service.h"
#include "support/test_params.h"
#include "support/test_services.h"
#include "tracks/tracks_service.h"

// The race service over the game's rules for tracks and cars, without the rest of the game around it.
namespace Tavren::Services {

using namespace Models;

[[noreturn]] inline void FailUnused() {
    throw Engine::NotImplementedException("Races don't need this.");
}
#define UNUSED(Signature) \
    Signature override {  \
        FailUnused();     \
    }

struct RaceCars final : ICarService {
    explicit RaceCars(TestParamsService& params) : Params(params) {}
    TestParamsService& Params;
    bool IsRecommended = true;  // the selected one, on every track

    Engine::Task<Shared<CarLevelDetails>> DescribeLevelAsync(CarPtr car) override {
        const Shared<ParamsWrapper> params = Params.Current<ParamsWrapper>();
        return Share(CarLevelDetails{CarExtensions::FindLevel(params->Cars->Levels, car->Id, car->Level), nullptr});
    }
    UNUSED(Engine::Task<List<Car>> ListAsync(bool))
    UNUSED(Engine::Task<List<CarDetails>> ListDetailsAsync(bool))
    UNUSED(Engine::Task<CarPtr> FindAsync(std::string))
    UNUSED(Engine::Task<CarPtr> FindByIndexAsync(int))
    Engine::Task<std::string> TitleAsync(CarPtr car) override { return car->Id; }
    CarPtr Selected;
    Engine::Task<CarPtr> SelectedAsync() override { return Selected; }
    UNUSED(Engine::Task<> SelectAsync(std::string))
    std::vector<std::string> Acquired;
    Engine::Task<> AcquireAsync(std::string carId) override {
        Acquired.push_back(carId);
        return {};
    }
    UNUSED(Engine::Task<Shared<CarLevelUpResult>> LevelUpAsync(std::string))
    UNUSED(Engine::Task<int> LevelUpAvailableCountAsync())
    UNUSED(Engine::Task<bool> LevelUpAvailableAsync(CarPtr))
    Engine::Task<Surface> SurfaceAsync(CarPtr car) override {
        const Shared<ParamsWrapper> params = Params.Current<ParamsWrapper>();
        return Surface{CarExtensions::AsMainSurface(*CarExtensions::FindAnyLevel(params->Cars->Levels, car->Id)), 1.0f};
    }
    UNUSED(Engine::Task<std::vector<Surface>> SurfacesAsync(std::string, int))
    Engine::Task<GradeType> GradeAsync(CarPtr car) override {
        return CarExtensions::FindAnyLevel(Params.Current<ParamsWrapper>()->Cars->Levels, car->Id)->GradeType;
    }
    UNUSED(Engine::Task<> MarkNotNewAsync(std::string))
    Engine::Task<std::vector<CarChance>> RankAsync(List<Car>, Shared<Track>, Shared<Chain>) override { FailUnused(); }
    Engine::Task<bool> VerifyRecommendedAsync(std::optional<List<Car>>, Shared<Track>, Shared<Chain>) override {
        return IsRecommended;
    }
    UNUSED(Engine::Task<std::optional<std::string>> CarRewardAsync(Shared<CarPoolValue>, std::string, Engine::Random*))
};

struct RaceProgress final : IProgressService {
    std::vector<std::string> UnlockedRivals{"fox", "badger", "otter", "lynx", "heron", "moose", "raven", "walrus"};

    Engine::Task<std::vector<std::string>> ListUnlockedRivalsAsync() override { return UnlockedRivals; }
    UNUSED(Engine::Task<List<Rank>> ListRanksAsync(bool))
    UNUSED(Engine::Task<List<League>> ListLeaguesAsync())
    UNUSED(Engine::Task<List<Banner>> ListBannersAsync())
    UNUSED(Engine::Task<List<Training>> ListTrainingsAsync())
    UNUSED(Engine::Task<List<Event>> ListEventsAsync())
    UNUSED(Engine::Task<List<IUnlockable>> ListUnlockablesAsync())
    UNUSED(Engine::Task<List<ResearchEffectDetails>> ListEffectDetailsAsync(int))
    UNUSED(Engine::Task<std::vector<std::string>> ListUnlockedTracksAsync())
    UNUSED(Engine::Task<std::vector<std::string>> ListUnlockedCarsAsync(Shared<League>))
    UNUSED(Engine::Task<> UpdateMaxCupsAsync())
    UNUSED(Engine::Task<Shared<ResearchDetails>> ResearchDetailsAsync())
    UNUSED(Engine::Task<Shared<ResearchDetails>> MaxResearchDetailsAsync())
    UNUSED(Engine::Task<int> CountAvailableUnlockablesAsync())
    UNUSED(Engine::Task<Shared<IUnlockable>> ResearchAsync(std::string))
    UNUSED(Engine::Task<Shared<League>> CurrentLeagueAsync())
    Engine::Task<Shared<Rank>> CurrentRankAsync() override { return std::make_shared<const Rank>(); }
    UNUSED(Engine::Task<Shared<Rank>> RankByCupsAsync(int))
    UNUSED(Engine::Task<Shared<Rank>> RankByTrackAsync(Shared<Track>))
    UNUSED(Engine::Task<Shared<ProgressDetails>> ProgressDetailsAsync())
    UNUSED(Engine::Task<bool> HasUnlockedTab(TabType))
};

struct RaceTracks final : ITracksService {
    RaceTracks(TestParamsService& params, RaceProgress& progress) : Params(params), Progress(progress) {}
    TestParamsService& Params;
    RaceProgress& Progress;

    // An event's step, or the track's first pool.
    Engine::Task<Shared<TrackPool>> CurrentPoolAsync(Shared<Track> track, Shared<Chain> chain) override;
    // Of the best unlocked car, legendary ones aside, with a pilot as strong as the pool asks.
    Engine::Task<float> RequiredMetaScoreAsync(Shared<Track> track, Shared<TrackPool> trackPool) override;
    UNUSED(Engine::Task<List<Track>> ListAsync(bool))
    Engine::Task<Shared<Track>> CurrentTrackAsync() override { return Params.Params->Races->Tracks.at(0); }
    UNUSED(Engine::Task<Shared<Track>> TrackByMetaScoreAsync(int))
    UNUSED(Engine::Task<int> TrackIndexAsync(int))
    UNUSED(Engine::Task<Shared<Track>> ApplyDynamicSurfacesAsync(Shared<Track>, Engine::Random*))
};

struct RaceBoxes final : IBoxesService {
    int UpdatesCount = 0;
    bool IsBroken = false;

    Engine::Task<> UpdateSocketsAsync() override {
        if (IsBroken) throw Engine::IoException("The disk is full.");
        ++UpdatesCount;
        return {};
    }
    int RacesUntilBox = 1;
    Engine::Task<int> RacesUntilBoxAsync() override { return RacesUntilBox; }
    UNUSED(Engine::Task<List<Box>> ListAsync())
    UNUSED(Engine::Task<Shared<Box>> FindAsync(std::string))
    UNUSED(Engine::Task<Shared<BoxResult>> ApplyAsync(Shared<Box>, ApplyOptions))
    UNUSED(Engine::Task<> PersistAsync(Shared<BoxResult>, bool))
    UNUSED(Engine::Task<Shared<BoxResult>> DecideAsync(Shared<BoxResult>, int))
    UNUSED(Engine::Task<Shared<BoxResultContext>> NextOwedAsync())
    UNUSED(Engine::Task<> PersistOwedAsync(std::string, BoxSourceType))
    UNUSED(Engine::Task<Shared<BoxRewardStepResult>> ChoiceAsync(Shared<BoxRewardStepResult>, int))
    UNUSED(Engine::Task<Shared<BoxResult>> ApplyChoiceAsync(Shared<BoxResult>, Shared<BoxRewardStepResult>))
    std::vector<std::string> Viewed;
    Engine::Task<> ViewAsync(Shared<BoxSocket> socket) override {
        if (socket && socket->Box) Viewed.push_back(socket->Id);
        return {};
    }
    UNUSED(Engine::Task<> StartOpenAsync(Shared<BoxSocket>))
    UNUSED(Engine::Task<Shared<BoxResult>> CompleteOpenAsync(Shared<BoxSocket>))
    UNUSED(Engine::Task<Shared<IActivity>> AccelerateOpenAsync(Shared<BoxSocket>))
    List<BoxSocket> Sockets;
    Engine::Task<List<BoxSocket>> ListSocketsAsync() override { return Sockets; }
    UNUSED(Engine::Task<bool> HasPendingAsync())
    UNUSED(Engine::Task<> SetPendingAsync(std::string, BoxSourceType, std::string))
    UNUSED(Engine::Task<> ResetPendingAsync())
    UNUSED(Engine::Task<> IncrementBoxSerialNumberAsync())
    UNUSED(Engine::Task<> PersistPendingAsync())
    UNUSED(Engine::Task<Collectable> AsCollectableAsync(Shared<BoxRewardResult>))
    UNUSED(Engine::Task<BoxConvertType> AsConvertTypeAsync(Shared<BoxRewardResult>))
};

// Tests say what they need of it.
struct RaceEvents : IEventsService {
    UNUSED(Engine::Task<Shared<Event>> FindAsync(SocketPtr))
    UNUSED(Engine::Task<List<Chain>> FindChainAsync(SocketPtr))
    UNUSED(Engine::Task<Shared<Chain>> FindStepAsync(SocketPtr, bool))
    UNUSED(Engine::Task<Engine::Duration> NextTicketAfterAsync())
    UNUSED(Engine::Task<List<EventSocket>> ListActiveAsync(bool))
    UNUSED(Engine::Task<List<EventLock>> ListLockedAsync(Engine::Random*))
    UNUSED(Engine::Task<> RefreshEventsAsync(std::optional<std::string>, Engine::Random*))
    UNUSED(Engine::Task<> RefreshTicketsAsync())
    UNUSED(Engine::Task<> SpendTicketAsync())
    Engine::Task<std::pair<SocketPtr, Collectable>> ViewEventAsync(SocketPtr) override { FailUnused(); }
    UNUSED(Engine::Task<SocketPtr> RetryEventAsync(SocketPtr))
    UNUSED(Engine::Task<> UnlockEvents())
    UNUSED(Engine::Task<Shared<Track>> FindTrackAsync(Shared<Chain>))
    UNUSED(Engine::Task<Shared<EventResult>> CompleteNextAsync(Shared<EventContext>, Shared<RaceResult>, bool))
    UNUSED(Shared<EventReward> FindLastReward(const Event&))
    UNUSED(Engine::Task<bool> HasDiceEventActive())
    UNUSED(Engine::Task<SocketPtr> FindTutorialSocketAsync())
    UNUSED(Engine::Task<> StartTutorialEventAsync())
};
#undef UNUSED

struct RaceWorld {
    explicit RaceWorld(Shared<ParamsWrapper> params = TestParams()) : Params(std::move(params)) {}

    // A race of a car, with a pilot of one skill for all surfaces. Tracks count from 0, in the order of the parameters.
    Shared<RaceBase> Base(int track = 0, float skill = 12.0f, const char* carId = "fox", int level = 1) const;
    // Works it out at once.
    Shared<RaceResult> Simulate(Shared<RaceBase> raceBase, RaceOptions options = {});

    TestParamsService Params;
    TestUserService User;
    TestLogger Logger;
    TestSerializeService Serializer;
    TestAnalytics Analytics;
    RaceCars Cars{Params};
    RaceProgress Progress;
    RaceTracks Tracks{Params, Progress};
    RaceBoxes Boxes;
    DefaultRivalsService Rivals{User, Params, Logger, Progress};
    DefaultRaceService Races{User, Params, Cars, Logger, Serializer, Rivals, Tracks, Boxes, Analytics};
};

}
