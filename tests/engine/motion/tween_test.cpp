/*
 * Runs tweens and sequences in a simulated world and compares positions, angles, task states and
 * logs of callbacks with values worked out by hand. A tween is set up through chained calls, time
 * then passes through the world's frames, and the scene object or the tween's task shows the
 * result. How a tween ends matters as much as where: running out, being completed, being killed
 * and losing its target are told apart by the state of the task and by whether the completion
 * handler ran. Sequences are checked in the same way, with letters logged in the order of their
 * steps.
 */
#include "engine/motion/tween.h"

#include <gtest/gtest.h>

#include "support/test_world.h"

using namespace Engine;

namespace {

// Gives tweens a behaviour with a float to animate and a handler to call. Hear appends one mark a
// call, so an empty string proves that the handler was not called and "!" that it ran exactly
// once.
struct Body : Behaviour {
    VALUE(float, _glow, 0.0f);
    std::string Heard;
    void Hear() { Heard += "!"; }
};

struct Service {
    float Level = 0.0f;
};

// The order of the members matters: the world has to exist before an object is created in it, and
// the object before a behaviour is added to it. Destruction runs the other way, so the world goes
// last.
struct Stage {
    TestWorld World;
    Ref<SceneObject> Object = SceneObject::Create("object");
    // The member has the name of its type, so the type needs the leading colons here.
    Body& Body = Object->Add<::Body>();

