/*
 * Tests the pieces that clips are made of and the players that run them. Curves are read from text
 * and sampled; clips are read from XML and played on a Stage, where world time moves transforms
 * and the Machine's values and calls its actions. The Machine notes each call as a letter, so
 * order and number can be compared as text. Timelines, nested clips, the messages for broken XML
 * and the two-bone reach follow.
 */
#include "engine/motion/clip.h"

#include <gtest/gtest.h>

#include "engine/audio/audio_source.h"
#include "engine/core/error.h"
#include "engine/motion/animation_player.h"
#include "engine/motion/curve.h"
#include "engine/motion/inverse_kinematics.h"
#include "engine/motion/timeline_player.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

Curve ReadCurve(std::string_view text) {
    Curve curve;
    ParseValue(text, curve);
    return curve;
}

TEST(Curve, GivesItsValuesAndGoesOnAsItSays) {
    // Repeat wraps the time, so 2.25 reads as 0.25 and -0.25 as 0.75; mirror runs back, so 1.25
    // reads as 0.75. With slopes of 0 at both ends the curve is 3t² - 2t³, which is 0.15625 at
    // 0.25. Without a word for it, the end values hold outside the keys.
    struct {
        const char* Text;
        float Time, Value;
    } const cases[] = {
        {"0 0, 1 1", 0.25f, 0.25f},  // two keys are joined by a line
        {"0 0, 1 1", 2.0f, 1.0f},
        {"0 2, 1 3", -1.0f, 2.0f},
        {"0 0, 1 1, repeat", 2.25f, 0.25f},
        {"0 0, 1 1, repeat", -0.25f, 0.75f},
        {"0 0, 1 1 mirror", 1.25f, 0.75f},
        {"0 0, 1 1 mirror", -0.25f, 0.25f},
        {"0 0, 1 2, 3 0 linear", 2.0f, 1.0f},
        {"0 0 0, 1 1 0", 0.25f, 0.15625f},  // flat at both ends
        {"0 0, 0.5 1.5, 1 1", 0.5f, 1.5f},  // beyond its last value, and not clamped
        {"0.5 7", 3, 7},
    };
    for (const auto& [text, time, value] : cases)
        EXPECT_NEAR(ReadCurve(text)(time), value, 1e-5f) << text << " at " << time;
    // A curve without keys gives zero, while empty text, below, is refused as a mistake.
    EXPECT_EQ(Curve()(0.5f), 0.0f);
    // It never swings beyond its keys by itself.
    const Curve steps = ReadCurve("0 0, 1 1, 1.1 10, 2 10");
    // The steep step from 1 to 10 within 0.1 seconds is where a smooth curve would swing past its
    // neighbours. The small margin is for rounding.
    for (float time = 0.0f; time < 2.0f; time += 0.01f)
        EXPECT_TRUE(steps(time) >= 0.0f && steps(time) <= 10.0001f) << time;
    // In turn: nothing, a key without a value, an unknown word, keys out of order and a key with
    // too many numbers.
    for (const char* broken : {"", "1", "0 0, 1 1 wobbly", "1 0, 0 1", "0 0 0 0 0"})
        EXPECT_THROW(ReadCurve(broken), FormatException) << broken;
}

struct Machine : Behaviour {
    // Tracks reach these fields by name without the underscore: "lift", "color.a" and "sprite".
    VALUE(float, _lift, 0.0f);
    VALUE(Color, _color, Color::White());
    VALUE(std::string, _sprite);
    std::string Calls;
    float Height = 0.0f;
    // Lets a test act from inside a call, while the player is still in the middle of its frame.
    std::function<void()> React;

    void OnLanded() {
        Calls += "L";
        if (React) React();
    }
    void OnOpen() { Calls += "O"; }
    void SetHeight(float height) { Height = height; }
    ACTION(OnLanded);
    ACTION(OnOpen);
    ACTION(SetHeight);
};

// machine > arm > hand, with a player beside the machine's behaviour.
struct Stage {
    // Declared in the order in which they need each other: the world first, then each parent
    // before its child and the components last.
    TestWorld World;
    Ref<SceneObject> Object = SceneObject::Create("machine");
    Ref<SceneObject> Arm = SceneObject::Create("arm", &*Object);
    Ref<SceneObject> Hand = SceneObject::Create("hand", &*Arm);
    Machine& Machine = Object->Add<::Machine>();
    AnimationPlayer& Player = Object->Add<AnimationPlayer>();

