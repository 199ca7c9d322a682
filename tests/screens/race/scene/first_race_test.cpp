#include <gmock/gmock.h>

#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "model/tutorial.h"
#include "race_engine/car/car_main_script.h"
#include "screens/race/scene/race_scene.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;
using testing::Contains;

namespace {

// Somebody who has never seen the game.
RaceScene::Options NewPlayer() {
    return {.RaceIndex = 0, .HasPicture = true, .HasLessons = true};
}

bool IsShown(const char* name) {
    const SceneObject* found = FindByName(name);
    return found && found->IsActive();
}

// Until the race stands still in front of the nitro button.
void ReachNitro(RaceScene& scene) {
    scene.World->RunUntil([] { return IsShown("_bubbleView"); });
    scene.World->RunUntil([] { return Time::Scale() == 0.0f; }, 6.0);
}

bool IsBurning(const RaceScene& scene) {
    return !scene.Audio.Played.empty() && scene.Audio.Played.back() == "loop NitroLoop 0.20";
}

TEST(FirstRace, TeachesNitro) {
    RaceScene scene(NewPlayer());
    scene.World->Frames(5);
    EXPECT_TRUE(IsShown("_proTipView"));
    scene.World->Seconds(4.5);
    SavePicture(scene.World->World(), "first_race_tip");
    EXPECT_TRUE(IsShown("_proTipView"));
    scene.World->Seconds(0.8);
    EXPECT_FALSE(IsShown("_proTipView"));
    EXPECT_EQ(scene.Player()->TutorialStep, int(TutorialStep::CoreAutoPlay));
    EXPECT_FALSE(IsShown("_nitroButton"));

    // Each car comes to rest without ever jumping or turning back.
    scene.World->RunUntil([] { return IsShown("_nitroButton"); }, 6.0);
    const auto car = scene.Race().GetPlayerCar();
    scene.World->RunUntil([] { return IsShown("_bubbleView"); }, 1.0);
    Vector3 before = car->Object().Position();
    float fastest = 0.0f;
    float last = 1e6f;
    for (int i = 0; i < 250 && Time::Scale() > 0.0f; ++i) {
        scene.World->Frames(1);
        const Vector3 now = car->Object().Position();
        const float way = (now - before).Length();
        fastest = std::max(fastest, way);
        last = way;
        before = now;
    }
    EXPECT_EQ(Time::Scale(), 0.0f);
    EXPECT_LT(fastest, 1.5f);
    EXPECT_LT(last, 0.01f);
    SavePicture(scene.World->World(), "first_race_nitro");
    SavePicture(scene.World->World(), "first_race_nitro_wide", 1600, 900);

    // It stands for as long as the player likes, also while the window is away.
    scene.World->World().Pause(true);
    scene.World->World().Pause(false);
    scene.World->Seconds(3);
    EXPECT_EQ(Time::Scale(), 0.0f);
    EXPECT_EQ(car->Object().Position(), before);

    // The finger that has pressed it goes on burning nitro.
    scene.Audio.Played.clear();
    scene.Finger->Down(Screen::PositionOf(*FindByName("_nitroButton")));
    scene.World->Seconds(0.5);
    EXPECT_EQ(Time::Scale(), 1.0f);
    EXPECT_FLOAT_EQ(Time::PhysicsStep(), 0.02f);
    EXPECT_TRUE(IsBurning(scene));
    EXPECT_EQ(scene.Player()->TutorialStep, int(TutorialStep::CoreNitro));
    scene.Finger->Up();
    scene.ReachHub();
    EXPECT_EQ(scene.Player()->RaceIndex->Base, 1);
}

// It can't be paused.
TEST(FirstRace, StandsStillWhileThePlayerIsAway) {
    RaceScene scene(NewPlayer());
    const auto progress = [&] { return scene.Race().GetPlayerCar()->CarProgress(); };
    scene.World->RunUntil([] { return Time::Scale() < 0.7f; }, 30.0);
    scene.World->World().Focus(false);
    const float before = progress();
    scene.World->Seconds(0.2);
    const float scale = Time::Scale();
    EXPECT_EQ(progress(), before);
    scene.World->World().Focus(true);
    EXPECT_EQ(Time::Scale(), scale);
    scene.World->Frames(5);
    EXPECT_GT(progress(), before);
}

TEST(FirstRace, TakesTheKeyForTheButton) {
    RaceScene scene(NewPlayer());
    ReachNitro(scene);
    Input::Feed(InputEvent::Press(Key::Space));
    scene.World->Seconds(0.5);
    EXPECT_EQ(Time::Scale(), 1.0f);
    EXPECT_TRUE(IsBurning(scene));
    EXPECT_EQ(scene.Player()->TutorialStep, int(TutorialStep::CoreNitro));
    Input::Feed(InputEvent::Release(Key::Space));
    scene.World->Seconds(0.5);
    EXPECT_FALSE(IsBurning(scene));
}

TEST(FirstRace, GoesOnWhenItsLessonsFail) {
    // Whatever closes the lesson, nobody is left standing.
    RaceScene scene(NewPlayer());
    ReachNitro(scene);
    scene.World->Until(Tavren::Services::TavrenUiService::Instance()->CloseAsync());
    scene.World->Seconds(0.2);
    EXPECT_EQ(Time::Scale(), 1.0f);
    EXPECT_FLOAT_EQ(Time::PhysicsStep(), 0.02f);
}

TEST(FirstRace, CanBeEndedInTheMiddleOfALesson) {
    for (const bool isSkipped : {true, false}) {
        RaceScene::Options options = NewPlayer();
        options.Environment = Lumo::EnvironmentType::Develop;
        RaceScene scene(options);
        scene.World->RunUntil([] { return IsShown("_bubbleView"); });
        scene.World->Seconds(1);
        scene.Finger->Press(Key::Escape);
        scene.World->Seconds(0.3);
        for (int i = 0; i < 13; ++i)
            scene.Finger->Tap("_headerButton");
        scene.Finger->Tap(isSkipped ? "_skipTutorialButton" : "_quitButton");
        scene.ReachHub();
        EXPECT_EQ(Time::Scale(), 1.0f);
        EXPECT_FLOAT_EQ(Time::PhysicsStep(), 0.02f);
        EXPECT_FALSE(IsShown("_bubbleView"));
        EXPECT_EQ(scene.Player()->TutorialStep, int(isSkipped ? TutorialStep::Complete : TutorialStep::CoreAutoPlay));
    }
}

}
