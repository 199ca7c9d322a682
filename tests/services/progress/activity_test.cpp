/*
 * Checks how LocalActivityService runs timed activities by priority: one goes on while others
 * wait, and ends, speed-ups and removals are told to listeners. The fixture subscribes to the four
 * streams and writes each event into Heard as text, which Hear hands over and empties, so a test
 * sees what came since its last look. List shows states and the seconds left. Time moves through
 * TestWorld: after a jump by MoveClock the tests let a moment pass with Seconds before they expect
 * an end to be noticed.
 */
#include <gmock/gmock.h>

#include "model/box_result.h"
#include "services/progress/local_activity_service.h"
#include "services/progress/local_virtual_time_service.h"
#include "support/test_services.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Services;
using namespace Tavren::Models;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

using enum ActivityPriorityType;

struct ActivityTest : ::testing::Test {
    TestWorld World;
    TestLogger Logger;
    Lumo::NopLocalizationService Localization;
    LocalVirtualTimeService Time{Localization};
    TestUserService User;
    // Holds on to User, Time and Logger, so it stays declared below them. The activities are saved
    // with the player in User, which is how a second service can find them.
    LocalActivityService Activities{User, Time, Logger};
    // What listeners heard: "begin box1 Active".
    std::vector<std::string> Heard;

    ActivityTest() {
        Listen("begin", Activities.BeginListener());
        Listen("accelerate", Activities.AccelerateListener());
        Listen("complete", Activities.CompleteListener());
        Listen("remove", Activities.RemoveListener());
        Activities.InitializeAsync().Result();
    }

    // The name given to Schedule travels as the id of the socket, as the activity has an Id of its
    // own. The cast to a reference throws std::bad_cast for an activity with another kind of
    // subject.
    static std::string NameOf(const IActivity& activity) {
        return dynamic_cast<const Activity<BoxOpenRequest>&>(activity).Subject->Socket->Id;
    }
    // A null activity leaves the bare word, for example "remove" when there was nothing to remove.
    void Listen(std::string what, Stream<Shared<IActivity>>& stream) {
        stream.Subscribe([this, what](const Shared<IActivity>& activity) {
            Heard.push_back(what + (activity ? " " + NameOf(*activity) + " " + EnumText(activity->State) : ""));
        });
    }
    std::vector<std::string> Hear() { return std::exchange(Heard, {}); }

    // Returns the id given by the service, which AccelerateAsync, CompleteAsync and RemoveAsync
    // ask for.
    std::string Schedule(const char* name, ActivityPriorityType priority, double seconds) {
        const auto request = Share(BoxOpenRequest{BoxSocket::Builder().Id(name).Build()});
        return Activities
            .ScheduleAsync<BoxOpenRequest>(ActivityType::OpenBox, priority, Duration::FromSeconds(seconds), request)
            .Result()
            ->Id;
    }
    // "box1 Active 60": the seconds that are left.
    std::vector<std::string> List() {
        std::vector<std::string> texts;
        const Tavren::Models::List<IActivity> activities = Activities.ListAsync(All).Result();
        for (const Shared<IActivity>& activity : activities)
            texts.push_back(NameOf(*activity) + " " + EnumText(activity->State) + " " +
                            std::to_string(std::lround(Time.TimeLeft(*activity).TotalSeconds())));
        return texts;
    }
};

TEST_F(ActivityTest, EndsWhenItIsDue) {
    Schedule("a", High, 60);
    EXPECT_THAT(Hear(), ElementsAre("begin a Active"));
    World.Seconds(59.4);
    EXPECT_THAT(List(), ElementsAre("a Active 1"));
    World.Seconds(1.1);
    EXPECT_THAT(Hear(), ElementsAre("complete a Completed"));
    EXPECT_FALSE(Activities.HasAnyActiveAsync(All).Result());
    // The player was away with the game closed or moved the clock.
    Schedule("b", High, 3600);
    World.MoveClock(Duration::FromDays(2));
    World.Seconds(0.6);
    EXPECT_THAT(Hear(), ElementsAre("begin b Active", "complete b Completed"));
}

