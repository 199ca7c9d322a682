/*
 * Checks the journal disk cache on a real folder: reads, the exact text of the journal and the
 * list of files have to agree. A change goes through an editor, which writes to a temporary file
 * and puts it in place of the value on Commit, while the journal notes DIRTY before and CLEAN or
 * REMOVE after. Opening replays that journal, so many tests lay out files by hand first and then
 * open the cache. The last test kills a writing process again and again and looks at what is left.
 */
#include "http/journal_disk_cache.h"

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <chrono>
#include <csignal>
#include <thread>

#include "engine/core/file.h"
#include "engine/core/random.h"
#include "engine/core/text.h"
#include "support/temporary_folder.h"

using namespace Engine;
using namespace Webbo;
using Testing::TemporaryFolder;

namespace {

// The 7 is the number that Open passes along. A journal with another number there is thrown away,
// as the damaged cases below show.
const std::string header = "webbo.caches.disk.journal\n1\n7\n1\n\n";

struct JournalDiskCacheTest : ::testing::Test {
    TemporaryFolder Temporary;
    // A folder within the temporary one, so that tests can put files beside the cache and see that
    // it leaves them alone.
    std::filesystem::path Folder = Temporary.Path / "cache";

    // The threshold is high enough that the journal isn't rewritten in the midst of a test that
    // compares its text.
    std::shared_ptr<JournalDiskCache> Open(std::int64_t maxSize = 1000, int compactThreshold = 2000) const {
        return JournalDiskCache::Open(Folder, 7, 1, maxSize, compactThreshold);
    }
    std::string Journal() const { return ReadFile(Folder / "journal"); }
    std::vector<std::string> Files() const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(Folder))
            names.push_back(entry.path().filename());
        // A directory is listed in no particular order.
        std::ranges::sort(names);
        return names;
    }
    static void Put(JournalDiskCache& cache, const std::string& key, std::string_view value) {
        const auto editor = cache.Edit(key);
        // Ends just this helper, not the test that called it.
        ASSERT_TRUE(editor);
        editor->Put(value);
        editor->Commit();
        EXPECT_TRUE(editor->Committed());
    }
    static std::string Read(JournalDiskCache& cache, const std::string& key) {
        const auto snapshot = cache.Get(key);
        return snapshot ? snapshot->BytesAt(0) : "(none)";
    }
};

TEST_F(JournalDiskCacheTest, WritesItsJournalAndFindsEverythingAgain) {
    {
        const auto cache = Open();
        EXPECT_EQ(Journal(), header);
        Put(*cache, "a", "12345");
        EXPECT_EQ(Journal(), header + "DIRTY a\nCLEAN a 5\n");
        EXPECT_EQ(Files(), (std::vector<std::string>{"a.0", "journal"}));
        EXPECT_EQ(Read(*cache, "a"), "12345");
        EXPECT_EQ(Read(*cache, "b"), "(none)");
        // A hit is noted as READ, the miss of "b" left no line.
        EXPECT_TRUE(Journal().ends_with("CLEAN a 5\nREAD a\n"));
        Put(*cache, "a", "678");
        Put(*cache, "b", "9");
        EXPECT_TRUE(cache->Remove("b"));
        EXPECT_FALSE(cache->Closed());
    }
    // The first cache went out of scope without Dispose, so what is found now comes from the files
    // alone.
    const auto cache = Open();
    // Just "678" counts: the five bytes it replaced and the removed "b" are gone from the sum.
    EXPECT_EQ(cache->Size(), 3);
    EXPECT_EQ(Read(*cache, "a"), "678");
    EXPECT_EQ(Read(*cache, "b"), "(none)");
    cache->Dispose();
    EXPECT_TRUE(cache->Closed());
    EXPECT_THROW(cache->Get("a"), InvalidOperationException);
}

