/*
 * Checks three small vehicle parts and a shared pool, each in a bare world with no race running.
 * The spring is stepped by hand with a fixed time step, while the transform ignorer and the pools
 * are given frames by the test world before their results are read. Thresholds compare end states,
 * so the exact path between them isn't tested.
 */
#include <gmock/gmock.h>

#include "race_engine/car/local_transform_ignorer.h"
#include "race_engine/car/virtual_spring.h"
#include "race_engine/shared_object_pool_service.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"
#include "support/test_world.h"

namespace Tumble {
namespace {

using namespace Engine;

TEST(VirtualSpring, SwingsOnWithoutDragAndComesToRestWithIt) {
    TestWorld world;
    const Ref<SceneObject> target = SceneObject::Create("target");
    // Both runs share one target, so it's put back to zero before the spring is built, and it
    // jumps to 1 only afterwards. An undamped spring then swings between about 0 and 2, hence the
    // bound of 1.9, while a damped one settles near 1.
    const auto highestSwing = [&](float drag) {
        target->SetPosition({});
        VirtualSpring spring({.Target = target.Pointer(), .Drag = drag});
        target->SetPosition({0.0f, 1.0f, 0.0f});
        float highest = 0.0f;
        for (int i = 0; i < 1000; ++i) {
            spring.Move(0.02f);
            // Only the last 99 of 1000 steps count, about two seconds after eighteen of settling.
            // Otherwise the first overshoot would be measured with drag too.
            if (i > 900) highest = std::max(highest, spring.Position.Y);
        }
        return highest;
    };
    EXPECT_GT(highestSwing(0.0f), 1.9f);
    EXPECT_LT(highestSwing(2.0f), 1.3f);
}

TEST(LocalTransformIgnorer, HoldsWhatItIsToldToHold) {
    TestWorld world;
    const auto placeAfterMove = [&](const std::string& attributes) {
        const std::unique_ptr<Template> source = Templates::Parse(
            "<Object position=\"1 0 0\"><LocalTransformIgnorer name=\"foot\" " + attributes + "/></Object>");
        const Ref<SceneObject> car = Copy(source.get());
        SceneObject& foot = *car->Child("foot");
        // The parent moves from 1 to 5 after the copy is made. A held foot stays at 1, one with a
        // set value goes to 3, and one that ignores nothing is carried along to 5.
        car->SetPosition({5.0f, 0.0f, 0.0f});
        world.Frames(3);
        return foot.Position().X;
    };
    EXPECT_FLOAT_EQ(placeAfterMove(""), 1.0f);
    EXPECT_FLOAT_EQ(placeAfterMove("mode=\"LateUpdate\""), 1.0f);
    EXPECT_FLOAT_EQ(placeAfterMove("positionIgnoring=\"Value\" _position=\"3 0 0\""), 3.0f);
    EXPECT_FLOAT_EQ(placeAfterMove("positionIgnoring=\"NotIgnore\""), 5.0f);

    LocalTransformIgnorer& foot = SceneObject::Create("foot")->Add<LocalTransformIgnorer>();
    foot.SetWorldRotation(Quaternion::Euler({0.0f, 90.0f, 0.0f}));
    EXPECT_NEAR(foot.Object().Forward().X, 1.0f, 1e-5f);  // at once
}

TEST(ObjectPools, GiveTrailsOfEarlierRacesToTheNextOne) {
    using Tavren::Services::SharedObjectPoolService;
    TestWorld world;
    const Ref<SceneObject> first = Copy(Templates::Load("race/ObjectPools"));
    const Ref<SceneObject> second = Copy(Templates::Load("race/ObjectPools"));
    world.Frames();
    EXPECT_TRUE(first);
    EXPECT_FALSE(second);

    TrailsPool& pool = *SharedObjectPoolService::Instance()->TrailsPoolAsync().Result();
    std::vector<Trail*> rented;
    for (int i = 0; i < 3; ++i)
        rented.push_back(pool.Rent().Pointer());
    // The first trail is returned here and again in the loop below. The pool must hold 3
    // afterwards, not 4, or two later renters could get the same trail.
    pool.Return(*rented[0]);
    for (Trail* trail : rented)
        pool.Return(*trail);
    EXPECT_EQ(pool.IdleCount(), 3u);
    for (int i = 0; i < 3; ++i) {
        const Ref<Trail> again = pool.Rent();
        EXPECT_THAT(rented, testing::Contains(again.Pointer()));
        EXPECT_TRUE(again->Object().IsActive());
    }
    EXPECT_EQ(pool.IdleCount(), 0u);
}

}
}
