#include <gmock/gmock.h>

#include "model/box_result.h"
#include "model/screens.h"
#include "race_engine/car/car_object_behaviour.h"
#include "screens/rewards/car_research_result_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"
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

// A drag on it turns it. Beside it, also on what it stands on, a finger that slides taps.
TEST_F(NewCar, DrivesOffForwardsHoweverItWasTurned) {
    const auto reward = Share(CarRewardResult{Garage.Find("husky"), false, 0, 2});
    const BoxResult box{.Box = Garage.Get<IBoxesService>().FindAsync("epicBox").Result(),
                        .Steps = {Share(BoxRewardStepResult{
                            .Pool = Share(BoxStepsPool()),
                            .Reward = Share(BoxRewardResult{.Type = BoxRewardType::Car, .Car = reward})})}};
    for (const bool isFromBox : {true, false}) {
        SCOPED_TRACE(isFromBox);
        if (isFromBox) {
            Engine::Start(Garage.Get<IBoxesUiService>().OpenAsync(
                BoxResultContext::Builder().Result(Share(box)).PersistRewards(false).Build(), Lumo::OpenType::Stack));
            Garage.World.Seconds(2);
            Garage.Finger.Tap("_actionButton");
            Garage.World.Seconds(4);
        } else {
            Garage.Open<CarResearchResultOverlay>(CarResearchResultContext{"husky"}, 3.5);
        }
        const Engine::SceneObject& car = Engine::FindEverywhere<Tumble::CarObjectBehaviour>().at(0)->Object();
        SavePicture(Garage.World.World(), isFromBox ? "new_car_from_box" : "new_car");
        const float before = car.Forward().X;
        Garage.Finger.DragBy(Engine::Vector2{560.0f, 1370.0f}, {900.0f, 0.0f});
        EXPECT_LT(car.Forward().X, before - 0.5f);
        Garage.Finger.DragBy(Engine::Vector2{100.0f, 1160.0f}, {200.0f, 0.0f});
        Garage.World.Seconds(0.25);
        const Engine::Vector3 place = car.Position();
        Garage.World.Seconds(0.1);
        const Engine::Vector3 way = (car.Position() - place).Normalized();
        EXPECT_GT(way.X, 0.5f);
        EXPECT_GT(Engine::Dot(way, car.Forward()), 0.99f);
        Garage.World.Until(Garage.Get<Lumo::IUiService>().CloseAsync());
    }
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
