/*
 * Surrounds the default race and rivals services with small fakes, so that a race can be worked
 * out in a test. The fakes answer from the test parameters or from public fields that a test sets
 * beforehand, and some note calls for it to read afterwards. Calls that races have no use for
 * throw, which shows at once when a service starts to depend on more. RaceWorld owns all the parts
 * it wires together; Base prepares a race and Simulate runs it.
 */
#pragma once

#include "model/box_result.h"
#include "model/race.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/race/default_race_service.h"
#include "services/race/default_rivals_service.h"
#include "services/tracks/tracks_service.h"
#include "support/test_params.h"
#include "support/test_services.h"

// The race service over the game's rules for tracks and cars, without the rest of the game around it.
namespace Tavren::Services {

using namespace Models;

// Being marked as not returning, it can be the whole body of a function that has to give a value,
// without a return after it.
[[noreturn]] inline void FailUnused() {
    throw Engine::NotImplementedException("Races don't need this.");
}
// Takes a whole signature as one macro argument. Commas within its parentheses do no harm, but one
// between the angle brackets of a return type would split it, which is why ViewEventAsync, with
// its pair, is written out. Undefined again at the end, so the short name doesn't reach the files
// that include this one.
#define UNUSED(Signature) \
    Signature override {  \
        FailUnused();     \
    }

// Reads levels, surfaces and grades from the parameters, while the selected car and the
// recommendation are whatever the test has put into the fields.
struct RaceCars final : ICarService {
    explicit RaceCars(TestParamsService& params) : Params(params) {}
    // A reference, so the service must outlive this object, and parameters changed there count
    // from the next call on.
    TestParamsService& Params;
    bool IsRecommended = true;  // the selected one, on every track

    // Looks for the car's exact level, whereas surface and grade below go by its id and take any
    // level of it. The second part of the details stays null.
    Engine::Ready<Shared<CarLevelDetails>> DescribeLevelAsync(CarPtr car) override {
        const Shared<ParamsWrapper> params = Params.Current<ParamsWrapper>();
        return Share(CarLevelDetails{CarExtensions::FindLevel(params->Cars->Levels, car->Id, car->Level), nullptr});
    }
    UNUSED(Engine::Ready<List<Car>> ListAsync(bool))
    UNUSED(Engine::Ready<List<CarDetails>> ListDetailsAsync(bool))
    UNUSED(Engine::Ready<CarPtr> FindAsync(std::string))
    UNUSED(Engine::Ready<CarPtr> FindByIndexAsync(int))
    Engine::Ready<std::string> TitleAsync(CarPtr car) override { return car->Id; }
    // Holds no car until a test puts one here; SelectAsync throws and so can't set it.
    CarPtr Selected;
    Engine::Ready<CarPtr> SelectedAsync() override { return Selected; }
    UNUSED(Engine::Ready<> SelectAsync(std::string))
    std::vector<std::string> Acquired;
    // Only notes the id, in the order of the calls and with repeats; neither the user nor the
    // selected car changes.
    Engine::Ready<> AcquireAsync(std::string carId) override {
        Acquired.push_back(carId);
        return {};
    }
    UNUSED(Engine::Ready<Shared<CarLevelUpResult>> LevelUpAsync(std::string))
    UNUSED(Engine::Ready<int> LevelUpAvailableCountAsync())
    UNUSED(Engine::Ready<bool> LevelUpAvailableAsync(CarPtr))
    Engine::Ready<Surface> SurfaceAsync(CarPtr car) override {
        // Kept in a local variable so that the parameters live on while the level found in them is
        // read.
        const Shared<ParamsWrapper> params = Params.Current<ParamsWrapper>();
        return Surface{CarExtensions::AsMainSurface(*CarExtensions::FindAnyLevel(params->Cars->Levels, car->Id)), 1.0f};
    }
    UNUSED(Engine::Ready<std::vector<Surface>> SurfacesAsync(std::string, int))
    Engine::Ready<GradeType> GradeAsync(CarPtr car) override {
        return CarExtensions::FindAnyLevel(Params.Current<ParamsWrapper>()->Cars->Levels, car->Id)->GradeType;
    }
    UNUSED(Engine::Ready<> MarkNotNewAsync(std::string))
    Engine::Ready<std::vector<CarChance>> RankAsync(List<Car>, Shared<Track>, Shared<Chain>) override { FailUnused(); }
    // Gives the field's value whatever cars, track or chain are asked about.
    Engine::Ready<bool> VerifyRecommendedAsync(std::optional<List<Car>>, Shared<Track>, Shared<Chain>) override {
        return IsRecommended;
    }
    UNUSED(Engine::Ready<std::optional<std::string>> CarRewardAsync(Shared<CarPoolValue>, std::string, Engine::Random*))
};

struct RaceProgress final : IProgressService {
    // The order counts: SimulateRaces takes cars from here by the race's number, so with these
    // eight, races 0 and 8 both get the fox, and RequiredMetaScoreAsync prefers the earlier of
    // equals.
    std::vector<std::string> UnlockedRivals{"fox", "badger", "otter", "lynx", "heron", "moose", "raven", "walrus"};

