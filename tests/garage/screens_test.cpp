#include <gmock/gmock.h>

#include "garage/car_service.h"
#include "garage/garage_world.h"
#include "garage/screens/car_info_overlay.h"
#include "garage/screens/car_level_up_overlay.h"
#include "garage/screens/car_level_up_result_overlay.h"
#include "garage/screens/car_view_behaviour.h"
#include "garage/screens/garage_behaviour.h"
#include "garage/screens/pilot_behaviour.h"
#include "garage/screens/pilot_upgrade_result_overlay.h"
#include "model/pilot.h"
#include "support/picture.h"

using namespace Tavren::Models;
using namespace Tavren::Services;
using namespace Tavren::Ui;

namespace {

struct CarCards : testing::Test {
    GarageWorld Garage;
};

TEST_F(CarCards, ShowWhatTheirListAsksFor) {
    Garage.Become("month");
    Engine::SceneObject& screen =
        Garage.Show(R"(<GridLayout name="cards" anchors="stretch" cell="300 380" spacing="40" columns="3">
      <CarViewBehaviour name="plain" template="garage/CarView"/><CarViewBehaviour name="progress" template="garage/CarView"/>
      <CarViewBehaviour name="top" template="garage/CarView"/><CarViewBehaviour name="locked" template="garage/CarView"/>
      <CarViewBehaviour name="best" template="garage/CarView"/><CarViewBehaviour name="ready" template="garage/CarView"/>
      <CarViewBehaviour name="selected" template="garage/CarView"/><CarViewBehaviour name="available" template="garage/CarView"/>
    </GridLayout>)");
    const auto card = [&](const char* name) -> CarViewBehaviour& {
        return *screen.Child("cards")->Child(name)->Get<CarViewBehaviour>();
    };
    const List<CarLevel>& levels = Garage.Params.Params->Cars->Levels;
    const auto car = [](const char* id, int level, int count) {
        return Car::Builder().Id(id).Level(level).Count(count).Build();
    };
    const int needed = CarExtensions::FindLevel(levels, "badger", 4)->RequiresCount;
    card("plain").Render(car("pepper", 2, 3), {.IsNew = true});
    card("progress").Render(car("badger", 3, needed - 1), {.ShowLevelProgress = true});
    card("top").Render(car("shark", CarExtensions::Max(levels, "shark"), 90), {.ShowLevelProgress = true});
    card("locked").Render(car("spider", 1, 0), {.ShowLevelProgress = true, .IsRecommended = true, .IsLocked = true});
    card("best").Render(car("husky", 1, 0), {.IsRecommended = true, .ShowOnlyLevelUpIndicator = true});
    card("ready").Render(car("badger", 3, needed), {.ShowOnlyLevelUpIndicator = true});
    card("selected").Render(car("duck", 1, 5), {.ShowLevelProgress = true});
    card("selected").SetSelected(true);
    card("available").Render(car("moto", 1, 5), {.ShowLevelProgress = true});
    card("available").RenderAvailable(true);
    Garage.World.Seconds(0.2);
    SavePicture(Garage.World.World(), "car_cards");

    const auto shown = [&](const char* name, const char* part) {
        return Garage.Finger.Find(std::string(name) + "/" + part).IsActive();
    };
    EXPECT_TRUE(shown("ready", "_upgradeArrowObject"));
    EXPECT_TRUE(card("best").Recommended());
    EXPECT_FALSE(card("locked").Recommended());

    std::vector<std::string> heard;
    for (const char* name : {"plain", "locked", "selected"}) {
        card(name).ActionListener().Subscribe([&](const Shared<Car>& one) { heard.push_back("use " + one->Id); });
        card(name).LockedListener().Subscribe([&](const Shared<Car>& one) { heard.push_back("find " + one->Id); });
    }
    Garage.Finger.Tap("plain");
    Garage.Finger.Tap("locked");
    EXPECT_NE(Garage.Finger.WhyNot("selected"), "");
    card("selected").SetSelected(false);
    Garage.Finger.Tap("selected");
    EXPECT_THAT(heard, testing::ElementsAre("use pepper", "find spider", "use duck"));
}

// Pictures to look at, of a new player, one of thirty days and one with all cars.
struct GaragePictures : testing::TestWithParam<const char*> {
    GarageWorld Garage;

    GaragePictures() { Garage.Become(GetParam()); }
    void Shoot(const char* name) { SavePicture(Garage.World.World(), std::string(name) + "_" + GetParam()); }
};

TEST_P(GaragePictures, Pages) {
    Garage.Show("<GarageBehaviour template='garage/GaragePage'/>");
    Garage.World.Seconds(0.5);
    Shoot("garage_page");
    Garage.World.Seconds(6);
    Shoot("garage_page_later");
    Garage.Show("<PilotBehaviour template='garage/PilotPage'/>");
    Garage.World.Seconds(1);
    Shoot("pilot_page");
}

TEST_P(GaragePictures, LevelUp) {
    Garage.Show("<GarageBehaviour template='garage/GaragePage'/>");
    const Shared<Car> car = Garage.Get<ICarService>().SelectedAsync().Result();
    const List<CarLevel>& levels = Garage.Params.Params->Cars->Levels;
    const Shared<CarLevel> next = CarExtensions::FindLevel(levels, car->Id, car->Level + 1);
    Garage.Own(car->Id, car->Level, next->RequiresCount);
    Garage.Save(Properties::Builder(Garage.Me()).Collectables({{CollectableType::Soft, next->LevelUpSoftCost}}));
    Garage.Finger.Tap("_levelUpView");
    Garage.World.Seconds(0.5);
    Shoot("level_up");
    Garage.Finger.Tap("_levelUpButton");
    for (const double seconds : {0.3, 0.4, 0.6, 1.4}) {
        Garage.World.Seconds(seconds);
        Shoot(("level_up_result_" + std::to_string(int(seconds * 10))).c_str());
    }
    Garage.World.Seconds(1);
}

TEST_P(GaragePictures, Overlays) {
    Garage.Open<CarInfoOverlay>(*Garage.Find("tank"));
    Shoot("car_info");
    Garage.Open<CarLevelUpOverlay>(CarLevelUpContext{.Car = Garage.Find("ferry"), .IsLocked = true});
    Shoot("locked_car");
    const Shared<Pilot> pilot = Garage.Me()->Pilot;
    Garage.Open<PilotUpgradeResultOverlay>(
        PilotUpgradeResultContext{pilot, Pilot::Builder(pilot).Plain(90).Icy(99).Build()}, 4);
    Shoot("pilot_result");
}

INSTANTIATE_TEST_SUITE_P(Players, GaragePictures, testing::Values("new", "month", "all"),
                         [](const auto& info) { return info.param; });

}
