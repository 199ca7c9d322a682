/*
 * Checks in which order the phases of a frame run, and when routines, timers and delays go on.
 * What is under test writes words into a Diary or raises a counter, while the test moves its world
 * on by frames and compares the result. Taking the text also empties it, so an expectation covers
 * what was written since the last Take, and words written during setup must be taken out before
 * the frames that matter.
 */
#include <gtest/gtest.h>

#include "engine/motion/tween.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

// Writes down who had a turn, in one word each.
struct Diary : Behaviour {
    std::string Text;

    void Write(const std::string& word) { Text += word + " "; }
    std::string Take() { return std::exchange(Text, ""); }

    void OnStep() override { Write("step"); }
    void OnLateStep() override { Write("late"); }
    void OnPhysicsStep() override { Write("physics"); }
    void OnDestroy() override { Write("destroy"); }

    // Writes the word at once and again after each wait, so two waits give three words. Both
    // parameters are taken by value because the routine outlives the call: references to the
    // caller's temporaries would dangle after the first co_await.
    Routine Go(std::vector<RoutineWait> waits, std::string word) {
        Write(word);
        for (RoutineWait& wait : waits) {
            co_await std::move(wait);
            Write(word);
        }
    }
    Routine HideAndGoOn() {
        co_await NextFrame();
        Object().SetActive(false);
        Write("hidden");
        co_await NextFrame();
        Write("on");
    }
};

// Hands out a plain reference although the Ref from Create ends with this statement, so it counts
// on the world to keep the object alive.
Diary& AddDiary() {
    return SceneObject::Create("diary")->Add<Diary>();
}

}

TEST(Frame, EachPhaseHasItsPlace) {
    TestWorld world({.FrameSeconds = 0.02});
    Diary& diary = AddDiary();
    const Ref<SceneObject> doomed = SceneObject::Create("doomed");
    // A frame in advance, with its words thrown away, keeps whatever belongs to the first frame
    // out of the comparison.
    world.Frames(1);
    diary.Take();

    doomed->Life().Bind(Subscription([&diary] { diary.Write("gone"); }));
    // Writes "routine" three times: now, after the tween of the next frame, and at its very end,
    // after "gone".
    diary.StartRoutine(diary.Go({NextFrame(), EndOfFrame()}, "routine"));
    diary.StartRoutine(diary.Go({NextPhysicsStep()}, "stepping"));
    EveryFrame().Subscribe([&diary] { diary.Write("tick"); }).Until(diary);
    After(0.0, [&diary] { diary.Write("timer"); });
    Tween::Value(diary, 0.0f, 1.0f, 0.01f, [&diary](float) { diary.Write("tween"); });
    doomed->Destroy();
    // Drops the first words of both routines. If Destroy ended the object at once, "gone" would be
    // lost here too; it has to come after "late" in the next frame.
    diary.Take();
    world.Frames(1);
    EXPECT_EQ(diary.Take(), "physics stepping step tick timer tween routine late gone routine ");
}

TEST(Frame, TicksBeginWithTheNextFrame) {
    TestWorld world;
    int ticks = 0;
    // The timer runs after the ticks of its frame, so what it subscribes misses that frame and
    // counts only the two that follow.
    After(0.0, [&] { EveryFrame().Subscribe([&] { ++ticks; }); });
    world.Frames(1);
    EXPECT_EQ(ticks, 0);
    world.Frames(2);
    EXPECT_EQ(ticks, 2);
}

TEST(Routine, WaitsForWhatItSays) {
    TestWorld world({.FrameSeconds = 0.02});
    Diary& diary = AddDiary();
    bool isReady = false;
    // At 0.02 s a frame, 0.1 s takes five frames: nothing after four, "a" after the fifth.
    diary.StartRoutine(diary.Go({GameSeconds(0.1f)}, "a"));
    diary.StartRoutine(diary.Go({Until([&] { return isReady; }), While([&] { return isReady; })}, "b"));
    EXPECT_EQ(diary.Take(), "a b ");  // at once, up to the first wait
    diary.SetEnabled(false);          // that doesn't stop them
    world.Frames(4);
    EXPECT_EQ(diary.Take(), "");
    world.Frames(1);
    EXPECT_EQ(diary.Take(), "a ");
    isReady = true;
    // The first of these frames ends the Until; the While then holds as long as isReady stays
    // true, so three frames bring a single "b".
    world.Frames(3);
    EXPECT_EQ(diary.Take(), "b ");
    isReady = false;
    world.Frames(1);
    EXPECT_EQ(diary.Take(), "b ");
}

