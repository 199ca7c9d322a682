#include <gmock/gmock.h>

#include "engine/core/log.h"
#include "framework/environment.h"
#include "framework/ephemeral_settings_service.h"
#include "framework/loading_service.h"
#include "model/analytics_events.h"
#include "platform/analytics_client.h"
#include "platform/build_settings.h"
#include "platform/crash_reporter.h"
#include "platform/haptics.h"
#include "services/analytics/amplitude_analytics_service.h"
#include "services/analytics/composite_analytics_service.h"
#include "services/analytics/default_harbor_service.h"
#include "services/analytics/feel_haptic_service.h"
#include "services/analytics/haptic_clips.h"
#include "services/analytics/test_sdk.h"
#include "support/test_harbor.h"
#include "support/test_services.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// ---- The publisher's SDK at the start

struct TestLoading final : Lumo::ILoadingService {
    std::vector<float> Reported;
    void Report(const Lumo::FluentProgress& progress) override { Reported.push_back(progress.Value); }
};

struct TestCrashReporter final : Platform::ICrashReporter {
    std::vector<std::string> Flags;
    void Start(const std::string&, const std::string&) override {}
    void SetUser(const std::string&, const std::string&, const std::string&) override {}
    void SetFeatureFlag(const std::string& name, const std::string& variant) override {
        Flags.push_back(name + "=" + variant);
    }
};

struct HarborTest : testing::Test {
    TestSdk Sdk;
    TestLogger Logger;
    TestLoading Loading;
    TestCrashReporter Crashes;
    DefaultHarborService Harbor{Sdk, Logger, Loading, &Crashes};
    TestWorld World;

    HarborTest() { Sdk.Remote = {1, "b", "key", 0.25f, "https://example.org/params"}; }
    void ExpectRemoteValues() {
        EXPECT_TRUE(Harbor.SupportedVersion());
        EXPECT_EQ(Harbor.AbTestGroup(), "b");
        EXPECT_EQ(Harbor.AmplitudeKey(), "key");
        EXPECT_EQ(Harbor.AmplitudeSamplingRate(), 0.25f);
        EXPECT_EQ(Harbor.OverwriteParamsUrl(), "https://example.org/params");
        EXPECT_THAT(Crashes.Flags, ElementsAre("group=b"));
    }
};

TEST_F(HarborTest, HandsRemoteValuesOverOnceTheSdkIsReady) {
    EXPECT_FALSE(Harbor.SupportedVersion());
    const Task<> started = Harbor.InitializeAsync();
    for (const float progress : {0.2f, 0.2f, 0.5f}) {
        Sdk.Current = Platform::SdkState::Connecting;
        Sdk.Loaded = progress;
        World.Frames();
    }
    EXPECT_FALSE(started.IsFinished());
    EXPECT_FALSE(Harbor.Initialized());
    Sdk.Current = Platform::SdkState::Ready;
    World.Frames();
    EXPECT_TRUE(started.IsDone());
    EXPECT_TRUE(Harbor.Initialized());
    ExpectRemoteValues();
    EXPECT_THAT(Loading.Reported, ElementsAre(0.0f, 0.2f, 0.5f));
    EXPECT_THAT(Logger.Lines,
                ElementsAre("Info: [Harbor]: Loading... NotStarted.", "Info: [Harbor]: Loading... Connecting."));
    Sdk.Remote.SupportedVersion = 0;
    World.Frames();
    EXPECT_TRUE(Harbor.SupportedVersion());
}

TEST_F(HarborTest, TakesTheValuesOfAnSdkThatWasReadyBeforeAnyoneAsked) {
    Sdk.Current = Platform::SdkState::Ready;
    EXPECT_FALSE(Harbor.Initialized());
    EXPECT_TRUE(Harbor.InitializeAsync().IsDone());
    ExpectRemoteValues();
}

