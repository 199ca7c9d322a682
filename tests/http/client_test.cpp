/*
 * Sends real requests through the webbo chain to a small local server and checks results, failures
 * and the calls the server noted, then tries the disk cache, the operation queue and the memory
 * cache on their own. A chain starts with a function such as Json or Text, takes a verb and
 * further links, and becomes an awaitable with As, which Send starts. The fixture's tests share
 * one Context, a global that the service sets up before the test body and the destructor takes
 * down. The number of server calls is the usual proof that an answer came from a cache or didn't.
 */
#include <gtest/gtest.h>

#include "engine/core/file.h"
#include "engine/core/text.h"
#include "engine/draw/picture_file.h"
#include "engine/web/asset_bundle.h"
#include "engine/web/web_request.h"
#include "http/context.h"
#include "http/decorators.h"
#include "http/default_webbo_service.h"
#include "http/disk_cache.h"
#include "http/http_exception.h"
#include "http/memory_cache.h"
#include "http/native_cache.h"
#include "http/request_extensions.h"
#include "http/request_types.h"
#include "support/test_services.h"
#include "support/test_world.h"
#include "support/web_server.h"

using namespace Engine;
using namespace Webbo;
using Testing::WaitFor;
using Testing::WebCall;
using Testing::WebReply;
using Testing::WebServer;

namespace {

struct Answer {
    std::string Name;
    int Count = 0;
    static void Describe(Description<Answer>& type);
};
// SendsBodiesOfEachKind compares the written JSON character by character, name before count, so
// renaming or reordering these fields changes what that test sees.
RECORD(Answer, "Testing.Answer, Testing") {
    type.Field("name", &Answer::Name);
    type.Field("count", &Answer::Count);
}
using AnswerPtr = std::shared_ptr<const Answer>;

// A link as another folder adds it.
struct Group final : BaseRequest {
    Group(RequestPtr next, std::string name) : BaseRequest(std::move(next)), Name(std::move(name)) {}
    std::string_view Kind() const override { return "Group"; }
    // Gives just this link's own header. ResolveHeaders gathers the headers of the whole chain.
    HeaderList Headers() const override { return {{"X-Accept-Group", Name}}; }
    const std::string Name;
};

struct ClientTest : ::testing::Test {
    TestWorld World;
    TestLogger Logger;
    // Holds on to the logger above, so it has to be declared after it. Members die in reverse
    // order, which ends the service before the logger and the world.
    Lumo::DefaultWebboService Service{Logger};

    // Initializing is asynchronous, and chains need the Context it leaves behind, so no test body
    // may start before it has finished.
    ClientTest() { WaitFor(Service.InitializeAsync()); }
    // Runs before the members are destroyed, so the Context goes while the world and the service
    // still exist. Without it the next test would find the old one.
    ~ClientTest() override { Context::Builder(*Context::Instance()).Destroy(); }