    // Gives back the player's own state for the clip, so that time and speed can be set before it
    // plays.
    AnimationPlayer::State& Give(const char* name, std::string_view xml) {
        Player.AddClip(Clip::Read(xml, name));
        return Player.Clip(name);
    }
};

// "hand" and "arm/hand" reach the same object, so a node may be named by itself or by its path.
// SetHeight is called on the hand, but the Machine that has it sits on the root, so the call is
// passed up to the parents.
constexpr const char* Fold = R"(
<Clip>
  <Track node="hand" value="position" keys="0 0 0 0, 1 0 10 0"/>
  <Track node="arm/hand" value="scale.x" keys="0 1, 1 3 InQuad"/>
  <Track value="lift" keys="0 0, 1 1"/>
  <Track value="color.a" keys="0 1, 1 0"/>
  <Track value="sprite" keys="0 closed, 0.5 open"/>
  <Track node="arm" value="active" keys="0 true, 0.9 false, 1 true"/>
  <Call at="0" action="OnOpen"/>
  <Call at="0.5" node="hand" action="SetHeight" number="2.5"/>
  <Call at="1" action="OnLanded"/>
</Clip>)";

TEST(AnimationPlayer, MovesPlacesAndValuesAndKeepsItsLastPose) {
    Stage stage;
    AnimationPlayer::State& fold = stage.Give("Fold", Fold);
    EXPECT_EQ(fold.Length(), 1.0f);
    stage.Player.Play("Fold");
    stage.World.Seconds(0.5);
    EXPECT_NEAR(stage.Hand->LocalPosition().Y, 5.0f, 0.01f);
    // InQuad squares the time: 1 + 2 * 0.5² = 1.5. The track names x only, so y stays at 1.
    EXPECT_NEAR(stage.Hand->LocalScale().X, 1.5f, 0.01f);
    EXPECT_EQ(stage.Hand->LocalScale().Y, 1.0f);
    EXPECT_NEAR(stage.Machine._lift, 0.5f, 0.01f);
    EXPECT_NEAR(stage.Machine._color->A, 0.5f, 0.01f);
    EXPECT_EQ(stage.Machine._color->R, 1.0f);
    // Text cannot be blended: it changes as a whole when its key is reached.
    EXPECT_EQ(stage.Machine._sprite.Get(), "open");
    EXPECT_EQ(stage.Machine.Height, 2.5f);
    EXPECT_TRUE(stage.Player.IsPlaying("Fold"));
    // Brings the time to 0.92, between the key that switches the arm off at 0.9 and the one that
    // switches it on at 1.
    stage.World.Seconds(0.42);
    EXPECT_FALSE(stage.Arm->ActiveSelf());
    stage.World.Seconds(0.2);
    EXPECT_FALSE(stage.Player.IsPlaying());
    EXPECT_EQ(stage.Machine.Calls, "OL");
    // The clip's time goes back to its start, but the object keeps the last pose, as the checks
    // below show.
    EXPECT_EQ(fold.Time(), 0.0f);
    stage.World.Seconds(0.2);
    EXPECT_EQ(stage.Hand->LocalPosition().Y, 10.0f);
    EXPECT_TRUE(stage.Arm->ActiveSelf());
}

TEST(AnimationPlayer, WhatRepeatsPassesItsEndsSoftly) {
    // The four clips repeat in different ways: even keys, uneven keys, a pause between the last
    // key and the end, and running back. None may show a jump or a kink where it starts again.
    for (const char* clip : {R"(<Clip wrap="Loop"><Track value="lift" keys="0 0, 0.5 1, 1 0"/></Clip>)",
                             R"(<Clip wrap="Loop"><Track value="lift" keys="0 0, 0.8 1, 2.4 -1, 4 0"/></Clip>)",
                             R"(<Clip wrap="Loop" length="1.4"><Track value="lift" keys="0 0, 0.5 1, 1 0"/></Clip>)",
                             R"(<Clip wrap="Mirror"><Track value="lift" keys="0 0, 0.5 1"/></Clip>)"}) {
        Stage stage;
        stage.Give("Nod", clip);
        stage.Player.Play("Nod");
        stage.World.Frames(1);
        float last = stage.Machine._lift;
        float step = 0.0f;
        for (int frame = 0; frame < 300; ++frame) {
            const float stepBefore = step;
            stage.World.Frames(1);
            // Takes the change since the last frame and stores the new value in one go.
            step = stage.Machine._lift - std::exchange(last, stage.Machine._lift);
            // The first step has none before it to be compared with. A kink at the seam would show
            // as a sudden change from one step to the next.
            if (frame > 0) EXPECT_NEAR(step, stepBefore, 0.008f) << clip << " in frame " << frame;
        }
    }
}