TEST_F(JournalDiskCacheTest, DropsTheLeastRecentlyUsedButNeverWhatIsBeingChanged) {
    const auto cache = Open(10);
    Put(*cache, "a", "1234");
    Put(*cache, "b", "1234");
    EXPECT_EQ(Read(*cache, "a"), "1234");
    // Makes 12 of 10 bytes. "b" has to go, since "a" was read after it was written.
    Put(*cache, "c", "1234");
    EXPECT_EQ(Read(*cache, "b"), "(none)");
    EXPECT_EQ(Read(*cache, "a"), "1234");
    cache->Flush();
    EXPECT_NE(Journal().find("REMOVE b\n"), std::string::npos);

    const auto editor = cache->Edit("c");
    // An entry has one editor at a time. Until that ends, a second Edit gets null and Remove
    // refuses.
    EXPECT_FALSE(cache->Edit("c"));
    EXPECT_FALSE(cache->Remove("c"));
    cache->SetMaxSize(1);
    EXPECT_EQ(Read(*cache, "a"), "(none)");
    // Four bytes are over the limit of 1, but an entry being changed isn't dropped. It goes as
    // soon as the editor aborts.
    EXPECT_EQ(Read(*cache, "c"), "1234");
    editor->Abort();
    EXPECT_EQ(Read(*cache, "c"), "(none)");
}

TEST_F(JournalDiskCacheTest, ShowsAChangeOnlyOnceItIsCommitted) {
    const auto cache = Open();
    {
        const auto dropped = cache->Edit("a");
        dropped->Put("lost");
        EXPECT_EQ(Read(*cache, "a"), "(none)");
    }
    // Losing the editor without a Commit works like Abort. There was no earlier value, so the
    // entry is removed together with its temporary file.
    EXPECT_TRUE(Journal().ends_with("DIRTY a\nREMOVE a\n"));
    EXPECT_EQ(Files(), std::vector<std::string>{"journal"});

    const auto robbed = cache->Edit("a");
    robbed->Put("lost");
    std::filesystem::remove(Folder / "a.0.tmp");
    // The temporary file is gone, and Commit reports that through Committed instead of throwing.
    robbed->Commit();
    EXPECT_FALSE(robbed->Committed());

    const auto empty = cache->Edit("a");
    // A new entry without a value can't be committed. This one throws, and the journal still gets
    // its REMOVE.
    EXPECT_THROW(empty->Commit(), InvalidOperationException);
    EXPECT_FALSE(empty->Committed());
    EXPECT_TRUE(Journal().ends_with("DIRTY a\nREMOVE a\n"));

    Put(*cache, "a", "old");
    const auto before = cache->Get("a");
    const auto stale = cache->Get("a");
    const auto change = before->Edit();
    ASSERT_TRUE(change);
    change->Put("new");
    EXPECT_EQ(Read(*cache, "a"), "old");
    change->Commit();
    EXPECT_EQ(Read(*cache, "a"), "new");
    // A snapshot keeps reading the value it was taken from, even after the file has been replaced.
    EXPECT_EQ(before->BytesAt(0), "old");
    // Taken from the same value as the other snapshot, but the entry has changed since, so it gets
    // no editor. Otherwise it would overwrite a change it hasn't seen.
    EXPECT_FALSE(stale->Edit());
    // The address names the file, not the snapshot's value: whoever opens it now reads "new".
    EXPECT_EQ(before->UnsafeUrlAt(0), "file://" + (Folder / "a.0").string());
}

TEST_F(JournalDiskCacheTest, ForgetsWhatWasNeverFinished) {
    Open();
    ReplaceFile(Folder / "a.0", "old");
    ReplaceFile(Folder / "a.0.tmp", "half");
    ReplaceFile(Folder / "b.0", "whole");
    // The last DIRTY of "a" has no end, so both of its files go, even the old value that was once
    // CLEAN. "b" is finished and its five bytes are the whole size.
    ReplaceFile(Folder / "journal", header + "DIRTY a\nCLEAN a 3\nDIRTY b\nCLEAN b 5\nDIRTY a\n");
    const auto cache = Open();
    EXPECT_EQ(Files(), (std::vector<std::string>{"b.0", "journal"}));
    EXPECT_EQ(Read(*cache, "b"), "whole");
    EXPECT_EQ(cache->Size(), 5);
}

