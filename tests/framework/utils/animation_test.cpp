#include <gtest/gtest.h>

#include "framework/utils/animation_offset.h"
#include "framework/utils/async_extensions.h"
#include "framework/utils/game_object_extensions.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Utils;
using namespace Tavren::Utils::AsyncExtensions;
using namespace Tavren::Utils::GameObjectExtensions;

namespace {

TEST(Bounce, ShowsAndHides) {
    TestWorld world;
    const Ref<SceneObject> object = SceneObject::Create("object");
    const Task<> shown = ShowBounceAsync(object);
    EXPECT_TRUE(object->ActiveSelf());
    EXPECT_EQ(object->LocalScale(), Vector3::Zero());
    world.Seconds(0.2);
    EXPECT_GT(object->LocalScale().X, 1.0f);
    EXPECT_FALSE(shown.IsFinished());
    world.Seconds(0.06);
    EXPECT_TRUE(shown.IsDone());
    EXPECT_EQ(object->LocalScale(), Vector3::One());

    const Task<> hidden = HideBounceAsync(object);
    world.Seconds(0.16);
    EXPECT_TRUE(hidden.IsDone());
    EXPECT_FALSE(object->ActiveSelf());
    EXPECT_EQ(object->LocalScale(), Vector3::Zero());
    EXPECT_TRUE(HideBounceAsync(object).IsDone());

    // What is shown again while it hides stays.
    ShowBounce(object);
    world.Seconds(0.3);
    const Task<> late = HideBounceAsync(object);
    world.Seconds(0.1);
    ShowBounce(object);
    world.Seconds(0.5);
    EXPECT_TRUE(late.IsDone());
    EXPECT_TRUE(object->ActiveSelf());
    EXPECT_EQ(object->LocalScale(), Vector3::One());
}

TEST(Bounce, ACancellationIsNoFailure) {
    TestWorld world;
    const Ref<SceneObject> object = SceneObject::Create("object");
    const CancellationSource before;
    before.Cancel();
    EXPECT_TRUE(HideBounceAsync(object, before.Token()).IsDone());
    EXPECT_TRUE(object->ActiveSelf());
    EXPECT_TRUE(ShowBounceAsync(object, before.Token()).IsDone());
    EXPECT_FALSE(object->ActiveSelf());

    const CancellationSource during;
    const Task<> shown = ShowBounceAsync(object, 1.0f, during.Token());
    world.Seconds(0.1);
    during.Cancel();
    world.Frames(1);
    EXPECT_TRUE(shown.IsDone());
    EXPECT_TRUE(object->ActiveSelf());
    const float scale = object->LocalScale().X;
    EXPECT_TRUE(scale > 0.0f && scale < 1.0f) << scale;
    world.Seconds(0.5);
    EXPECT_EQ(object->LocalScale().X, scale);
}

TEST(Bounce, PulsesUntilTheObjectIsSwitchedOff) {
    TestWorld world;
    const Ref<SceneObject> object = SceneObject::Create("object");
    LoopBounce(object);
    LoopBounce(nullptr);  // only a warning
    world.Seconds(1);
    EXPECT_NEAR(object->LocalScale().X, 1.1f, 0.001f);
    world.Seconds(1);
    EXPECT_NEAR(object->LocalScale().X, 1.0f, 0.001f);
    world.Seconds(0.5);
    object->SetActive(false);
    object->SetActive(true);
    const float scale = object->LocalScale().X;
    world.Seconds(0.5);
    EXPECT_EQ(object->LocalScale().X, scale);
    const Tween pulse = LoopBounceTweener(object);
    object->SetActive(false);
    world.Seconds(1);
    EXPECT_TRUE(pulse.IsRunning());
}

TEST(RecountFrameBased, ReportsEachFrameAndTheTargetOnceMore) {
    struct {
        int Origin, Target;
        double Frame;
        const char* Reported;
    } const cases[] = {
        {3, 5, 0.1, "3 3 4 4 5 5 "},
        {7, 7, 0.1, "7 7 "},
        {5, 3, 0.1, "5 5 4 4 3 3 "},
        {0, 20, 0.1, "4 8 13 17 22 20 "},
    };
    for (const auto& [origin, target, frame, reported] : cases) {
        TestWorld world({.FrameSeconds = frame});
        const Ref<SceneObject> owner = SceneObject::Create("owner");
        std::string heard;
        const Task<> task = RecountFrameBased(
            *owner, origin, target, [&](int number) { heard += std::to_string(number) + " "; }, 0.45f);
        world.Seconds(1);
        EXPECT_TRUE(task.IsDone());
        EXPECT_EQ(heard, reported);
    }
}

TEST(AsTask, FollowsOperationsAndTimelines) {
    TestWorld world;
    const auto state = std::make_shared<SceneOperation::State>();
    std::string progress;
    const Task<> loading = AsTask(SceneOperation(state), [&](float now) { progress += now < 0.5f ? "-" : "+"; });
    world.Frames(2);
    state->Progress.Set(0.75f);
    world.Frames(1);
    state->Finished.Succeed();
    world.Frames(2);
    EXPECT_TRUE(loading.IsDone());
    EXPECT_EQ(progress, "--+");

    const Ref<SceneObject> object = SceneObject::Create("object");
    TimelinePlayer& director = object->Add<TimelinePlayer>();
    const ClipRef grow = Clip::Read(R"(<Clip><Track value="scale" keys="0 1, 0.5 2"/></Clip>)");
    Time::SetScale(0.0f);
    const Task<> played = PlayAsync(director, grow, TimelineWrap::Hold);
    world.Seconds(0.4);
    EXPECT_FALSE(played.IsFinished());
    world.Seconds(0.15);
    EXPECT_TRUE(played.IsDone());
    EXPECT_EQ(object->LocalScale().X, 2.0f);
    const CancellationSource source;
    const Task<> unwanted = PlayAsync(director, source.Token());
    source.Cancel();
    EXPECT_EQ(unwanted.Status(), TaskStatus::Canceled);
    EXPECT_TRUE(director.IsPlaying());
}

TEST(AnimationOffset, StartsSomewhereOnTheWay) {
    TestWorld world;
    const Ref<SceneObject> object = SceneObject::Create("object");
    object->Add<Animator>().SetController(AnimatorController::Read(
        R"(<Controller><State name="Funicular" wrap="Loop"><Track value="position.x" keys="0 0, 4 8"/></State></Controller>)"));
    AnimationOffset& offset = object->Add<AnimationOffset>();
    static_cast<ValueFieldBase*>(offset.Fields().Find("_animationOffset"))->Parse("0.5");
    world.Frames(1);
    EXPECT_NEAR(object->LocalPosition().X, 4.0f, 0.05f);
}

}
