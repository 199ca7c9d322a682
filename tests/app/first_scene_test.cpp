/*
 * Tests where FirstScene takes the player at the start: into a race when none has been driven,
 * into the hub after that, or into the race that a SandboxContext describes. The fixture hands its
 * own services to a container, from which FirstScene works. The tests then look at the scene
 * requested, the player's data and the analytics events.
 */
#include "app/first_scene.h"

#include <gmock/gmock.h>

#include "model/car.h"
#include "model/progress.h"
#include "model/sandbox.h"
#include "support/race_world.h"
#include "support/test_context.h"
#include "support/test_scenes.h"
#include "support/test_tracks.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

class FirstSceneTest : public testing::Test {
protected:
    TestServices Services;
    RaceWorld Game;
    TestScenes Scenes;
    TestTracks Tracks;
    TestWorld World;

    FirstSceneTest() {
        // The selected car, which the race of a new player must bring to the start.
        Game.Cars.Selected = Car::Builder().Id("fox").Level(1).Build();
        Services.Add<Lumo::IUserService>(Game.User);
        Services.Add<Lumo::IParamsService>(Game.Params);
        Services.Add<Lumo::IAnalyticsService>(Game.Analytics);
        Services.Add<Lumo::IScenesService>(Scenes);
        Services.Add<ICarService>(Game.Cars);
        Services.Add<ITracksService>(Game.Tracks);
        Services.Add<IProgressService>(Game.Progress);
        Services.Add<ITrackAssetsService>(Tracks);
    }
    Task<> Open(Shared<SandboxContext> sandbox = nullptr) {
        return Tavren::Scenes::FirstScene(Services.Container).OpenAsync(std::move(sandbox));
    }
    void SetRaces(int count) {
        // Built from an empty Builder, so the race index is all that is set for this player.
        Game.User.Set(Properties::Builder().RaceIndex(Share(RaceIndex{.Base = count})).Build());
    }
};

TEST_F(FirstSceneTest, IsARaceForNewPlayers) {
    SetRaces(0);
    World.Until(Open());
    ASSERT_TRUE(Scenes.Race);
    EXPECT_EQ(Scenes.Race->Car->Id, "fox");
    // The first race isn't drawn by chance: it takes the first track of the parameters.
    EXPECT_EQ(Scenes.Race->Track, Game.Params.Params->Races->Tracks[0]);
    EXPECT_THAT(Game.Analytics.Events,
                ElementsAre(StartsWith("dm_Base_appLoaded"), StartsWith("dm_Core_raceLevelStarted")));
}

TEST_F(FirstSceneTest, IsTheHubForAllOthers) {
    // One race is the least that makes a player no longer new.
    SetRaces(1);
    World.Until(Open());
    EXPECT_EQ(Scenes.Scene, "Main");
    EXPECT_FALSE(Scenes.Hub);
    EXPECT_THAT(Game.Analytics.Events, ElementsAre(StartsWith("dm_Base_appLoaded")));
}

TEST_F(FirstSceneTest, CanBeARaceThatADeveloperHasWrittenDown) {
    // Differs from the 7 of the sandbox below, so the index tells whether the sandbox has been
    // applied.
    SetRaces(50);
    const ParamsWrapper& params = *Game.Params.Params;
    const auto sandbox = SandboxContextExtensions::AsDefaultContext(params);
    // Copies the default context, gives it known values and makes the one change last, so a case
    // can also override those values. The default itself stays as it was for the next case.
    const auto with = [&](auto change) {
        SandboxContext changed = *sandbox;
        changed.TrackId = "greenValleyDay";
        changed.Cups = 120;
        changed.RaceIndex = 7;
        change(changed);
        return Share(std::move(changed));
    };
    // A wrong one leaves the player as he was.
    for (const auto& broken :
         {with([](SandboxContext& race) { race.CarId = "unicorn"; }),
          with([](SandboxContext& race) { race.TrackPoolId = "swimming"; }),
          with([](SandboxContext& race) { race.TrackId = "atlantis"; }),
          with([](SandboxContext& race) { race.TrackLength = 0.0f; }),
          with([](SandboxContext& race) { race.PlainSurfaces = race.OffRoadSurfaces = {}; }),
          with([](SandboxContext& race) { race.RivalsCount = -2; }),
          with([](SandboxContext& race) { race.Rivals = {Share(RivalBase{.CarId = "unicorn"})}; })}) {
        // The context must be rejected before anything is written: the index stays at 50 and no
        // car is acquired.
        EXPECT_ANY_THROW(World.Until(Open(broken)));
        EXPECT_EQ(Game.User.Player()->RaceIndex->Base, 50);
        EXPECT_THAT(Game.Cars.Acquired, IsEmpty());
    }
    // The same context without a change must open, which shows that the cases above failed through
    // their changes and not through the common values.
    World.Until(Open(with([](SandboxContext&) {})));
    ASSERT_TRUE(Scenes.Race && Scenes.Race->SandboxContext);
    EXPECT_EQ(Scenes.Race->Car->Id, sandbox->CarId);
    EXPECT_EQ(Game.User.Player()->RaceIndex->Base, 7);
    EXPECT_EQ(Game.User.Player()->Collectables.Safe(CollectableType::Cups), 120);
    EXPECT_THAT(Game.Cars.Acquired, ElementsAre(sandbox->CarId));
    // Covers every opening in this test: neither the rejected sandboxes nor the good one report
    // anything, not even that the app has loaded.
    EXPECT_THAT(Game.Analytics.Events, IsEmpty());
}

}