TEST(AnimationPlayer, TimeAndSpeedPoseWithoutCalls) {
    Stage stage;
    AnimationPlayer::State& fold = stage.Give("Fold", Fold);
    AnimationPlayer::State& unfold = stage.Give("Unfold", R"(<Clip><Track value="lift" keys="0 1, 1 0"/></Clip>)");
    EXPECT_EQ(stage.Player.ClipCount(), 2);
    // At once at its end, held there.
    fold.SetTime(fold.Length());
    // At speed 0 the clip stays at its end without finishing, so it still counts as playing.
    fold.SetSpeed(0.0f);
    stage.Player.Play("Fold");
    EXPECT_EQ(stage.Machine._lift, 1.0f);
    stage.World.Seconds(0.5);
    EXPECT_TRUE(stage.Player.IsPlaying("Fold"));
    // The call at 1 was not passed by running time but set by SetTime, and so it is not made.
    EXPECT_EQ(stage.Machine.Calls, "");
    // Posed by time alone.
    fold.SetNormalizedTime(0.25f);
    // The speed is still 0, so the pose comes from the set time alone.
    stage.World.Frames(1);
    EXPECT_NEAR(stage.Machine._lift, 0.25f, 0.001f);
    // Another clip sends the first back to its start.
    unfold.SetSpeed(2.0f);
    stage.Player.Play("Unfold");
    EXPECT_EQ(fold.Time(), 0.0f);
    stage.World.Seconds(0.25);
    // 0.25 seconds at double speed are half of the clip, which goes from 1 to 0.
    EXPECT_NEAR(stage.Machine._lift, 0.5f, 0.01f);
    // From the end at normal speed it only shows its last pose.
    fold.SetSpeed(1.0f);
    // The reset by "Unfold" has put the time back to 0, so it has to be set to the end again.
    fold.SetTime(fold.Length());
    stage.Player.Play("Fold");
    stage.World.Frames(2);
    EXPECT_EQ(stage.Machine._lift, 1.0f);
    EXPECT_EQ(stage.Machine.Calls, "");
    EXPECT_FALSE(stage.Player.IsPlaying());
    EXPECT_THROW(stage.Player.Play("Swim"), KeyNotFoundException);
}

TEST(AnimationPlayer, CallsEachKeyOnceHoweverLongTheFrames) {
    // "O" is due at 0 and "L" at 0.2 of each round of 0.3 seconds. Looping gives O at 0, 0.3, 0.6
    // and 0.9 and L at 0.2, 0.5 and 0.8. Mirrored, L comes at 0.2, 0.4, 0.8 and 1.0, and O only
    // once at the turn at 0.6. Backwards, L follows each O after 0.1 seconds.
    struct {
        const char* Wrap;
        float Speed;
        const char* Calls;  // in 1.05 seconds of a clip of 0.3 seconds
    } const cases[] = {{"Once", 1, "OL"}, {"Loop", 1, "OLOLOLO"}, {"Mirror", 1, "OLLOLL"}, {"Loop", -1, "OLOLOLOL"}};
    // Frames of 0.1 are a third of the clip and ones of 0.01 far shorter; the calls must be the
    // same for all.
    for (const double frame : {0.01, 0.07, 0.1})
        for (const auto& [wrap, speed, calls] : cases) {
            Stage stage;
            stage
                .Give("Beat", R"(<Clip length="0.3" wrap=")" + std::string(wrap) +
                                  R"("><Call at="0" action="OnOpen"/><Call at="0.2" action="OnLanded"/></Clip>)")
                .SetSpeed(speed);
            stage.Player.Play();
            // The last frame is cut so that the sum is 1.05 each time. The small margin keeps
            // rounding from adding one more tiny frame.
            for (double time = 0.0; time < 1.05 - 1e-6; time += frame)
                stage.World.World().Frame(std::min(frame, 1.05 - time));
            EXPECT_EQ(stage.Machine.Calls, calls) << wrap << " at speed " << speed << ", frames of " << frame;
        }
}