TEST_F(JournalDiskCacheTest, DropsACutLastLineAndStartsAnewWithADamagedJournal) {
    const std::string good = header + "DIRTY a\nCLEAN a 1\n";
    struct Case {
        std::string Journal;
        bool IsKept;
    };
    // A last line without its line break was cut while being written and is dropped alone: "CLEAN
    // a 17" must not be taken for a size. A whole line that makes no sense discards the journal
    // with its entries. The two huge sizes are each the largest 64-bit number, so their sum would
    // overflow.
    for (const Case& each :
         {Case{good + "DIRTY ", true}, Case{good + "CLEAN a 17", true}, Case{good + "READ a\n", true},
          Case{good + "CLEAN a 1 2\n", false}, Case{good + "CLEAN a x\n", false}, Case{good + "CLEAN a -1\n", false},
          Case{good + "CLEANX a 1\n", false}, Case{good + "DIRTY\n", false}, Case{good + "CLEAN ../outside 4\n", false},
          Case{good + "DIRTY ../outside\n", false},
          Case{good + "CLEAN b 9223372036854775807\nCLEAN c 9223372036854775807\n", false}, Case{"", false},
          Case{header.substr(0, 30), false}, Case{Replace(good, "\n7\n", "\n8\n"), false}}) {
        std::filesystem::remove_all(Folder);
        ReplaceFile(Folder / "a.0", "1");
        ReplaceFile(Folder / "journal", each.Journal);
        // The key "../outside" would lead to this file, so it must survive the cleaning up.
        ReplaceFile(Temporary.Path / "outside.0", "mine");
        const auto cache = Open();
        EXPECT_EQ(Read(*cache, "a"), each.IsKept ? "1" : "(none)") << each.Journal;
        EXPECT_TRUE(Journal().starts_with(header)) << each.Journal;
        // Without the line break the next entry would be glued to the cut line.
        EXPECT_TRUE(Journal().ends_with('\n')) << each.Journal;
        EXPECT_EQ(ReadFile(Temporary.Path / "outside.0"), "mine");
        Put(*cache, "b", "2");
        // Opened once more, to see that what was added after the repair can be read.
        EXPECT_EQ(Read(*Open(), "b"), "2") << each.Journal;
    }
}

TEST_F(JournalDiskCacheTest, TakesTheBackupOfAnInterruptedRewriting) {
    ReplaceFile(Folder / "a.0", "1");
    ReplaceFile(Folder / "journal.bkp", header + "CLEAN a 1\n");
    ReplaceFile(Folder / "journal.tmp", "half");
    // There is no journal, so the backup takes its place, and the half-written one is deleted.
    EXPECT_EQ(Read(*Open(), "a"), "1");
    EXPECT_EQ(Files(), (std::vector<std::string>{"a.0", "journal"}));
    // Now there is a journal too. It wins, and the backup is deleted unread.
    ReplaceFile(Folder / "journal.bkp", "old");
    EXPECT_EQ(Read(*Open(), "a"), "1");
    EXPECT_EQ(Files(), (std::vector<std::string>{"a.0", "journal"}));
}

TEST_F(JournalDiskCacheTest, RewritesAJournalFullOfOldNews) {
    const auto cache = Open(1000, 10);
    Put(*cache, "a", "1");
    Put(*cache, "b", "2");
    for (int i = 0; i < 9; ++i)
        Read(*cache, "a");
    // Two changes and eight reads make 12 lines, 10 more than the two entries need, which reaches
    // the threshold. Rewriting leaves one line for each entry, least recently used first, and the
    // ninth read comes after it.
    EXPECT_EQ(Journal(), header + "CLEAN b 1\nCLEAN a 1\nREAD a\n");
}

