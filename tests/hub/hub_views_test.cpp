/*
 * Shows hub widgets from their templates in a test world and checks what they display, how they
 * answer taps and how they move with time. The fixture adds a way to start a 100 second activity,
 * which the two timer tests follow until it is over. Time passes in two ways: MoveClock jumps
 * ahead, while Seconds lets the world run so that widgets can update and animate. Pictures are
 * saved on the way as a by-product.
 */
#include <gmock/gmock.h>

#include "common/widgets/decorations.h"
#include "hub/hub_widgets.h"
#include "model/box.h"
#include "model/car.h"
#include "progress/screens/activity_timer_behaviour.h"
#include "progress/screens/hub_timer_views.h"
#include "research/screens/hub_progress_view.h"
#include "support/driven_race.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;
using testing::ElementsAre;

namespace {

class HubViews : public HubWidgets {
protected:
    // Something else than a box, as only old players have it.
    Shared<IActivity> Busy() {
        // The world runs until the scheduling has finished, and the resulting activity is
        // returned. Its 100 seconds make the tests easy to reckon: elapsed seconds are also
        // percent.
        return World->Until(
            Services.Container.Get<Tavren::Services::IActivityService>().ScheduleAsync<CarLevelUpRequest>(
                ActivityType::None, ActivityPriorityType::High, Engine::Duration::FromSeconds(100),
                Share(CarLevelUpRequest())));
    }
};

TEST_F(HubViews, ProgressLeadsToTheResearchRoad) {
    Params.Params = DrivenRace::GameParams();
    // Parameters and player record are set before the widget is shown, so the strip already finds
    // its 30 cups when it first draws.
    Save(Properties::Builder(PlayerRecord()).MaxCups(30).Collectables({{CollectableType::Cups, 30}}));
    SceneObject& strip = ShowWidget("<HubProgressView name='widget' template='hub/HubProgress'/>");
    World->Frames(2);
    EXPECT_EQ(TextOf(strip, "_cupsText"), "30");
    SavePicture(World->World(), "hub_progress");
    Player(*World).Tap("widget");
    // ASSERT ends the test here if the tap selected nothing, because the next line reads element
    // 0.
    ASSERT_EQ(Tabs.Selected.size(), 1u);
    EXPECT_EQ(Tabs.Selected[0].Type, TabType::Research);
}

TEST_F(HubViews, TellWhatTheCrewIsBusyWith) {
    SceneObject& views = ShowWidget(R"(
<Element name="widget" anchors="stretch">
  <HubTimerAlertView name="alert" template="hub/HubTimerAlert" offset="0 300"/>
  <HubTimerView name="timer" template="hub/HubTimer"/>
  <HubTitleView name="titles" template="hub/HubTitle" offset="0 -300"/>
</Element>)");
    auto& timer = *views.Child("timer")->Get<HubTimerView>();
    // Without an activity the view hides its _root child; the hidden state is therefore checked on
    // that child and not on the view itself.
    EXPECT_FALSE(timer.Object().Child("_root")->ActiveSelf());
    const Shared<IActivity> activity = Busy();
    // Jumps 75.5 of the 100 seconds ahead, then lets the world run so that the view can pick up
    // the new time and show 76%.
    World->MoveClock(Engine::Duration::FromSeconds(75.5));
    World->Seconds(1);
    EXPECT_EQ(TextOf(timer.Object(), "_progressText"), "76%");
    views.Child("alert")->Get<HubTimerAlertView>()->Render();
    World->Seconds(0.7);
    SavePicture(World->World(), "hub_busy");
    std::vector<std::string> taps;
    // A tap without an activity would be listed as none, so it would fail the comparison below
    // instead of going unnoticed.
    timer.ActivityButtonListener().Subscribe(
        [&taps](const ActivityTimerResult& result) { taps.push_back(result.ActivityId.value_or("none")); });
    // Earlier sounds are cleared so that the check after the tap sees just what the tap caused,
    // which should be nothing.
    Audio.Played.clear();
    Player(*World).Tap("timer");
    EXPECT_THAT(taps, ElementsAre(activity->Id));
    EXPECT_THAT(Audio.Played, testing::IsEmpty());

    // Completes the activity before its 100 seconds are over. The timer and the hint must then
    // hide without being told to, and four seconds leave the titles time to finish.
    World->Until(Services.Container.Get<Tavren::Services::IActivityService>().CompleteAsync(activity->Id));
    World->Seconds(4);
    EXPECT_FALSE(timer.Object().Child("_root")->ActiveSelf());
    EXPECT_FALSE(views.Child("alert")->Child("_hintRect")->ActiveSelf());
    EXPECT_EQ(views.Child("titles")->Children().size(), 0u);  // all have risen and gone
}

TEST_F(HubViews, SmallTimerCountsDown) {
    auto& timer = *ShowWidget("<ActivityTimerBehaviour name='widget' template='hub/ActivityTimer'/>")
                       .Get<ActivityTimerBehaviour>();
    // The ids stay optional here because a tap before the first Render must be reported too, with
    // no id.
    std::vector<std::optional<std::string>> taps;
    timer.ActivityButtonListener().Subscribe(
        [&taps](const ActivityTimerResult& result) { taps.push_back(result.ActivityId); });
    Player(*World).Tap("widget");
    const Shared<IActivity> activity = Busy();
    // Render hands the activity to the timer: the tap before it yields nullopt, the tap after it
    // the activity's id.
    timer.Render(Share(ActivityTimerContext{activity}));
    EXPECT_EQ(TextOf(timer.Object(), "_timerText"), "1m 40s");
    SavePicture(World->World(), "activity_timer");
    Player(*World).Tap("widget");
    EXPECT_THAT(taps, ElementsAre(std::nullopt, activity->Id));
    // 101 seconds are just past the end of the activity. Render is not called again, so the timer
    // has to turn to Ready by itself within 0.6 seconds.
    World->MoveClock(Engine::Duration::FromSeconds(101));
    World->Seconds(0.6);
    EXPECT_EQ(TextOf(timer.Object(), "_timerText"), "Ready");
}

TEST_F(HubViews, DecorationsMoveWhileTheyAreSeen) {
    // Each widget sets its own starting point for the numbers below: the mark stands at height
    // 100, and the stand's model begins at 40 degrees and turns 10 degrees a second.
    SceneObject& page = ShowWidget(R"(
<Element name="widget" anchors="stretch">
  <Image name="mark" size="90 90" offset="0 100"><With><LevelUpAnimation/></With></Image>
  <RawImage name="pattern" sprite="pattern" catchesTaps="false"><With><BackgroundPatternBehaviour/></With></RawImage>
  <TimerView name="clock" template="hub/Clock" offset="300 0"/>
  <ModelAxisRotationBehaviour name="stand" size="600 400" offset="0 -400" _model="#model" defaultRotation="0 40 0"
                              automaticRotationSpeed="10">
    <Object name="model"/>
  </ModelAxisRotationBehaviour>
</Element>)");
    SceneObject& mark = *page.Child("mark");
    SceneObject& model = *page.Child("stand")->Child("model");
    const SceneObject& hand = *page.Child("clock")->Child("_arrowRoot");
    World->Seconds(0.75);
    EXPECT_NEAR(mark.AnchoredPosition().Y, 120.0f, 1.0f);
    // Switching the mark off and on must bring it back to its height of 100. If it stayed where
    // the animation had left it, at 120, each showing would start higher.
    mark.SetActive(false);
    mark.SetActive(true);
    EXPECT_NEAR(mark.AnchoredPosition().Y, 100.0f, 0.1f);
    EXPECT_NEAR(page.Child("pattern")->Get<Engine::RawImage>()->TextureRect().X, -0.15f, 0.01f);
    // 40 degrees plus 0.75 seconds at 10 degrees a second gives 47.5.
    EXPECT_NEAR(model.LocalRotation().EulerAngles().Y, 47.5f, 0.5f);
    World->Seconds(1);
    EXPECT_NEAR(hand.LocalRotation().EulerAngles().Z, 180.0f, 1.0f);

    // Read again just before the drag, because the model has turned on by itself for another
    // second. A drag of 120 to the right must then take it back by more than 40 degrees.
    const float before = model.LocalRotation().EulerAngles().Y;
    Player(*World).DragBy("stand", {120.0f, 0.0f});
    EXPECT_LT(model.LocalRotation().EulerAngles().Y, before - 40.0f);
}

}
