#include <gtest/gtest.h>

#include "engine/audio/audio_device.h"
#include "engine/audio/audio_mixer.h"
#include "engine/audio/audio_source.h"
#include "engine/audio/synth.h"
#include "engine/core/worker.h"
#include "framework/mono_audio_behaviour.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

std::shared_ptr<const AudioClip> Clip(double seconds, std::string name = "beep") {
    return AudioClip::Create(std::move(name), std::vector<float>(std::size_t(seconds * AudioClip::SampleRate), 0.1f));
}

TEST(AudioSource, PlaysByTheClockOfTheWorld) {
    TestWorld world;
    AudioSource& source = SceneObject::Create("speaker")->Add<AudioSource>();
    source.SetClip(Clip(1.0));
    source.Play();
    world.Seconds(0.9);
    EXPECT_TRUE(source.IsPlaying());
    world.Seconds(0.2);
    EXPECT_FALSE(source.IsPlaying());

    source.SetPitch(2.0f);
    source.SetLooping(true);
    source.Play();
    world.Seconds(0.75);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_NEAR(source.PlayPosition(), AudioClip::SampleRate / 2, 2000);
    source.Object().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
}

TEST(AudioSource, StandsStillWhileTheGameIsAway) {
    TestWorld world;
    AudioSource& source = SceneObject::Create("speaker")->Add<AudioSource>();
    source.SetClip(Clip(1.0));
    source.Play();
    world.Seconds(0.5);
    world.World().Pause(true);
    world.World().Pause(false);
    world.World().Frame(600.0);
    EXPECT_TRUE(source.IsPlaying());
    world.Seconds(0.6);
    EXPECT_FALSE(source.IsPlaying());
}

TEST(AudioSource, BeginsWhenItsSoundHasBeenWorkedOut) {
    TestWorld world({.HasPicture = true});
    AudioSource& source = SceneObject::Create("speaker")->Add<AudioSource>();
    source.SetClip(AudioClip::Load("BoxOpen"));
    source.Play();
    world.Frames(1);
    EXPECT_EQ(source.PlayPosition(), 0);
    Workers::Drain();
    world.Frames(1);
    EXPECT_NEAR(source.PlayPosition(), AudioClip::SampleRate / 60, 1);
}

// They fade, and go on through minutes of music unheard, unless somebody else needs them.
TEST(AudioDevice, StoppedVoicesAreThereForOthers) {
    AudioDevice::Open();
    if (!AudioDevice::Generation()) GTEST_SKIP() << "There is no sound device.";
    const ScopeGuard close([] { AudioDevice::Close(); });
    const unsigned music = AudioDevice::CreateBuffer({.Values = std::vector<std::int16_t>(60 * AudioClip::SampleRate)});
    const auto play = [&] { return AudioDevice::Play(music, 0, true, 1.0f, 1.0f); };
    const int heard = play();
    for (int i = 0; i < 200; ++i) {
        const int voice = play();
        ASSERT_GE(voice, 0);
        ASSERT_NE(voice, heard);
        AudioDevice::Stop(voice);
    }
    std::vector<int> taken;
    for (int voice = play(); voice >= 0; voice = play())
        taken.push_back(voice);
    EXPECT_GT(taken.size(), 50u);
    AudioDevice::Release(taken[0]);
    EXPECT_EQ(play(), -1) << "it rings out";
    AudioDevice::Stop(taken[1]);
    EXPECT_EQ(play(), taken[1]);
    AudioDevice::DeleteBuffer(music);
}

TEST(AudioMixer, HasTheGroupsOfTheRace) {
    TestWorld world;
    AudioMixer::SetDecibels("Car_SFX_Volume", -12.0f);
    EXPECT_EQ(AudioMixer::Decibels("Car_SFX_Volume"), -12.0f);
    EXPECT_EQ(AudioMixer::Decibels("RoadEffectsVolume"), 0.0f);
    EXPECT_THROW(AudioMixer::Decibels("Choir"), ArgumentException);
}

TEST(AudioClip, EverySoundOfTheGameCanBeRead) {
    TestWorld world;
    EXPECT_GT(AudioClip::AllNames().size(), 50u);
    for (const std::string& name : AudioClip::AllNames())
        EXPECT_GT(AudioClip::Load(name)->LengthInSamples(), 0) << name;
    EXPECT_EQ(AudioClip::Load("tap1"), AudioClip::Load("Tap1"));
    EXPECT_EQ(AudioClip::Load("NoSuchSound"), nullptr);
}

TEST(AudioClip, RefusesTimesThatLieNowhere) {
    const auto read = [](const std::string& part) {
        return ReadSoundPlan("test",
                             "<Sound seconds=\"1\"><Instrument name=\"i\"><Tone/></Instrument>" + part + "</Sound>");
    };
    EXPECT_EQ(read("<Tone at=\"0.2\" length=\"0.1\"/>")->Content.Voices.size(), 1u);
    for (const char* wrong :
         {"<Tone at=\"-0.2\"/>", "<Tone length=\"0\"/>", "<Group at=\"-1\"/>", "<Group repeat=\"3\" every=\"-0.2\"/>",
          "<Group repeat=\"900\" every=\"0.1 1.5\"/>", "<Melody instrument=\"i\" tempo=\"0\" notes=\"C4\"/>",
          "<Melody instrument=\"i\" at=\"-1\" notes=\"C4\"/>", "<Melody instrument=\"i\" notes=\"C4:1e30 C4\"/>"})
        EXPECT_THROW(read(wrong), FormatException) << wrong;
}

TEST(AudioClip, DustIsSingleGrains) {
    const SoundSamples samples =
        RenderSound(*ReadSoundPlan("test", R"(<Sound seconds="1"><Noise color="dust" grains="50"/></Sound>)"));
    const auto grains = std::ranges::count_if(samples.Values, [](std::int16_t value) { return value != 0; });
    EXPECT_GT(grains, 20);
    EXPECT_LE(grains, 50);
}

TEST(AudioService, TellsWhetherASoundEndedByItself) {
    TestWorld world;
    auto& audio = SceneObject::Create("audio")->Add<Lumo::MonoAudioBehaviour>();
    const auto clip = Clip(0.5);
    const Task<bool> ended = audio.PlayAsync(clip, 1.0f);
    world.Seconds(0.4);
    EXPECT_TRUE(audio.Active(clip));
    EXPECT_TRUE(world.Until(ended));
    EXPECT_TRUE(audio.Object().Children().empty());

    const Task<bool> first = audio.PlayAsync(clip, 1.0f);
    const Task<bool> second = audio.PlayAsync(clip, 1.0f);
    audio.Loop(clip, 1.0f);
    world.Seconds(1.2);
    EXPECT_TRUE(first.IsFinished());
    EXPECT_TRUE(audio.Active(clip)) << "the loop goes on";
    const Task<bool> stopped = audio.PlayAsync(clip, 1.0f);
    audio.Stop(clip);
    EXPECT_FALSE(stopped.Result());
    world.Seconds(0.2);
    EXPECT_FALSE(audio.Active(clip)) << "a stopped loop doesn't begin anew";
    EXPECT_TRUE(second.Result());

    AudioSource& source = SceneObject::Create("horn")->Add<AudioSource>();
    source.SetClip(clip);
    const Task<bool> honk = audio.PlayAsync(source, 1.0f);
    EXPECT_FALSE(audio.PlayAsync(source, 1.0f).Result()) << "already playing";
    EXPECT_TRUE(world.Until(honk));
}

}
