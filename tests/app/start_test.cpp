/*
 * Plays the game from its Root scene, with real assets and a picture, as far as each test needs.
 * Begin creates the world, puts stored data in place and loads Root; after that the tests tap,
 * wait for scenes and take pictures. Change supplies altered assets and must therefore run before
 * Begin. The services and the platform settings are shared by the whole process, so TearDown
 * resets them after each test.
 */
#include <gmock/gmock.h>

#include "engine/core/container.h"
#include "engine/core/file.h"
#include "engine/core/json.h"
#include "engine/core/text.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "framework/unsafe_context_container.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/properties.h"
#include "platform/build_settings.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/race_manager.h"
#include "support/after_race.h"
#include "support/picture.h"
#include "support/player.h"
#include "support/temporary_folder.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

// The whole game, as a player starts it.
class Start : public testing::Test {
protected:
    // Optional, because a test first prepares assets or settings, and because TearDown must end
    // the world before it disposes of the services.
    std::optional<TestWorld> World;
    ::Testing::TemporaryFolder Changed;  // the game's assets, one of them changed

    // With what an earlier run has kept.
    void Begin(std::filesystem::path assets = "assets", const std::string& stored = {}) {
        World.emplace(TestWorldOptions{.Assets = std::move(assets), .HasPicture = true});
        // The stored text is JSON within JSON: ToJson turns it into a quoted string, the value of
        // a single key. It must be on disk before Root is loaded.
        if (!stored.empty())
            ReplaceFile(World->PersistentData() / "preferences.json",
                        R"({"lumo.storage.buffered":)" + ToJson(stored) + "}");
        World->Until(Scenes::LoadAsync("Root").Finished());
    }
    void TearDown() override {
        // The world goes first, while the services that its objects use are still there.
        World.reset();
        Lumo::UnsafeContextContainer::Instance().Dispose();
        Platform::SetSettings({});
    }
    // Without a text the file is missing.
    std::filesystem::path Change(const std::filesystem::path& file, const std::string& text) {
        // Works once per test: a second copy into the same folder would meet existing files and
        // throw.
        std::filesystem::copy("assets", Changed.Path, std::filesystem::copy_options::recursive);
        std::filesystem::remove(Changed.Path / file);
        if (!text.empty()) ReplaceFile(Changed.Path / file, text);
        return Changed.Path;
    }
    template <class I>
    I& Get() {
        return Lumo::UnsafeContextContainer::Instance().Container().Get<I>();
    }
    Shared<Properties> Me() { return Get<Lumo::IUserService>().Latest()->Properties<Properties>(); }
    // Throws where no race is loaded. The reference is good for the current race only, so it must
    // be fetched again for the next.
    Tumble::Race_Manager& Race() { return *FindEverywhere<Tumble::Race_Manager>().at(0); }
    void ReachScene(const char* name) {
        // The active scene's name isn't enough; the object _parentLayout must have gone too.
        World->RunUntil([&] { return Scenes::Active()->Name() == name && !FindByName("_parentLayout"); }, 90.0);
    }
    void Shoot(const char* name) { SavePicture(World->World(), name); }
};

// Follows a new player from the first start through a race, the reward and the hub into a second
// race, which is given up.
TEST_F(Start, ANewPlayerRacesAndRacesAgain) {
    Begin();
    ReachScene("Core");
    EXPECT_EQ(Me()->Cars.size(), 1u);
    World->Seconds(0.5);
    Shoot("first_race_grid");
    Tumble::Race_Manager& race = Race();
    World->RunUntil([&] { return race.Initialzed(); });
    EXPECT_EQ(race.CarsInRace().size(), 6u);
    Player player(*World);
    for (const float progress : {0.05f, 0.3f, 0.6f, 0.9f, 1.0f}) {
        const auto isThere = [&] { return race.GetPlayerCar()->CarProgress() >= progress; };
        // Also ends when time stands still, since the car would then never get to the next mark
        // and the wait would run into its limit.
        World->RunUntil([&] { return isThere() || Time::Scale() == 0.0f; }, 90.0);
        // The race stands still until the player has found the nitro.
        if (!isThere()) player.Hold(Screen::PositionOf(*FindByName("_nitroButton")), 0.7);
        World->RunUntil(isThere, 90.0);
        // The mark becomes part of the name: 0.3 gives first_race_30.
        Shoot(("first_race_" + std::to_string(int(progress * 100))).c_str());
    }
    World->Seconds(1.5);
    Shoot("first_race_finish");
    World->Seconds(3);
    Shoot("first_race_table");
    TapOn(*World, [] { return FindByName("_cellsParent") && FindByName("_carParent"); });
    World->Seconds(3);
    Shoot("first_race_reward");
    TapOn(*World, [] { return Scenes::Active()->Name() == "Main"; });
    ReachScene("Main");
    World->Seconds(0.5);
    Shoot("first_hub");
    EXPECT_EQ(Me()->RaceIndex->Base, 1);

    // A hand leads to the first workout, and on to the next race.
    const Player::Target edge(Vector2{24.0f, 1218.0f});
    // The limit of 100 taps keeps a hub that leads nowhere from looping for ever; ReachScene below
    // then fails.
    for (int taps = 0; Scenes::Active()->Name() == "Main" && taps < 100; ++taps) {
        World->Seconds(0.3);
        // An empty answer from WhyNot means that the target can be tapped. The hand's button has
        // precedence, and the edge of the screen is tapped where there is none.
        if (const SceneObject* hand = FindByName("_areaButton"); hand && player.WhyNot("_areaButton").empty())
            player.Tap("_areaButton");
        else if (player.WhyNot(edge).empty())
            player.Tap(edge);
    }
    // It is driven with nitro, paused and left.
    ReachScene("Core");
    // Looks the manager up on each call, because the one from the first race went with its scene.
    World->RunUntil([this] { return Race().Initialzed(); });
    World->Seconds(1);
    player.Down("_nitroButton");
    World->Seconds(0.7);
    Shoot("second_race_nitro");
    player.Up();
    player.Tap("_pauseButton");
    World->Seconds(0.5);
    Shoot("second_race_pause");
    player.Tap("_continueButton");
    World->Seconds(1);
    player.Tap("_pauseButton");
    World->Seconds(0.5);
    player.Tap("_quitButton");
    ReachScene("Main");
    // The race that was left doesn't count: the index is still the 1 from the finished race.
    EXPECT_EQ(Me()->RaceIndex->Base, 1);
    // The race was left while paused, so the pause must not stay behind in the hub.
    EXPECT_EQ(Time::Scale(), 1.0f);
}

