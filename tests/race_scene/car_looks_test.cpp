/*
 * Runs whole races with the real car models, once to save pictures of each car type on changing
 * surfaces and twice to check numbers: how long cars stay in the air after a change of form, and
 * whether their trails go back to the pool. The picture test first lays coloured strips along the
 * track spline, then waits for points of progress or changes of state rather than fixed times. The
 * other tests need no picture and read the cars and the pool directly.
 */
#include <gtest/gtest.h>

#include "engine/stage/mesh_renderer.h"
#include "race_engine/car_main_script.h"
#include "race_engine/car_wheel_effects_controller.h"
#include "race_engine/shared_object_pool_service.h"
#include "race_scene/race_scene.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

// Over the plain test track, each part in its surface's colour.
void PaintGround(Tumble::Race_Manager& race) {
    // Indexed by the road type's integer value, so a type beyond the fourth would read past the
    // end.
    constexpr std::uint32_t Colors[] = {0x5E6778FF, 0xB98A62FF, 0xE9F3FCFF, 0x4FB4E0FF};
    // Builds one flat strip along the spline between two fractions of the lap. Each sample adds a
    // left and a right vertex, so sample i owns vertices 2i and 2i+1.
    const auto paint = [&](float from, float to, float halfWidth, float height, Color color) {
        constexpr int Pieces = 200;
        MeshData strip;
        for (int i = 0; i <= Pieces; ++i) {
            const SplineSample sample =
                race.Spline().Evaluate(Repeat(LerpUnclamped(from, to, float(i) / Pieces), 1.0f));
            const Vector3 place = sample.Position + Vector3::Up() * height;
            strip.Vertices.push_back({place - sample.Right() * halfWidth});
            strip.Vertices.push_back({place + sample.Right() * halfWidth});
            // 200 pieces need 201 pairs of vertices. The last pair only closes the piece before it
            // and must start no triangles of its own.
            if (i == Pieces) break;
            // Two triangles join this pair to the next: for i = 1 they are 2, 4, 5 and 2, 5, 3.
            // Keep the corner order, as it decides which side of the strip faces up.
            for (const std::uint32_t corner : {0, 2, 3, 0, 3, 1})
                strip.Indices.push_back(std::uint32_t(2 * i) + corner);
        }
        const Ref<SceneObject> object = SceneObject::Create("ground");
        object->Add<MeshRenderer>().SetMesh(Mesh::Create(strip));
        object->Get<MeshRenderer>()->SetSharedMaterial(Material::Create(MaterialKind::Lit, color));
    };
    // The wide ground lies 0.06 below the road strips, so the two don't flicker where they
    // overlap.
    paint(0.0f, 1.0f, 9.0f, -0.06f, Color::Hex(0x8CC866FF));
    // A part that crosses the start line ends at a smaller fraction than it begins. From 0.9 to
    // 0.1 it's painted as 0.9 to 1.1, and the strip builder wraps 1.1 back to 0.1. Equal ends give
    // a full lap.
    for (const auto& part : race.RoadPartsHolder().RoadPartInfos())
        paint(part->RoadStartPercent,
              part->RoadEndPercent + (part->RoadEndPercent <= part->RoadStartPercent ? 1.0f : 0.0f), 1.3f, 0.0f,
              Color::Hex(Colors[int(part->RoadType)]));
}

struct Drive {
    const char* Name;
    const char* TrackId;
    const char* CarId;
};

class CarLooks : public testing::TestWithParam<Drive> {};

