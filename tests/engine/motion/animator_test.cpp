/*
 * Runs small state machines, written as XML, on scene objects and checks the states, the values
 * they write and the actions they call. Most tests use the Door controller on a Stage: triggers
 * and switches choose the ways, world time moves the tracks, and the results are read back from
 * the object. The later ones load the game's own controllers, from a button's spring to every file
 * in the clip folder, and check the messages for broken XML.
 */
#include "engine/motion/animator.h"

#include <gtest/gtest.h>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/motion/tween.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

// "Show" is declared as a switch and keeps its value; "Open" and "Break" are not, and work as
// triggers that a way uses up. The first state is where it starts. "Closed" has no tracks,
// "Opening" leaves when its one second has ended, and "Broken" can be reached from any state.
constexpr const char* Door = R"(
<Controller>
  <Switch name="Show"/>
  <State name="Closed">
    <Way to="Opening" when="Open" fade="0.2"/>
    <Way to="Shown" when="Show"/>
  </State>
  <State name="Opening">
    <Track value="position.x" keys="0 10, 1 20"/>
    <Track value="scale" keys="0 2, 1 2"/>
    <Call at="0.5" action="OnHalf"/>
    <Way to="Open" when="end"/>
  </State>
  <State name="Open" wrap="Loop"><Track value="position.x" keys="0 20, 1 30, 2 20"/></State>
  <State name="Shown"><Track value="position.x" keys="0 5"/><Way to="Closed" when="!Show"/></State>
  <State name="Broken"><Track value="position.x" keys="0 -1"/></State>
  <Any><Way to="Broken" when="Break"/></Any>
</Controller>)";

struct Witness : Behaviour {
    int Halves = 0;
    void OnHalf() { ++Halves; }
    // Makes the method known by name, so that the action in the XML can find it.
    ACTION(OnHalf);
};

struct Stage {
    // The world is the first member: it exists before the objects are created in it and goes after
    // the references to them.
    TestWorld World;
    Ref<SceneObject> Object = SceneObject::Create("door");
    // The member hides the type of the same name, hence the qualified name.
    Witness& Witness = Object->Add<::Witness>();
    Animator& Animator = Object->Add<Engine::Animator>();

    Stage() { Animator.SetController(AnimatorController::Read(Door)); }
    float X() const { return Object->LocalPosition().X; }
};

TEST(Animator, TakesItsWaysWithFadesAndComesBackToRest) {
    Stage stage;
    EXPECT_EQ(stage.Animator.State(), "Closed");
    stage.Animator.SetTrigger("Open");
    stage.World.Seconds(0.1);
    EXPECT_EQ(stage.Animator.State(), "Opening");
    // After 0.1 of the 0.2 seconds of fade the clip stands at 11 and counts for half, against a
    // resting value of 0: 5.5.
    EXPECT_NEAR(stage.X(), 5.5f, 0.1f);  // half of the way to where the clip is
    stage.World.Seconds(0.2);
    // The fade is over, so the clip counts in full: 10 + 0.3 * 10 = 13.
    EXPECT_NEAR(stage.X(), 13.0f, 0.01f);
    EXPECT_EQ(stage.Object->LocalScale().X, 2.0f);
    stage.World.Seconds(1);
    EXPECT_EQ(stage.Animator.State(), "Open");
    EXPECT_GT(stage.X(), 20.0f);
    EXPECT_EQ(stage.Object->LocalScale().X, 1.0f);  // this state says nothing about it
    // The call at 0.5 came once, although several frames followed it in the same state.
    EXPECT_EQ(stage.Witness.Halves, 1);
    stage.Animator.SetTrigger("Break");
    stage.World.Frames(1);
    EXPECT_EQ(stage.X(), -1.0f);
    stage.Animator.Restart();
    EXPECT_EQ(stage.Animator.State(), "Closed");
    // A restart also puts back the resting value, not just the state.
    EXPECT_EQ(stage.X(), 0.0f);
}

TEST(Animator, TriggersWaitUntilTheyAreWantedOrTakenBack) {
    Stage stage;
    stage.Animator.SetBool("Show", true);
    stage.World.Frames(1);
    EXPECT_EQ(stage.Animator.State(), "Shown");
    EXPECT_TRUE(stage.Animator.GetBool("Show"));
    // "Shown" has no way for this trigger, so it stays set for the whole second without effect.
    stage.Animator.SetTrigger("Open");
    stage.World.Seconds(1);
    EXPECT_EQ(stage.Animator.State(), "Shown");
    stage.Animator.SetBool("Show", false);
    // Two frames for two ways: the first leads from "Shown" to "Closed", the second uses the
    // trigger that has been waiting.
    stage.World.Frames(2);
    EXPECT_EQ(stage.Animator.State(), "Opening");
    stage.Animator.Restart();
    stage.Animator.SetTrigger("Open");
    // Taken back before any frame could use it, so the door stays closed.
    stage.Animator.ResetTrigger("Open");
    stage.World.Frames(2);
    EXPECT_EQ(stage.Animator.State(), "Closed");
}

