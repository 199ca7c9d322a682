#include <gtest/gtest.h>

#include "engine/motion/inverse_kinematics.h"
#include "engine/physics/physics.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_visuals_script.h"
#include "race_engine/car/car_wheel_effects_controller.h"
#include "race_engine/car/pilot_controller.h"
#include "race_engine/shared_object_pool_service.h"
#include "screens/race/scene/race_scene.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

struct Drive {
    const char* Name;
    const char* TrackId;
    const char* CarId;

    friend std::ostream& operator<<(std::ostream& out, const Drive& drive) { return out << drive.Name; }
};

class CarLooks : public testing::TestWithParam<Drive> {};

// What the eye must judge: cars on their home surface, changing their form, and on a surface that isn't theirs.
TEST_P(CarLooks, AreShownOnEachSurface) {
    const Drive& drive = GetParam();
    RaceScene scene({.TrackId = drive.TrackId, .CarId = drive.CarId, .HasPicture = true, .HasRealCars = true});
    const auto shoot = [&](const std::string& moment) {
        SavePicture(scene.World->World(), std::string("car-") + drive.Name + "-" + moment);
    };
    scene.World->Seconds(0.5);
    shoot("grid");
    scene.Countdown();
    const Tumble::CarMainScript& player = *scene.Race().GetPlayerCar();
    const auto reach = [&](float progress) {
        scene.World->RunUntil([&] { return player.CarProgress() >= progress; }, 90.0);
    };
    reach(0.08f);
    shoot("home");
    reach(0.14f);
    shoot("bend");
    scene.World->RunUntil([&] { return !player.IsBuffActive(); }, 90.0);
    for (int moment = 1; moment <= 3; ++moment) {
        scene.World->Seconds(0.14);
        shoot("change" + std::to_string(moment));
    }
    scene.World->RunUntil([&] { return player.ThisRoadType() != player.CarType(); }, 90.0);
    scene.World->Seconds(1.0);
    shoot("away");
}

INSTANTIATE_TEST_SUITE_P(, CarLooks,
                         testing::Values(Drive{"plain", "stoneHarborDay", "pepper"},
                                         Drive{"dirt", "sandyRoadDay", "badger"},
                                         Drive{"snow", "polarPeakDay", "mitten"},
                                         Drive{"water", "zizaRizuDay", "puddle"}),
                         [](const auto& drive) { return drive.param.Name; });

// Tank and spider rise highest of all, and must still reach the ground.
TEST(CarsInRaces, LandAfterEachChangeOfTheirForm) {
    for (const char* carId : {"tank", "spider"}) {
        SCOPED_TRACE(carId);
        RaceScene scene({.TrackId = "mapleRidgeDay", .CarId = carId, .HasRealCars = true});
        scene.Countdown();
        std::map<const Tumble::CarMainScript*, int> stepsInAir;
        int longest = 0;
        int changes = 0;
        int stiff = 0;  // steps on wheels that can't move
        scene.World->RunUntil(
            [&] {
                for (const auto& car : scene.Race().CarsInRace()) {
                    const Tumble::CarWheelEffectsController& wheels = *car->CarWheelEffectsController;
                    int& steps = stepsInAir[car.Pointer()];
                    steps = wheels.CarInAir() ? steps + 1 : 0;
                    longest = std::max(longest, steps);
                    changes += wheels.InTransition && steps == 1;
                    stiff += !wheels.InTransition && wheels.TransmissionHeight == 0.0f;
                }
                return scene.Finished >= 3;
            },
            90.0);
        EXPECT_GT(changes, 10);
        EXPECT_LT(longest, 50);  // a second
        EXPECT_EQ(stiff, 0);
    }
}

TEST(CarsInRaces, ThrowNoDriverAbout) {
    for (const char* carId : {"pepper", "moto"}) {
        SCOPED_TRACE(carId);
        RaceScene scene({.TrackId = "stoneHarborDay", .CarId = carId, .HasRealCars = true});
        scene.Countdown();
        const Tumble::CarMainScript& player = *scene.Race().GetPlayerCar();
        const SceneObject& car = *player.CarVisuals_Script->CarContainer_Tr;
        const SceneObject& driver = player.PilotController->Object();
        const float seat = driver.Parent()->LocalPosition().Y;
        const auto head = [&] { return car.PointToLocal(driver.PointToWorld({0.0f, 1.0f, 0.0f})); };
        Vector3 before = head();
        float farthest = 0.0f;
        for (const bool isBoosted : {false, true}) {
            double end = std::numeric_limits<double>::infinity();
            const auto hasChanged = [&] {
                farthest = std::max(farthest, Distance(std::exchange(before, head()), head()));
                if (player.IsBuffActive() == isBoosted) end = std::min(end, Time::Game() + 2.0);
                return Time::Game() > end;
            };
            scene.World->RunUntil(hasChanged, 90.0);
            EXPECT_NEAR(driver.Parent()->LocalPosition().Y, seat, 0.001f) << isBoosted;
        }
        EXPECT_LT(farthest, 0.4f);  // metres in a sixtieth of a second
    }
}