    Engine::Ready<std::vector<std::string>> ListUnlockedRivalsAsync() override { return UnlockedRivals; }
    UNUSED(Engine::Ready<List<Rank>> ListRanksAsync(bool))
    UNUSED(Engine::Ready<List<League>> ListLeaguesAsync())
    UNUSED(Engine::Ready<List<Banner>> ListBannersAsync())
    UNUSED(Engine::Ready<List<Training>> ListTrainingsAsync())
    UNUSED(Engine::Ready<List<Event>> ListEventsAsync())
    UNUSED(Engine::Ready<List<IUnlockable>> ListUnlockablesAsync())
    UNUSED(Engine::Ready<List<ResearchEffectDetails>> ListEffectDetailsAsync(int))
    UNUSED(Engine::Ready<std::vector<std::string>> ListUnlockedTracksAsync())
    UNUSED(Engine::Ready<std::vector<std::string>> ListUnlockedCarsAsync(Shared<League>))
    UNUSED(Engine::Ready<> UpdateMaxCupsAsync())
    UNUSED(Engine::Ready<Shared<ResearchDetails>> ResearchDetailsAsync())
    UNUSED(Engine::Ready<Shared<ResearchDetails>> MaxResearchDetailsAsync())
    UNUSED(Engine::Ready<int> CountAvailableUnlockablesAsync())
    UNUSED(Engine::Ready<Shared<IUnlockable>> ResearchAsync(std::string))
    UNUSED(Engine::Ready<Shared<League>> CurrentLeagueAsync())
    Engine::Ready<Shared<Rank>> CurrentRankAsync() override { return std::make_shared<const Rank>(); }
    UNUSED(Engine::Ready<Shared<Rank>> RankByCupsAsync(int))
    UNUSED(Engine::Ready<Shared<Rank>> RankByTrackAsync(Shared<Track>))
    UNUSED(Engine::Ready<Shared<ProgressDetails>> ProgressDetailsAsync())
    bool HasTabs = true;
    // One answer for all tabs, so a test can't open one and keep another shut.
    Engine::Ready<bool> HasUnlockedTab(TabType) override { return HasTabs; }
};

// Shares the progress object with its owner, so a change to UnlockedRivals shows in the next
// required score.
struct RaceTracks final : ITracksService {
    RaceTracks(TestParamsService& params, RaceProgress& progress) : Params(params), Progress(progress) {}
    TestParamsService& Params;
    RaceProgress& Progress;

    // An event's step, or the track's first pool.
    Engine::Ready<Shared<TrackPool>> CurrentPoolAsync(Shared<Track> track, Shared<Chain> chain) override;
    // Of the best unlocked car, legendary ones aside, with a pilot as strong as the pool asks.
    Engine::Ready<float> RequiredMetaScoreAsync(Shared<Track> track, Shared<TrackPool> trackPool) override;
    UNUSED(Engine::Ready<List<Track>> ListAsync(bool))
    Engine::Ready<Shared<Track>> CurrentTrackAsync() override { return Params.Params->Races->Tracks.at(0); }
    UNUSED(Engine::Ready<Shared<Track>> TrackByMetaScoreAsync(int))
    UNUSED(Engine::Ready<int> TrackIndexAsync(int))
    UNUSED(Engine::Ready<Shared<Track>> ApplyDynamicSurfacesAsync(Shared<Track>, Engine::Random*))
};

// Boxes with no logic behind them: sockets and races left are plain fields, which nothing here
// moves on, and updates and views are written down.
struct RaceBoxes final : IBoxesService {
    int UpdatesCount = 0;
    bool IsBroken = false;

