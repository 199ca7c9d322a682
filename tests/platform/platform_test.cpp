/*
 * Checks the platform services that keep data on disk or face the system: preferences, build
 * settings, links, event files, analytics and crash reports. Most tests work in a temporary folder
 * of their own, let an object write there, and then read the raw files or load them with a second
 * object. Work started in the background has to be drained before its files are looked at.
 */
#include <gtest/gtest.h>

#include <csignal>
#include <thread>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/text.h"
#include "engine/core/worker.h"
#include "platform/analytics_client.h"
#include "platform/application.h"
#include "platform/build_settings.h"
#include "platform/crash_reporter.h"
#include "platform/event_file.h"
#include "platform/preferences.h"
#include "support/temporary_folder.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Platform;
using Testing::TemporaryFolder;

namespace {

std::vector<std::string> FilesIn(const std::filesystem::path& folder) {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        names.push_back(entry.path().filename());
    // A directory is listed in no particular order, and the tests compare whole lists or pick a
    // file by its index.
    std::ranges::sort(names);
    return names;
}

TEST(Preferences, KeepsEachKindOfEntryOnceSaved) {
    const TemporaryFolder folder;
    // The folder "sub" doesn't exist yet, so saving has to create it.
    const std::filesystem::path file = folder.Path / "sub" / "preferences.json";
    {
        Preferences preferences(file);
        preferences.SetText("text", "a \"b\"\n\u00e9");
        preferences.SetInteger("whole", -7);
        preferences.SetNumber("number", 2.0f);
        preferences.SetText("gone", "x");
        preferences.Delete("gone");
        preferences.Save();
        // This change comes after the last Save and must be lost: the destructor doesn't write,
        // and -7 is read back below.
        preferences.SetInteger("whole", 8);
    }
    const Preferences preferences(file);
    EXPECT_EQ(preferences.GetText("text"), "a \"b\"\n\u00e9");
    EXPECT_EQ(preferences.GetInteger("whole"), -7);
    EXPECT_EQ(preferences.GetNumber("number"), 2.0f);
    EXPECT_FALSE(preferences.Has("gone"));
    // An entry of another kind counts as missing, so the given default comes back.
    EXPECT_EQ(preferences.GetInteger("text", 3), 3);
}

TEST(Preferences, KeepsADamagedFileBesideWhatReplacesIt) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder.Path / "preferences.json";
    // An empty file, a text that is cut off, and sound JSON that isn't an object.
    for (const std::string damaged : {"", "{\"a\":", "[1]"}) {
        ReplaceFile(file, damaged);
        Preferences preferences(file);
        EXPECT_FALSE(preferences.Has("a"));
        // Loading leaves the damaged file alone. It is moved aside when Save needs its place.
        EXPECT_EQ(ReadFile(file), damaged);
        preferences.Save();
        const std::vector<std::string> kept = FilesIn(folder.Path);
        ASSERT_EQ(kept.size(), 2u);
        // The name of the file kept aside sorts after "preferences.json", so it is the second one.
        EXPECT_EQ(ReadFile(folder.Path / kept[1]), damaged);
        // Without this the next round would find three files.
        std::filesystem::remove(folder.Path / kept[1]);
    }
}

TEST(Preferences, ComeFromTheLastGoodFileWhenTheirsIsGone) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder.Path / "preferences.json";
    {
        Preferences preferences(file);
        preferences.SetText("car", "fox");
        preferences.Save();
        Start(preferences.KeepAsGoodAsync());
        // The good copy is written by a worker. It has to be finished before the file is removed,
        // or there might be nothing to fall back on.
        Workers::Drain();
    }
    std::filesystem::remove(file);
    EXPECT_EQ(Preferences(file).GetText("car"), "fox");
    // Entries taken from the good copy can be used, but the preferences report that their own file
    // wasn't sound.
    EXPECT_FALSE(Preferences(file).IsSound());
    // With the file gone and the good copy damaged too, the preferences start empty instead of
    // failing.
    ReplaceFile(file.string() + ".good", "{");
    EXPECT_FALSE(Preferences(file).Has("car"));
}