TEST_F(JournalDiskCacheTest, RefusesOtherKeysAndFilesThatAreLinks) {
    const auto cache = Open();
    // Keys become file names, so blanks, capitals, dots and slashes are refused, as are empty keys
    // and those beyond 120 characters.
    for (const std::string& key : {std::string(), std::string("A"), std::string("a b"), std::string("../a"),
                                   std::string("a.0"), std::string(121, 'a')})
        EXPECT_THROW(cache->Edit(key), ArgumentException) << key;
    EXPECT_TRUE(cache->Edit(std::string(120, 'a')));

    const std::filesystem::path outside = Temporary.Path / "outside";
    ReplaceFile(outside, "mine");
    // Writing through the link would change a file outside the cache, so Put has to fail instead
    // of following it.
    std::filesystem::create_symlink(outside, Folder / "b.0.tmp");
    EXPECT_THROW(cache->Edit("b")->Put("theirs"), IoException);
    EXPECT_EQ(ReadFile(outside), "mine");
}

TEST_F(JournalDiskCacheTest, TellsWhenAChangeCantBeKept) {
    const auto cache = Open();
    Put(*cache, "a", "old");
    const auto editor = cache->Edit("a");
    editor->Put("new");
    // A folder in the place of the value.
    std::filesystem::remove(Folder / "a.0");
    // The folder has something in it, so a file can't take its place and a plain remove can't
    // clear it away.
    std::filesystem::create_directories(Folder / "a.0" / "x");
    EXPECT_THROW(editor->Commit(), IoException);
    EXPECT_FALSE(editor->Committed());
    std::filesystem::remove_all(Folder / "a.0");
    // The failed change costs the entry, but the key can be used again afterwards.
    EXPECT_EQ(Read(*cache, "a"), "(none)");
    Put(*cache, "a", "again");
    EXPECT_EQ(Read(*cache, "a"), "again");
}

TEST_F(JournalDiskCacheTest, MissesAFileThatSomebodyTookAwayOrCutShort) {
    const auto cache = Open();
    Put(*cache, "a", "12345");
    ReplaceFile(Folder / "a.0", "123");
    // The journal says 5 bytes and the file has 3, so the entry counts as missing rather than
    // giving a cut value.
    EXPECT_EQ(Read(*cache, "a"), "(none)");
    std::filesystem::remove(Folder / "a.0");
    EXPECT_EQ(Read(*cache, "a"), "(none)");
    Put(*cache, "a", "new");
    EXPECT_EQ(Read(*cache, "a"), "new");
}

TEST_F(JournalDiskCacheTest, ServesManyThreadsAtOnce) {
    // Eight keys of up to 80 bytes can reach 640, so the threads also make the cache drop entries.
    const auto cache = Open(400);
    std::atomic<int> reads = 0;
    const auto work = [&](int seed) {
        Random random(seed);
        for (int i = 0; i < 300; ++i) {
            const std::string key(1, char('a' + random.Below(8)));
            if (random.Below(3) == 0) {
                // Null while another thread is changing the same key. That round is simply
                // skipped.
                if (const auto editor = cache->Edit(key)) {
                    editor->Put(std::string(std::size_t(random.Between(1, 80)), key[0]));
                    editor->Commit();
                }
            } else if (const auto snapshot = cache->Get(key)) {
                const std::string bytes = snapshot->BytesAt(0);
                // A value repeats the letter of its key, so bytes from another entry would show.
                EXPECT_EQ(bytes, std::string(bytes.size(), key[0]));
                ++reads;
            }
        }
    };
    std::vector<std::thread> threads;
    for (int seed = 0; seed < 4; ++seed)
        threads.emplace_back(work, seed);
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_GT(reads, 0);
    EXPECT_LE(cache->Size(), 400);
    EXPECT_GT(cache->Size(), 0);
}