TEST(AnimationPlayer, ACallMayChangeWhatPlays) {
    Stage stage;
    stage.Give("Fold", Fold);
    stage.Give("Idle", R"(<Clip wrap="Loop"><Track value="lift" keys="0 5, 1 5"/></Clip>)");
    // OnLanded comes at the very end of "Fold", so the new clip starts while the old one is being
    // finished, and must not be stopped along with it.
    stage.Machine.React = [&] { stage.Player.Play("Idle"); };
    stage.Player.Play("Fold");
    stage.World.Seconds(1.1);
    EXPECT_TRUE(stage.Player.IsPlaying("Idle"));
    EXPECT_EQ(stage.Machine._lift, 5.0f);
    // Now the object goes away, with its player, during the player's own call. Afterwards only the
    // reference may be asked, which reads as empty.
    stage.Machine.React = [&] { stage.Object->DestroyNow(); };
    stage.Player.Play("Fold");
    stage.World.Seconds(1.1);
    EXPECT_FALSE(stage.Object);
}

TEST(AnimationPlayer, SoundsPlaySideBySide) {
    Stage stage;
    stage.Give(
        "Noisy",
        R"(<Clip length="0.1"><Sound at="0.05" clip="Tap1" volume="0.5"/><Sound at="0.05" clip="BoxOpen"/></Clip>)");
    // Two sounds at the same moment need a source each. The second round must use these again, or
    // the count would grow to four.
    for (int round = 0; round < 2; ++round) {
        stage.Player.Play();
        stage.World.Seconds(0.1);
        const std::vector<AudioSource*> sources = stage.Object->FindAll<AudioSource>();
        ASSERT_EQ(sources.size(), 2u);  // the same ones again in the second round
        EXPECT_TRUE(sources[0]->IsPlaying() && sources[1]->IsPlaying());
        EXPECT_EQ(sources[0]->Volume(), 0.5f);
        // Leaves time for the sounds to end before the next round.
        stage.World.Seconds(5.0);
    }
    // A sound that does not exist is found when the clip is read, not when it should be heard.
    EXPECT_THROW(Clip::Read(R"(<Clip><Sound clip="NoSuchSound"/></Clip>)", "Broken"), FormatException);
}

TEST(AnimationPlayer, TurnsOneAxisBeyondARightAngle) {
    Stage stage;
    // Turning by 120 degrees passes the right angle, where the same rotation can also be written
    // with other angles. Tracks that read their angles back from the object could flip there.
    stage.Give(
        "Open",
        R"(<Clip><Track value="angles.x" keys="0 0, 1 -120"/><Track value="angles.z" keys="0 0, 1 10"/></Clip>)");
    stage.Player.Play("Open");
    Vector3 last = stage.Object->Up();
    for (int frame = 0; frame < 65; ++frame) {
        stage.World.Frames();
        // A dot product above 0.99 allows about 8 degrees from one frame to the next, so a flip
        // would show at once.
        EXPECT_GT(Dot(stage.Object->Up(), last), 0.99f) << "in frame " << frame;
        last = stage.Object->Up();
    }
    EXPECT_GT(Dot(last, Quaternion::Euler({-120, 0, 10}) * Vector3::Up()), 0.999f);
}