    float X() const { return Object->LocalPosition().X; }
    // Drives X alone, which leaves Y and Z free for other tweens or for direct writes.
    Tween Slide(float to, float seconds) { return Tween::MoveLocal(Object, Axis::X, to, seconds); }
};

TEST(Ease, BeginsAndEndsExactlyAndBendsAsItsNameSays) {
    // The samples follow from the curves' formulas, rounded to three places where needed, hence
    // the tolerance below. InQuad squares the time, so 0.25 gives 0.0625; OutCubic gives 1 - 0.75³
    // = 0.578. The Back curves leave the range from 0 to 1 on purpose: InBack is at -0.064 after a
    // quarter.
    struct {
        Ease Ease;
        float Quarter, Half, ThreeQuarters;
    } const cases[] = {{Ease::Linear, 0.25f, 0.5f, 0.75f},       {Ease::InQuad, 0.0625f, 0.25f, 0.5625f},
                       {Ease::OutQuad, 0.4375f, 0.75f, 0.9375f}, {Ease::OutCubic, 0.578f, 0.875f, 0.984f},
                       {Ease::InSine, 0.076f, 0.293f, 0.617f},   {Ease::OutSine, 0.383f, 0.707f, 0.924f},
                       {Ease::InOutSine, 0.146f, 0.5f, 0.854f},  {Ease::InBack, -0.064f, -0.088f, 0.183f},
                       {Ease::OutBack, 0.817f, 1.088f, 1.064f},  {Ease::InOutBack, -0.1f, 0.5f, 1.1f},
                       {Ease::OutBounce, 0.473f, 0.766f, 0.973f}};
    for (const auto& [ease, quarter, half, threeQuarters] : cases) {
        // The ends are compared exactly, because a tween has to land on its target value without a
        // rounding error. Times outside 0 to 1 are held at the nearer end and don't continue the
        // curve.
        EXPECT_EQ(Evaluate(ease, 0.0f), 0.0f) << EnumText(ease);
        EXPECT_EQ(Evaluate(ease, 1.0f), 1.0f) << EnumText(ease);
        EXPECT_EQ(Evaluate(ease, -1.0f), 0.0f) << EnumText(ease);
        EXPECT_EQ(Evaluate(ease, 2.0f), 1.0f) << EnumText(ease);
        EXPECT_NEAR(Evaluate(ease, 0.25f), quarter, 0.001f) << EnumText(ease);
        EXPECT_NEAR(Evaluate(ease, 0.5f), half, 0.001f) << EnumText(ease);
        EXPECT_NEAR(Evaluate(ease, 0.75f), threeQuarters, 0.001f) << EnumText(ease);
    }
}

TEST(Tween, MovesOverItsTimeAndReadsItsStartWhenItBegins) {
    Stage stage;
    stage.Slide(10.0f, 1.0f).Ease(Ease::Linear).Delay(0.5f);
    stage.World.Seconds(0.25);
    EXPECT_EQ(stage.X(), 0.0f);
    // Falls within the delay, after 0.25 of its 0.5 seconds. The tween reads its start when the
    // delay is over, so it goes from 6 to 10 and stands at 6 + 4 * 0.5 = 8 half a second into its
    // run. Had it read X when it was made, it would be at 5.
    stage.Object->SetLocalPosition({6, 7, 8});
    stage.World.Seconds(0.75);
    EXPECT_NEAR(stage.X(), 8.0f, 0.001f);
    stage.World.Seconds(0.5);
    // Y and Z keep what was written during the delay, since the tween owns just the one axis.
    EXPECT_EQ(stage.Object->LocalPosition(), Vector3(10, 7, 8));
}

// The samples lie at 0.25, 0.75, 1.25 seconds and so on, away from the borders between loops,
// where a frame more or less would change the value completely. With Add the second loop starts
// from 10, so 1.25 seconds gives 10 + 2.5 = 12.5. Two loops to and fro end at the start, 0. The
// relative one takes 10 as a distance from 3 and ends at 13.
TEST(Tween, Loops) {
    struct {
        const char* Name;
        std::function<void(Tween&)> Set;
        std::vector<float> Seen;  // after a quarter of a second, and then every half; a loop takes one second
    } const cases[] = {
        {"once", [](Tween&) {}, {2.5f, 7.5f, 10, 10}},
        {"restart", [](Tween& tween) { tween.Loops(2); }, {2.5f, 7.5f, 2.5f, 7.5f, 10}},
        {"to and fro", [](Tween& tween) { tween.Loops(2, LoopMode::BackAndForth); }, {2.5f, 7.5f, 7.5f, 2.5f, 0}},
        {"adding", [](Tween& tween) { tween.Loops(2, LoopMode::Add); }, {2.5f, 7.5f, 12.5f, 17.5f, 20}},
        {"endless", [](Tween& tween) { tween.Endless(); }, {2.5f, 7.5f, 2.5f, 7.5f, 2.5f, 7.5f}},
        {"for ever to and fro",
         [](Tween& tween) { tween.Endless(LoopMode::BackAndForth); },
         {2.5f, 7.5f, 7.5f, 2.5f, 2.5f, 7.5f}},
        {"relative", [](Tween& tween) { tween.From(3.0f).Relative(); }, {5.5f, 10.5f, 13}},
    };
    for (const auto& [name, set, seen] : cases) {
        Stage stage;
        Tween tween = stage.Slide(10.0f, 1.0f).Ease(Ease::Linear);
        set(tween);
        for (std::size_t i = 0; i < seen.size(); ++i) {
            // Fifteen frames are a quarter of a second at 60 frames a second.
            stage.World.Frames(i == 0 ? 15 : 30);
            EXPECT_NEAR(stage.X(), seen[i], 0.01f) << name << " " << i;
        }
    }
}

TEST(Tween, TheLatestStartedHasTheValue) {
    Stage stage;
    const Tween slow = stage.Slide(100.0f, 1.0f);
    stage.World.Seconds(0.1);
    stage.Slide(-5.0f, 0.2f);
    stage.World.Seconds(0.3);
    // At 0.4 seconds the short tween is over, yet the slow one, still running, doesn't take X
    // back.
    EXPECT_EQ(stage.X(), -5.0f);
    EXPECT_TRUE(slow.IsRunning());
    stage.World.Seconds(1);
    EXPECT_EQ(stage.X(), -5.0f);  // the slow one has ended without a trace
    // Being overruled doesn't count as being canceled: its waiters see an ordinary end.
    EXPECT_TRUE(slow.Finished().IsDone());

    // One axis leaves the others alone.
    Tween::MoveLocal(stage.Object, {1, 2, 3}, 1.0f);
    // Lets the tween of the whole position begin first, so that the later one for X is the latest
    // started. The older one still brings Y and Z to 2 and 3.
    stage.World.Frames(2);
    stage.Slide(50.0f, 0.1f);
    stage.World.Seconds(1);
    EXPECT_EQ(stage.Object->LocalPosition(), Vector3(50, 2, 3));

    // A decoration that never ends goes on after a short gesture.
    Tween::Scale(stage.Object, 1.1f, 0.5f).Endless(LoopMode::BackAndForth);
    stage.World.Frames(2);
    Tween::Scale(stage.Object, 0.5f, 0.1f);
    stage.World.Seconds(0.2);
    // Unlike the finite slide above, an endless tween gets its value back once the later one is
    // over. It swings between 1 and 1.1, so a scale still at 0.5 would mean that it had not
    // resumed.
    EXPECT_GE(stage.Object->LocalScale().X, 1.0f);
}

TEST(Tween, TellsItsWaitersHowItEnded) {
    Stage stage;
    // With no duration the tween is over before a frame has run, and an empty Tween counts as done
    // too, so waiting for either can't hang.
    const Task<> atOnce = stage.Slide(1.0f, 0.0f).Finished();
    EXPECT_TRUE(atOnce.IsDone());
    EXPECT_TRUE(Tween().Finished().IsDone());

    const Tween killed = stage.Slide(10.0f, 1.0f).OnComplete(stage.Body, &Body::Hear);
    // Taken before the kill, while the check further down asks for a task after it. Both have to
    // report the cancellation, and the completion handler must stay silent.
    const Task<> canceled = killed.Finished();
    stage.World.Frames(2);
    killed.Kill();
    EXPECT_EQ(canceled.Status(), TaskStatus::Canceled);
    EXPECT_EQ(killed.Finished().Status(), TaskStatus::Canceled);
    EXPECT_EQ(stage.Body.Heard, "");

    const Tween completed = stage.Slide(10.0f, 1.0f).OnComplete(stage.Body, &Body::Hear);
    const Task<> done = completed.Finished();
    // Completing by hand jumps to the end value, calls the handler and finishes the task within
    // this call, without a frame. The later plain Kill finds a tween that has ended and must not
    // turn its result into a cancellation.
    completed.Kill(true);
    EXPECT_TRUE(done.IsDone());
    EXPECT_EQ(stage.X(), 10.0f);
    EXPECT_EQ(stage.Body.Heard, "!");
    completed.Kill();
    EXPECT_TRUE(completed.Finished().IsDone());

    const CancellationSource source;
    const Task<> unwanted = stage.Slide(0.0f, 1.0f).Finished(source.Token());
    source.Cancel();
    // The token is noticed in the next frame, not inside Cancel, so the task is still open here.
    EXPECT_FALSE(unwanted.IsFinished());
    stage.World.Frames(1);
    EXPECT_EQ(unwanted.Status(), TaskStatus::Canceled);
}

// Losing the target ends a tween as done and not as canceled, so code that waits for it continues.
// The completion handler is not called, as the end value was not reached. Four kinds are covered:
// a position, a member, a sequence and a value passed to a function.
TEST(Tween, EndsWithItsTargetAndLetsItsWaitersGoOn) {
    Stage stage;
    const Task<> move = stage.Slide(10.0f, 5.0f).OnComplete(stage.Body, &Body::Hear).Finished();
    const Task<> glow = Tween::Member(stage.Body, stage.Body._glow, 1.0f, 5.0f).Finished();
    const Task<> row = Sequence(stage.Body).Interval(5.0f).Then(stage.Body, &Body::Hear).Finished();
    int written = 0;
    const Task<> count = Tween::Value(stage.Body, 0, 1, 5.0f, [&written](float) { ++written; }).Finished();
    stage.World.Frames(2);
    stage.Object->Destroy();
    stage.World.Frames(1);
    EXPECT_FALSE(move.IsFinished());  // it exists until the end of the frame
    // Read after the frame of the destruction, in which the setter may still run. From the next
    // frame on it must not be called again.
    const int before = written;
    stage.World.Frames(1);
    for (const Task<>& task : {move, glow, row, count})
        EXPECT_TRUE(task.IsDone());
    EXPECT_EQ(written, before);
    EXPECT_EQ(stage.Body.Heard, "");

    // A tween started on an object that is already gone, or on null below, is accepted and ends in
    // the next frame.
    const Task<> late = stage.Slide(3.0f, 1.0f).Finished();
    stage.World.Frames(1);
    EXPECT_TRUE(late.IsDone());
    const Task<> none = Tween::Scale(nullptr, 1.0f, 1.0f).Finished();
    stage.World.Frames(1);
    EXPECT_TRUE(none.IsDone());
}

TEST(Tween, OneThatFailsEndsAndTheOthersGoOn) {
    Stage stage;
    // Announces the error before the frames that raise it. An exception from a setter ends its own
    // tween as done, and the slide beside it must still reach 10.
    stage.World.ExpectError("no such light");
    const Task<> failing =
        Tween::Value(stage.Body, 0, 1, 5.0f, [](float) { throw ArgumentException("no such light"); }).Finished();
    stage.Slide(10.0f, 0.1f);
    stage.World.Seconds(0.2);
    EXPECT_TRUE(failing.IsDone());
    EXPECT_EQ(stage.X(), 10.0f);
}

TEST(Tween, GoesOnWhileItsTargetIsInactiveAndStopsWithTheTime) {
    Stage stage;
    stage.Object->SetActive(false);
    stage.Slide(10.0f, 0.2f);
    stage.World.Seconds(0.25);
    EXPECT_EQ(stage.X(), 10.0f);

    // The frames go on while scaled time stands still, so the ordinary slide stays at 10 and the
    // unscaled one reaches its end.
    Time::SetScale(0.0f);
    stage.Slide(20.0f, 0.2f);
    Tween::Scale(stage.Object, 2.0f, 0.2f).Unscaled();
    stage.World.Seconds(0.25);
    EXPECT_EQ(stage.X(), 10.0f);
    EXPECT_EQ(stage.Object->LocalScale().X, 2.0f);
}

TEST(Tween, TurnsByTheShortestWayOrAllTheWayRound) {
    Stage stage;
    stage.Object->SetLocalAngles({0, 0, 350});
    Tween::Rotate(stage.Object, {0, 0, 10}, 1.0f).Ease(Ease::Linear);
    stage.World.Seconds(0.5);
    // From 350 to 10 the short way is 20 degrees up through 0, so half way is 0; the long way
    // would pass 180. DeltaAngle is used because 0 and 360 are the same direction.
    EXPECT_NEAR(DeltaAngle(0, stage.Object->LocalRotation().EulerAngles().Z), 0.0f, 0.01f);
    stage.World.Seconds(0.6);

    float turned = 0.0f;
    float last = 10.0f;
    // Starts at the 10 degrees left by the rotation before, so 730 is two full rounds, 720
    // degrees. The angle read back wraps around, so the small steps between frames are added up;
    // this works as long as a step stays below 180 degrees, and here the average is about 12.
    Tween::Turn(stage.Object, {0, 0, 730}, 1.0f).OnUpdate([&] {
        const float now = stage.Object->LocalRotation().EulerAngles().Z;
        turned += DeltaAngle(last, now);
        last = now;
    });
    stage.World.Seconds(1.1);
    EXPECT_NEAR(turned, 720.0f, 0.1f);

    // Each loop adds its turn.
    stage.Object->SetLocalAngles({});
    // Three turns of -90 make -270, which reads as 90.
    Tween::Rotate(stage.Object, {0, 0, -90}, 0.5f).Loops(3, LoopMode::Add);
    stage.World.Seconds(1.6);
    EXPECT_NEAR(stage.Object->LocalRotation().EulerAngles().Z, 90.0f, 0.01f);
}

TEST(Tween, ShakesAndJumpsEndWhereTheyShould) {
    Stage stage;
    stage.Object->SetLocalPosition({1, 2, 3});
    float widest = 0.0f;
    float highest = 0.0f;
    Tween::ShakePosition(stage.Object, {.Strength = {40, 0, 0}, .Vibrations = 15, .Randomness = 0}, 0.75f)
        .OnUpdate([&] {
            // The offset is measured from the resting X of 1. It has to pass half the strength, or
            // there was hardly a shake, and must not exceed the full 40.
            widest = std::max(widest, std::fabs(stage.X() - 1.0f));
            EXPECT_EQ(stage.Object->LocalPosition().Y, 2.0f);
        });
    Tween::ShakeRotation(stage.Object, {.Strength = {0, 0, 5}, .Vibrations = 50}, 0.75f);
    stage.World.Seconds(0.8);
    EXPECT_GT(widest, 20.0f);
    EXPECT_LE(widest, 40.0f);
    EXPECT_EQ(stage.Object->LocalPosition(), Vector3(1, 2, 3));
    EXPECT_NEAR(Angle(stage.Object->LocalRotation(), Quaternion()), 0.0f, 0.01f);

    Tween::Jump(stage.Object, {11, 2, 3}, 50.0f, 1, 0.5f).Ease(Ease::InOutSine).OnUpdate([&] {
        highest = std::max(highest, stage.Object->LocalPosition().Y);
    });
    stage.World.Seconds(0.25);
    // InOutSine is at 0.5 at half time, so this is the top of the single jump: 2 + 50 = 52.
    EXPECT_NEAR(stage.Object->LocalPosition().Y, 52.0f, 0.1f);
    stage.World.Seconds(0.3);
    EXPECT_LE(highest, 52.01f);
    EXPECT_EQ(stage.Object->LocalPosition(), Vector3(11, 2, 3));
}

TEST(Tween, KillAllStopsWhatOneTargetDoes) {
    Stage stage;
    Service service;
    Body& other = stage.Object->Add<Body>();
    const Tween place = stage.Slide(1, 1);
    const Tween mine = Tween::Member(stage.Body, stage.Body._glow, 1.0f, 1.0f);
    const Tween others = Tween::Member(other, other._glow, 1.0f, 1.0f);
    const Tween level = Tween::Value(service, 0, 1, 1, [&service](float value) { service.Level = value; });
    // Naming a behaviour stops its own tweens and those that move its object, but not those of
    // another behaviour on the same object. Naming the object stops that one as well.
    Tween::KillAll(stage.Body);
    EXPECT_FALSE(place.IsRunning());
    EXPECT_FALSE(mine.IsRunning());
    EXPECT_TRUE(others.IsRunning());
    Tween::KillAll(stage.Object);
    EXPECT_FALSE(others.IsRunning());
    // The second argument completes instead of dropping: the setter gets the end value 1 before
    // the tween ends. The target is a plain struct, so targets need not be scene objects.
    Tween::KillAll(service, true);
    EXPECT_EQ(service.Level, 1.0f);
    EXPECT_FALSE(level.IsRunning());
}

TEST(Tween, AHandlerMayDoAnything) {
    Stage stage;
    Tween self = stage.Slide(10, 1);
    // The handler kills the tween that is calling it and starts another on the same value; that
    // one's handler destroys the target and then throws. The update has to survive its tweens
    // changing in the middle of a pass.
    self.OnUpdate([&] {
        self.Kill();
        stage.Slide(3, 0.1f).OnComplete([&] {
            stage.Object->DestroyNow();
            throw InvalidOperationException("gone");
        });
    });
    stage.World.ExpectError("gone");
    stage.World.Seconds(0.3);
    EXPECT_FALSE(stage.Object);
    EXPECT_FALSE(self.IsRunning());
}

struct Score {
    std::string Calls;
    // The function keeps a pointer to this Score, so the Score has to outlive the tweens that call
    // it.
    std::function<void()> Note(char letter) {
        return [this, letter] { Calls += letter; };
    }
};

TEST(Sequence, PlaysInOrderAndCallsEachOnceALoop) {
    struct {
        LoopMode Mode;
        const char* Calls;
        float End;
    } const cases[] = {{LoopMode::Restart, "abcabc", 30.0f},
                       {LoopMode::BackAndForth, "abccba", 0.0f},
                       {LoopMode::Add, "abcabc", 60.0f}};
    // Also when a frame jumps over several at once.
    for (const double frame : {1.0 / 60.0, 0.1})
        for (const auto& [mode, calls, end] : cases) {
            TestWorld world({.FrameSeconds = frame});
            const Ref<SceneObject> object = SceneObject::Create("object");
            Score score;
            const Tween sequence = Sequence(*object)
                                       .Then(score.Note('a'))
                                       .Append(Tween::MoveLocal(object, Axis::X, 10, 0.03f))
                                       .Then(score.Note('b'))
                                       .Append(Tween::MoveLocal(object, Axis::X, 30, 0.3f))
                                       .Join(Tween::MoveLocal(object, Axis::Y, 5, 0.1f).Delay(0.1f))
                                       .Interval(0.02f)
                                       .Then(score.Note('c'))
                                       .Loops(2, mode);
            // A loop lasts 0.03 + 0.3 + 0.02 = 0.35 seconds. The joined tween adds nothing, as its
            // delay and run, 0.1 + 0.1, fit inside the 0.3 beside it. Two loops make 0.7.
            EXPECT_NEAR(sequence.Duration(), 0.7f, 0.001f);
            world.Until(sequence.Finished(), 1.0);
            EXPECT_EQ(score.Calls, calls) << frame;
            EXPECT_NEAR(object->LocalPosition().X, end, 0.001f) << calls << frame;
            // A loop moves X by 30 and Y by 5, so Y is a sixth of X in all three modes: 5, 0 and
            // 10.
            EXPECT_NEAR(object->LocalPosition().Y, end / 6.0f, 0.001f) << calls << frame;
        }
}

TEST(Sequence, EndlessOnesGoOnUntilTheyAreKilled) {
    Stage stage;
    Score score;
    const Tween arrow = Sequence(stage.Body)
                            .Append(Tween::Rotate(stage.Object, {0, 0, -90}, 0.4f).OnComplete(score.Note('t')))
                            .Interval(0.6f)
                            .Endless(LoopMode::Add);
    const Task<> finished = arrow.Finished();
    stage.World.Seconds(2.5);
    // A loop takes 0.4 + 0.6 = 1 second, so the rotation completes at 0.4, 1.4 and 2.4 seconds.
    // Three turns of -90 add up to -270, read as 90.
    EXPECT_EQ(score.Calls, "ttt");
    EXPECT_NEAR(stage.Object->LocalRotation().EulerAngles().Z, 90.0f, 0.1f);
    arrow.Kill();
    EXPECT_EQ(finished.Status(), TaskStatus::Canceled);
    // What follows an endless step would have no starting time, so Append refuses it with an
    // exception.
    EXPECT_THROW(Sequence(stage.Body).Append(stage.Slide(1, 1).Endless()), InvalidOperationException);
}

TEST(Sequence, CompletingItDoesWhatIsLeft) {
    Stage stage;
    Score score;
    const Tween sequence = Sequence(stage.Body)
                               .Append(stage.Slide(10, 1))
                               .Then(score.Note('a'))
                               .Append(stage.Slide(20, 1))
                               .OnComplete(score.Note('z'));
    stage.World.Seconds(0.5);
    // Comes in the middle of the first slide. The steps that are left take effect in order, so X
    // ends at 20 and not at 10, and 'a' is called before the sequence's own 'z'.
    sequence.Kill(true);
    EXPECT_EQ(stage.X(), 20.0f);
    EXPECT_EQ(score.Calls, "az");
}

}
