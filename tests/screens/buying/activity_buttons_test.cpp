#include <gmock/gmock.h>

#include "model/box_result.h"
#include "model/values.h"
#include "screens/buying/activity_view_behaviour.h"
#include "support/hub_widgets.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;
using testing::IsEmpty;

namespace {

// A box that takes ten minutes, with two gems for each of them.
class ActivityButtons : public HubWidgets {
protected:
    ActivityViewBehaviour* View = nullptr;
    std::vector<ActivityViewResult> Results;
    std::vector<ActivityViewState> States;
    Shared<IActivity> Activity;

    void SetUp() override {
        BaseValuesWrapper values = *Params.Params->Values->Default;
        values.AdsSpeedUpSeconds = 1800;
        values.ActivityAdsCount = 3.0f;
        values.HardSpeedUpPerSecond = 2.0f / 60.0f;
        Params.Params = ParamsWrapper::Builder(Params.Params).Values(Share(ValuesWrapper{Share(values)})).Build();
        HubWidgets::SetUp();
        View = ShowWidget("<ActivityViewBehaviour name='widget' template='hub/ActivityView'/>")
                   .Get<ActivityViewBehaviour>();
        View->ClickListener().Subscribe([this](const ActivityViewResult& result) { Results.push_back(result); });
        View->LatestStateListener().Subscribe([this](ActivityViewState state) { States.push_back(state); });
    }
    void Begin() {
        Activity = World->Until(Services.Container.Get<Tavren::Services::IActivityService>().ScheduleAsync<BoxSocket>(
            ActivityType::OpenBox, ActivityPriorityType::High, Engine::Duration::FromMinutes(10), Share(BoxSocket())));
        View->Render({Activity, {}});
        World->Frames(2);
    }
    int Gems() const { return PlayerRecord()->Collectables.Safe(CollectableType::Hard); }
};

TEST_F(ActivityButtons, SpeedUpForAdvertisements) {
    Begin();
    EXPECT_EQ(States.back(), ActivityViewState::InProgress);
    EXPECT_EQ(TextOf(View->Object(), "_adsCounterText"), "3/3");
    EXPECT_EQ(TextOf(View->Object(), "_adsBonusText"), "-30 min");
    SavePicture(World->World(), "activity_speed_up");

    Player player(*World);
    player.Tap("_mainButton");
    ASSERT_EQ(Results.size(), 1u);
    EXPECT_EQ(Results[0].State, ActivityViewState::InProgress);
    EXPECT_EQ(Results[0].Placement->Name(), "ad_rewarded_speed_up_box");
    ASSERT_EQ(PlayerRecord()->AdsIndices.size(), 1u);
    EXPECT_EQ(PlayerRecord()->AdsIndices[0]->ActivityId, Activity->Id);

    // Without an advertisement it says so for a moment, and looks for one again every second.
    Ads.IsAvailable = false;
    View->Render({Activity, {}});
    World->Frames(2);
    EXPECT_EQ(States.back(), ActivityViewState::InProgressNoAds);
    player.Tap("_mainButton");
    EXPECT_EQ(Results.back().State, ActivityViewState::InProgressNoAds);
    World->Seconds(0.3);
    SavePicture(World->World(), "activity_no_ads");
    EXPECT_NE(player.WhyNot("_mainButton"), "");
    Ads.IsAvailable = true;
    World->Seconds(2.1);
    EXPECT_EQ(player.WhyNot("_mainButton"), "");
    EXPECT_EQ(States.back(), ActivityViewState::InProgress);
    EXPECT_EQ(TextOf(View->Object(), "_adsCounterText"), "2/3");

    // Whoever has watched them all waits for five minutes, and nothing is saved meanwhile.
    List<AdsIndex> watched;
    for (int i = 0; i < 3; ++i)
        watched.push_back(AdsIndex::Now(AdsIndexType::Activity, Activity->Id));
    Save(Properties::Builder(PlayerRecord()).AdsIndices(watched));
    View->Render({Activity, {}});
    World->Frames(2);
    EXPECT_EQ(States.back(), ActivityViewState::InProgressNoAds);
    int saves = 0;
    User.UpdateListener().Subscribe([&] { ++saves; });
    saves = 0;  // who listens hears of the latest one
    World->Seconds(3);
    EXPECT_EQ(saves, 0);
    World->MoveClock(Engine::Duration::FromMinutes(5));
    World->Seconds(2.1);
    EXPECT_EQ(States.back(), ActivityViewState::InProgress);
}

TEST_F(ActivityButtons, FinishNowIsPaidOnce) {
    Own({{CollectableType::Hard, 15}});
    Begin();
    Player player(*World);
    player.Tap("_forceFinishButton");  // 20 gems
    World->Frames(2);
    EXPECT_THAT(Results, IsEmpty());
    EXPECT_EQ(Gems(), 15);
    ASSERT_EQ(Ui->Overlays().size(), 1u);
    World->Until(Ui->Overlays()[0]->CloseAsync());
    World->Frames(1);

    // A save that fails costs nothing, and both buttons go on working.
    Own({{CollectableType::Hard, 50}});
    User.IsBroken = true;
    World->ExpectError("The disk is full.");
    player.Tap("_forceFinishButton");
    User.IsBroken = false;
    EXPECT_EQ(Gems(), 50);
    EXPECT_THAT(Results, IsEmpty());
    EXPECT_EQ(player.WhyNot("_mainButton"), "");

    player.Tap("_forceFinishButton");
    player.Tap("_forceFinishButton");
    EXPECT_EQ(Gems(), 30);
    ASSERT_EQ(Results.size(), 2u);
    for (const ActivityViewResult& result : Results) {
        EXPECT_EQ(result.State, ActivityViewState::ReadyToComplete);
        EXPECT_EQ(result.SpeedUpValue, (Collectable{CollectableType::Hard, 20}));
    }
}

TEST_F(ActivityButtons, WhatIsOverTimeCostsNothingAndGivesNothing) {
    Own({{CollectableType::Hard, 50}});
    Begin();
    World->MoveClock(Engine::Duration::FromMinutes(25));
    Player player(*World);
    player.Tap("_forceFinishButton");
    EXPECT_EQ(Gems(), 50);
    EXPECT_EQ(Results.back().SpeedUpValue, (Collectable{CollectableType::Hard, 0}));

    // The queue ends it; then it can be claimed, also by players without a shop.
    World->Until(Services.Container.Get<Tavren::Services::IActivityService>().CompleteAsync(Activity->Id));
    World->Seconds(0.3);
    EXPECT_EQ(States.back(), ActivityViewState::ReadyToComplete);
    SavePicture(World->World(), "activity_claim");
    player.Tap("_mainButton");
    EXPECT_EQ(Results.back().State, ActivityViewState::ReadyToComplete);
    EXPECT_FALSE(Results.back().SpeedUpValue);
}

// A view that wakes late hears of all timers that have ended before.
TEST_F(ActivityButtons, OlderTimersChangeNothing) {
    Begin();
    auto& activities = Services.Container.Get<Tavren::Services::IActivityService>();
    World->Until(activities.CompleteAsync(Activity->Id));
    World->Until(activities.RemoveAsync(Activity->Id));
    View = ShowWidget("<ActivityViewBehaviour name='widget' template='hub/ActivityView' active='false'/>")
               .Get<ActivityViewBehaviour>();
    Begin();
    View->Object().SetActive(true);
    World->Frames(2);
    View->LatestStateListener().Subscribe([this](ActivityViewState state) { States.push_back(state); });
    EXPECT_EQ(States.back(), ActivityViewState::InProgress);
}

TEST_F(ActivityButtons, StartingShowsItsPrice) {
    Own({{CollectableType::Soft, 100}, {CollectableType::Hard, 3}});
    View->Render({nullptr, {{CollectableType::Soft, 80}, {CollectableType::Hard, 0}}});
    EXPECT_EQ(States.back(), ActivityViewState::ReadyToStart);
    View->Render({nullptr, {{CollectableType::Soft, 250}, {CollectableType::Hard, 2}}});
    EXPECT_EQ(States.back(), ActivityViewState::NotEnoughCurrency);
    World->Frames(2);
    SavePicture(World->World(), "activity_price");
    Player player(*World);
    player.Tap("_mainButton");
    World->Frames(2);
    EXPECT_THAT(Results, IsEmpty());
    EXPECT_EQ(Ui->Overlays().size(), 1u);
}

}