TEST_F(ActivityTest, OneOfHighPriorityLetsTheOthersWait) {
    Schedule("low1", Low, 100);
    World.Seconds(10);
    Schedule("low2", Low, 50);
    EXPECT_THAT(List(), ElementsAre("low1 Active 90", "low2 Pause 50"));
    World.Seconds(10);
    // low1 has run for 20 of its 100 seconds when the high one stops it at 80. low2 came second at
    // the same priority and has not lost any of its 50.
    const std::string high = Schedule("high", High, 1000);
    EXPECT_THAT(List(), ElementsAre("low1 Pause 80", "low2 Pause 50", "high Active 1000"));
    EXPECT_THAT(Hear(), ElementsAre("begin low1 Active", "begin low2 Pause", "begin high Active"));

    // Noticed late, it costs the one that goes on no time: 5 of its 80 seconds have passed.
    World.Seconds(1.6);
    // 1.6 + 1003 + 0.6 make 1005.2 seconds since high began, so it was due 5.2 seconds ago. low1
    // goes on from that moment and not from the one when it was noticed: 80 - 5.2 reads as 75.
    World.MoveClock(Duration::FromSeconds(1003));
    World.Seconds(0.6);
    EXPECT_THAT(List(), ElementsAre("low1 Active 75", "low2 Pause 50", "high Completed -5"));
    // low1 had 74.8 seconds left and is over by 1.2. low2 takes its turn from there, 50 - 1.2,
    // which reads as 49.
    World.Seconds(76);
    EXPECT_THAT(List(), ElementsAre("low1 Completed -1", "low2 Active 49", "high Completed -81"));
    EXPECT_THAT(Hear(), ElementsAre("complete high Completed", "begin low1 Active", "complete low1 Completed",
                                    "begin low2 Active"));
    EXPECT_EQ(Activities.ListAsync(Low).Result().size(), 2u);
}

TEST_F(ActivityTest, CanBeSpedUp) {
    const std::string id = Schedule("a", High, 3600);
    const DateTime endsAt = Activities.ListAsync(All).Result()[0]->EndsAt;
    Activities.AccelerateAsync(id, endsAt - Duration::FromMinutes(30)).Result();
    EXPECT_THAT(List(), ElementsAre("a Active 1800"));
    // A new end that is already reached completes the activity within the call. EndsAt keeps the
    // value of the first speed-up and does not become the present time.
    const Shared<IActivity> done = Activities.AccelerateAsync(id, Time.Current()).Result();
    EXPECT_EQ(done->State, ActivityState::Completed);
    EXPECT_EQ(done->EndsAt, endsAt - Duration::FromMinutes(30));
    EXPECT_EQ(Activities.CompleteAsync(id).Result(), done);
    EXPECT_THAT(Hear(), ElementsAre("begin a Active", "accelerate a Active", "complete a Completed"));

    Activities.RemoveAsync(id).Result();
    // Removing an unknown id is no error and is heard as "remove" with no name, while completing
    // or accelerating it fails, as the loop below shows.
    Activities.RemoveAsync(id).Result();
    EXPECT_THAT(Hear(), ElementsAre("remove a Completed", "remove"));
    EXPECT_THAT(List(), IsEmpty());
    for (const auto& failing : {Activities.CompleteAsync(id), Activities.AccelerateAsync(id, endsAt)})
        EXPECT_EQ(Describe(failing.Failure()).Message, "[Activity]: Not found... " + id);
}

// Views that open later must not take an old event for a new one.
TEST_F(ActivityTest, LateListenersHearOnlyWhatGoesOn) {
    Schedule("low", Low, 100);
    const std::string high = Schedule("high", High, 100);
    Hear();
    Listen("late", Activities.BeginListener());
    Listen("late", Activities.CompleteListener());
    EXPECT_THAT(Hear(), IsEmpty());
    // The end of high lets low go on. That begin is what a listener who subscribes afterwards is
    // given.
    Activities.CompleteAsync(high).Result();
    Hear();
    Listen("later", Activities.BeginListener());
    EXPECT_THAT(Hear(), ElementsAre("later low Active"));
}

TEST_F(ActivityTest, WaitsForTheStartOfTheGame) {
    Schedule("a", High, 1);
    EXPECT_THAT(Logger.Lines.back(), HasSubstr("/OpenBox for 00:00:01"));
    // A second service over the same User stands for the next run of the game. It has scheduled
    // nothing itself, so the one activity it reports comes from the saved player.
    LocalActivityService next(User, Time, Logger);
    EXPECT_FALSE(next.Initialized());
    next.InitializeAsync().Result();
    EXPECT_THAT(Logger.Lines[Logger.Lines.size() - 2], "Info: [Activity]: Initialize... 1 activities.");
    EXPECT_THAT(Logger.Lines.back(), HasSubstr("[Activity]: OpenBox:Active("));
}

}
