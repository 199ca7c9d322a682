#include <gtest/gtest.h>

#include "race_engine/car/car_main_script.h"
#include "screens/race/scene/race_scene.h"
#include "support/picture.h"

using namespace Engine;

namespace {

struct Course {
    const char* TrackId;
    const char* CarId;

    friend std::ostream& operator<<(std::ostream& out, const Course& course) { return out << course.TrackId; }
};

class RacePictures : public testing::TestWithParam<Course> {};

// What the eye must judge: the grid, the countdown, bends, nitro, the finish.
TEST_P(RacePictures, ShowEachMomentOfARace) {
    RaceScene scene(
        {.TrackId = GetParam().TrackId, .CarId = GetParam().CarId, .HasPicture = true, .HasRealCars = true});
    const auto shoot = [&](const std::string& name) {
        SavePicture(scene.World->World(), std::string("race-") + GetParam().TrackId + "-" + name);
    };
    scene.World->Seconds(1.5);
    shoot("countdown");
    scene.Countdown();
    scene.World->Seconds(0.1);
    shoot("go");
    const auto reach = [&](float progress) {
        scene.World->RunUntil([&] { return scene.Race().GetPlayerCar()->CarProgress() >= progress; }, 90.0);
    };
    for (int i = 1; i < 10; ++i) {
        reach(0.1f * float(i));
        shoot(std::to_string(i));
    }
    scene.Race().StartPlayerNitro(false);
    scene.World->Seconds(0.5);
    shoot("nitro");
    scene.Race().StopPlayerNitro();
    reach(0.98f);
    shoot("finish");
    reach(1.0f);
    scene.World->Seconds(1.4);
    shoot("arrived");
}

INSTANTIATE_TEST_SUITE_P(, RacePictures,
                         testing::Values(Course{"greenValleyDay", "pepper"}, Course{"sandyRoadDay", "badger"},
                                         Course{"polarPeakDay", "mitten"}, Course{"zizaRizuDay", "puddle"},
                                         Course{"greenValleyNight", "tractor"}),
                         [](const auto& course) { return course.param.TrackId; });

}