// All services that the move needs must be ready for it.
TEST_F(Start, MovesPlayersOfTheFirstVersionsOver) {
    Begin("assets", R"({"$type":"Map, Core","lumo.user.local":{"$type":"Lumo.User.LocalUser, Lumo.User","id":"old",
        "properties":{"$type":"Tavren.Models.Meta.Properties, Tavren.Models","raceIndex":40,"selectedCarId":"pepper",
        "cars":[{"$type":"Tavren.Models.Engine.Car, Tavren.Models","id":"pepper","level":3}],
        "pilot":{"$type":"Tavren.Models.Engine.Pilot, Tavren.Models","speed":200,"acceleration":150,"handling":50}}}})");
    ReachScene("Main");
    // The stored pilot has no such value, so the move has to supply it, as it does MaxCups and
    // HuntIndex.
    EXPECT_EQ(Me()->Pilot->Icy, 100.0f);
    EXPECT_GT(Me()->MaxCups, 300);
    // What the old data does hold, the 40 races and the car's level 3, comes through unchanged.
    EXPECT_EQ(Me()->RaceIndex->Base, 40);
    EXPECT_TRUE(Me()->HuntIndex);
    EXPECT_EQ(Me()->Cars.at(0)->Level, 3);
}

TEST_F(Start, CanBeginInARaceThatADeveloperHasWrittenDown) {
    // Goes into an XML attribute in single quotes below, so the text itself must not contain any.
    const std::string race =
        R"({"carId":"badger","carLevel":2,"cups":40,"raceIndex":9,"trackId":"hayTrailDay",)"
        R"("trackPoolId":"greenValleyDay","trackLength":0.9,"plainSurfaces":[{"startsAt":0,"endsAt":1}],)"
        R"("rivals":[{"carId":"pepper","carLevel":1,"coreValues":{"value":0.5}}],)"
        R"("rivalsCount":3,"playerStartPlace":4})";
    const std::string scene = ReadFile("assets/templates/scenes/Root.xml");
    const std::string place = R"(<SandboxBehaviour name="Sandbox")";
    // Without this check a renamed object would leave the scene unchanged, and the test would fail
    // much later for no visible reason.
    ASSERT_NE(scene.find(place), std::string::npos);
    Begin(Change("templates/scenes/Root.xml", Replace(scene, place, place + " contextContent='" + race + "'")));
    ReachScene("Core");
    // The player and the one rival listed: the list decides, not the rivalsCount of 3.
    EXPECT_EQ(Race().CarsInRace().size(), 2u);
    EXPECT_EQ(Me()->RaceIndex->Base, 9);
    EXPECT_EQ(Me()->Collectables.Safe(CollectableType::Cups), 40);
}

TEST_F(Start, TellsWhatKeepsItFromStarting) {
    // The empty text removes the parameters, without which the game can't go on.
    Begin(Change("settings/params-master.json", ""));
    World->ExpectError("HttpException");
    World->RunUntil([] { return FindByName("_alertContent") != nullptr; });
    EXPECT_EQ(FindByName("_alertTitleText")->Get<Text>()->Content(), "Flat tyre");
    // Waits on after the alert, so that a scene change coming late would be noticed.
    World->Seconds(1);
    EXPECT_EQ(Scenes::Active()->Name(), "Root");
}

// Doesn't use Begin, because the obstacle has to be put between the creation of the world and the
// loading of Root.
TEST_F(Start, IsNoneWhereNothingCanBeSaved) {
    World.emplace(TestWorldOptions{.HasPicture = true});
    std::filesystem::create_directories(World->PersistentData() / "preferences.json.new" / "in the way");
    World->Until(Scenes::LoadAsync("Root").Finished());
    World->Seconds(1);
    // The words are the system's own for writing to a path that is a folder, passed on to the
    // player in the alert.
    EXPECT_THAT(FindByName("_alertMessageText")->Get<Text>()->Content(), testing::HasSubstr("Is a directory"));
    EXPECT_EQ(Scenes::Active()->Name(), "Root");
    Shoot("start_unsaved");
}

TEST_F(Start, SendsPlayersOfAnOldVersionToTheStore) {
    // Set before Begin, so that it is in force when the start looks at the version; TearDown takes
    // it back.
    Platform::SetSettings({.SupportedVersion = 0});
    Begin();
    World->RunUntil([] { return FindByName("_alertActionButton") != nullptr; });
    World->Seconds(1);
    // The alert holds the player in Root instead of letting the game go on behind it.
    EXPECT_EQ(Scenes::Active()->Name(), "Root");
}

}