TEST(AnimationPlayer, AddedValuesGoAlongWithWhoeverMovesThem) {
    Stage stage;
    stage.Give("Rise",
               R"(<Clip><Track add="position.y" keys="0 0, 1 10"/><Track add="angles" keys="0 0, 1 5"/></Clip>)");
    // Ends on an offset of 0, unlike "Rise", which would end 10 higher.
    stage.Give("Hop", R"(<Clip><Track add="position.y" keys="0 0, 0.5 4, 1 0"/></Clip>)");
    stage.Object->SetLocalPosition({0, 100, 0});
    stage.Object->SetLocalAngles({0, 30, 0});
    stage.Player.Play("Rise");
    stage.World.Seconds(0.25);
    EXPECT_NEAR(stage.Object->LocalPosition().Y, 102.5f, 0.01f);
    // Someone else writes the position while the clip runs. This becomes the new base, and at half
    // time the offset of 5 gives 205; it is neither overwritten nor added twice.
    stage.Object->SetLocalPosition({0, 200, 0});  // a layout does so
    stage.World.Seconds(0.25);
    EXPECT_NEAR(stage.Object->LocalPosition().Y, 205.0f, 0.01f);
    EXPECT_NEAR(stage.Object->LocalRotation().EulerAngles().Y, 32.5f, 0.05f);
    // Broken off, it leaves nothing behind for the next one.
    stage.Player.Play("Hop");
    // The offset of 5 from "Rise" is taken off as soon as the next clip plays, before any frame.
    EXPECT_EQ(stage.Object->LocalPosition().Y, 200.0f);
    stage.World.Seconds(0.5);
    EXPECT_NEAR(stage.Object->LocalPosition().Y, 204.0f, 0.01f);
    stage.World.Seconds(0.6);
    EXPECT_EQ(stage.Object->LocalPosition().Y, 200.0f);
}

TEST(Clip, PlaysOthersInside) {
    TestWorld world;
    const std::shared_ptr<const Clip> clip = Clip::Read(R"(
<Clip>
  <Play clip="ui/Appear" node="arm" at="1"/>
  <Track node="arm" value="scale" keys="2 1, 2.5 0"/>
</Clip>)");
    // The last key of the own track, at 2.5, decides the length here.
    EXPECT_EQ(clip->Length(), 2.5f);
    const Ref<SceneObject> object = SceneObject::Create("machine");
    const Ref<SceneObject> arm = SceneObject::Create("arm", &*object);
    AnimationPlayer& player = object->Add<AnimationPlayer>();
    player.AddClip(clip);
    player.Play();
    // The inner clip begins only at 1, but its first pose already holds from the start, so the arm
    // does not show at full size before it appears.
    EXPECT_EQ(arm->LocalScale().X, 0.0f);
    world.Seconds(0.9);
    EXPECT_EQ(arm->LocalScale().X, 0.0f);
    world.Seconds(0.9);
    // At 1.8 the inner clip has done its work and the own track, which begins at 2, has not yet
    // changed anything. At 2.25 that one is halfway from 1 to 0.
    EXPECT_EQ(arm->LocalScale().X, 1.0f);
    world.Seconds(0.45);
    EXPECT_NEAR(arm->LocalScale().X, 0.5f, 0.01f);
}

TEST(Clip, MistakesNameTheirLine) {
    TestWorld world;
    // Each text breaks one rule: unknown parts or attributes, missing ones, malformed or unordered
    // keys, a missing clip, an unknown wrap and broken XML. Where a line number is expected, line
    // breaks put the mistake on a line other than the first.
    struct {
        const char* Xml;
        const char* Said;
    } const cases[] = {
        {"<Clip>\n<Trakc/>\n</Clip>", "text:2: <Trakc>: there is no such part of a clip"},
        {"<Clip><Track/></Clip>", "needs the attribute \"value\""},
        {"<Clip><Track value=\"scale\" keys=\"0\"/></Clip>", "\"0\" is no key"},
        {"<Clip><Track value=\"scale\" keys=\"0 1, 1 2 3\"/></Clip>", "\"1 2 3\" is no key"},
        {"<Clip><Track value=\"scale\" keys=\"1 1, 0 2\"/></Clip>", "in the order of time"},
        {"<Clip><Track value=\"scale\" keys=\"0 big\"/></Clip>", "\"scale\" takes numbers"},
        {"<Clip>\n\n<Track value=\"lift\" keys=\"0 1\" color=\"red\"/></Clip>", "text:3: <Track>: has no attribute"},
        {"<Clip><Play clip=\"ui/Nothing\"/></Clip>", "There is no clips/ui/Nothing.xml"},
        {"<Clip wrap=\"Sometimes\"/>", "expected Once, Loop or Mirror"},
        {"<Clip", "text:1: "},
    };
    for (const auto& [xml, said] : cases) {
        // Reading without an exception is a failure, too.
        try {
            Clip::Read(xml);
            ADD_FAILURE() << xml;
        } catch (const FormatException& error) {
            EXPECT_TRUE(error.Message().find(said) != std::string::npos) << error.Message();
        }
    }
}