TEST_F(HarborTest, GoesOnWithoutADeadSdk) {
    Sdk.RaisesError = true;
    const Task<> started = Harbor.InitializeAsync();
    EXPECT_THAT(Logger.Lines, Contains("Error: [Harbor]: sdk is failed to initialize"));
    World.Seconds(5);
    EXPECT_FALSE(started.IsFinished());
    World.Seconds(6);
    EXPECT_TRUE(started.IsDone());
    EXPECT_TRUE(Harbor.Initialized());
    EXPECT_TRUE(Harbor.SupportedVersion());
    EXPECT_EQ(Harbor.AbTestGroup(), std::nullopt);
}

// ---- The composite

struct Listener final : Lumo::IAnalyticsService {
    std::vector<std::string> Heard;
    bool IsBroken = false;
    void Event(std::shared_ptr<const Lumo::IAnalyticsEvent> event) override {
        if (IsBroken) throw InvalidOperationException("broken");
        Heard.push_back(event->Name());
    }
    void Property(std::shared_ptr<const Lumo::IAnalyticsProperty> property) override {
        Heard.push_back(property->Key());
    }
};

TEST(CompositeAnalytics, GoesOnAfterAServiceThatFails) {
    const auto first = std::make_shared<Listener>(), second = std::make_shared<Listener>();
    TestLogger logger;
    TestSerializeService serialize;
    CompositeAnalyticsService analytics(Many<Lumo::IAnalyticsService>({first, second}), logger, serialize);
    analytics.Event(MetaNewCarReceived("fox"));
    EXPECT_THAT(logger.Lines, ElementsAre("Info: [Analytics]: <b><color=green>dm_Meta_newCarReceived</color></b> -> "
                                          R"({"Name":"dm_Meta_newCarReceived","Args":{"carId":"fox"}})"));
    first->IsBroken = true;
    analytics.Event(BaseAppLoaded());
    EXPECT_EQ(logger.Lines.back(), "Warning: [Analytics]: Exception while sending event broken");
    first->IsBroken = false;
    analytics.Event(std::shared_ptr<const Lumo::IAnalyticsEvent>());
    analytics.Property(std::make_shared<PlayerIdProperty>("me"));
    for (const auto& service : {first, second})
        EXPECT_THAT(service->Heard, ElementsAre("dm_Meta_newCarReceived", "dm_playerId"));
}

// ---- The second service

struct TestClient final : Platform::IAnalyticsClient {
    std::vector<std::string> Lines;
    std::string ErrorWhileSending;
    void Initialize(const std::string&, const std::string& key) override { Lines.push_back("key " + key); }
    void SetUserId(const std::string& id) override { Lines.push_back("user " + id); }
    void SetGroup(const std::string& type, const std::string& name) override { Lines.push_back(type + " " + name); }
    void SetUserProperty(const std::string& name, const std::string& value) override {
        Lines.push_back(name + "=" + value);
    }
    void LogEvent(const std::string& name, const AnyMap& properties) override {
        Lines.push_back(name + ToJson(Any(properties)));
        if (!ErrorWhileSending.empty()) Log::Error(ErrorWhileSending);
    }
};

struct SampledHarbor final : TestHarbor {
    float Rate = 1.0f;
    float AmplitudeSamplingRate() const override { return Rate; }
};

struct AmplitudeTest : testing::Test {
    SampledHarbor Harbor;
    TestUserService User;
    TestLogger Logger;
    TestClient Client;
    std::unique_ptr<AmplitudeAnalyticsService> Service;

    void Start(const Lumo::IEnvironmentService& environment = Lumo::Environment::Master()) {
        Client.Lines.clear();
        Service = std::make_unique<AmplitudeAnalyticsService>(
            Harbor, User, Logger, *const_cast<Lumo::IEnvironmentService*>(&environment), Client);
        EXPECT_TRUE(Service->InitializeAsync().IsDone());
    }
};

