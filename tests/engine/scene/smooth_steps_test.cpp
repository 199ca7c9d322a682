/*
 * Runs physics steps at several frame rates and checks that SmoothSteps shows an even movement
 * between them without disturbing the steps themselves. Runner moves one unit in a step and notes
 * its place there and again in the late step, where the smoothed place is seen. With steps of 0.02
 * seconds that makes 50 units a second, the speed the tests expect. Companion copies another
 * object's place, to check that two smoothed objects stay together.
 */
#include <gtest/gtest.h>

#include "engine/scene/smooth_steps.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

// Goes one unit a step and looks where it is seen.
class Runner final : public Behaviour {
public:
    std::vector<float> Seen;
    std::vector<float> InSteps;

private:
    void OnPhysicsStep() override {
        // Noted before the move, so entry i is i when starting from zero, and the last entry is
        // one unit short of the final place.
        InSteps.push_back(Object().LocalPosition().Z);
        Object().SetLocalPosition({0.0f, 0.0f, Object().LocalPosition().Z + 1.0f});
    }
    void OnLateStep() override { Seen.push_back(Object().Position().Z); }
};

class Companion final : public Behaviour {
public:
    Handle<SceneObject> Other;

private:
    // Other must be set before the first physics step, as it is used unchecked.
    void OnPhysicsStep() override { Object().SetPosition(Other->Position() + Vector3::Up()); }
};

TEST(SmoothSteps, GlideAtAnyFrameRate) {
    TestWorld world({.HasPicture = true, .FrameSeconds = 1.0 / 144.0});
    const Ref<SceneObject> object = SceneObject::Create("runner");
    object->Add<SmoothSteps>();
    Runner& runner = object->Add<Runner>();
    world.Seconds(1);
    ASSERT_GT(runner.Seen.size(), 140u);
    // At 144 frames a second a frame should advance about 0.347 units; unsmoothed, it would be 0
    // or 1. The first frames are skipped while the glide settles.
    for (std::size_t i = 10; i < runner.Seen.size(); ++i)
        EXPECT_NEAR(runner.Seen[i] - runner.Seen[i - 1], 50.0f / 144.0f, 0.001f) << i;
    // Steps know nothing of it.
    for (std::size_t i = 0; i < runner.InSteps.size(); ++i)
        EXPECT_EQ(runner.InSteps[i], float(i));
    EXPECT_NEAR(runner.Seen.back(), runner.InSteps.back(), 1.0f);

    object->SetLocalPosition({0.0f, 0.0f, 1000.0f});
    // Jump drops the glide, which would otherwise have to cross some 950 units; the tolerance of
    // 1.5 leaves room for a step in between.
    object->Get<SmoothSteps>()->Jump();
    world.Frames();
    EXPECT_NEAR(runner.Seen.back(), 1000.0f, 1.5f);
}

TEST(SmoothSteps, ComeToRestSoftlyWhereTheyStopDead) {
    // At 30 frames a second some frames hold two steps, at 144 many hold none.
    for (const double rate : {30.0, 60.0, 144.0}) {
        SCOPED_TRACE(rate);
        TestWorld world({.HasPicture = true, .FrameSeconds = 1.0 / rate});
        const Ref<SceneObject> companion = SceneObject::Create("companion");
        const Ref<SceneObject> object = SceneObject::Create("runner");
        companion->Add<Companion>().Other = object;
        SmoothSteps& steps = object->Add<SmoothSteps>();
        companion->Add<SmoothSteps>().StayWith(steps);
        Runner& runner = object->Add<Runner>();
        world.Seconds(0.5);

        constexpr int Stop = 60;
        float places[] = {object->Position().Z, companion->Position().Z};
        float speeds[] = {50.0f, 50.0f};
        for (double time = 0.0; time < 2.0; time += 1.0 / rate) {
            const int left = Stop - int(runner.InSteps.size());
            // Tells the remaining time anew in each frame: with 35 steps left it is 0.7 seconds.
            if (runner.Enabled()) steps.ComeToRest(float(left) * 0.02f);
            if (left <= 0) runner.SetEnabled(false);
            world.Frames();
            const SceneObject* seen[] = {object.Pointer(), companion.Pointer()};
            for (int i = 0; i < 2; ++i) {
                const float place = seen[i]->Position().Z;
                // std::exchange stores the new place and returns the old one, giving the speed
                // over this frame.
                const float speed = (place - std::exchange(places[i], place)) * float(rate);
                EXPECT_GE(speed, 0.0f) << i << " at " << time;
                // A change of at most 10 a frame means that going from 50 to 0 takes at least five
                // frames.
                EXPECT_NEAR(speed, std::exchange(speeds[i], speed), 10.0f) << i << " at " << time;
            }
        }
        // Taken from the steps made, not from Stop, since a frame with two steps can run past it.
        EXPECT_EQ(places[0], runner.InSteps.back() + 1.0f);
        EXPECT_EQ(places[1], places[0]);
    }
}

}