TEST(Preferences, DamageCostsOnlyWhatIsDamaged) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder.Path / "preferences.json";
    {
        Preferences preferences(file);
        preferences.SetText("game", R"({"name":"\u00c9lodie","cars":["fox","lynx"]})");
        preferences.SetText("shop", R"({"paid":{"gems":"1"}})");
        preferences.SetNumber("volume", 0.5f);
        preferences.SetInteger("starts", 123);
        preferences.Save();
    }
    const std::string whole = ReadFile(file);
    // Puts the damaged text in place, loads it afresh and joins the entries as
    // game|shop|starts|volume, with the volume in hundredths. A lost text shows as nothing and a
    // lost number as 0.
    const auto read = [&](const std::string& damaged) {
        ReplaceFile(file, damaged);
        const Preferences preferences(file);
        return preferences.GetText("game") + "|" + preferences.GetText("shop") + "|" +
               std::to_string(preferences.GetInteger("starts")) + "|" +
               std::to_string(int(preferences.GetNumber("volume") * 100.0f));
    };
    const std::string game = R"({"name":"\u00c9lodie","cars":["fox","lynx"]})", shop = R"({"paid":{"gems":"1"}})";
    const auto with = [&](std::string_view what, std::string_view by) { return Replace(whole, what, by); };
    EXPECT_EQ(read(whole), game + "|" + shop + "|123|50");
    // Losing the last character costs the volume, the entry that the cut reaches, and nothing
    // before it.
    EXPECT_EQ(read(whole.substr(0, whole.size() - 1)), game + "|" + shop + "|123|0");
    // A control character inside a text becomes a space, and a byte that isn't valid UTF-8 becomes
    // U+FFFD. The rest of the text is kept in both cases.
    EXPECT_EQ(read(with("fox", "f\x01x")), Replace(game, "fox", "f x") + "|" + shop + "|123|50");
    EXPECT_EQ(read(with("fox", "f\xffx")), Replace(game, "fox", "f\uFFFDx") + "|" + shop + "|123|50");
    // A number that is damaged partway is dropped whole. Reading it as 1 would pass off a wrong
    // value as a sound one.
    EXPECT_EQ(read(with("123", "1\x01\x01")), game + "|" + shop + "|0|50");
    // The key of the shop has lost its end, which costs the shop alone: reading finds its way
    // again at the next entry.
    EXPECT_EQ(read(with("\"shop\"", "\"sh")), game + "||123|50");
    // Cut inside "lynx", the game keeps its text up to "ly". There is no good copy yet, so what
    // followed is empty or 0.
    EXPECT_EQ(read(whole.substr(0, whole.find("lynx") + 2)), game.substr(0, game.find("lynx") + 2) + "||0|0");
    // No byte of the text may end the game.
    for (std::size_t i = whole.find('\n'); i < whole.size(); ++i)
        for (const char letter : {'\0', '"', '\\', '}'}) {
            std::string damaged = whole;
            damaged[i] = letter;
            read(damaged);
        }

    // What can't be found at all comes from the last good file.
    ReplaceFile(file, whole);
    {
        const Preferences good(file);
        Start(good.KeepAsGoodAsync());
        Workers::Drain();
    }
    // Nothing can be read from a file of zeros, so all four entries come from the good copy.
    EXPECT_EQ(read(std::string(whole.size(), '\0')), game + "|" + shop + "|123|50");
    // The cut falls before the key of the shop. The shop and both numbers, which an earlier cut
    // lost for good, now come from the good copy.
    EXPECT_EQ(read(whole.substr(0, whole.find("shop") - 1)), game + "|" + shop + "|123|50");
}

TEST(Preferences, WhatIsSavedLaterWins) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder.Path / "preferences.json";
    for (int i = 0; i < 50; ++i) {
        Preferences preferences(file);
        // A long entry makes each write take longer, which gives the two saves more chance to
        // overlap.
        preferences.SetText("filler", std::string(10'000, 'x'));
        preferences.SetInteger("a", i * 2);
        Start(preferences.SaveAsync());
        preferences.SetInteger("a", i * 2 + 1);
        // The background save may still be running with the older value. In round 3 it holds 6 and
        // this one 7, and 7 must be in the file whichever finishes last.
        preferences.Save();
        Workers::Drain();
        EXPECT_EQ(Preferences(file).GetInteger("a"), i * 2 + 1);
    }
}

TEST(Preferences, CountsSessions) {
    const TemporaryFolder folder;
    for (int session = 1; session <= 3; ++session) {
        // Each round loads the file anew and doesn't call Save, so the count rises only if
        // BeginSession stores it itself.
        Preferences preferences(folder.Path / "preferences.json");
        EXPECT_EQ(BeginSession(preferences), session);
        EXPECT_EQ(SessionCount(preferences), session);
    }
}

TEST(BuildSettings, ArgumentsCanAskForHelpInsteadOfAGame) {
    const char* const arguments[] = {"--region=DE", "--help"};
    EXPECT_NE(AnswerTo(arguments)->find("--memoryMb="), std::string::npos);
    const char* const version[] = {"--version"};
    EXPECT_EQ(AnswerTo(version), "Tavren " + std::string(GameVersion()) + "\n");
    // With "--region=DE" alone there is no answer, which means that the game should start.
    EXPECT_FALSE(AnswerTo(std::span(arguments, 1)));
}

TEST(BuildSettings, ArgumentsWinOverTheFileAndTheFileOverDefaults) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder.Path / "build.json";
    ReplaceFile(file, R"({"device": "iphone", "memoryMb": 2048, "abTestGroup": "a"})");
    const char* const arguments[] = {"--abTestGroup=b \"c\"", "--processorMhz=2200"};
    // The group comes from the arguments although the file has one, the memory from the file, and
    // SupportedVersion, which neither gives, from the defaults.
    const BuildSettings settings = ReadBuildSettings(file, arguments);
    EXPECT_EQ(settings.Device, DeviceType::Iphone);
    EXPECT_EQ(settings.MemoryMb, 2048);
    EXPECT_EQ(settings.AbTestGroup, "b \"c\"");
    EXPECT_EQ(settings.ProcessorMhz, 2200);
    EXPECT_EQ(settings.SupportedVersion, 1);
    // An unknown value, a misspelled name, an option without a value and a bare word are each
    // refused, so that a typing error doesn't go unnoticed.
    for (const char* const wrong : {"--device=toaster", "--divice=android", "--flag", "x"})
        EXPECT_THROW(ReadBuildSettings(file, std::span(&wrong, 1)), FormatException) << wrong;
    // The path is relative, so the tests have to run from the folder that holds the assets.
    EXPECT_EQ(ReadBuildSettings("assets/settings/build.json").Device, DeviceType::Editor);
}