TEST(Animator, PlaysAStateFromAnyPlaceAndLeavesRestingValuesAlone) {
    Stage stage;
    stage.Animator.Play("Opening", 0.25f);
    // Play poses at once, without a frame in between: a quarter of the way from 10 to 20.
    EXPECT_EQ(stage.X(), 12.5f);
    EXPECT_THROW(stage.Animator.Play("Melting"), KeyNotFoundException);
    stage.Animator.Play("Closed");
    stage.World.Frames(2);
    // "Closed" has no track for the position, so the animator must not write its resting value
    // over what the tween does.
    Tween::MoveLocal(stage.Object, Axis::X, 77, 0.1f);
    stage.World.Seconds(0.5);
    EXPECT_EQ(stage.X(), 77.0f);
    stage.Animator.SetController({});
    // Without a controller a trigger is accepted and does nothing.
    stage.Animator.SetTrigger("Open");
    EXPECT_EQ(stage.Animator.State(), "");
}

TEST(Animator, OnlyThoseOfScreensMoveWhileTheGameStandsStill) {
    Stage stage;
    // Being created as an element is what sets this object apart from the door: its animator goes
    // on at time scale zero.
    const Ref<SceneObject> element = SceneObject::CreateElement("panel", *stage.Object);
    Animator& ofScreen = element->Add<Animator>();
    ofScreen.SetController(AnimatorController::Read(Door));
    Time::SetScale(0.0f);
    stage.Animator.Play("Opening");
    ofScreen.Play("Opening");
    stage.World.Seconds(0.5);
    // The first pose is set, but its time does not run; the element has moved on for half a
    // second, to 10 + 5.
    EXPECT_EQ(stage.X(), 10.0f);
    EXPECT_NEAR(element->LocalPosition().X, 15.0f, 0.01f);
}

TEST(AnimatorController, ButtonsGiveWayAndSpringBackWhereverTheyAre) {
    TestWorld world;
    const Ref<SceneObject> screen = SceneObject::Create("screen");
    screen->AddRect();
    const Ref<SceneObject> button = SceneObject::CreateElement("button", *screen);
    // A resting scale other than 1 shows that the clip's scale is a factor: 1.91 is 0.955 of 2.
    button->SetLocalScale({2, 2, 1});
    Animator& animator = button->Add<Animator>();
    animator.SetController(AnimatorController::Load("ui/ContextButtonController"));
    animator.SetTrigger("Pressed");
    world.Seconds(0.1);
    EXPECT_NEAR(button->LocalScale().Y, 1.91f, 0.001f);
    animator.SetTrigger("Normal");
    float tallest = 0.0f;
    // Looks at every frame, because the peak of the spring lies somewhere in between; it must pass
    // the resting size by more than 0.03.
    for (int i = 0; i < 30; ++i) {
        world.Frames(1);
        tallest = std::max(tallest, button->LocalScale().Y);
    }
    EXPECT_GT(tallest, 2.03f);
    // Compared exactly: the spring must end on the resting value, not just near it.
    EXPECT_EQ(button->LocalScale(), Vector3(2, 2, 1));
    EXPECT_EQ(animator.State(), "Normal");

    animator.SetTrigger("UpDown");
    world.Seconds(1);
    button->SetAnchoredPosition({0, 500});  // its layout has changed
    world.Seconds(1);
    // The movement is an offset of up to 16 units on the position that the layout has given, so it
    // follows the change from 0 to 500.
    EXPECT_GE(button->AnchoredPosition().Y, 500.0f);
    EXPECT_LE(button->AnchoredPosition().Y, 516.0f);
    animator.SetTrigger("Normal");
    world.Seconds(1);
    // Returns to the new position, not to the one from when the state began.
    EXPECT_EQ(button->AnchoredPosition(), Vector2(0, 500));
}

// Clips and controllers that nobody plays in a test must be sound, too.
TEST(AnimatorController, EveryFileOfTheGameCanBeRead) {
    TestWorld world;
    int count = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("assets/clips")) {
        if (entry.path().extension() != ".xml") continue;
        // Turns a file path into the name that Load takes: folders below the clip folder, without
        // the extension.
        const std::string path = std::filesystem::relative(entry.path(), "assets/clips").replace_extension().string();
        // Both kinds share the folder and the extension, so the content decides which reader is
        // tried.
        const bool isController = ReadFile(entry.path()).find("<Controller") != std::string::npos;
        EXPECT_NO_THROW(isController ? void(AnimatorController::Load(path)) : void(Clip::Load(path))) << path;
        ++count;
    }
    // Guards against an empty folder, where the loop would prove nothing.
    EXPECT_GT(count, 0);
}

TEST(AnimatorController, MistakesNameTheirLine) {
    struct {
        const char* Xml;
        const char* Said;
    } const cases[] = {
        {"<Controller/>", "a controller needs a state"},
        {"<Controller><State name=\"A\"/>\n<State name=\"A\"/></Controller>",
         "text:2: <State>: there is another state"},
        {"<Controller><State name=\"A\"><Way to=\"B\" when=\"x\"/></State></Controller>", "there is no state \"B\""},
        {"<Controller><State name=\"A\"><Way to=\"A\" when=\"!x\"/></State></Controller>", "there is no switch \"x\""},
        {"<Controller><State name=\"A\"><Way to=\"A\"/></State></Controller>", "needs the attribute \"when\""},
    };
    for (const auto& [xml, said] : cases) {
        // Reading must throw a FormatException: no exception is reported here, and one of another
        // type fails the test as well. The message only has to contain the expected part.
        try {
            AnimatorController::Read(xml);
            ADD_FAILURE() << xml;
        } catch (const FormatException& error) {
            EXPECT_TRUE(error.Message().find(said) != std::string::npos) << error.Message();
        }
    }
}

}
