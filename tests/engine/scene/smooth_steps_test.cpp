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
        InSteps.push_back(Object().LocalPosition().Z);
        Object().SetLocalPosition({0.0f, 0.0f, Object().LocalPosition().Z + 1.0f});
    }
    void OnLateStep() override { Seen.push_back(Object().Position().Z); }
};

TEST(SmoothSteps, GlideAtAnyFrameRate) {
    TestWorld world({.HasPicture = true, .FrameSeconds = 1.0 / 144.0});
    const Ref<SceneObject> object = SceneObject::Create("runner");
    object->Add<SmoothSteps>();
    Runner& runner = object->Add<Runner>();
    world.Seconds(1);
    ASSERT_GT(runner.Seen.size(), 140u);
    for (std::size_t i = 10; i < runner.Seen.size(); ++i)
        EXPECT_NEAR(runner.Seen[i] - runner.Seen[i - 1], 50.0f / 144.0f, 0.001f) << i;
    // Steps know nothing of it.
    for (std::size_t i = 0; i < runner.InSteps.size(); ++i)
        EXPECT_EQ(runner.InSteps[i], float(i));
    EXPECT_NEAR(runner.Seen.back(), runner.InSteps.back(), 1.0f);

    object->SetLocalPosition({0.0f, 0.0f, 1000.0f});
    object->Get<SmoothSteps>()->Jump();
    world.Frames();
    EXPECT_NEAR(runner.Seen.back(), 1000.0f, 1.5f);
}

}
