/*
 * Feeds the race display with values and compares its texts, sounds and haptic signals with what a
 * player should get. The fixture registers test services, copies the display from a template and
 * hands it the services before the first frame runs. Tests then call the display or tap its
 * buttons, let the world run and read labels by name. The last test stands apart and checks the
 * sparks of a collision without a display.
 */
#include <gmock/gmock.h>

#include "engine/stage/particles.h"
#include "framework/context.h"
#include "race_engine/view/ui_manager.h"
#include "race_engine/view/vfx_manager.h"
#include "support/player.h"
#include "support/silent_services.h"
#include "support/test_context.h"

using namespace Engine;
using testing::ElementsAre;
using Tumble::UI_Manager;

namespace {

class HeadUp : public testing::Test {
protected:
    TestServices Services;
    TestAudio Audio;
    TestHaptic Haptic;
    GameTexts Texts;
    TestWorld World;
    Player Finger{World};
    UI_Manager* Display = nullptr;

    HeadUp() {
        Services.Add<Lumo::IAudioService>(Audio);
        Services.Add<Lumo::IHapticService>(Haptic);
        Services.Add<Lumo::ILocalizationService>(Texts);
        // Parsed once and kept for the tests that follow; each test works on its own copy.
        static const auto screen = Templates::Parse(
            "<Element anchors='stretch'><With><Canvas/></With><UI_Manager name='display' template='race/HeadUp'/>"
            "</Element>");
        Display = screen->Copy()->Find<UI_Manager>();
        // Set by hand before the first frame, so that the display has its services when it starts
        // to run.
        Display->UnsafeContext = &Services.Container.Get<Lumo::IContext>();
        Display->UnsafeAudioTracksService = &Audio;
        World.Frames();
    }
    std::string TextOf(const char* name) const { return Finger.Find(name).Get<Text>()->Content(); }
};

TEST_F(HeadUp, TellsWhatTheCarDoes) {
    const struct {
        int Place;
        float SpeedRatio;
        float MaxSpeed;
        float Progress;
        // Places count from 0. The speed is ratio times maximum times 22, rounded up: 0.51 * 10 *
        // 22 = 112.2 shows as 113. Progress is cut, not rounded, so 0.999 shows as 99%, and it
        // stays within 0 and 100.
        const char* Texts;
    } cases[] = {
        {0, 0.0f, 0.0f, 0.0f, "1<size=40>st</size> 0 0%"},  // from the first grid slot
        {1, 0.5f, 10.0f, -0.1f, "2<size=40>nd</size> 110 0%"},
        {2, 0.51f, 10.0f, 0.999f, "3<size=40>rd</size> 113 99%"},
        {5, 1.0f, 7.0f, 1.3f, "6<size=40>th</size> 154 100%"},
    };
    for (const auto& one : cases) {
        Display->UpdatePlayerInfo(one.Place, one.SpeedRatio, one.MaxSpeed, one.Progress);
        EXPECT_EQ(TextOf("_place_TextBig") + " " + TextOf("speed_Text") + " " + TextOf("playerProgressText"),
                  one.Texts);
        EXPECT_EQ(TextOf("place_Text"), TextOf("_place_TextBig"));
    }
    EXPECT_EQ(TextOf("speedEnd_Text"), "km/h");
}

TEST_F(HeadUp, LetsHearWhoOvertakesWhom) {
    // The first place and the repeated 3 are silent. From 3 to 2 is an overtaking, and from 2 to 4
    // is a single sound although two places are lost.
    for (const int place : {3, 3, 2, 4})
        Display->UpdatePlayerInfo(place, 0.5f, 10.0f, 0.1f);
    EXPECT_THAT(Audio.Played, ElementsAre("Overtake 1.00", "Overtaken 1.00"));
}

TEST_F(HeadUp, CountsDown) {
    for (const int steps : {3, 1}) {
        SCOPED_TRACE(steps);
        Audio.Played.clear();
        Haptic.Felt.clear();
        std::vector<std::string> shown;
        double went = 0.0;
        // Adds the text without comparing it to the last one. If the event came while the label
        // still read "1", the list would hold "1" twice.
        const Subscription told =
            Display->CountdownFinishedListener().Subscribe([&] { shown.push_back(TextOf("countdownTime_Text")); });
        const double start = Time::Game();
        const Task<> countdown = Display->StartCountdown(steps);
        // Watches for 4 seconds, longer than the countdown takes, to see the label disappear as
        // well.
        while (Time::Game() < start + 4.0) {
            World.Frames();
            // Keeps the time of the first frame in which the task is finished; later frames leave
            // it alone.
            if (went == 0.0 && countdown.IsFinished()) went = Time::Game() - start;
            if (const SceneObject* label = FindByName("countdownTime_Text"))
                if (const std::string text = label->Get<Text>()->Content(); shown.empty() || shown.back() != text)
                    shown.push_back(text);
        }
        // The callback refers to variables of this pass, while Display lives on into the next one.
        told.Dispose();
        // 0.6 seconds a step on top of 0.72: 2.52 seconds for three steps and 1.32 for one.
        EXPECT_NEAR(went, 0.72 + 0.6 * steps, 0.05);
        EXPECT_FALSE(FindByName("countdownTime_Text"));
        // The haptic signal comes with the numbers, not with "Go!".
        EXPECT_EQ(int(Haptic.Felt.size()), steps);
        if (steps == 3) {
            EXPECT_THAT(shown, ElementsAre("3", "2", "1", "Go!"));
            EXPECT_THAT(Audio.Played,
                        ElementsAre("Countdown3 1.00", "Countdown2 1.00", "Countdown1 1.00", "CountdownStart 1.00"));
        } else {
            EXPECT_THAT(shown, ElementsAre("1", "Go!"));
        }
    }
}

TEST_F(HeadUp, SaysThatTheCarDrivesItself) {
    World.Until(Display->StartCountdown(1));
    EXPECT_FALSE(FindByName("_raceAutomaticTip"));
    Finger.Tap("_openRaceAutomaticTipButton");
    World.Seconds(0.5);
    EXPECT_EQ(TextOf("_raceAutomaticTip/_text"), Texts.Table["tutorial.step_10"]);
    // The tip is still there a second after this tap, so tapping again doesn't close it.
    Finger.Tap("_openRaceAutomaticTipButton");  // changes nothing
    World.Seconds(1.0);
    EXPECT_TRUE(FindByName("_raceAutomaticTip"));
    World.Seconds(1.0);
    EXPECT_FALSE(FindByName("_raceAutomaticTip"));
}

TEST(CarSparks, FlyOnceAFrameAndTakeTurns) {
    TestWorld world;
    const auto source = Templates::Parse(
        "<VFX_Manager carCollision_PSs='#a #b'><Particles name='a' template='race/CarSparks'/>"
        "<Particles name='b' template='race/CarSparks'/></VFX_Manager>");
    const Ref<Tumble::VFX_Manager> effects = Copy<Tumble::VFX_Manager>(source.get());
    const Ref<SceneObject> car = SceneObject::Create("car");
    world.Frames();
    effects->PlayCarCollisionPS(*car, {1, 0, 0});
    // The same frame as the call above, so it is dropped: the car has one child, still at the
    // first position.
    effects->PlayCarCollisionPS(*car, {2, 0, 0});
    ASSERT_EQ(car->Children().size(), 1u);
    EXPECT_EQ(car->Children()[0]->Position(), Vector3(1, 0, 0));
    EXPECT_GT(car->Children()[0]->Get<Particles>()->Count(), 0);
    world.Frames();
    effects->PlayCarCollisionPS(*car, {3, 0, 0});
    // A new frame lets sparks fly again, from the second system. Reusing the first would leave the
    // car with one child.
    EXPECT_EQ(car->Children().size(), 2u);
}

}