TEST(Routine, EndsByItsHandleOrWithItsObjectOnly) {
    TestWorld world;
    Diary& diary = AddDiary();
    // Keeps the Diary itself alive past DestroyNow, since the test still calls Take on it
    // afterwards.
    const Ref<Diary> kept(diary);
    const RoutineHandle stopped = diary.StartRoutine(diary.Go({NextFrame(), NextFrame()}, "stopped"));
    stopped.Stop();
    EXPECT_FALSE(stopped.IsRunning());
    // One that hides its own object finishes what it is doing, and goes on later.
    diary.StartRoutine(diary.HideAndGoOn());
    diary.Take();
    world.Frames(1);
    // The step comes before the routine hides the object. "hidden" is still written, but "late" is
    // missing because the object is inactive by then.
    EXPECT_EQ(diary.Take(), "step hidden ");
    world.Frames(1);
    EXPECT_EQ(diary.Take(), "on ");
    const RoutineHandle last = diary.StartRoutine(diary.Go({NextFrame()}, "last"));
    diary.Object().DestroyNow();
    EXPECT_FALSE(last.IsRunning());
    // Drops "last" from the start of the routine and whatever the destruction wrote, so a routine
    // that went on regardless would show up below.
    diary.Take();
    world.Frames(2);
    EXPECT_EQ(diary.Take(), "");
}

TEST(Routine, MayEndInTheConditionThatItWaitsFor) {
    TestWorld world;
    Diary& diary = AddDiary();
    RoutineHandle handle;
    // The condition stops the very routine that holds it, while it is being called. Its text of
    // 100 characters is too long to sit inside the string object, so it lies on the heap, and the
    // comparison after Stop would read freed memory if the condition died too early. It returns
    // true, and still the routine mustn't write its word again.
    handle = diary.StartRoutine(diary.Go({Until([&handle, text = std::string(100, 'x')] {
                                             handle.Stop();
                                             return text == std::string(100, 'x');
                                         })},
                                         "woken"));
    diary.Take();
    world.Frames(2);
    EXPECT_EQ(diary.Take().find("woken"), std::string::npos);
    EXPECT_FALSE(handle.IsRunning());
}

TEST(Timer, TicksOnceAFrameAndSaysWhenItBegins) {
    TestWorld world({.FrameSeconds = 0.1});
    int atOnce = 0;
    int later = 0;
    int fast = 0;
    // The Subscription is dropped here and the timer runs on all the same; only Dispose ends one.
    // In five frames of 0.1 s this one ticks at the start, at 0.2 and at 0.4, the one below only
    // at 0.2 and 0.4.
    Every(0.2, [&] { ++atOnce; }, true);
    const Subscription slow = Every(0.2, [&] { ++later; });
    Every(0.001, [&] { ++fast; });
    world.Frames(1);
    EXPECT_EQ(atOnce, 1);
    EXPECT_EQ(later, 0);
    EXPECT_EQ(fast, 1);
    world.Frames(4);
    EXPECT_EQ(atOnce, 3);
    EXPECT_EQ(later, 2);
    EXPECT_EQ(fast, 5);
    world.World().Frame(1.0);  // a hitch
    world.Frames(1);
    // The hitch spans five intervals of 0.2 s but brings one tick, and the frame after it doesn't
    // make up for the others.
    EXPECT_EQ(later, 3);
    slow.Dispose();
    world.Frames(4);
    EXPECT_EQ(later, 3);
}

TEST(Timer, WhatWaitsInRealTimeGoesOnWhileTheGameStandsStill) {
    TestWorld world({.FrameSeconds = 0.1});
    Time::SetScale(0.0f);
    Diary& diary = AddDiary();
    bool hasGameTimePassed = false;
    After(0.1, [&] { hasGameTimePassed = true; });
    After(0.1, [&] { diary.Write("timer"); }, TimerClock::Unscaled);
    Delay(0.2).OnFinished([&] { diary.Write("delay"); });
    WaitFrame().OnFinished([&] { diary.Write("frame"); });
    EXPECT_TRUE(Delay(-1).IsDone());
    const Task<> game = GameDelay(0.05);
    world.Frames(3);
    // With a scale of zero the frames still give "step" and "late", but no "physics". The timer of
    // 0.1 s comes in the first frame, the delay of 0.2 s in the second.
    EXPECT_EQ(diary.Take(), "step frame timer late step delay late step late ");
    EXPECT_FALSE(hasGameTimePassed || game.IsFinished());
    Time::SetScale(2.5f);
    world.Frames(1);
    EXPECT_TRUE(hasGameTimePassed && game.IsDone());
}

TEST(Time, OneFrameIsAtMostATenthOfASecondLong) {
    TestWorld world({.FrameSeconds = 3.0});
    int steps = 0;
    EveryPhysicsStep().Subscribe([&] { ++steps; });
    world.Frames(1);
    EXPECT_FLOAT_EQ(Time::Delta(), 0.1f);
    EXPECT_FLOAT_EQ(Time::UnscaledDelta(), 3.0f);
    // Physics follows the shortened time: 0.1 s in steps of 0.02 s makes 5, not the 150 that 3 s
    // would need.
    EXPECT_EQ(steps, 5);
    Time::SetPhysicsStep(0.001f);
    world.Frames(1);
    // 0.1 s in steps of 0.001 s adds 100 to the 5.
    EXPECT_EQ(steps, 105);
    // A step of zero length means no steps at all, where dividing the frame by it would never come
    // to an end.
    Time::SetPhysicsStep(0.0f);
    world.Frames(1);
    EXPECT_EQ(steps, 105);
}
