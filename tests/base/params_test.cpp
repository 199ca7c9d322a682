/*
 * Checks where the game's params and texts come from when the network, the stored copy or a file
 * in the build fails. ParamsTest runs a local web server, a cache and a bundled document, and each
 * Load starts a fresh UrlParamsService, which turns to the network, then the cached copy, then the
 * bundled asset. The number of tickets tells the sources apart: 1 is bundled, and the tests mostly
 * use 2 for the network and 3 for the cache. Further tests cover the choice of the address and the
 * laying of a language over the default texts.
 */
#include <gmock/gmock.h>

#include "base/localization_json_service.h"
#include "base/params_url_provider.h"
#include "base/url_params_service.h"
#include "engine/core/file.h"
#include "engine/core/json.h"
#include "framework/environment.h"
#include "framework/ephemeral_settings_service.h"
#include "http/context.h"
#include "http/default_webbo_service.h"
#include "model/values.h"
#include "platform/build_settings.h"
#include "support/device.h"
#include "support/temporary_folder.h"
#include "support/test_harbor.h"
#include "support/test_params.h"
#include "support/test_services.h"
#include "support/web_server.h"

using namespace Engine;
using namespace Tavren::Models;
using testing::ElementsAre;
using testing::HasSubstr;
using Testing::WaitFor;

namespace {

// A document that is told apart by one number.
Shared<ParamsWrapper> ParamsWith(int tickets) {
    BaseValuesWrapper values = *TestParams()->Values->Default;
    values.TicketsMaxCount = tickets;
    return ParamsWrapper::Builder(TestParams()).Values(Share(ValuesWrapper{Share(values)})).Build();
}

struct TestUrls final : Lumo::IParamsUrlProvider {
    std::string Remote;
    std::string RemoteUrl() const override { return Remote; }
    std::string LocalUrl() const override { return "assets://settings/params-master.json"; }
    std::optional<std::string> Group() const override { return "b"; }
};

struct NetworkTest : ::testing::Test {
    Testing::TemporaryFolder Assets;
    // Takes the folder's path, so Assets has to be declared before it; Client needs Logger in the
    // same way.
    Device Phone{{.Assets = Assets.Path}};
    TestLogger Logger;
    Lumo::DefaultWebboService Client{Logger};

    NetworkTest() { WaitFor(Client.InitializeAsync()); }
    // The Webbo context is shared by the whole process, so it is taken down before the next test
    // starts its own client.
    ~NetworkTest() override { Webbo::Context::Builder(*Webbo::Context::Instance()).Destroy(); }

    void WriteAsset(const std::string& name, const std::string& text) {
        std::filesystem::create_directories((Assets.Path / name).parent_path());
        ReplaceFile(Assets.Path / name, text);
    }
    int CountWarnings() const {
        return int(std::ranges::count_if(Logger.Lines, [](const auto& line) { return line.starts_with("Warning"); }));
    }
};

struct TestCheck final : Lumo::IParamsCheck<ParamsWrapper> {
    std::string Objection(Shared<ParamsWrapper> params) const override {
        if (!params || !params->IsComplete()) return "This is none.";
        // Nine tickets still pass and ten draw an objection, which is why the tests below use 10
        // for a document that parses but must be refused.
        return params->Values->Default->TicketsMaxCount > 9 ? "Nobody has so many tickets." : "";
    }
};

struct ParamsTest : NetworkTest {
    Testing::WebReply Reply;
    // Reply is read at each call, so a test can change the answer between two loads.
    Testing::WebServer Server{[this](const Testing::WebCall&) { return Reply; }};
    TestUrls Urls;
    Lumo::DefaultParamsCacheProvider<ParamsWrapper> Cache{*Phone.Store};
    TestCheck Check;

