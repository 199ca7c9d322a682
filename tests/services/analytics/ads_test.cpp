#include <gmock/gmock.h>

#include "framework/ephemeral_settings_service.h"
#include "framework/ephemeral_storage_service.h"
#include "framework/input_service.h"
#include "model/ads.h"
#include "model/race.h"
#include "model/values.h"
#include "platform/device_preferences.h"
#include "services/analytics/default_harbor_service.h"
#include "services/analytics/harbor_ads_service.h"
#include "services/analytics/local_virtual_ads_service.h"
#include "services/analytics/test_sdk.h"
#include "services/developer/default_developer_service.h"
#include "services/progress/local_virtual_time_service.h"
#include "support/silent_services.h"
#include "support/test_services.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

struct TestInput final : Lumo::IInputService {
    bool IsOn = true;
    bool IsEnabled() const override { return IsOn; }
    void Enabled(bool isEnabled) override { IsOn = isEnabled; }
};

struct AdsTest : testing::Test {
    BaseValuesWrapper Values;
    AdsWrapper Placements{
        {Share(Placement{"ad_rewarded_dice", true, 3}), Share(Placement{"ad_rewarded_daily", false})}};
    TestSdk Sdk;
    TestLogger Logger;
    NoLoading Loading;
    DefaultHarborService Harbor{Sdk, Logger, Loading, nullptr};
    TestParamsService Params{nullptr};
    TestSerializeService Serialize;
    TestInput Input;
    Lumo::EphemeralSettingsService Settings;
    TestUserService User;
    TestHaptic Haptic;
    TestAnalytics Analytics;
    Lumo::EphemeralStorageService Storage;
    DefaultDeveloperService Developer{Storage};
    HarborAdsService Ads{Harbor, Params, Logger, Serialize, Input, Settings, User, Haptic, Analytics, Developer};
    TestWorld World;

    AdsTest() { SetValues(); }
    void SetValues() {
        Params.Params =
            ParamsWrapper::Builder().Ads(Share(Placements)).Values(Share(ValuesWrapper{Share(Values)})).Build();
    }
    void SetPlayer(int cups, int races, int eventRaces) {
        User.Set(Properties::Builder()
                     .Collectables({{CollectableType::Cups, cups}})
                     .RaceIndex(Share(RaceIndex{.Base = races, .Events = eventRaces}))
                     .Build());
    }
    template <class P>
    static Lumo::AdPlacementPtr Make() {
        return std::make_shared<const P>();
    }
};

TEST_F(AdsTest, AreAvailableWhereAndWhenTheParametersAllow) {
    for (const bool isAvailable : {false, false, true, true}) {
        Platform::BeginSession(Platform::DevicePreferences());
        EXPECT_EQ(Ads.Available(Tavren::Services::DiceReward()), isAvailable);
    }
    EXPECT_FALSE(Ads.Available(DailyRewardPlacement()));
    EXPECT_TRUE(Ads.Available(NitroReward()));  // without settings
    Sdk.HasAds = false;
    EXPECT_FALSE(Ads.Available(NitroReward()));
}

TEST_F(AdsTest, FollowRacesOnceThePlayerHasCups) {
    struct Case {
        AfterRaceAdsType Type;
        int Cups, Races, EventRaces;
        bool IsAvailable;
    };
    Values.AfterRaceAdsCupsValue = 100;
    using enum AfterRaceAdsType;
    for (const Case& one : {Case{Every, 99, 4, 0, false}, Case{Every, 100, 3, 0, true}, Case{Even, 100, 3, 1, true},
                            Case{Even, 100, 3, 2, false}, Case{Even, 99, 2, 2, false}, Case{Even, 100, 0, 0, true}}) {
        Values.AfterRaceAdsType = one.Type;
        SetValues();
        SetPlayer(one.Cups, one.Races, one.EventRaces);
        EXPECT_EQ(Ads.Available(AfterRaceInterstitial()), one.IsAvailable)
            << one.Cups << " " << one.Races << " " << one.EventRaces;
    }
}

