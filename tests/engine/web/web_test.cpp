/*
 * Exercises web requests, asset addresses and file replacement against real sockets, files and
 * processes instead of mocks. The request tests start a local server whose handler builds the
 * reply, send a request, wait for it and then read the outcome from the request object. Transport
 * failures are reported through that object and not thrown, while bad arguments throw at once. The
 * file tests count the entries of a temporary folder, because a leftover working file is the fault
 * they look for.
 */
#include "engine/web/web_request.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "engine/core/file.h"
#include "engine/web/folders.h"
#include "support/temporary_folder.h"
#include "support/test_world.h"
#include "support/web_server.h"

using namespace Engine;
using Testing::TemporaryFolder;
using Testing::WaitFor;
using Testing::WebCall;
using Testing::WebReply;
using Testing::WebServer;

namespace {

TEST(WebRequest, SendsVerbHeadersAndBodyAndReadsTheAnswer) {
    WebServer server([](const WebCall& call) {
        // The answer to a three-byte body is 4 + 3 = 7 bytes long, which is the Content-Length
        // expected below.
        return WebReply{201, "got " + call.Body, {{"etag", "\"1\""}, {"x-accept-group", "b"}}};
    });
    for (const std::string verb : {"POST", "PUT", "PATCH", "DELETE"}) {
        WebRequest request(verb, server.Url("/a?b=c"));
        request.SetHeader("X-Accept-Group", "b");
        // The length is given explicitly because the literal begins with a zero byte; without it
        // the string would be empty and the test would prove nothing about binary bodies.
        request.SetBody(std::string("\0\1\2", 3));
        EXPECT_FALSE(request.IsDone());
        WaitFor(request.Send());
        EXPECT_EQ(request.Code(), 201);
        EXPECT_TRUE(request.IsSuccess());
        EXPECT_EQ(request.Data(), "got " + std::string("\0\1\2", 3));
        // The server sent "etag", so the lookup has to ignore the case of header names.
        EXPECT_EQ(request.ResponseHeaders().at("ETag"), "\"1\"");
        EXPECT_EQ(request.ResponseHeaders().at("Content-Length"), "7");
        const WebCall call = server.Calls().back();
        EXPECT_EQ(call.Verb, verb);
        EXPECT_EQ(call.Headers.at("X-Accept-Group"), "b");
        // A body alone must not make the request invent a content type.
        EXPECT_FALSE(call.Headers.contains("Content-Type"));
    }
}

TEST(WebRequest, DecodesGzipWhoeverAskedForIt) {
    const std::string text(100'000, 'a');
    WebServer server([&](const WebCall& call) {
        // A request that doesn't offer gzip gets 406 and no text, so the first pass of the loop
        // shows that the request offers gzip by itself.
        const bool isWanted = call.Headers.at("Accept-Encoding").find("gzip") != std::string::npos;
        return isWanted ? WebReply{200, Testing::Gzip(text), {{"Content-Encoding", "gzip"}}} : WebReply{406};
    });
    for (const bool isSetByCaller : {false, true}) {
        WebRequest request("GET", server.Url("/"));
        if (isSetByCaller) request.SetHeader("Accept-Encoding", "gzip");
        WaitFor(request.Send());
        EXPECT_EQ(request.Data(), text);
        // What the caller set goes out exactly as it was, with no other encodings added to it.
        if (isSetByCaller) EXPECT_EQ(server.Calls().back().Headers.at("Accept-Encoding"), "gzip");
    }
}

TEST(WebRequest, TellsHttpErrorsFromNetworkErrors) {
    WebServer server([](const WebCall& call) {
        // The status is already 200 when the body breaks off, so a good status must not be enough
        // to count as success.
        if (call.Path == "/broken") return WebReply{200, std::string(200'000, 'x'), {}, 100'000};
        if (call.Path == "/slow") return WebReply{200, "late", {}, std::string::npos, 20.0};
        return WebReply{404, "nothing here"};
    });

    WebRequest missing("GET", server.Url("/missing"));
    WaitFor(missing.Send());
    EXPECT_TRUE(missing.IsHttpError());
    EXPECT_FALSE(missing.IsNetworkError());
    // For an HTTP error the status line serves as the error text, and the body stays readable
    // through Data.
    EXPECT_EQ(missing.Error(), "HTTP/1.1 404 Not Found");
    EXPECT_EQ(missing.Data(), "nothing here");

    WebRequest slow("GET", server.Url("/slow"));
    slow.SetTimeout(0.2);
    WebRequest broken("GET", server.Url("/broken"));
    WebRequest refused("GET", "http://127.0.0.1:1/");
    // An unsupported scheme is reported like a lost connection: Send completes and the request
    // holds the error.
    WebRequest foreign("GET", "gopher://127.0.0.1/");
    for (WebRequest* request : {&slow, &broken, &refused, &foreign}) {
        WaitFor(request->Send());
        EXPECT_TRUE(request->IsNetworkError()) << request->Url();
        EXPECT_FALSE(request->IsSuccess()) << request->Url();
        EXPECT_FALSE(request->Error().empty()) << request->Url();
    }
}

TEST(WebRequest, KeepsTheRequestedAddressAfterARedirect) {
    WebServer server([](const WebCall& call) {
        return call.Path == "/old" ? WebReply{302, "", {{"Location", "/new"}, {"X-Old", "1"}}} : WebReply{200, "new"};
    });
    WebRequest request("GET", server.Url("/old"));
    WaitFor(request.Send());
    EXPECT_EQ(request.Data(), "new");
    // Url keeps what the caller asked for, and the headers come from the last answer alone, so
    // X-Old from the 302 is gone.
    EXPECT_EQ(request.Url(), server.Url("/old"));
    EXPECT_FALSE(request.ResponseHeaders().contains("X-Old"));
}

TEST(WebRequest, ReportsProgressAndEndsWhenDisposedOf) {
    // The body has 6,553,600 bytes, so a progress of 0.02 stands for 131,072 of them, or two
    // blocks of 64 KiB. The delay keeps the download unfinished while the test looks at it.
    WebServer server(
        [](const WebCall&) { return WebReply{200, std::string(64 * 1024 * 100, 'x'), {}, std::string::npos, 0.05}; });
    auto request = std::make_unique<WebRequest>("GET", server.Url("/"));
    const Task<> sent = request->Send();
    WaitFor([&] { return request->DownloadProgress() > 0.02f; });
    EXPECT_LT(request->DownloadProgress(), 1.0f);
    request->Dispose();
    // Nothing is awaited after Dispose, so Dispose itself has to settle the task; a caller waiting
    // on it would otherwise hang.
    EXPECT_EQ(sent.Status(), TaskStatus::Canceled);
}

TEST(WebRequest, ReadsFilesAndTakesAMissingOneForANetworkError) {
    const TemporaryFolder folder;
    // The percent sign and the blanks go into the address unescaped, so the path must be taken
    // literally and not decoded.
    const std::string path = (folder.Path / "100% with blanks.txt").string();
    ReplaceFile(path, "content");
    WebRequest request("GET", "file://" + path);
    WaitFor(request.Send());
    EXPECT_EQ(request.Code(), 200);
    EXPECT_EQ(request.Data(), "content");

    // A folder is treated like a missing file: there is no content to give, and the code stays 0.
    for (const std::string& url : {"file://" + path + ".no", "file://" + folder.Path.string()}) {
        WebRequest missing("GET", url);
        WaitFor(missing.Send());
        EXPECT_TRUE(missing.IsNetworkError());
        EXPECT_EQ(missing.Code(), 0);
    }
}

TEST(Folders, AssetAddressesStayInTheAssetFolder) {
    TestWorld world;
    const std::string root = "file://" + std::filesystem::absolute("assets").string();
    EXPECT_EQ(Folders::ResolveAddress("assets://settings/build.json"), root + "/settings/build.json");
    // "a" and ".." cancel out, which is allowed as long as the path never climbs above the asset
    // folder.
    EXPECT_EQ(Folders::ResolveAddress("assets://a/../b.json"), root + "/b.json");
    EXPECT_EQ(Folders::ResolveAddress("https://example.org/../x"), "https://example.org/../x");
    EXPECT_EQ(Folders::ResolveAddress(""), "");
    // Refused are addresses that name nothing inside the folder, climb out of it or start again at
    // the root. "a/../../x" goes one step down and two up, so it ends outside.
    for (const char* url : {"assets://", "assets://..", "assets://../x", "assets://a/../../x", "assets:///etc/passwd"})
        EXPECT_THROW(Folders::ResolveAddress(url), ArgumentException) << url;
}

TEST(WebRequest, TakesNoPackedAnswerThatFillsTheMemory) {
    // 100 << 20 is 104,857,600 bytes once unpacked, but very few on the wire, so the limit has to
    // count unpacked bytes. Packing happens once, in the capture, and not per call.
    WebServer server([packed = Testing::Gzip(std::string(100 << 20, 'x'))](const WebCall&) {
        return WebReply{200, packed, {{"Content-Encoding", "gzip"}}};
    });
    WebRequest request("GET", server.Url("/"));
    WaitFor(request.Send());
    EXPECT_TRUE(request.IsNetworkError());
    EXPECT_EQ(request.Error(), "The answer is too large.");
    // What had been unpacked before the limit is dropped, so a caller can't mistake a part for the
    // answer.
    EXPECT_TRUE(request.Data().empty());
}

TEST(WebRequest, RefusesHeadersThatHoldAnother) {
    WebRequest request("GET", "http://127.0.0.1/");
    // A line break in a name or value would start a second header on the wire. The check sits in
    // SetHeader, so nothing needs to be sent here.
    EXPECT_THROW(request.SetHeader("Accept", "a\r\nAuthorization: b"), ArgumentException);
    EXPECT_THROW(request.SetHeader("Accept: a\r\nX", "b"), ArgumentException);
    EXPECT_THROW(request.SetHeader("", "b"), ArgumentException);
}

TEST(File, ReplacingLeavesNothingBesideAndKeepsTheOldOneOnFailure) {
    const TemporaryFolder folder;
    // The folder "new" doesn't exist yet; ReplaceFile has to create it.
    const std::filesystem::path file = folder.Path / "new" / "file";
    ReplaceFile(file, "one");
    ReplaceFile(file, "two");
    EXPECT_EQ(ReadFile(file), "two");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(file.parent_path()), {}), 1);
    // A folder in the way: the renaming fails.
    std::filesystem::create_directories(folder.Path / "taken" / "x");
    // A file can't be renamed over a folder that has something in it, which makes the last step of
    // the replacement fail.
    EXPECT_THROW(ReplaceFile(folder.Path / "taken", "three"), IoException);
    // The two entries are "new" and "taken"; a third would be the working file of the failed
    // attempt.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path), {}), 2);
    EXPECT_THROW(ReadFile(folder.Path / "missing"), IoException);
}

TEST(File, WritersThatWereKilledLeaveNoPileOfFiles) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder.Path / "file";
    const std::string content(2'000'000, 'x');
    for (int i = 0; i < 10; ++i) {
        const pid_t writer = ::fork();
        // The child never leaves this loop, so it can't run on into the rest of the tests.
        if (writer == 0)
            while (true)
                ReplaceFile(file, content);
        // Waiting from 5 to 14 ms moves the kill to different points of the two-megabyte write.
        std::this_thread::sleep_for(std::chrono::milliseconds(5 + i));
        ::kill(writer, SIGKILL);
        ::waitpid(writer, nullptr, 0);
    }
    // Ten kills may leave the file and one unfinished copy, so a later writer has to reuse or
    // remove what an earlier one left.
    EXPECT_LE(std::distance(std::filesystem::directory_iterator(folder.Path), {}), 2);
    // Many at once get in nobody's way.
    std::vector<std::thread> writers;
    for (const char letter : {'a', 'b', 'c', 'd'})
        writers.emplace_back([&, letter] {
            for (int i = 0; i < 20; ++i)
                ReplaceFile(file, std::string(100'000, letter));
        });
    for (std::thread& writer : writers)
        writer.join();
    const std::string last = ReadFile(file);
    // One letter throughout means the content came whole from a single writer; a mixture or a cut
    // would differ.
    EXPECT_EQ(last, std::string(100'000, last.at(0)));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path), {}), 1);
}

TEST(File, ALockHasOneHolderAtATime) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder.Path / "lock";
    {
        const FileLock first(file);
        EXPECT_TRUE(first.IsMine());
        // The second lock is refused although it is asked for in the same process, and the
        // constructor returns instead of waiting.
        EXPECT_FALSE(FileLock(file).IsMine());
    }
    // The end of the block released the first lock, so the path can be locked again even if the
    // file is still there.
    EXPECT_TRUE(FileLock(file).IsMine());
}

}
