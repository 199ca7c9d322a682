#include <gmock/gmock.h>

#include "engine/core/container.h"
#include "framework/unsafe_context_container.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/properties.h"
#include "race_engine/car_main_script.h"
#include "race_engine/race_manager.h"
#include "support/picture.h"
#include "support/player.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

// The whole game, as a player starts it.
class Start : public testing::Test {
protected:
    std::optional<TestWorld> World;

    void SetUp() override {
        World.emplace(TestWorldOptions{.HasPicture = true});
        World->Until(Scenes::LoadAsync("Root").Finished());
    }
    void TearDown() override {
        World.reset();
        Lumo::UnsafeContextContainer::Instance().Dispose();
    }
    template <class I>
    I& Get() {
        return Lumo::UnsafeContextContainer::Instance().Container().Get<I>();
    }
    Shared<Properties> Me() { return Get<Lumo::IUserService>().Latest()->Properties<Properties>(); }
    Tumble::Race_Manager& Race() { return *FindEverywhere<Tumble::Race_Manager>().at(0); }
    void ReachScene(const char* name) {
        World->RunUntil([&] { return Scenes::Active()->Name() == name && !FindByName("_parentLayout"); }, 90.0);
    }
    void Shoot(const char* name) { SavePicture(World->World(), name); }
};

TEST_F(Start, ANewPlayerRacesAndRacesAgain) {
    ReachScene("Core");
    EXPECT_EQ(Me()->Cars.size(), 1u);
    World->Seconds(0.5);
    Shoot("first_race_grid");
    Tumble::Race_Manager& race = Race();
    World->RunUntil([&] { return race.Initialzed(); });
    EXPECT_EQ(race.CarsInRace().size(), 6u);
    for (const float progress : {0.05f, 0.3f, 0.6f, 0.9f, 1.0f}) {
        World->RunUntil([&] { return race.GetPlayerCar()->CarProgress() >= progress; }, 90.0);
        Shoot(("first_race_" + std::to_string(int(progress * 100))).c_str());
    }
    World->Seconds(1.5);
    Shoot("first_race_finish");
    ReachScene("Main");
    World->Seconds(0.5);
    Shoot("first_hub");
    EXPECT_EQ(Me()->RaceIndex->Base, 1);

    // The next one is driven with nitro, paused and left.
    Player player(*World);
    player.Tap("_playButton");
    ReachScene("Core");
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
    EXPECT_EQ(Me()->RaceIndex->Base, 1);
    EXPECT_EQ(Time::Scale(), 1.0f);
}

}