    ParamsTest() {
        Urls.Remote = Server.Url("/config/tavren/settings");
        WriteAsset("settings/params-master.json", ToJson(ParamsWith(1)));
    }
    // The number of tickets says which document came.
    int Load(double timeout = 10.0) {
        Logger.Lines.clear();
        // A new service for each load stands for a new start of the game; only Cache carries
        // anything over.
        Lumo::UrlParamsService<ParamsWrapper> service(Logger, Urls, Cache, Check);
        service.Timeout = timeout;
        EXPECT_THROW(service.Current<ParamsWrapper>(), InvalidOperationException);
        WaitFor(service.InitializeAsync()).Result();
        return service.Current<ParamsWrapper>()->Values->Default->TicketsMaxCount;
    }
    int Cached() {
        const Shared<ParamsWrapper> cached = Cache.ReadAsync().Result();
        return cached ? cached->Values->Default->TicketsMaxCount : 0;
    }
};

TEST_F(ParamsTest, ComeFromTheNetworkAndAreKept) {
    Reply.Body = Testing::Gzip(ToJson(ParamsWith(2)));
    Reply.Headers["Content-Encoding"] = "gzip";
    EXPECT_EQ(Load(), 2);
    EXPECT_EQ(Cached(), 2);
    EXPECT_EQ(CountWarnings(), 0);
    const auto headers = Server.Calls().at(0).Headers;
    EXPECT_EQ(headers.at("Accept"), "application/json;charset=UTF-8");
    EXPECT_EQ(headers.at("Accept-Encoding"), "gzip");
    EXPECT_EQ(headers.at("X-Accept-Group"), "b");

    // The next start has no network, but still the last copy, also once it was on the disk.
    Reply = {.Code = 503};
    EXPECT_EQ(Load(), 2);
    EXPECT_EQ(CountWarnings(), 1);
    // Writes the store out and reads it back, so the copy must survive the disk and not just
    // memory.
    Phone.Store->Persist();
    Phone.Store->Inflate();
    EXPECT_EQ(Load(), 2);
}

TEST_F(ParamsTest, AnAnswerThatIsNoDocumentIsAFailedRequest) {
    const std::string good = ToJson(ParamsWith(2));
    // The last two come closest to a good answer: a document cut off halfway, and a complete one
    // with a word changed that the model then refuses.
    const std::string broken[] = {"<html>Log in to this network</html>",
                                  "",
                                  "null",
                                  "[]",
                                  "{}",
                                  "{\"params\":{}}",
                                  good.substr(0, good.size() / 2),
                                  Replace(good, "\"simple\"", "\"magic\"")};
    for (const std::string& body : broken) {
        SCOPED_TRACE(body.substr(0, 60));
        Reply.Body = body;
        EXPECT_EQ(Load(), 1);
        EXPECT_EQ(CountWarnings(), 2);
        EXPECT_EQ(Cached(), 0);
    }
    Cache.WriteAsync(ParamsWith(3)).Result();
    // Reply still holds the last broken body, so 3 can only come from the cache.
    EXPECT_EQ(Load(), 3);
    EXPECT_EQ(Cached(), 3);
}

TEST_F(ParamsTest, NeverReplaceAGoodCopyByWhatCannotBePlayed) {
    Cache.WriteAsync(ParamsWith(3)).Result();
    Reply.Body = ToJson(ParamsWith(10));
    EXPECT_EQ(Load(), 3);
    EXPECT_EQ(Cached(), 3);
    // One that an earlier version has kept.
    Cache.WriteAsync(ParamsWith(10)).Result();
    // Both the answer and the cached copy now have 10 tickets; the check applies to the copy too,
    // which leaves the bundled 1.
    EXPECT_EQ(Load(), 1);
}

TEST_F(ParamsTest, DontWaitForASilentServer) {
    Reply = {.Body = ToJson(ParamsWith(2)), .PauseSeconds = 3.0};
    const double start = Clock::Monotonic();
    EXPECT_EQ(Load(0.2), 1);
    // The server would answer after 3 seconds and the timeout is 0.2, so less than 2 shows that
    // the load gave up waiting.
    EXPECT_LT(Clock::Monotonic() - start, 2.0);
}

TEST_F(ParamsTest, NeedAnAddressOrACopy) {
    Urls.Remote = "/config/tavren/settings";  // a build without a host
    EXPECT_EQ(Load(), 1);
    // An address without a host counts as no address, not as a failed request, so nothing is
    // logged as a warning.
    EXPECT_EQ(CountWarnings(), 0);
    std::filesystem::remove_all(Assets.Path / "settings");
    EXPECT_THROW(Load(), Webbo::HttpException);
    Phone.Store->SetAsync("lumo.params.latest", 5).Result();
    EXPECT_THROW(Load(), Webbo::HttpException);
}

TEST(ParamsUrlProvider, TakesOnlySecureReplacements) {
    Platform::BuildSettings build = Platform::Settings();
    // The settings are global, so they are kept here and put back at the end.
    const Platform::BuildSettings before = build;
    build.MasterHost = "https://settings.example.org";
    Platform::SetSettings(build);
    Lumo::Environment master = Lumo::Environment::Master();
    TestHarbor harbor;
    const Tavren::Services::ParamsUrlProvider provider(master, &harbor);
    const std::string own = "https://settings.example.org/config/tavren/settings";
    // Only an https address replaces the built-in one, and the case of its scheme doesn't matter;
    // plain http and assets addresses are ignored.
    const std::pair<std::optional<std::string>, std::string> cases[] = {
        {std::nullopt, own},
        {"", own},
        {"default", own},
        {"http://example.org/other", own},
        {"assets://settings/params-develop.json", own},
        {"HTTPS://example.org/other", "HTTPS://example.org/other"},
    };
    for (const auto& [replacement, url] : cases) {
        // The provider asks the harbor at each call, so a change counts without building it anew.
        harbor.ParamsUrl = replacement;
        EXPECT_EQ(provider.RemoteUrl(), url);
    }
    EXPECT_EQ(provider.Group(), "default");
    harbor.Group = "";
    EXPECT_EQ(provider.Group(), "");
    EXPECT_EQ(provider.LocalUrl(), "assets://settings/params-master.json");
    EXPECT_EQ(Tavren::Services::ParamsUrlProvider(master, nullptr).RemoteUrl(), own);
    Lumo::Environment stage = Lumo::Environment::Stage();
    EXPECT_THROW(Tavren::Services::ParamsUrlProvider(stage, &harbor).LocalUrl(), ArgumentOutOfRangeException);
    Platform::SetSettings(before);
}

struct LocalizationTest : NetworkTest {
    Lumo::EphemeralSettingsService Settings;
    Lumo::LocalizationJsonService Service{Settings, Logger};
    const Lumo::ILocalizationService& Texts = Service;
};

TEST_F(LocalizationTest, LaysALanguageOverTheDefaultTexts) {
    WriteAsset("strings/strings-default.json", R"({"a":"one","b":"two {0}","c":null})");
    WriteAsset("strings/strings-ru.json", R"({"a":"один","d":"четыре"})");
    Settings.SetLocale(Lumo::LocaleType::Ru);
    // Before InitializeAsync the key itself comes back, even when a fallback is given; afterwards
    // the fallback wins for an unknown key, as with e.
    EXPECT_EQ(Texts.GetString("a", "x"), "a");
    WaitFor(Service.InitializeAsync()).Result();
    EXPECT_EQ(Texts.GetString("a"), "один");
    EXPECT_EQ(Texts.GetString("b"), "two {0}");
    EXPECT_EQ(Texts.GetString("c", "x"), "");
    EXPECT_EQ(Texts.GetString("d"), "четыре");
    EXPECT_EQ(Texts.GetString("e", "x"), "x");
    EXPECT_EQ(Texts.GetString("e", ""), "");
    EXPECT_EQ(Texts.GetString("e"), "e");
    EXPECT_EQ(Texts.GetString("", "x"), "");
}

TEST_F(LocalizationTest, DoesWithoutALanguageButNotWithoutTexts) {
    // The default table is required; the same service can be initialised again after this failure.
    EXPECT_THROW(WaitFor(Service.InitializeAsync()).Result(), Webbo::HttpException);
    WriteAsset("strings/strings-default.json", R"({"a":"one"})");
    for (const char* table : {"", "{\"a\":5}"}) {
        // A missing language file and one whose value isn't a text lead to the same default texts,
        // told by an Info line and not an exception.
        if (*table) WriteAsset("strings/strings-ge.json", table);
        Settings.SetLocale(Lumo::LocaleType::Ge);
        WaitFor(Service.InitializeAsync()).Result();
        EXPECT_EQ(Texts.GetString("a"), "one");
        EXPECT_EQ(Logger.Lines.back(), "Info: can't resolve locale ge fallback to default");
    }
}

}
