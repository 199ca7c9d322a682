/*
 * Checks the services beneath the game: environment, loggers, JSON, local settings and migrations.
 * The loggers write into sinks or listeners that keep their lines for comparison. Settings and
 * migrations work on a simulated device whose store is persisted and restarted between steps, so
 * what a new service reads has really been stored. Asynchronous calls are waited for with Result,
 * which also brings their exceptions into the test.
 */
#include <gmock/gmock.h>

#include "base/local_user_service.h"
#include "engine/core/file.h"
#include "engine/core/log.h"
#include "engine/core/worker.h"
#include "framework/default_json_serialize_service.h"
#include "framework/default_migrate_service.h"
#include "framework/environment.h"
#include "framework/host_logger_service.h"
#include "framework/local_settings_service.h"
#include "framework/structured_logger_service.h"
#include "model/car.h"
#include "model/properties.h"
#include "platform/build_settings.h"
#include "support/device.h"
#include "support/test_services.h"

using namespace Engine;
using namespace Lumo;
using namespace Tavren::Models;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

namespace {

TEST(Environment, Presets) {
    EXPECT_EQ(ToText(Environment::Builder(Environment::Master()).Version("1.2.3").Build()),
              "Type: Master, Debug: False, Version: 1.2.3 Level: Warning");
    // A builder without a preset starts from the development values.
    EXPECT_EQ(ToText(Environment::Builder().Build()), "Type: Develop, Debug: True, Version: 0.0.0 Level: Debug");
    EXPECT_EQ(Environment::Develop().Version(), Environment::Stage().Version());
    EXPECT_EQ(Environment::Stage().LogLevel(), LogLevelType::Warning);
}

// Keeps each event as one line, with "!" after the level when an exception came along: "Error d"
// for a text, "Error! [...]" for an exception.
struct KeptLines final : ILogSink {
    std::vector<std::string> Lines;
    void Emit(const LogEvent& event) override {
        Lines.push_back(EnumText(event.Level) + (event.Error ? "! " : " ") + event.Message);
    }
};
struct KeptSinks final : ISinkProvider {
    std::shared_ptr<KeptLines> Kept = std::make_shared<KeptLines>();
    // Initialized from Kept, so it has to be declared after it; both then refer to the same sink.
    std::vector<std::shared_ptr<ILogSink>> All{Kept};
    const std::vector<std::shared_ptr<ILogSink>>& Sinks() const override { return All; }
};

TEST(Logger, PassesOnWhatIsImportantEnough) {
    // Builds a fresh logger for the given level, sends it the same calls and returns a copy of
    // what arrived, as the sinks end with the function.
    const auto linesOf = [](LogLevelType lowest) {
        Environment environment = Environment::Builder().LogLevel(lowest).Build();
        KeptSinks sinks;
        StructuredLoggerService logger(environment, sinks);
        logger.Verbose("a");
        logger.Debug("b");
        logger.InitializeAsync().Result();
        logger.Warning("{0} {name} %s");  // nobody's format
        logger.Error("d");
        logger.Error(std::make_exception_ptr(InvalidOperationException("boom")));
        return sinks.Kept->Lines;
    };
    EXPECT_THAT(linesOf(LogLevelType::Warning),
                ElementsAre("Warning {0} {name} %s", "Error d", "Error! [InvalidOperationException]: boom"));
    // "a" is verbose and stays below even this level. The line about the initialization is an Info
    // and is therefore missing from the list for Warning.
    EXPECT_THAT(linesOf(LogLevelType::Debug),
                ElementsAre("Debug b", "Info [Logger]: Initialized. Environment(Develop) -> Debug(True)",
                            "Warning {0} {name} %s", "Error d", "Error! [InvalidOperationException]: boom"));
    // 7 is not a level, and it is refused with an exception instead of letting through everything
    // or nothing.
    EXPECT_THROW(linesOf(LogLevelType(7)), ArgumentOutOfRangeException);
}

TEST(Logger, WritesToTheConsoleByLevel) {
    std::vector<LogMessage> written;
    const auto stop = Log::Listen([&](const LogMessage& message) { written.push_back(message); });
    Tavren::Services::TavrenSinkProvider sinks;
    Environment environment = Environment::Master();
    StructuredLoggerService logger(environment, sinks);
    logger.Warning("w");
    logger.Error("e");
    logger.Error(std::make_exception_ptr(FormatException("f")));
    // Ends the listening before the checks, so that later messages don't reach a vector that is
    // about to go.
    stop();
    ASSERT_EQ(written.size(), 3u);
    EXPECT_EQ(written[0].Type, LogType::Warning);
    EXPECT_EQ(written[1].Type, LogType::Error);
    // Through these sinks an exception has a type of its own, apart from an error given as text.
    EXPECT_EQ(written[2].Type, LogType::Exception);
    EXPECT_EQ(written[2].Text, "[FormatException]: f");
}

TEST(Logger, CanWriteEverythingToTheConsole) {
    std::vector<LogType> written;
    const auto stop = Log::Listen([&](const LogMessage& message) { written.push_back(message.Type); });
    HostLoggerService logger;
    logger.Verbose("v");
    logger.Warning("w");
    logger.Error(std::make_exception_ptr(FormatException("f")));
    stop();
    // This logger has no lowest level: verbose lines arrive as Info. Exceptions arrive as plain
    // errors, unlike in the test before.
    EXPECT_THAT(written, ElementsAre(LogType::Info, LogType::Warning, LogType::Error));
}

TEST(Serialization, CanWritePayloads) {
    NativeJsonSerializeService serialize;
    const std::string text = serialize.AsString(Car{.Id = "fox", .Color = ColorType::Red});
    // The colour is written as its number, under the name colorType, and fields that weren't set
    // are written with their defaults instead of being left out.
    EXPECT_EQ(text, R"({"id":"fox","level":0,"skinId":"","colorType":11,"count":0})");
    EXPECT_EQ(serialize.FromString<Car>(text).Color, ColorType::Red);
}

// A phone with its store, and a way to start the settings anew on it. The phone lives as long as
// the test, so one start sees what an earlier one stored.
struct SettingsTest : ::testing::Test {
    Device Phone;
    TestLogger Logger;

