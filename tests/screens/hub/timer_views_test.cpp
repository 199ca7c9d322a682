/*
 * Runs one long activity and checks how the hub's timer widgets show it from start to end. The
 * fixture schedules a real activity, the tests move the clock through its hundred seconds, and the
 * texts, the taps and the hiding at the end are read from the widgets.
 */
#include <gmock/gmock.h>

#include "model/box.h"
#include "model/car.h"
#include "screens/buying/activity_timer_behaviour.h"
#include "screens/hub/hub_timer_views.h"
#include "support/hub_widgets.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;
using testing::ElementsAre;

namespace {

class TimerViews : public HubWidgets {
protected:
    // Something else than a box, as only old players have it.
    Shared<IActivity> Busy() {
        // Until runs the world until the task is done and hands back the scheduled activity. Its
        // 100 seconds make one second one percent.
        return World->Until(
            Services.Container.Get<Tavren::Services::IActivityService>().ScheduleAsync<CarLevelUpRequest>(
                ActivityType::None, ActivityPriorityType::High, Engine::Duration::FromSeconds(100),
                Share(CarLevelUpRequest())));
    }
};

TEST_F(TimerViews, TellWhatTheCrewIsBusyWith) {
    SceneObject& views = ShowWidget(R"(
<Element name="widget" anchors="stretch">
  <HubTimerAlertView name="alert" template="hub/HubTimerAlert" offset="0 300"/>
  <HubTimerView name="timer" template="hub/HubTimer"/>
  <HubTitleView name="titles" template="hub/HubTitle" offset="0 -300"/>
</Element>)");
    auto& timer = *views.Child("timer")->Get<HubTimerView>();
    EXPECT_FALSE(timer.Object().Child("_root")->ActiveSelf());
    const Shared<IActivity> activity = Busy();
    // The clock jumps 75.5 seconds and the frames add one more, about 76.5 of 100. The half keeps
    // the result away from a whole percent, where a frame more or less would change the text.
    World->MoveClock(Engine::Duration::FromSeconds(75.5));
    World->Seconds(1);
    EXPECT_EQ(TextOf(timer.Object(), "_progressText"), "76%");
    views.Child("alert")->Get<HubTimerAlertView>()->Render();
    World->Seconds(0.7);
    SavePicture(World->World(), "hub_busy");
    std::vector<std::string> taps;
    timer.ActivityButtonListener().Subscribe(
        [&taps](const ActivityTimerResult& result) { taps.push_back(result.ActivityId.value_or("none")); });
    // Emptied here so that only a sound of the tap itself would count; the tap is expected to make
    // none.
    Audio.Played.clear();
    Player(*World).Tap("timer");
    EXPECT_THAT(taps, ElementsAre(activity->Id));
    EXPECT_THAT(Audio.Played, testing::IsEmpty());

    World->Until(Services.Container.Get<Tavren::Services::IActivityService>().CompleteAsync(activity->Id));
    World->Seconds(4);
    EXPECT_FALSE(timer.Object().Child("_root")->ActiveSelf());
    EXPECT_FALSE(views.Child("alert")->Child("_hintRect")->ActiveSelf());
    EXPECT_EQ(views.Child("titles")->Children().size(), 0u);  // all have risen and gone
}

TEST_F(TimerViews, SmallTimerCountsDown) {
    auto& timer = *ShowWidget("<ActivityTimerBehaviour name='widget' template='hub/ActivityTimer'/>")
                       .Get<ActivityTimerBehaviour>();
    // The id stays optional here, as the first tap comes before any activity is rendered and must
    // report nothing instead of an old id.
    std::vector<std::optional<std::string>> taps;
    timer.ActivityButtonListener().Subscribe(
        [&taps](const ActivityTimerResult& result) { taps.push_back(result.ActivityId); });
    Player(*World).Tap("widget");
    const Shared<IActivity> activity = Busy();
    timer.Render(Share(ActivityTimerContext{activity}));
    EXPECT_EQ(TextOf(timer.Object(), "_timerText"), "1m 40s");
    SavePicture(World->World(), "activity_timer");
    Player(*World).Tap("widget");
    EXPECT_THAT(taps, ElementsAre(std::nullopt, activity->Id));
    // One second past the 100 of the activity; the frames after it let the widget read the clock
    // again.
    World->MoveClock(Engine::Duration::FromSeconds(101));
    World->Seconds(0.6);
    EXPECT_EQ(TextOf(timer.Object(), "_timerText"), "Ready");
}

}