    Engine::Ready<> UpdateSocketsAsync() override {
        // Throws within the call itself and before the counter, so UpdatesCount holds only the
        // updates that went through.
        if (IsBroken) throw Engine::IoException("The disk is full.");
        ++UpdatesCount;
        return {};
    }
    // Stays as set; playing a race doesn't count it down here.
    int RacesUntilBox = 1;
    Engine::Ready<int> RacesUntilBoxAsync() override { return RacesUntilBox; }
    UNUSED(Engine::Ready<List<Box>> ListAsync())
    UNUSED(Engine::Ready<Shared<Box>> FindAsync(std::string))
    UNUSED(Engine::Ready<Shared<BoxResult>> ApplyAsync(Shared<Box>, ApplyOptions))
    UNUSED(Engine::Ready<> PersistAsync(Shared<BoxResult>, bool))
    UNUSED(Engine::Ready<Shared<BoxResult>> DecideAsync(Shared<BoxResult>, int))
    UNUSED(Engine::Ready<Shared<BoxResultContext>> NextOwedAsync())
    UNUSED(Engine::Ready<> PersistOwedAsync(std::string, BoxSourceType))
    UNUSED(Engine::Ready<Shared<BoxRewardStepResult>> ChoiceAsync(Shared<BoxRewardStepResult>, int))
    UNUSED(Engine::Ready<Shared<BoxResult>> ApplyChoiceAsync(Shared<BoxResult>, Shared<BoxRewardStepResult>))
    std::vector<std::string> Viewed;
    Engine::Ready<> ViewAsync(Shared<BoxSocket> socket) override {
        // A null socket or one without a box is accepted but not noted, so Viewed lists just the
        // sockets that had something to show.
        if (socket && socket->Box) Viewed.push_back(socket->Id);
        return {};
    }
    UNUSED(Engine::Ready<> StartOpenAsync(Shared<BoxSocket>))
    UNUSED(Engine::Ready<Shared<BoxResult>> CompleteOpenAsync(Shared<BoxSocket>))
    UNUSED(Engine::Ready<Shared<IActivity>> AccelerateOpenAsync(Shared<BoxSocket>))
    List<BoxSocket> Sockets;
    Engine::Ready<List<BoxSocket>> ListSocketsAsync() override { return Sockets; }
    UNUSED(Engine::Ready<bool> HasPendingAsync())
    UNUSED(Engine::Ready<> SetPendingAsync(std::string, BoxSourceType, std::string))
    UNUSED(Engine::Ready<> ResetPendingAsync(std::string, BoxSourceType, std::string))
    UNUSED(Engine::Ready<> IncrementBoxSerialNumberAsync())
    UNUSED(Engine::Ready<> PersistPendingAsync())
    UNUSED(Engine::Ready<Collectable> AsCollectableAsync(Shared<BoxRewardResult>))
    UNUSED(Engine::Ready<BoxConvertType> AsConvertTypeAsync(Shared<BoxRewardResult>))
};

// Tests say what they need of it.
struct RaceEvents : IEventsService {
    // Unlike the other fakes here, this one isn't final: a test derives from it and overrides the
    // calls it needs, while the rest go on throwing. RaceWorld has no member of this type.
    UNUSED(Engine::Ready<Shared<Event>> FindAsync(SocketPtr))
    UNUSED(Engine::Ready<List<Chain>> FindChainAsync(SocketPtr))
    UNUSED(Engine::Ready<Shared<Chain>> FindStepAsync(SocketPtr, bool))
    UNUSED(Engine::Ready<Engine::Duration> NextTicketAfterAsync())
    UNUSED(Engine::Ready<List<EventSocket>> ListActiveAsync(bool))
    UNUSED(Engine::Ready<List<EventLock>> ListLockedAsync(Engine::Random*))
    UNUSED(Engine::Ready<> RefreshEventsAsync(std::optional<std::string>, Engine::Random*))
    UNUSED(Engine::Ready<> RefreshTicketsAsync())
    UNUSED(Engine::Ready<> SpendTicketAsync())
    Engine::Ready<std::pair<SocketPtr, Collectable>> ViewEventAsync(SocketPtr) override { FailUnused(); }
    UNUSED(Engine::Ready<> MarkRulesReadAsync(SocketPtr))
    UNUSED(Engine::Ready<SocketPtr> RetryEventAsync(SocketPtr))
    UNUSED(Engine::Ready<> UnlockEvents())
    UNUSED(Engine::Ready<Shared<Track>> FindTrackAsync(Shared<Chain>))
    UNUSED(Engine::Ready<Shared<EventResult>> CompleteNextAsync(Shared<EventContext>, Shared<RaceResult>, bool))
    UNUSED(Shared<EventReward> FindLastReward(const Event&))
    UNUSED(Engine::Ready<bool> HasDiceEventActive())
    UNUSED(Engine::Ready<SocketPtr> FindTutorialSocketAsync())
    UNUSED(Engine::Ready<> StartTutorialEventAsync())
};
#undef UNUSED

struct RaceWorld {
    // Without an argument it uses the common test parameters; a test with its own rules passes
    // them in here.
    explicit RaceWorld(Shared<ParamsWrapper> params = TestParams()) : Params(std::move(params)) {}

    // A race of a car, with a pilot of one skill for all surfaces. Tracks count from 0, in the order of the parameters.
    Shared<RaceBase> Base(int track = 0, float skill = 12.0f, const char* carId = "fox", int level = 1) const;
    // Works it out at once.
    Shared<RaceResult> Simulate(Shared<RaceBase> raceBase, RaceOptions options = {});

    // From here on the order is fixed by use: members are constructed from top to bottom, and
    // later ones are given references to earlier ones.
    TestParamsService Params;
    TestUserService User;
    TestLogger Logger;
    TestSerializeService Serializer;
    TestAnalytics Analytics;
    // Bound to the Params of this very world, as Tracks is to Params and Progress, so a world
    // should stay where it was made and not be copied.
    RaceCars Cars{Params};
    RaceProgress Progress;
    RaceTracks Tracks{Params, Progress};
    RaceBoxes Boxes;
    DefaultRivalsService Rivals{User, Params, Logger, Progress};
    // Comes last because it takes nearly all the others, Rivals among them, which must be complete
    // by then.
    DefaultRaceService Races{User, Params, Cars, Logger, Serializer, Rivals, Tracks, Boxes, Analytics};
};

}
