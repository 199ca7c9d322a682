/*
 * Plays clips and looping tracks through audio behaviours that sit on one scene object, and checks
 * how sounds end, overlap and are silenced. The fixture's TestWorld moves time forward, so tests
 * start a sound, let frames or seconds pass and then ask Active, the returned task or the callback
 * what became of it. Sounds started by clip live on children of the fixture's object, so an empty
 * child list shows that nothing is left behind. The last tests turn to audio listeners and to
 * muting by scene tag.
 */
#include <gmock/gmock.h>

#include "base/tavren_audio_services.h"
#include "engine/scene/template.h"
#include "framework/mono_audio_behaviour.h"
#include "support/player.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Services;
using Lumo::AudioClipPtr;
using testing::ElementsAre;

namespace {

class AudioServicesTest : public testing::Test {
protected:
    TestWorld World;
    Ref<SceneObject> Object = SceneObject::Create("audio");
    Lumo::MonoAudioBehaviour& Audio = Object->Add<Lumo::MonoAudioBehaviour>();
    TavrenAudioTrackService& Tracks = Object->Add<TavrenAudioTrackService>();

    AudioClipPtr Clip(AudioTrackType type) { return World.Until(Tracks.LoadClipAsync(type)); }
};

TEST_F(AudioServicesTest, HaveAClipForEveryTrack) {
    for (const EnumName& track : EnumNamesOf(AudioTrackType{}))
        EXPECT_TRUE(Clip(AudioTrackType(track.Value))) << track.Name;
}

TEST_F(AudioServicesTest, TellHowASoundEnded) {
    const AudioClipPtr tap = Clip(AudioTrackType::Tap1);
    // A clip that plays to its end yields true; the callbacks below get false because Stop cuts
    // them off.
    const Task<bool> whole = Audio.PlayAsync(tap, 1.0f);
    EXPECT_TRUE(Audio.Active(tap));
    EXPECT_TRUE(World.Until(whole));
    EXPECT_FALSE(Audio.Active(tap));
    EXPECT_TRUE(Object->Children().empty());

    std::string ends;
    const auto hear = [&](bool hasEnded) { ends += hasEnded ? "+" : "-"; };
    const AudioClipPtr unavailable = Clip(AudioTrackType::TapUnavailable);
    Audio.Play(tap, 1.0f, hear);
    Audio.Play(tap, 0.5f, hear);
    Audio.Play(unavailable, 1.0f, hear);
    Audio.Stop(tap);
    // Stopping by clip ends both plays of tap, whatever their volume, and calls back before Stop
    // returns; the other clip goes on until Stop without an argument.
    EXPECT_EQ(ends, "--");
    EXPECT_TRUE(Audio.Active(unavailable));
    Audio.Stop();
    EXPECT_EQ(ends, "---");
    EXPECT_TRUE(Object->Children().empty());

    Audio.Play(AudioClipPtr(), 1.0f, hear);
    EXPECT_EQ(World.Until(Audio.PlayAsync(AudioClipPtr(), 1.0f)), false);
}

TEST_F(AudioServicesTest, RepeatUntilTheyAreStopped) {
    Tracks.Loop(AudioTrackType::Tap1, 1.0f);
    int silent = 0;
    for (int i = 0; i < 300; ++i) {
        World.Frames(1);
        silent += Tracks.Active(AudioTrackType::Tap1) ? 0 : 1;
    }
    // A loop may pause between rounds, but at least 151 of the 300 frames must have sound.
    EXPECT_LT(silent, 150);
    Tracks.Stop(AudioTrackType::Tap1);
    World.Seconds(1);
    EXPECT_FALSE(Tracks.Active(AudioTrackType::Tap1));
    EXPECT_TRUE(Object->Children().empty());
}

// Three currencies that are counted at once would be three times as loud.
TEST_F(AudioServicesTest, AreHeardOnceInAMoment) {
    const AudioClipPtr counting = Clip(AudioTrackType::Counting);
    const auto heard = [&] {
        // Extra plays may exist as muted sources, so only those that can be heard are counted.
        return std::ranges::count_if(Object->FindAll<AudioSource>(), [](auto* source) { return !source->IsMuted(); });
    };
    for (int i = 0; i < 3; ++i)
        Audio.Play(counting, 1.0f, {});
    EXPECT_EQ(heard(), 1);
    World.Seconds(0.2);
    Audio.Play(counting, 1.0f, {});
    // After 0.2 seconds a new play is heard again, beside the first, which still runs.
    EXPECT_EQ(heard(), 2);
}

TEST_F(AudioServicesTest, AnswerEveryTapOnAButton) {
    Object->Add<TapSoundBehaviour>();
    const auto screen = Templates::Parse(
        R"(<Canvas anchors="stretch"><Button name="open" size="200 200"/><Button name="locked" size="200 200" offset="0 400" isInteractable="false"/></Canvas>)");
    screen->Copy();
    Player player(World);
    const AudioClipPtr tap = Clip(AudioTrackType::Tap1);
    player.Tap("open");
    EXPECT_TRUE(Audio.Active(tap));
    // Lets the first tap run out, or the check on the locked button would still find it active.
    World.Seconds(1);
    const Vector3 place = player.Find("locked").Position();
    player.Tap(Vector2{place.X, place.Y});
    EXPECT_FALSE(Audio.Active(tap));
}

TEST_F(AudioServicesTest, StartASourceOnlyOnce) {
    const Ref<SceneObject> horn = SceneObject::Create("horn");
    AudioSource& source = horn->Add<AudioSource>();
    source.SetClip(Clip(AudioTrackType::CarHorn));
    const Task<bool> first = Audio.PlayAsync(source, 0.7f);
    // The source is already playing, so the second request is refused and must not touch the
    // volume: it stays 0.7, not 0.2.
    EXPECT_EQ(World.Until(Audio.PlayAsync(source, 0.2f)), false);
    EXPECT_EQ(source.Volume(), 0.7f);
    Audio.Stop();  // ends only what was started by clip
    EXPECT_TRUE(Audio.Active(source));
    // The horn goes with its car.
    horn->Destroy();
    World.Seconds(0.1);
    EXPECT_TRUE(first.IsFinished());
}

TEST_F(AudioServicesTest, LeaveOnePairOfEars) {
    const AudioListener& own = Object->Add<AudioListener>();
    const Ref<SceneObject> camera = SceneObject::Create("camera");
    const Ref<AudioListener> other = &camera->Add<AudioListener>();
    World.Frames(2);
    EXPECT_TRUE(own.IsAlive());
    // Only the extra listener is removed; the object that carried it stays.
    EXPECT_FALSE(other);
    EXPECT_TRUE(camera);
}

TEST_F(AudioServicesTest, MuteTheRaceAlone) {
    LazyBehaviourCoreAudioService core;
    core.SetEnabled(true);  // there is no race
    EXPECT_TRUE(core.Enabled());
    const Ref<SceneObject> race = SceneObject::Create("race");
    race->SetTag("CoreAudio");
    // The source hangs below the tagged object, so muting has to reach its children.
    const Ref<SceneObject> engine = SceneObject::Create("engine", race.Pointer());
    AudioSource& source = engine->Add<AudioSource>();
    core.SetEnabled(false);
    EXPECT_TRUE(source.IsMuted());
    core.SetEnabled(true);
    EXPECT_FALSE(source.IsMuted());
}

}