// What the eye must judge: cars on their home surface, changing their form, and on a surface that isn't theirs.
TEST_P(CarLooks, AreShownOnEachSurface) {
    const Drive& drive = GetParam();
    RaceScene scene({.TrackId = drive.TrackId, .CarId = drive.CarId, .HasPicture = true, .HasRealCars = true});
    PaintGround(scene.Race());
    const auto shoot = [&](const std::string& moment) {
        SavePicture(scene.World->World(), std::string("car-") + drive.Name + "-" + moment);
    };
    scene.World->Seconds(0.5);
    shoot("grid");
    scene.Countdown();
    const Tumble::CarMainScript& player = *scene.Race().GetPlayerCar();
    // Progress is only waited for, never set, so successive calls must ask for rising values.
    const auto reach = [&](float progress) {
        scene.World->RunUntil([&] { return player.CarProgress() >= progress; }, 90.0);
    };
    reach(0.08f);
    shoot("home");
    reach(0.14f);
    shoot("bend");
    // The change of form is over in moments, so three pictures are taken 0.14 seconds apart,
    // starting when the player's buff ends.
    scene.World->RunUntil([&] { return !player.IsBuffActive(); }, 90.0);
    for (int moment = 1; moment <= 3; ++moment) {
        scene.World->Seconds(0.14);
        shoot("change" + std::to_string(moment));
    }
    // Waits for a stretch whose type differs from the car's own, then one more second so that the
    // car is well onto it.
    scene.World->RunUntil([&] { return player.ThisRoadType() != player.CarType(); }, 90.0);
    scene.World->Seconds(1.0);
    shoot("away");
}

// The name serves twice, as the suffix of the test and inside the picture file names, so it must
// be unique and hold only letters, digits or underscores.
INSTANTIATE_TEST_SUITE_P(, CarLooks,
                         testing::Values(Drive{"plain", "stoneHarborDay", "pepper"},
                                         Drive{"dirt", "sandyRoadDay", "badger"},
                                         Drive{"snow", "polarPeakDay", "mitten"},
                                         Drive{"water", "zizaRizuDay", "puddle"}),
                         [](const auto& drive) { return drive.param.Name; });

TEST(CarsInRaces, LandAfterEachChangeOfTheirForm) {
    RaceScene scene({.TrackId = "mapleRidgeDay", .HasRealCars = true});
    scene.Countdown();
    std::map<const Tumble::CarMainScript*, int> stepsInAir;
    int longest = 0;
    int changes = 0;
    scene.World->RunUntil(
        [&] {
            for (const auto& car : scene.Race().CarsInRace()) {
                int& steps = stepsInAir[car.Pointer()];
                // A car's count starts at zero on first sight and falls back to zero at each
                // landing, so it measures one unbroken flight.
                steps = car->CarWheelEffectsController->CarInAir() ? steps + 1 : 0;
                longest = std::max(longest, steps);
                // Counted only on the first step of a flight, so a jump of 20 steps during a
                // transition adds one change and not 20.
                changes += car->CarWheelEffectsController->InTransition && steps == 1;
            }
            return scene.Finished >= 3;
        },
        90.0);
    // Without this the bound on flights would also pass in a race where hardly any car changed its
    // form.
    EXPECT_GT(changes, 10);
    EXPECT_LT(longest, 50);  // a second
}

TEST(CarsInRaces, GiveTheirMarksBackOnce) {
    RaceScene scene({.TrackId = "stoneHarborDay", .HasRealCars = true});
    scene.Countdown();
    const auto marks = [] { return FindEverywhere<Trail>().size(); };
    // Stopping the race proves something only if trails are in use by then.
    scene.World->RunUntil([&] { return marks() >= 4; }, 60.0);
    scene.World->Seconds(2.0);
    scene.Race().StopRace();
    scene.World->Frames(2);
    EXPECT_EQ(marks(), 0u);
    Tumble::TrailsPool& pool = *Tavren::Services::SharedObjectPoolService::Instance()->TrailsPoolAsync().Result();
    const std::size_t idle = pool.IdleCount();
    // The search now takes in inactive objects too. If it finds as many trails as the pool counts
    // idle, none was lost and none was put in twice.
    EXPECT_EQ(FindEverywhere<Trail>(true).size(), idle);
    const Ref<Trail> next = pool.Rent();
    // A late second return by a car of the stopped race would switch off the trail just rented, or
    // raise the idle count again. Eight seconds give it time to happen.
    scene.World->Seconds(8.0);
    EXPECT_TRUE(next->Object().IsActive());
    EXPECT_EQ(pool.IdleCount(), idle - 1);
}

}