    // What is set survives a restart; what isn't has its default.
    std::unique_ptr<LocalSettingsService> Start() {
        // Persisting comes before the restart, which would otherwise lose what is still in memory.
        // The new service has no memory of the old one and can only read the store.
        Phone.Store->Persist();
        Phone.Restart();
        auto settings = std::make_unique<LocalSettingsService>(*Phone.Store, Logger);
        settings->InitializeAsync().Result();
        return settings;
    }
};

TEST_F(SettingsTest, AreStoredAtOnce) {
    auto settings = Start();
    EXPECT_TRUE(settings->SoundsEnabled() && settings->MusicEnabled());
    EXPECT_FALSE(settings->VibrationEnabled() || settings->NotifyEnabled());

    int count = 0;
    settings->UpdateListener().Subscribe([&](ISettingsService* changed) {
        ++count;
        EXPECT_EQ(changed, settings.get());
    });
    settings->SetSoundsEnabled(false);
    // Setting the same value again still notifies: the eight calls make eight notices, all of them
    // before the last setter returns.
    settings->SetSoundsEnabled(false);
    settings->SetMusicEnabled(false);
    settings->SetVibrationEnabled(true);
    settings->SetNotifyEnabled(true);
    settings->SetLocale(LocaleType::Ru);
    settings->SetAds(AdsType::Success);
    settings->SetPurchase(PurchaseType::Failure);
    EXPECT_EQ(count, 8);

    settings = Start();
    EXPECT_FALSE(settings->SoundsEnabled() || settings->MusicEnabled());
    EXPECT_TRUE(settings->VibrationEnabled() && settings->NotifyEnabled());
    EXPECT_EQ(settings->Locale(), LocaleType::Ru);
    EXPECT_EQ(settings->Ads(), AdsType::Success);
    EXPECT_EQ(settings->Purchase(), PurchaseType::Failure);
    // Enum values are stored by name, so renaming a value would make stored settings unreadable.
    EXPECT_THAT(Phone.Document(), HasSubstr(R"("lumo.settings.ads":"Success","lumo.settings.locale":"Ru")"));
}

TEST_F(SettingsTest, RefuseWhatTheyDontKnow) {
    Phone.Store->SetAsync("lumo.settings.ads", std::string("1")).Result();
    // A number written as text is accepted too: "1" is read as Success.
    EXPECT_EQ(Start()->Ads(), AdsType::Success);
    Phone.Store->SetAsync("lumo.settings.locale", std::string("ru")).Result();
    // Names are matched with their case: "Ru" was read above, "ru" is refused. The failure comes
    // out of InitializeAsync, so no settings object is returned.
    EXPECT_THROW(Start(), ArgumentException);
    Phone.Store->SetAsync("lumo.settings.locale", true).Result();
    // A value of the wrong type is told apart from an unknown name by its exception.
    EXPECT_THROW(Start(), InvalidCastException);
}

TEST_F(SettingsTest, OnlyIphonesVibrateFromTheStart) {
    // The build settings are global, so they are put back at the end for the tests that follow.
    const Platform::BuildSettings before = Platform::Settings();
    for (const auto device : {Platform::DeviceType::Iphone, Platform::DeviceType::Android}) {
        Platform::BuildSettings build = before;
        build.Device = device;
        Platform::SetSettings(build);
        // Nothing is set in this loop, so the second start still finds no stored choice and takes
        // the default of its own device.
        EXPECT_EQ(Start()->VibrationEnabled(), device == Platform::DeviceType::Iphone);
    }
    Platform::SetSettings(before);
}

// Notes its name in the test's list before it may fail, so failed attempts are seen as well. Runs
// refers to that list, which has to outlive the action.
struct TestAction final : IMigrateAction {
    TestAction(std::string id, std::string versions, std::vector<std::string>& runs)
        : Name(std::move(id)), Range(std::move(versions)), Runs(runs) {}
    std::string Name;
    std::string Range;
    std::vector<std::string>& Runs;
    bool Fails = false;