// Faster than physics steps come.
TEST(CarsInRaces, TurnWhatRollsInEachPicture) {
    const std::pair<const char*, const char*> cars[] = {
        {"moto", "tyreBack"}, {"tank", "wheelFwd"}, {"sonic", "ballArmorRotator"}};
    for (const auto& [carId, name] : cars) {
        SCOPED_TRACE(carId);
        RaceScene scene({.CarId = carId, .HasPicture = true, .HasRealCars = true});
        scene.Countdown();
        scene.World->Seconds(1.0);
        const SceneObject& wheel = *FindByName(name);
        for (int picture = 0; picture < 30; ++picture) {
            const Vector3 spoke = wheel.LocalRotation() * Vector3::Up();
            scene.World->World().Frame(1.0 / 144.0);
            EXPECT_GT(Angle(spoke, wheel.LocalRotation() * Vector3::Up()), 1.0f) << picture;
        }
    }
}

// At any frame rate: some steps are over before the next picture.
TEST(CarsInRaces, WalkOnTheirFeet) {
    for (const int rate : {20, 144}) {
        SCOPED_TRACE(rate);
        RaceScene scene({.TrackId = "sandyRoadDay", .CarId = "spider", .HasPicture = true, .HasRealCars = true});
        scene.Countdown();
        scene.World->Seconds(2.0);
        const SceneObject& car = scene.Race().GetPlayerCar()->Object();
        const std::vector<TwoBoneReach*> legs = car.FindAll<TwoBoneReach>();
        ASSERT_EQ(legs.size(), 8u);
        std::vector<Vector3> feet(legs.size());
        int standing = 0;  // feet, over all pictures
        int flights = 0;   // pictures without any
        float farthest = 0.0f;
        for (int picture = 0; picture <= rate; ++picture) {
            scene.World->World().Frame(1.0 / rate);
            int now = 0;
            for (std::size_t i = 0; i < legs.size(); ++i) {
                const Vector3 foot = legs[i]->_end->Position();
                const auto road = Physics::Raycast(foot + Vector3::Up(), -Vector3::Up(), 2.0f, MaskOf(Layer::Road));
                const bool isDown = road && std::fabs(foot.Y - road->Point.Y) < 0.05f;
                now += Distance(std::exchange(feet[i], foot), foot) < 0.003f && isDown;
                farthest = std::max(farthest, Distance(legs[i]->_target->Position(), car.Position()));
            }
            if (picture == 0) continue;
            standing += now;
            flights += now == 0;
        }
        EXPECT_GT(standing, rate * 3);
        EXPECT_LT(flights, rate / 8);
        EXPECT_LT(farthest, 2.0f) << "a foot is left behind";
    }
}

TEST(CarsInRaces, GiveTheirMarksBackOnce) {
    RaceScene scene({.TrackId = "stoneHarborDay", .HasRealCars = true});
    scene.Countdown();
    const auto marks = [] { return FindEverywhere<Trail>().size(); };
    scene.World->RunUntil([&] { return marks() >= 4; }, 60.0);
    scene.World->Seconds(2.0);
    scene.Race().StopRace();
    scene.World->Frames(2);
    EXPECT_EQ(marks(), 0u);
    Tumble::TrailsPool& pool = *Tavren::Services::SharedObjectPoolService::Instance()->TrailsPoolAsync().Result();
    const std::size_t idle = pool.IdleCount();
    EXPECT_EQ(FindEverywhere<Trail>(true).size(), idle);
    const Ref<Trail> next = pool.Rent();
    scene.World->Seconds(8.0);
    EXPECT_TRUE(next->Object().IsActive());
    EXPECT_EQ(pool.IdleCount(), idle - 1);
}

}