TEST(TimelinePlayer, RunsInRealTimeAndCallsItsMarkers) {
    Stage stage;
    TimelinePlayer& director = stage.Object->Add<TimelinePlayer>();
    director.Play();  // without a timeline
    EXPECT_FALSE(director.IsPlaying());
    // Stops game time, so whatever moves from here on runs in real time.
    Time::SetScale(0.0f);
    const ClipRef open = Clip::Read(R"(
<Clip length="1">
  <Track value="lift" keys="0 0, 0.8 4"/>
  <Call at="0.5" action="OnOpen"/>
</Clip>)");
    // The two steps below add up to 1.7 seconds of a timeline of 1. Once has stopped, Hold stays
    // on its last pose and counts as playing, and Loop has passed 0.5 and 1.5 and thus called
    // twice.
    struct {
        TimelineWrap Wrap;
        bool IsPlaying;
        const char* Calls;
    } const cases[] = {
        {TimelineWrap::Once, false, "O"}, {TimelineWrap::Hold, true, "O"}, {TimelineWrap::Loop, true, "OO"}};
    for (const auto& [wrap, isPlaying, calls] : cases) {
        // The stage is shared by all cases, so the letters of the one before have to go.
        stage.Machine.Calls.clear();
        director.Play(open, wrap);
        EXPECT_TRUE(director.IsPlaying(open));
        EXPECT_FALSE(director.IsPlaying(ClipRef()));
        EXPECT_EQ(director.Duration(), 1.0f);
        stage.World.Seconds(0.3);
        stage.World.Seconds(1.4);
        EXPECT_EQ(director.IsPlaying(), isPlaying) << EnumText(wrap);
        EXPECT_EQ(stage.Machine.Calls, calls) << EnumText(wrap);
        // Both kinds that end keep the value 4. A loop is in the middle of a round, where the
        // value is not fixed.
        if (wrap != TimelineWrap::Loop) EXPECT_EQ(stage.Machine._lift, 4.0f) << EnumText(wrap);
    }
    // Switching the object off ends the loop that the last case left running.
    stage.Object->SetActive(false);
    EXPECT_FALSE(director.IsPlaying());
}

TEST(InverseKinematics, ReachesItsTargetAndBendsTowardsTheHint) {
    TestWorld world;
    const Ref<SceneObject> hip = SceneObject::Create("hip");
    const Ref<SceneObject> thigh = SceneObject::Create("thigh", &*hip);
    const Ref<SceneObject> shin = SceneObject::Create("shin", &*thigh);
    const Ref<SceneObject> foot = SceneObject::Create("foot", &*shin);
    hip->SetLocalPosition({3, 5, 1});
    // A turned hip makes the bones' local axes differ from the world's, in which target and hint
    // are given.
    hip->SetLocalAngles({20, 130, 5});
    shin->SetLocalPosition({0, -2, 0});
    foot->SetLocalPosition({0, -1.5f, 0});
    // The bones are 2 and 1.5 long, so they reach from 0.5 to 3.5. The targets are 2, about 2.4
    // and about 2.2 away from the hip.
    for (const Vector3 target : {Vector3{3, 3, 1}, Vector3{4, 4, 3}, Vector3{2, 7, 1}}) {
        for (const Vector3 hint : {Vector3{10, 5, 1}, Vector3{3, 5, -10}}) {
            ReachWithTwoBones(*thigh, *shin, *foot, target, hint);
            EXPECT_LT(Distance(foot->Position(), target), 0.001f);
            // Measured from the middle between thigh and target, the knee has to lie on the hint's
            // side.
            EXPECT_GT(Dot(shin->Position() - (thigh->Position() + target) * 0.5f, hint - thigh->Position()), 0.0f);
        }
    }
    // Out of reach it points there.
    ReachWithTwoBones(*thigh, *shin, *foot, {3, 100, 1}, {10, 5, 1});
    // Fully stretched straight up from the hip at 5, the foot comes to 5 + 3.5 = 8.5. The wider
    // margin allows for a leg that is not quite straight.
    EXPECT_LT(Distance(foot->Position(), {3, 8.5f, 1}), 0.1f);
}

}