    std::string Id() const override { return Name; }
    VersionRange Versions() const override { return VersionRange(Range); }
    Task<> ApplyAsync() override {
        Runs.push_back(Name);
        if (Fails) throw InvalidOperationException("no {0}");
        co_return;
    }
};

TEST(Migrations, RunUntilTheyHaveSucceededOnce) {
    Device device;
    // Only with a player is a file kept as a good one.
    device.Store
        ->SetOneAsync(LocalUserService::LocalUserKey,
                      std::make_shared<const LocalUser>("someone", 0, std::make_shared<const Properties>()))
        .Result();
    TestLogger logger;
    std::vector<std::string> runs;
    const auto first = std::make_shared<TestAction>("first", ">= 0.12.x", runs);
    const auto second = std::make_shared<TestAction>("second", ">= 0.13.x", runs);
    // One start of the game with the given version: returns the actions that ran this time. The
    // store is persisted and restarted before the service is built, so the service knows earlier
    // runs only from their stored results.
    const auto start = [&](const char* version) {
        runs.clear();
        device.Store->Persist();
        device.Restart();
        Workers::Drain();  // the good file of a later start comes later
        Environment environment = Environment::Builder(Environment::Master()).Version(version).Build();
        DefaultMigrateService service(
            environment, logger, *device.Store,
            Many<IMigrateAction>(std::vector<std::shared_ptr<IMigrateAction>>{first, second}));
        service.InitializeAsync().Result();
        // Holds after a failed action too: a migration that fails must not keep the game from
        // starting.
        EXPECT_TRUE(service.Initialized());
        return runs;
    };
    // 0.11.9 is below both ranges; 0.12.7 then reaches the first but not the second.
    EXPECT_THAT(start("0.11.9"), IsEmpty());
    EXPECT_THAT(start("0.12.7"), ElementsAre("first"));
    second->Fails = true;
    // The first has succeeded and isn't run again, though its range still fits. The leading "v" is
    // accepted and is left out of the stored version.
    EXPECT_THAT(start("v0.13.2"), ElementsAre("second"));
    EXPECT_THAT(logger.Lines.back(), "Error: [InvalidOperationException]: no {0}");
    second->Fails = false;
    // A failure doesn't count as done, so the second is tried again, and after this success it
    // rests.
    EXPECT_THAT(start("0.13.2"), ElementsAre("second"));
    EXPECT_THAT(start("0.13.2"), IsEmpty());
    EXPECT_EQ(logger.Lines.back(), "Info: [Migrate]: Initializing... Master:0.13.2");

    const auto results =
        device.Store->GetOneAsync<MigrateResultsWrapper>(DefaultMigrateService::StorageKey).Result()->Results;
    // Each attempt keeps its own entry: first succeeded, second failed, second succeeded.
    ASSERT_EQ(results.size(), 3u);
    EXPECT_EQ(results[1].Result, MigrateResultType::Failure);
    EXPECT_EQ(results[1].Version, "0.13.2");
    EXPECT_EQ(results[1].Notes, "InvalidOperationException: no {0}");
    EXPECT_THROW(start("soon"), FormatException);

    // A damaged result comes back with the last good file.
    Workers::Drain();
    std::string document = Device::Document();
    // Looks for the second mention, which is the success; the one before it is the failure. If
    // just this entry were lost, the action would run again.
    const std::size_t damage = document.find(R"("actionId":"second")", document.find(R"("actionId":"second")") + 1);
    ASSERT_NE(damage, std::string::npos);
    // 19 is the length of the text being replaced. The document stays valid JSON, but the id is
    // now a list where a text belongs.
    document.replace(damage, 19, R"("actionId":[77777])");
    Device::SetDocument(document);
    // Needed although start restarts as well: start persists first, and the store must have read
    // the damaged document by then.
    device.Restart();
    // An empty list shows that the success was recovered and not merely skipped over.
    EXPECT_THAT(start("0.13.2"), IsEmpty());
}

}