TEST(Application, OpensOnlyPagesAndMail) {
    std::vector<std::string> opened;
    Application::SetUrlOpener([&](const std::string& url) { opened.push_back(url); });
    // Two of these pass. The address with a line break is dropped although it begins like a page.
    for (const std::string url : {"https://example.org/a?b=c", "mailto:a@example.org", "file:///etc/passwd", "--help",
                                  "", "https://example.org/\n--x", "javascript:alert(1)"})
        Application::OpenUrl(url);
    // The opener refers to the local list, so it has to be taken away before the list is gone.
    Application::SetUrlOpener({});
    EXPECT_EQ(opened, (std::vector<std::string>{"https://example.org/a?b=c", "mailto:a@example.org"}));
}

TEST(EventFile, BeginsAnewPastItsSize) {
    const TemporaryFolder folder;
    EventFile events(folder.Path / "events.jsonl", 1000);
    for (int i = 0; i < 100; ++i)
        events.Write("event", {{"number", Any(i)}});
    EXPECT_EQ(FilesIn(folder.Path), (std::vector<std::string>{"events.jsonl", "events.jsonl.old"}));
    // The file may pass its limit of 1000 by part of an event before a new one begins. One old
    // file is kept, and each change replaces it.
    EXPECT_LT(std::filesystem::file_size(folder.Path / "events.jsonl.old"), 1200u);
    EXPECT_TRUE(ReadFile(folder.Path / "events.jsonl").ends_with("\"kind\":\"event\",\"number\":99}\n"));
}

TEST(AnalyticsClient, WritesNothingBeforeItBeginsAndNeverItsKey) {
    const TestWorld world;
    const TemporaryFolder folder;
    FileAnalyticsClient client(folder.Path / "events.jsonl");
    client.LogEvent("early", {});
    // An event logged before Initialize doesn't even create the file.
    EXPECT_TRUE(FilesIn(folder.Path).empty());
    client.Initialize("https://example.org", "a secret");
    client.LogEvent("late", {{"cost", Any(3)}});
    const std::string written = ReadFile(folder.Path / "events.jsonl");
    EXPECT_NE(written.find(R"("name":"late","properties":{"cost":3})"), std::string::npos);
    EXPECT_EQ(written.find("a secret"), std::string::npos);
}

TEST(CrashReporter, WritesErrorsWithTheirContext) {
    const TemporaryFolder folder;
    {
        FileCrashReporter reporter(folder.Path);
        reporter.Start("1.2.3", "master");
        reporter.SetUser("user-1", "", "");
        reporter.SetFeatureFlag("group", "b");
        Log::Warning("only a warning");
        Log::Error("an error");
    }
    // The reporter is gone by now, so this error must not be added. Together with the warning,
    // which isn't written either, it would make three lines instead of one.
    Log::Error("after the end");
    const std::string written = ReadFile(folder.Path / "errors.jsonl");
    EXPECT_NE(written.find(R"("flag.group":"b","releaseStage":"master","userId":"user-1","version":"1.2.3",)"
                           R"("message":"an error")"),
              std::string::npos);
    EXPECT_EQ(std::ranges::count(written, '\n'), 1);
}

TEST(CrashReporter, SaysWhatEndedTheProgram) {
    const TemporaryFolder folder;
    const auto crash = [&] {
        FileCrashReporter reporter(folder.Path);
        reporter.Start("1.2.3", "master");
        // An exception that leaves a thread's function ends the whole program through
        // std::terminate, which aborts.
        std::thread([] { throw FormatException("nobody caught me"); }).join();
    };
    // The crash runs in a child process. What it wrote stays in the folder on disk, where this
    // process can read it.
    EXPECT_EXIT(crash(), ::testing::KilledBySignal(SIGABRT), "");
    const std::vector<std::string> files = FilesIn(folder.Path);
    ASSERT_EQ(files.size(), 1u);
    const std::string written = ReadFile(folder.Path / files[0]);
    // The context comes first in the file, and the text of the exception follows somewhere after
    // it.
    EXPECT_TRUE(written.starts_with(R"({"releaseStage":"master","version":"1.2.3"})")) << written;
    EXPECT_NE(written.find("FormatException: nobody caught me"), std::string::npos) << written;
}

}