TEST_F(AdsTest, PayOnceForEachTimeTheyAreWatched) {
    const Task<bool> first = Ads.RewardedAsync(Make<NitroReward>());
    const Task<bool> second = Ads.RewardedAsync(Make<NitroReward>());  // a second tap
    EXPECT_FALSE(first.IsFinished());
    EXPECT_FALSE(second.Result());
    EXPECT_EQ(Sdk.Shown, 1);
    EXPECT_TRUE(Input.IsOn);
    Sdk.Earned();
    EXPECT_TRUE(first.Result());  // while it is still shown
    EXPECT_FALSE(Ads.ClosedAsync().IsFinished());
    EXPECT_FALSE(Ads.RewardedAsync(Make<NitroReward>()).Result());
    Sdk.ClosedRewarded();
    Sdk.ClosedRewarded();
    EXPECT_TRUE(Ads.ClosedAsync().IsDone());
    EXPECT_THAT(Analytics.Events, ElementsAre(StartsWith("dm_Ads_adsStarted"), StartsWith("dm_Ads_adsFinished")));

    const Task<bool> left = Ads.RewardedAsync(Make<NitroReward>());
    Sdk.ClosedRewarded();
    Sdk.Earned();
    EXPECT_FALSE(left.Result());
    EXPECT_THAT(Analytics.Events, testing::SizeIs(3));
}

TEST_F(AdsTest, CanBeWatchedAfterOneThatFailed) {
    const auto betweenRaces = std::make_shared<const DefaultInterstitial>("ad");
    Sdk.FailsToShow = true;
    EXPECT_THROW(Ads.RewardedAsync(Make<NitroReward>()).Result(), IoException);
    EXPECT_TRUE(Ads.ClosedAsync().IsDone());
    EXPECT_THROW(Ads.InterstitialAsync(betweenRaces).Result(), IoException);
    EXPECT_TRUE(Input.IsOn);
    Sdk.FailsToShow = false;
    const Task<bool> next = Ads.RewardedAsync(Make<NitroReward>());
    Sdk.Earned();
    EXPECT_TRUE(next.Result());
    Sdk.ClosedRewarded();
    EXPECT_FALSE(Ads.InterstitialAsync(betweenRaces).IsFinished());
    EXPECT_EQ(Sdk.Shown, 2);
}

TEST_F(AdsTest, TakeTheInputWhileOneIsShownBetweenRaces) {
    const Task<> shown = Ads.InterstitialAsync(std::make_shared<const DefaultInterstitial>("ad"));
    EXPECT_FALSE(Input.IsOn);
    Sdk.ClosedInterstitial();
    EXPECT_TRUE(shown.IsDone());
    EXPECT_TRUE(Input.IsOn);

    Developer.SetAdsEnabled(false);
    EXPECT_TRUE(Ads.InterstitialAsync(std::make_shared<const DefaultInterstitial>("ad")).IsDone());
    EXPECT_EQ(Sdk.Shown, 1);
    EXPECT_FALSE(Ads.RewardedAsync(Make<NitroReward>()).IsFinished());
    EXPECT_EQ(Sdk.Shown, 2);
}

TEST_F(AdsTest, EndAsDevelopersWish) {
    Settings.SetAds(Lumo::AdsType::Success);
    EXPECT_TRUE(Ads.RewardedAsync(Make<NitroReward>()).Result());
    Sdk.HasAds = false;
    EXPECT_FALSE(Ads.RewardedAsync(Make<NitroReward>()).Result());
    Sdk.HasAds = true;
    Settings.SetAds(Lumo::AdsType::Failure);
    EXPECT_THROW(Ads.RewardedAsync(Make<NitroReward>()).Result(), InvalidOperationException);
    EXPECT_THROW(Ads.InterstitialAsync(Make<AfterRaceInterstitial>()).Result(), InvalidOperationException);
    EXPECT_EQ(Sdk.Shown, 0);
    EXPECT_THAT(Analytics.Events, IsEmpty());
}

TEST_F(AdsTest, CountForFiveMinutes) {
    Lumo::NopLocalizationService texts;
    LocalVirtualTimeService time(texts);
    LocalVirtualAdsService ads(User, time);
    User.Set(Properties::Builder().AdsIndex(AdsIndex::Now(AdsIndexType::Activity, "box")).Build());
    World.MoveClock(Duration::FromMinutes(1));
    User.Set(Properties::Builder(User.Player()).AdsIndex(AdsIndex::Now(AdsIndexType::Roulette, "spin")).Build());
    World.MoveClock(Duration::FromMinutes(4));
    const auto count = [&] { return ads.RefreshAdsIndicesAsync().Result()->AdsIndices.size(); };
    EXPECT_EQ(count(), 2u);
    World.MoveClock(Duration::FromSeconds(1));
    EXPECT_EQ(count(), 1u);
    EXPECT_EQ(User.Player()->AdsIndices[0]->ActivityId, "spin");
}

}