TEST_F(AmplitudeTest, DrawsOnceWhoIsInTheSample) {
    Harbor.Rate = 0.0f;
    Start();
    Service->Event(BaseAppLoaded());
    EXPECT_EQ(User.Player()->AmplitudeEnabled, false);
    Harbor.Rate = 1.0f;
    Start();
    EXPECT_THAT(Client.Lines, IsEmpty());

    User.Set(Share(Properties{}));
    Start();
    EXPECT_EQ(User.Player()->AmplitudeEnabled, true);
    Harbor.Rate = 0.0f;
    Start();
    EXPECT_FALSE(Client.Lines.empty());

    User.Set(Share(Properties{}));
    Start(Lumo::Environment::Develop());
    EXPECT_EQ(User.Player()->AmplitudeEnabled, true);
}

TEST_F(AmplitudeTest, SendsEventsAndErrors) {
    Harbor.Group = "b";
    Start();
    EXPECT_THAT(Client.Lines, ElementsAre("key ", "ab_test_group b", "ab_test_group=b", "user " + User.Latest()->Id));
    Client.Lines.clear();
    Client.ErrorWhileSending = "no network";
    Service->Event(BaseAppLoaded());
    EXPECT_THAT(Client.Lines, ElementsAre("dm_Base_appLoaded{}", R"(dm_Base_exception{"notes":"no network"})"));

    Client.Lines.clear();
    Log::Warning("only a warning");
    Log::Error(std::string(3000, 'x'));
    EXPECT_THAT(Client.Lines, ElementsAre(R"(dm_Base_exception{"notes":")" + std::string(1024, 'x') + "\"}"));
    Service.reset();
    Log::Error("after the end");
    EXPECT_THAT(Client.Lines, SizeIs(1));
}

// ---- Haptics

struct HapticTest : testing::Test {
    Lumo::EphemeralSettingsService Settings;
    TestLogger Logger;
    Platform::SilentHaptics Device;
    FeelHapticService Haptic{Settings, Logger, Device};
    int Stopped = 0;
    TestWorld World;

    HapticTest() {
        Platform::SetSettings({.Device = Platform::DeviceType::Iphone});
        Settings.SetVibrationEnabled(true);
        EXPECT_TRUE(Haptic.InitializeAsync().IsDone());
        Device.PlaybackStoppedListener().Subscribe([this] { ++Stopped; });
    }
    ~HapticTest() override { Platform::SetSettings({}); }
};

TEST_F(HapticTest, MakesOneVibrationOfABurst) {
    for (int i = 0; i < 10; ++i)
        Haptic.Accumulate(CarCollisionClip());
    Haptic.Accumulate(Lumo::DefaultTapClip());
    World.Seconds(1);
    EXPECT_EQ(Stopped, 1);
    EXPECT_THAT(Logger.Lines, Contains("Verbose: [Vibrate]: Folded 9 to car-collision-default"));
    Haptic.Accumulate(Lumo::DefaultTapClip());
    World.Seconds(1);
    EXPECT_EQ(Stopped, 2);
}

TEST_F(HapticTest, PlaysOneAtATime) {
    const Task<> first = Haptic.VibrateAsync(std::make_shared<Lumo::DefaultTapClip>(), {});
    Haptic.Vibrate(Lumo::DefaultCollapseClip());
    EXPECT_FALSE(first.IsFinished());
    Haptic.Release();  // an advertisement comes
    EXPECT_TRUE(first.IsDone());
    EXPECT_EQ(Stopped, 1);
    Haptic.Acquire();

    Haptic.Vibrate(Lumo::DefaultSuccessClip("success", 0));
    EXPECT_THAT(Logger.Lines.back(), HasSubstr("[Haptics]: Exception(success)"));
    CancellationSource source;
    const Task<> canceled = Haptic.VibrateAsync(std::make_shared<Lumo::DefaultTapClip>(), source.Token());
    source.Cancel();
    EXPECT_TRUE(canceled.IsDone());
    Settings.SetVibrationEnabled(false);
    Haptic.Vibrate(Lumo::DefaultTapClip());
    World.Seconds(1);
    EXPECT_EQ(Stopped, 2);
}

}
