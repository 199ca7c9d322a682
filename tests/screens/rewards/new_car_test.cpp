#include <gmock/gmock.h>

#include "model/screens.h"
#include "race_engine/car/car_object_behaviour.h"
#include "screens/rewards/car_research_result_overlay.h"
#include "support/garage_world.h"
#include "support/picture.h"

using namespace Tavren::Models;
using namespace Tavren::Services;
using namespace Tavren::Ui;

namespace {

struct NewCar : testing::Test {
    GarageWorld Garage;

    NewCar() { Garage.Become("month"); }
    std::string TextOf(const char* name) { return Garage.Finger.Find(name).Get<Engine::Text>()->Content(); }
};

TEST_F(NewCar, DrivesInAndLeavesWithTheFirstTap) {
    const auto overlay = Garage.Open<CarResearchResultOverlay>(CarResearchResultContext{"husky"}, 0.7);
    SavePicture(Garage.World.World(), "new_car_husky_1");
    const Engine::Task<> closed = overlay->ClosedAsync();
    EXPECT_NE(Garage.Finger.WhyNot("_actionButton"), "");
    Garage.World.Seconds(0.4);
    SavePicture(Garage.World.World(), "new_car_husky_2");
    Garage.World.Seconds(2.2);
    SavePicture(Garage.World.World(), "new_car_husky_3");
    EXPECT_EQ(TextOf("_carNameText"), "HUSKY");
    EXPECT_THAT(TextOf("_carNotesText"), testing::HasSubstr("<sprite=2>"));
    EXPECT_EQ(Engine::FindEverywhere<Tumble::CarObjectBehaviour>().size(), 1u);
    Garage.Finger.Tap("_actionButton");
    EXPECT_FALSE(Engine::FindByName("_actionButton"));
    EXPECT_FALSE(closed.IsFinished());
    Garage.World.Seconds(1);
    EXPECT_TRUE(closed.IsFinished());
}

TEST_F(NewCar, TurnsUnderTheFingerAndStays) {
    Garage.Open<CarResearchResultOverlay>(CarResearchResultContext{"husky"}, 3.5);
    const Engine::SceneObject& stage = Garage.Finger.Find("turn");
    const float before = stage.LocalRotation().EulerAngles().Y;
    Garage.Finger.DragBy("_actionButton", {300.0f, 0.0f});
    EXPECT_LT(stage.LocalRotation().EulerAngles().Y, before - 40.0f);
    EXPECT_EQ(Garage.Finger.WhyNot("_actionButton"), "");
}

TEST_F(NewCar, BeginsInTheDarkWhenItIsShownLater) {
    auto& ui = Garage.Get<Lumo::IUiService>();
    const Engine::Subscription hiding = ui.OpenListener().Subscribe([](const Lumo::IUiService::OverlayRef& overlay) {
        dynamic_cast<Engine::Behaviour&>(*overlay.Pointer()).Object().SetActive(false);
    });
    const auto overlay = Garage.World.Until(ui.OpenOverlayAsync<CarResearchResultOverlay>(
        Share(CarResearchResultContext{"husky"}), Lumo::OpenType::Stack, false));
    Garage.World.Frames();
    overlay->Object().SetActive(true);
    EXPECT_EQ(Garage.Finger.Find("title").LocalScale().X, 0.0f);
}

TEST_F(NewCar, ShowsTheLightOfItsGrade) {
    for (const char* car : {"pepper", "duck", "sonic", "spider"}) {
        const auto overlay = Garage.Open<CarResearchResultOverlay>(CarResearchResultContext{car}, 3.2);
        SavePicture(Garage.World.World(), std::string("new_car_") + car);
        int shown = 0;
        for (const char* rays : {"commonRays", "rareRays", "epicRays", "legendaryRays"}) {
            const Engine::SceneObject* light = Engine::FindByName(rays);
            if (light && light->IsActive()) ++shown;
        }
        EXPECT_EQ(shown, 1) << car;
        Garage.World.Until(overlay->CloseAsync());
    }
}

}