// A value that tells whether it is whole.
std::string Sealed(std::string text) {
    // The hash takes the first 64 characters and the text follows.
    return Sha256(text) + text;
}
bool IsWhole(const std::string& sealed) {
    // The length is checked first, because substr throws when it starts beyond the end.
    return sealed.size() >= 64 && Sha256(sealed.substr(64)) == sealed.substr(0, 64);
}

// Sends a byte for each change that is written.
[[noreturn]] void WriteForEver(const std::filesystem::path& folder, int seed, int progress) {
    // The low threshold has the journal rewritten often, and 20 keys of up to 100'000 bytes
    // overflow the 600'000, so a kill can also hit rewriting and dropping.
    const auto cache = JournalDiskCache::Open(folder, 7, 1, 600'000, 40);
    Random random(seed);
    while (true) {
        const std::string key = "key-" + std::to_string(random.Below(20));
        switch (random.Below(8)) {
            case 0:
                cache->Remove(key);
                break;
            case 1:
                cache->Get(key);
                break;
            default:
                const auto editor = cache->Edit(key);
                const std::string value =
                    Sealed(std::string(std::size_t(random.Below(100'000)), char(random.Below(256))));
                // Written in two parts, so that the program can die between them.
                editor->Put(std::string_view(value).substr(0, value.size() / 2));
                editor->Put(std::string_view(value).substr(value.size() / 2));
                editor->Commit();
        }
        // Sends the zero that ends the empty text. If nobody reads any more, the process leaves at
        // once, without running the test program's own clean-up.
        if (::write(progress, "", 1) != 1) ::_exit(1);
    }
}

// KILLS=5000 makes a long run of it.
TEST_F(JournalDiskCacheTest, HoldsOnlyWholeEntriesHoweverTheProgramDies) {
    const char* const wanted = std::getenv("KILLS");
    const int kills = wanted ? std::atoi(wanted) : 40;
    Random random(1);
    int whole = 0;
    for (int kill = 0; kill < kills; ++kill) {
        int progress[2];
        ASSERT_EQ(::pipe(progress), 0);
        const pid_t child = ::fork();
        // The child stays in there until it is killed. The folder is the same in each round, so
        // each child starts from what the last one left.
        if (child == 0) WriteForEver(Folder, kill, progress[1]);
        ::close(progress[1]);
        // Now and then it dies while it still opens the cache.
        char written;
        for (int changes = random.Below(30); changes > 0; --changes)
            ASSERT_EQ(::read(progress[0], &written, 1), 1);
        // A little more time after the last counted change, so the kill falls somewhere within the
        // next one.
        std::this_thread::sleep_for(std::chrono::microseconds(random.Between(0, 3'000)));
        ::kill(child, SIGKILL);
        int status = 0;
        ::waitpid(child, &status, 0);
        ::close(progress[0]);
        // Dying from anything but this kill means the writer itself failed.
        ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL) << "the writer ended by itself";

        const auto cache = Open(600'000);
        // Filled with the file of each entry that Get finds. Temporary files or values without an
        // entry would make the lists differ.
        std::vector<std::string> expected = {"journal"};
        for (int i = 0; i < 20; ++i) {
            const std::string key = "key-" + std::to_string(i);
            const auto snapshot = cache->Get(key);
            if (!snapshot) continue;
            ASSERT_TRUE(IsWhole(snapshot->BytesAt(0))) << key << " after kill " << kill;
            expected.push_back(key + ".0");
            ++whole;
        }
        std::ranges::sort(expected);
        ASSERT_EQ(Files(), expected) << "after kill " << kill;
    }
    // A cache that lost everything with each kill would pass the checks above, so enough entries
    // must have survived.
    EXPECT_GT(whole, kills);
    RecordProperty("kills", kills);
    RecordProperty("wholeEntries", whole);
}

}
