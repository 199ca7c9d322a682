/*
 * Checks how the current track, its difficulty pool and its surfaces follow from the player's cups
 * and races. The tests share one small set of ranks, tracks and pools, whose lists are
 * deliberately out of order in places. SetPlayer writes cups and races into the user's record, the
 * service reads them on the next call, and the results are compared with entries of the track list
 * by their position. A proxy that replaces just the pool is tested on top of the same service.
 */
#include "services/tracks/default_tracks_service.h"

#include <gmock/gmock.h>

#include "engine/core/random.h"
#include "model/event.h"
#include "model/race.h"
#include "services/tracks/proxy_tracks_service.h"
#include "support/progress_world.h"

using namespace Tavren::Services;
using Engine::InvalidOperationException;

namespace {

// "hills" is unlocked at 100 cups, "sand" at 200.
Shared<ParamsWrapper> TwoTracks() {
    // The ranks aren't sorted by cups: "hills" at 100 is the last one. The tracks are known to the
    // tests by position, from 0 for "start" to 7 for "sand:11", so a new entry belongs at the end.
    return ParamsWrapper::Builder(RoadParams())
        .Progress(Share(Engine::FromJson<ProgressWrapper>(R"({
            "ranks": [{"level": 1, "cups": 0, "unlocksResearches": ["start"], "renderType": "track"},
                      {"level": 2, "cups": 150, "unlocksResearches": ["car"], "renderType": "car"},
                      {"level": 3, "cups": 200, "unlocksResearches": ["sand"], "renderType": "track"},
                      {"level": 4, "cups": 100, "unlocksResearches": ["car", "hills"], "renderType": "empty"}],
            "leagues": [{"type": "wood", "level": 1, "unlocksCars": "fox"}],
            "researches": [{"researchId": "start", "researchType": "track", "subjectValue": "start"},
                           {"researchId": "car", "researchType": "car", "subjectValue": "fox"},
                           {"researchId": "hills", "researchType": "track", "subjectValue": "hills"},
                           {"researchId": "sand", "researchType": "track", "subjectValue": "sand"}]})")))
        .Races(Share(Engine::FromJson<RacesWrapper>(R"({
            "tracks": [{"indexedTrackId": "start", "poolId": "easy", "trackLength": 1, "offroadSurfaces": [{"startsAt": 0, "endsAt": 1}]},
                       {"indexedTrackId": "hills:0", "poolId": "hard", "plainSurfaces": [{"startsAt": 0, "endsAt": 1}]},
                       {"indexedTrackId": "hills:1", "poolId": "hard", "icySurfaces": [{"startsAt": 0, "endsAt": 1}]},
                       {"indexedTrackId": "hills", "poolId": "easy"},
                       {"indexedTrackId": "hills", "poolId": "hard", "trackLength": 0.5, "startsAt": 0.25},
                       {"indexedTrackId": "sand"},
                       {"indexedTrackId": "sand:8:3"},
                       {"indexedTrackId": "sand:11"}],
            "pools": [{"id": "hard", "cupsFactor": 1, "requiredBaseMetaScore": 80, "requiredCarLevel": 1},
                      {"id": "hard", "cupsFactor": 0, "requiredBaseMetaScore": 60, "requiredCarLevel": 2},
                      {"id": "hard", "cupsFactor": 0.5, "requiredBaseMetaScore": 70, "requiredCarLevel": 2},
                      {"id": "hard", "cupsFactor": 0.5, "requiredBaseMetaScore": 71, "requiredCarLevel": 99},
                      {"id": "easy", "cupsFactor": 0.5, "requiredBaseMetaScore": 40, "requiredCarLevel": 1}]})")))
        .Build();
}

struct TracksService : ::testing::Test, ProgressWorld {
    // The base class is built before the member Tracks, which takes User, Params and Progress from
    // it. The service is initialized before a test body runs.
    TracksService() : ProgressWorld(TwoTracks()) { Tracks.InitializeAsync().Result(); }

    // The same number of races is set for both tracks, so it counts whichever of them the cups
    // choose.
    void SetPlayer(int cups, int races = 0) {
        User.Set(Properties::Builder(User.Player())
                     .Collectables({{CollectableType::Cups, cups}})
                     .RaceIndex(Share(RaceIndex{.Tracks = {{"sand", races}, {"hills", races}}}))
                     .Build());
    }
    Shared<Track> TrackAt(std::size_t index) { return Params.Params->Races->Tracks.at(index); }

    DefaultTracksService Tracks{User, Params, Progress};
};

TEST_F(TracksService, ChoosesTheTrackByTheRoadAndTheRacesOnIt) {
    // The number after the colon is the count of races already run: "hills:1" is for the second
    // race. Without a match the plain id is taken, as for 5 races on "hills". "sand:8:3" starts at
    // 8 and comes back at intervals of 3, so it fits 8 and 14. It would fit 11 too, but there the
    // exact "sand:11" goes first.
    const struct {
        int Cups, Races;
        std::size_t Track;
    } cases[] = {{0, 0, 0},   {99, 0, 0},  {100, 0, 1}, {199, 1, 2},  {120, 5, 4}, {200, 5, 5},
                 {900, 7, 5}, {200, 8, 6}, {200, 9, 5}, {200, 11, 7}, {200, 14, 6}};
    for (const auto& [cups, races, track] : cases) {
        SetPlayer(cups, races);
        EXPECT_EQ(Tracks.CurrentTrackAsync().Result(), TrackAt(track)) << cups << " cups, " << races << " races";
    }
    EXPECT_EQ(Tracks.ListAsync(false).Result().size(), 8u);
    // Four of the eight entries have an id without a colon.
    EXPECT_EQ(Tracks.ListAsync(true).Result().size(), 4u);
    // In the list of ranks, the one at 200 cups is the second with the renderType "track", and the
    // index counts from 0. There is a rank at 150 too, but it stands for a car and throws.
    EXPECT_EQ(Tracks.TrackIndexAsync(200).Result(), 1);
    EXPECT_THROW(Tracks.TrackIndexAsync(150).Result(), InvalidOperationException);
}

TEST_F(TracksService, MovesThePoolOnWithThePlayersCups) {
    const auto scoreAt = [this](int cups, const Shared<Track>& track) {
        SetPlayer(cups);
        return Tracks.CurrentPoolAsync(track, nullptr).Result()->RequiredBaseMetaScore;
    };
    // Growth runs from 0 at the 100 cups of "hills" to 1 at the 200 of the next track, and the
    // pool with the highest cupsFactor reached is taken. 149 cups give 0.49 and so the entry for
    // 0; 150 give 0.5, where the later of two equal entries wins with 71. Cups outside the span
    // count as its nearer end.
    for (const auto& [cups, score] :
         {std::pair(0, 60), {100, 60}, {149, 60}, {150, 71}, {199, 71}, {200, 80}, {999, 80}})
        EXPECT_EQ(scoreAt(cups, TrackAt(1)), score) << cups;
    // On the last track of the road, nothing grows.
    EXPECT_THROW(scoreAt(900, Track::Builder().IndexedTrackId("sand").PoolId("easy").Build()),
                 InvalidOperationException);
    // With growth held at 0, "hard" has an entry for 0, which asks for 60. The lowest entry of
    // "easy" is 0.5, so the call above finds none and throws.
    EXPECT_EQ(scoreAt(900, Track::Builder().IndexedTrackId("sand").PoolId("hard").Build()), 60);
    // A race of an event brings its own.
    const auto step = Share(Chain{.BaseMetaScore = 33, .Id = "forest"});
    EXPECT_EQ(Tracks.CurrentPoolAsync(TrackAt(0), step).Result()->Id, "chain-forest");
}

TEST_F(TracksService, CanBalanceEveryRaceAlike) {
    const auto pool = TrackPool::Builder().Id("always").Build();
    ProxyTracksService proxy(Tracks, pool);
    SetPlayer(120, 1);
    // The fixed pool goes before that of the event as well. The other calls pass through: 120 cups
    // and 1 race still lead to "hills:1".
    EXPECT_EQ(proxy.CurrentPoolAsync(TrackAt(1), Share(Chain{.Id = "forest"})).Result(), pool);
    EXPECT_EQ(proxy.CurrentTrackAsync().Result(), TrackAt(2));
    EXPECT_EQ(proxy.ListAsync(true).Result().size(), 4u);
}

TEST_F(TracksService, FindsTheFirstTrackThatAsksForAScore) {
    EXPECT_EQ(Tracks.TrackByMetaScoreAsync(10).Result(), TrackAt(0));
    // "start" is passed over because its pool "easy" asks for no more than 40. The pool "hard" of
    // "hills:0" goes up to 80, which covers 61.
    EXPECT_EQ(Tracks.TrackByMetaScoreAsync(61).Result(), TrackAt(1));
    EXPECT_EQ(Tracks.TrackByMetaScoreAsync(81).Result(), TrackAt(5));  // beyond all pools: one without any
}

TEST_F(TracksService, AsksForAsMuchAsTheBestUnlockedCarNeeds) {
    User.Set(Properties::Builder(User.Player()).Collectables({{CollectableType::Cups, 900}}).Build());
    const auto pool = [](int skill, int carLevel) {
        return TrackPool::Builder().RequiredBaseMetaScore(skill).RequiredCarLevel(carLevel).Build();
    };
    const auto score = [&](std::size_t track, int skill, int carLevel) {
        return Tracks.RequiredMetaScoreAsync(TrackAt(track), pool(skill, carLevel)).Result();
    };
    // Between the two sides one thing changes, first the car's level and then the skill, so either
    // must raise the score by itself. Level 99 below throws, since there is no car level to work
    // from.
    EXPECT_GT(score(1, 40, 2), score(1, 40, 1));
    EXPECT_GT(score(1, 80, 1), score(1, 40, 1));
    EXPECT_THROW(score(1, 40, 99), InvalidOperationException);
}

TEST_F(TracksService, LendsSurfacesToTracksWithoutAny) {
    std::set<std::size_t> donors;
    for (int seed = 0; seed < 30; ++seed) {
        Engine::Random random(seed);
        // A second generator with the same seed must lead to the same surfaces, so the choice may
        // depend on nothing but the one passed in.
        Engine::Random same(seed);
        const Shared<Track> track = Tracks.ApplyDynamicSurfacesAsync(TrackAt(4), &random).Result();
        // The surfaces are lent, but where the track starts and which pool it has remain its own.
        EXPECT_EQ(track->StartsAt, 0.25f);
        EXPECT_EQ(track->PoolId, "hard");
        EXPECT_FALSE(TrackExtensions::DynamicSurfaces(*track));
        EXPECT_EQ(track->IcySurfaces, Tracks.ApplyDynamicSurfacesAsync(TrackAt(4), &same).Result()->IcySurfaces);
        // Three tracks have surfaces to lend, each with a single one of another kind: plain counts
        // 1, icy 2 and off-road 4. Three different sums therefore mean that each lender came up
        // within the 30 seeds.
        donors.insert(track->PlainSurfaces.size() + 2 * track->IcySurfaces.size() + 4 * track->OffRoadSurfaces.size());
    }
    EXPECT_EQ(donors.size(), 3u);
    EXPECT_NO_THROW(Tracks.ApplyDynamicSurfacesAsync(TrackAt(4), nullptr).Result());
}

}