    template <class T>
    T Get(const Awaitable<T>& request) {
        // Result throws the failure of a task that failed, which RaisesWhatWentWrong uses to catch
        // the exception itself.
        return WaitFor(request.Send()).Result();
    }
    // What went wrong, or an empty text.
    template <class T>
    std::string KindOfError(const Awaitable<T>& request) {
        // Compares by the name of the exception type, so a failure can be checked in one line
        // without a try block.
        return Describe(WaitFor(request.Send()).Failure()).Kind;
    }
};

// Keeps order and duplicates, because the tests below check both.
std::vector<std::string> HeaderNames(const HeaderList& headers) {
    std::vector<std::string> names;
    for (const auto& [name, value] : headers)
        names.push_back(name);
    return names;
}

TEST_F(ClientTest, ResolvesAChainFromItsLinks) {
    const RequestPtr chain = Json("https://example.org/a")
                                 .Get()
                                 .With<Group>("b")
                                 .Cache(Storage::Disk, Duration::FromSeconds(1.5))
                                 .As<AnswerPtr>()
                                 .Chain();
    // The verb sits on an inner link, below Group, Cache and As, so resolving has to look through
    // the outer links.
    EXPECT_EQ(ResolveVerb(*chain), "GET");
    EXPECT_EQ(ResolveUrl(*chain), "https://example.org/a");
    EXPECT_EQ(ResolveBody(*chain), "");
    // Ages are counted in milliseconds: 1.5 seconds become 1500.
    EXPECT_EQ(FetchCacheItemMaxAge(*chain), 1500);
    // The list isn't made unique: Group's header comes twice, and it stands before the Accept of
    // the Json link further in.
    EXPECT_EQ(HeaderNames(ResolveHeaders(*Json("x").Get().With<Group>("b").As<AnswerPtr>().Chain())),
              (std::vector<std::string>{"X-Accept-Group", "X-Accept-Group", "Accept"}));
    EXPECT_EQ(Create(Text("x").Share()).Verb(), "CREATE");
    // A chain that was never given a verb has no default one, so resolving it fails.
    EXPECT_THROW(ResolveVerb(*Text("x").Share()), InvalidOperationException);
    EXPECT_THROW(ResolveUrl(*Text("").Get().Share()), InvalidOperationException);

    EXPECT_EQ(HeaderNames(Bundle("x").Headers()), std::vector<std::string>{"Accept"});
    EXPECT_EQ(HeaderNames(Text("x", "").Headers()), std::vector<std::string>{"Accept"});
    // A Content-Type goes along once there is a body to describe.
    EXPECT_EQ(HeaderNames(Text("x", "a").Headers()), (std::vector<std::string>{"Accept", "Content-Type"}));
    // The condition travels through the chain as a header of its own.
    // FetchesCompressedJsonAsARecord checks that headers with this prefix don't reach the server.
    EXPECT_EQ(HeaderNames(Match(nullptr, {}).Headers()), std::vector<std::string>{"X-Webbo-Condition-Object"});
    // The name and the password are joined by a colon before encoding, and the colon stays when no
    // password follows.
    EXPECT_EQ(Basic(nullptr, "a", "").Headers()[0].second.AsText(), "Basic " + ToBase64("a:"));
}

TEST_F(ClientTest, FetchesCompressedJsonAsARecord) {
    // The body is packed and says so in its header, so it has to be unpacked before the JSON is
    // mapped. The field that Answer doesn't know must be skipped, not refused.
    WebServer server([](const WebCall&) {
        return WebReply{
            200, Testing::Gzip(R"({"name": "a", "count": 3, "unknown": 1})"), {{"Content-Encoding", "gzip"}}};
    });
    const AnswerPtr answer = Get(Json(server.Url("/")).Get().With<Group>("b").As<AnswerPtr>());
    EXPECT_EQ(answer->Name, "a");
    EXPECT_EQ(answer->Count, 3);
    const WebCall call = server.Calls().back();
    EXPECT_EQ(call.Headers.at("Accept"), "application/json;charset=UTF-8");
    EXPECT_EQ(call.Headers.at("X-Accept-Group"), "b");
    // X-Webbo headers carry notes between the links of a chain and must be taken out before
    // sending.
    for (const auto& [name, value] : call.Headers)
        EXPECT_FALSE(name.starts_with("X-Webbo")) << name;
}

TEST_F(ClientTest, SendsBodiesOfEachKind) {
    // A POST gets its own body back, so it can be read as a record again. Other verbs get verb,
    // content type and body in one text, which checks all three at once.
    WebServer server([](const WebCall& call) {
        if (call.Verb == "POST") return WebReply{200, call.Body};
        return WebReply{200, call.Verb + " " + call.Headers.at("Content-Type") + " " + call.Body};
    });
    EXPECT_EQ(Get(Text(server.Url("/"), "\u00e4").Put().As<std::string>()), "PUT text/plain;charset=UTF-8 \u00e4");
    // A single zero byte shows that bodies go by their length and don't end at the first zero.
    EXPECT_EQ(Get(Bytes(server.Url("/"), std::string(1, '\0')).Patch().As<std::string>()),
              "PATCH application/octet-stream " + std::string(1, '\0'));
    EXPECT_EQ(Get(Json(server.Url("/"), Answer{"a", 0}).Post().As<Answer>()).Name, "a");
    EXPECT_EQ(server.Calls().back().Body, R"({"name":"a","count":0})");
    // A null record gives an empty body instead of failing.
    EXPECT_EQ(Json("x", AnswerPtr()).Body(), "");
    // A bare number is refused while the request is being built, before anything could be sent.
    EXPECT_THROW(Json("x", 3), ArgumentException);
}

TEST_F(ClientTest, GivesCodesAndHeaders) {
    WebServer server([](const WebCall& call) {
        return call.Path == "/none" ? WebReply{404} : WebReply{202, "12345", {{"Content-Type", "text/x"}}};
    });
    // Code makes the status the result in place of the body "12345".
    EXPECT_EQ(Get(Json(server.Url("/")).Get().Code().As<int>()), 202);
    // The status is an int, and the cast wants exactly that type: even a wider integer is refused.
    EXPECT_EQ(KindOfError(Json(server.Url("/")).Get().Code().As<std::int64_t>()), "InvalidCastException");
    // Asking for the code doesn't turn an error status into a result: 404 still raises.
    EXPECT_EQ(KindOfError(Json(server.Url("/none")).Get().Code().As<int>()), "HttpException");
    EXPECT_EQ(Get(Length(server.Url("/"))), 5);
    EXPECT_EQ(Get(ContentType(server.Url("/"))), "text/x");
    EXPECT_EQ(Get(Head(server.Url("/"))).at("Content-Length"), "5");
    EXPECT_EQ(server.Calls().back().Verb, "HEAD");
    // Complete needs no server: it hands back its value, or the default of the type when it got
    // none.
    EXPECT_EQ(Get(Complete<int>(7).Get().As<int>()), 7);
    EXPECT_EQ(Get(Complete<int>().Get().As<int>()), 0);
    // Here the failure arrives in the task, while the With below throws at once, during building.
    // A caller has to expect both.
    EXPECT_EQ(KindOfError(File("x", "y").Get().As<int>()), "NotImplementedException");
    EXPECT_THROW(Text("x").With<Resource>("y"), NotImplementedException);
}

TEST_F(ClientTest, RaisesWhatWentWrong) {
    // The path picks the kind of trouble, and any path not named here gets the 500 with a long
    // body and a cookie.
    WebServer server([](const WebCall& call) {
        if (call.Path == "/wrong") return WebReply{200, "{\"count\": []}"};
        if (call.Path == "/empty") return WebReply{200};
        // The fourth value ends the body after 10'000 of its 100'000 bytes. Other tests pass npos
        // there to get the whole of it.
        if (call.Path == "/broken") return WebReply{200, std::string(100'000, ' '), {}, 10'000};
        return WebReply{500, std::string(1000, 'x'), {{"Set-Cookie", "secret"}}};
    });
    // Three failures that must stay distinct: JSON of the wrong shape, no body at all, and a body
    // that broke off on its way.
    EXPECT_EQ(KindOfError(Json(server.Url("/wrong")).Get().As<AnswerPtr>()), "FormatException");
    EXPECT_EQ(KindOfError(Json(server.Url("/empty")).Get().As<AnswerPtr>()), "InvalidOperationException");
    EXPECT_EQ(KindOfError(Json(server.Url("/broken")).Get().As<AnswerPtr>()), "HttpException");
    // A missing local file fails with the same exception as a failed web request, so callers need
    // one handler for both.
    EXPECT_EQ(KindOfError(Text("file:///nowhere").Get().As<std::string>()), "HttpException");
    // An assets address may not climb out of its folder with "..".
    EXPECT_EQ(KindOfError(Text("assets://../secret").Get().As<std::string>()), "ArgumentException");
    // A line break inside a header value would start a second header, here X, so the value is
    // refused.
    EXPECT_EQ(KindOfError(Text(server.Url("/")).Get().Bearer("a\r\nX: b").As<std::string>()), "ArgumentException");
    // The hook expects an int but the request yields a string, and the mismatch comes out as a
    // failed task.
    EXPECT_EQ(KindOfError(Text(server.Url("/")).Get().With<Hook<int>>(Callback<int>()).As<std::string>()),
              "InvalidCastException");
    // The same refusal with the disk cache in between: the caching steps must pass a failure on
    // with its kind unchanged.
    EXPECT_EQ(KindOfError(Text(server.Url("/")).Get().Bearer("a\r\nX: b").Cache(Storage::Disk).As<std::string>()),
              "ArgumentException");
    // KindOfError would keep just the type name, and here the details of the exception matter.
    try {
        Get(Text(server.Url("/")).Get().Bearer("my-token").As<std::string>());
        FAIL();
    } catch (const HttpException& error) {
        EXPECT_EQ(error.Code(), 500);
        EXPECT_EQ(error.Url(), server.Url("/"));
        // The exception keeps the first 256 of the 1000 characters and marks the cut with dots.
        EXPECT_EQ(error.Body(), std::string(256, 'x') + "...");
        EXPECT_EQ(error.Headers().at("Set-Cookie"), "secret");
    }
    // The server gets the real token and the exception above the real cookie, while the log shows
    // stars or leaves the value out.
    EXPECT_EQ(server.Calls().back().Headers.at("Authorization"), "Bearer my-token");
    EXPECT_TRUE(Logger.Has(R"("Authorization":"***")"));
    EXPECT_FALSE(Logger.Has("my-token"));
    EXPECT_FALSE(Logger.Has("secret\""));
}

TEST_F(ClientTest, WaitsForASlowServerAsLongAsTheCallerWants) {
    WebServer server([](const WebCall& call) {
        // The last value is a delay in seconds. The 0.05 of "/slow" alone is below the limit of
        // 0.1 used further down, yet that request must fail: the limit counts for the whole
        // answer, not for the wait before it begins.
        return WebReply{200, std::string(200'000, 'x'), {}, std::string::npos, call.Path == "/silent" ? 9.0 : 0.05};
    });
    const auto ask = [&](const std::string& path, double seconds) {
        // The first function of the hook gets the WebRequest before it is sent, which is the
        // moment to set a timeout.
        return Text(server.Url(path))
            .Get()
            .Cache(Storage::Disk)
            .Hook({[seconds](WebRequest& request) { request.SetTimeout(seconds); }, {}})
            .As<std::string>();
    };
    EXPECT_EQ(KindOfError(ask("/silent", 0.2)), "HttpException");
    EXPECT_EQ(KindOfError(ask("/slow", 0.1)), "HttpException");
    // What had come of it by then wasn't kept.
    EXPECT_EQ(Get(ask("/slow", 9.0)).size(), 200'000u);
    // Each of the three went to the server, so neither failed attempt left an entry that the last
    // one could have read.
    EXPECT_EQ(server.Calls().size(), 3u);
}

TEST_F(ClientTest, AsksOnlyForWhatHasChanged) {
    // Plays a server whose current version is tagged "new": whoever names that tag gets 304
    // without a body, everybody else the text.
    WebServer server([](const WebCall& call) {
        const auto tag = call.Headers.find("If-None-Match");
        return tag != call.Headers.end() && tag->second == "new" ? WebReply{304, "", {{"ETag", "new"}}}
                                                                 : WebReply{200, "text", {{"ETag", "new"}}};
    });
    std::vector<std::string> tags;
    const auto ask = [&](const std::string& tag) {
        return Text(server.Url("/"))
            .Get()
            .Cache(Storage::Disk)
            .Match({If::NoneMatch, tag, [&](const std::string& value) { tags.push_back(value); }})
            .As<std::string>();
    };
    EXPECT_EQ(Get(ask("old")), "text");
    EXPECT_EQ(KindOfError(ask("new")), "NotModifiedException");
    // The callback ran for the 200 and not for the 304. Otherwise "new" would be here twice.
    EXPECT_EQ(tags, std::vector<std::string>{"new"});
    // A condition goes to the server, whatever is kept.
    EXPECT_EQ(Get(ask("old")), "text");
    EXPECT_EQ(server.Calls().size(), 3u);
    // Without a condition the kept answer is good enough, so the count of calls stays at 3.
    EXPECT_EQ(Get(Text(server.Url("/")).Get().Cache(Storage::Disk).As<std::string>()), "text");
    EXPECT_EQ(server.Calls().size(), 3u);
}

TEST_F(ClientTest, ReadsKeptAnswersFromTheDiskAndTheNetworkWhenTheyAreGone) {
    std::atomic<int> version = 1;
    WebServer server([&](const WebCall& call) {
        return call.Path == "/none" ? WebReply{404, "no"} : WebReply{200, "version " + std::to_string(version)};
    });
    const auto request = Text(server.Url("/")).Get().Cache(Storage::Disk).As<std::string>();
    EXPECT_EQ(Get(request), "version 1");
    version = 2;
    // The server would say "version 2" by now, so the old text shows that the disk answered.
    EXPECT_EQ(Get(request), "version 1");
    EXPECT_EQ(server.Calls().size(), 1u);

    // Dropped between the look-up and the reading.
    const std::filesystem::path kept = Context::DiskCachePath() / (Sha256(server.Url("/")) + ".0");
    EXPECT_EQ(ReadFile(kept), "version 1");
    bool isFirst = true;
    const auto vanishing = Text(server.Url("/"))
                               .Get()
                               .Cache(Storage::Disk)
                               .Hook({[&](WebRequest& sent) {
                                          // The hook runs once for each attempt. The first is for
                                          // the kept file, which is deleted right here, before it
                                          // can be read. The second goes to the server, so the
                                          // address is no longer a file and isFirst is false.
                                          EXPECT_EQ(sent.Url().starts_with("file://"), isFirst);
                                          if (std::exchange(isFirst, false)) std::filesystem::remove(kept);
                                      },
                                      {}})
                               .As<std::string>();
    EXPECT_EQ(Get(vanishing), "version 2");
    EXPECT_FALSE(isFirst);
    // The answer fetched in its place has been kept again under the same name.
    EXPECT_EQ(ReadFile(kept), "version 2");

    // A 404 isn't kept, so both rounds reach the server: one call for version 1, one for version 2
    // and these two make 4.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(KindOfError(Text(server.Url("/none")).Get().Cache(Storage::Disk).As<std::string>()), "HttpException");
    EXPECT_EQ(server.Calls().size(), 4u);
}

TEST_F(ClientTest, KeepsMappedResultsInMemory) {
    WebServer server([](const WebCall&) { return WebReply{200, R"({"name": "a"})"}; });
    const auto request = Json(server.Url("/")).Get().Cache(Storage::Memory, Duration::FromSeconds(10)).As<AnswerPtr>();
    const AnswerPtr first = Get(request);
    // Compares pointers: the memory cache keeps the mapped object itself, not the bytes.
    EXPECT_EQ(Get(request), first);
    EXPECT_EQ(server.Calls().size(), 1u);
    // The entry is found by its address, whatever type is asked for, so asking for a string meets
    // the kept AnswerPtr and fails.
    EXPECT_EQ(KindOfError(Text(server.Url("/")).Get().Cache(Storage::Memory).As<std::string>()),
              "InvalidCastException");
    // One second past the age of 10, so the answer is fetched and mapped anew, into another
    // object.
    World.MoveClock(Duration::FromSeconds(11));
    EXPECT_NE(Get(request), first);
}

TEST_F(ClientTest, ReportsProgressOncePerPhysicsStep) {
    // The body of 1'310'720 bytes comes slowly on purpose. Sent in one go, it would leave no
    // values between 0 and 1 to count.
    WebServer server(
        [](const WebCall&) { return WebReply{200, std::string(64 * 1024 * 20, 'x'), {}, std::string::npos, 0.02}; });
    std::vector<float> seen;
    const auto progress = std::make_shared<const Progress>([&](float value) { seen.push_back(value); });
    const Task<std::string> task = Bytes(server.Url("/")).Get(progress).As<std::string>().Send();
    // Progress is reported while the world moves on, so frames have to run as long as the request
    // does.
    WaitFor([&] {
        World.Frames();
        return task.IsFinished();
    });
    EXPECT_TRUE(task.IsDone());
    // Progress may stand still but must not go back.
    EXPECT_TRUE(std::ranges::is_sorted(seen));
    EXPECT_GT(std::ranges::count_if(seen, [](float value) { return value > 0.0f && value < 1.0f; }), 2);
    const std::size_t count = seen.size();
    // Once the task has finished, further frames must not bring further reports.
    World.Frames(3);
    EXPECT_EQ(seen.size(), count);
}

TEST_F(ClientTest, ACanceledRequestEndsCanceled) {
    WebServer server([](const WebCall&) { return WebReply{200, "x"}; });
    const CancellationSource source;
    const Task<std::string> running = Text(server.Url("/")).Get().Cancel(source.Token()).As<std::string>().Send();
    source.Cancel();
    WaitFor(running);
    EXPECT_EQ(running.Status(), TaskStatus::Canceled);
    // The token is canceled before sending, so the task is canceled as soon as Send returns and
    // needs no waiting.
    EXPECT_EQ(Text(server.Url("/")).Get().Cancel(source.Token()).As<std::string>().Send().Status(),
              TaskStatus::Canceled);
}

TEST_F(ClientTest, FetchesTexturesAndBundles) {
    const std::filesystem::path file = World.PersistentData() / "picture.png";
    WritePicture(Picture{2, 1, {0xff0000ff, 0xff00ff00}}, file);
    // "assetbundlemanifest" with {"bundles":["cars"]}, made with another program.
    const std::string archive = FromBase64(
        "UEsDBBQAAAAAAAAAIVjOwYKWFAAAABQAAAATAAAAYXNzZXRidW5kbGVtYW5pZmVzdHsiYnVuZGxlcyI6WyJjYXJzIl19UEsBAhQDFAAA"
        "AAAAAAAhWM7BgpYUAAAAFAAAABMAAAAAAAAAAAAAAIABAAAAAGFzc2V0YnVuZGxlbWFuaWZlc3RQSwUGAAAAAAEAAQBBAAAARQAAAAAA");
    WebServer server(
        [&](const WebCall& call) { return WebReply{200, call.Path == "/picture" ? ReadFile(file) : archive}; });
    const auto texture =
        Get(Webbo::Texture(server.Url("/picture")).Get().Cache(Storage::Disk).As<std::shared_ptr<Engine::Texture>>());
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->Width(), 2);
    // The disk keeps bytes, not mapped objects, so one kept answer serves a texture and then a
    // picture. The memory cache would refuse the second type.
    const auto pixels = Get(Webbo::Texture(server.Url("/picture"), true).Get().Cache(Storage::Disk).As<Picture>());
    EXPECT_EQ(pixels.Pixels.size(), 2u);
    EXPECT_EQ(server.Calls().size(), 1u);

    const auto request = Bundle(server.Url("/bundle")).Get().Cache(Storage::Native).As<std::shared_ptr<AssetBundle>>();
    const auto bundle = Get(request);
    ASSERT_TRUE(bundle);
    const auto again = Get(request);
    // Loading the same bundle again unloads the earlier one, so whoever still holds the first
    // pointer has a bundle that is no longer loaded.
    EXPECT_FALSE(bundle->IsLoaded());
    EXPECT_TRUE(again->IsLoaded());
    // One call for the picture and one for the bundle: the second load came from the native cache.
    EXPECT_EQ(server.Calls().size(), 2u);
    const auto manifest = Get(Manifest(server.Url("/bundle")).Get().As<std::shared_ptr<const BundleManifest>>());
    ASSERT_TRUE(manifest);
    EXPECT_EQ(manifest->Bundles, std::vector<std::string>{"cars"});
    EXPECT_EQ(AssetBundle::AllLoaded().size(), 1u);
    // Loaded bundles are listed globally and would outlive this test.
    AssetBundle::AllLoaded()[0]->Unload(true);
}

TEST_F(ClientTest, IsReadyOnceAndWithTheGamesSizes) {
    EXPECT_TRUE(Service.Initialized());
    const auto context = Context::Instance();
    // A second call finds the work done: it returns a finished task and leaves the Context as it
    // was.
    EXPECT_TRUE(Service.InitializeAsync().IsDone());
    EXPECT_EQ(Context::Instance(), context);
    // The memory cache counts entries, while the two below count bytes: 1 GiB is 1024 * 1024 *
    // 1024 and the native cache gets twice that.
    EXPECT_EQ(context->MemoryCache->Size(), 512);
    EXPECT_EQ(context->DiskCache->Args().MaxSize, 1'073'741'824);
    EXPECT_EQ(context->NativeCache->Args().MaxSize, 2'147'483'648);
}

// Does without the fixture, because the file has to be in the way before the service initializes.
TEST(Client, WorksWithoutCacheFolders) {
    TestWorld world;
    // Files stand where the folders should be.
    ReplaceFile(world.PersistentData() / "Webbo", "in the way");
    TestLogger logger;
    Lumo::DefaultWebboService service(logger);
    WaitFor(service.InitializeAsync());
    WebServer server([](const WebCall&) { return WebReply{200, "x"}; });
    // Both rounds succeed and both reach the server: a cache that can't be set up costs speed, not
    // answers.
    for (int i = 0; i < 2; ++i) {
        const Task<std::string> task = Text(server.Url("/")).Get().Cache(Storage::Disk).As<std::string>().Send();
        EXPECT_EQ(WaitFor(task).Result(), "x");
    }
    EXPECT_EQ(server.Calls().size(), 2u);
    Context::Builder(*Context::Instance()).Destroy();
    // With the Context gone the failure is thrown right here and not delivered through a task.
    EXPECT_THROW(Text("assets://x").Get().As<std::string>().GetAwaiter(), InvalidOperationException);
}

TEST(DiskCache, LocksAnAnswerAndFinishesWhateverHappens) {
    TestWorld world;
    const auto path = world.PersistentData() / "cache";
    DiskCache cache({path, 1, 1000});
    bool isReady = false;
    // Initializing ends in the callback, so the cache is left alone until the flag is set.
    cache.Initialize([&] { isReady = true; });
    WaitFor([&] { return isReady; });
    // Hands the operation back once it is done, so its result can be read in the same expression.
    const auto finish = [](const OperationPtr& operation) {
        WaitFor([&] { return operation->Done(); });
        return operation;
    };
    WebServer server([](const WebCall&) { return WebReply{200, "0123456789"}; });
    const auto request = std::make_shared<WebRequest>("GET", server.Url("/"));
    WaitFor(request->Send());
    // Put results in the request it was given, whether or not it could be kept. The last line of
    // this test checks that with the cache deleted.
    EXPECT_EQ(UnsafeResult<WebRequestPtr>(finish(cache.Put(request)).get()), request);
    EXPECT_TRUE(cache.Put(nullptr)->Done());

    const auto editor = UnsafeResult<std::shared_ptr<Editor>>(finish(cache.Lock(server.Url("/"))).get());
    EXPECT_TRUE(editor);
    // The answer is locked already, so the second try ends with a null editor instead of waiting.
    EXPECT_FALSE(UnsafeResult<std::shared_ptr<Editor>>(finish(cache.Lock(server.Url("/"))).get()));
    finish(cache.Unlock(editor));
    EXPECT_TRUE(cache.Unlock(nullptr)->Done());
    // Get results in the address of the file, not its content. Locking and unlocking without a
    // change left the entry in place.
    EXPECT_EQ(UnsafeResult<std::string>(finish(cache.Get(server.Url("/"))).get()),
              "file://" + (path / (Sha256(server.Url("/")) + ".0")).string());

    bool isDeleted = false;
    cache.Delete([&] { isDeleted = true; });
    WaitFor([&] { return isDeleted; });
    EXPECT_FALSE(std::filesystem::exists(path));
    // A deleted cache still finishes its operations: Get with nothing, Put with the request.
    EXPECT_TRUE(finish(cache.Get(server.Url("/")))->Result().IsNothing());
    EXPECT_EQ(UnsafeResult<WebRequestPtr>(finish(cache.Put(request)).get()), request);
}

TEST(AsyncOperation, AQueueHandsEachResultToTheNextStep) {
    const auto first = std::make_shared<MutableAsyncOperation>();
    int ends = 0;
    // Each step is a function that gets the operation before it. The first has none and gets null.
    AsyncOperationQueue queue({[&](const OperationPtr& previous) {
                                   EXPECT_FALSE(previous);
                                   return first;
                               },
                               [](const OperationPtr& previous) -> OperationPtr {
                                   return std::make_shared<CompleteAsyncOperation>(
                                       Box(SafeResult<std::string>(*previous) + "b"));
                               }});
    queue.OnComplete().Subscribe([&] { ++ends; });
    first->SetProgress(0.5f);
    // The queue shows the progress of the step at work. Spread over both steps it would be 0.25.
    EXPECT_EQ(queue.Progress(), 0.5f);
    EXPECT_FALSE(queue.Done());
    // Completing the first step runs the second within this call, so the queue is done in the next
    // line without any waiting.
    first->Complete(Box(std::string("a")));
    EXPECT_TRUE(queue.Done());
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(UnsafeResult<std::string>(&queue), "ab");
    // UnsafeResult turns a wrong type into the default value, while SafeResult below throws.
    EXPECT_EQ(UnsafeResult<int>(&queue), 0);
    try {
        SafeResult<int>(queue);
        FAIL();
    } catch (const InvalidCastException& error) {
        EXPECT_EQ(error.Message(), "can't cast operation AsyncOperationQueue result of type object to int");
    }
    // With no steps there is nothing to wait for, so an empty queue is done from the start.
    EXPECT_TRUE(AsyncOperationQueue({}).Done());
}

TEST(MemoryCache, DropsTheLeastRecentlyUsedAndWhatIsTooOld) {
    TestWorld world;
    std::string evicted;
    const auto note = [&](const Any& value, bool isExpired) { evicted += value.AsText() + (isExpired ? "! " : " "); };
    MemoryCache small(2, 1000, MemoryCache::PutCollectDisabled, note);
    small.Put("a", "A");
    small.Put("b", "B");
    // Reading "a" makes "b" the least recently used, so "c" pushes out "b" although "a" is older.
    EXPECT_EQ(small.Get("a").AsText(), "A");
    small.Put("c", "C");
    EXPECT_EQ(evicted, "B ");
    EXPECT_EQ(small.Get("b", [] { return Any("fallback"); }).AsText(), "fallback");
    // With an age of 0 the entry is too old at the first look.
    small.Put("d", "D", 0);
    EXPECT_TRUE(small.Get("d").IsNothing());

    evicted.clear();
    // Room for 10 entries, an age of 100 milliseconds, and a collection with every second Put.
    MemoryCache collecting(10, 100, 2, note);
    collecting.Put("1", "1");
    collecting.Put("2", "2");
    world.MoveClock(Duration::FromSeconds(0.1));
    // Time alone removes nothing. Old entries stay until a Put collects them.
    EXPECT_EQ(evicted, "");
    collecting.Put("3", "3");
    // "1" and "2" are exactly 100 milliseconds old, which is already too old.
    EXPECT_EQ(evicted, "1! 2! ");
    world.MoveClock(Duration::FromSeconds(0.1));
    collecting.Put("4", "4");
    // "3" is too old as well, but this Put doesn't collect, so it still counts beside "4". The
    // next Put drops it.
    EXPECT_EQ(collecting.Count(), 2u);
    collecting.Put("5", "5");
    EXPECT_EQ(evicted, "1! 2! 3! ");
}

}
