/*
 * Checks the conversions between values and text: letter case, UTF-8, numbers, digests, format
 * patterns, durations, dates and version ranges, along with seeded random draws. Where a value is
 * written and read back, the test also fixes the exact text, as a small change in form would
 * matter to whoever reads it later. The clock tests change the process's time zone and the clock's
 * source, so they run between BeginInBerlin and EndInBerlin.
 */
#include "engine/core/text.h"

#include <gtest/gtest.h>

#include "engine/core/clock.h"
#include "engine/core/error.h"
#include "engine/core/format.h"
#include "engine/core/random.h"
#include "engine/core/version.h"

using namespace Engine;

namespace {

TEST(Text, CasesFollowUnicode) {
    // Letters map one to one, so ß stays as it is and doesn't become SS.
    EXPECT_EQ(ToUpper("straße, гонка, ő, ÿ"), "STRAßE, ГОНКА, Ő, Ÿ");
    EXPECT_EQ(ToLower("ÀÉ ЁЖ ŁŻ"), "àé ёж łż");
    EXPECT_TRUE(EqualsIgnoreCase("Ёлка", "ёЛКА"));
    EXPECT_EQ(ToSnakeCase("MetaBoxStartOpen"), "meta_box_start_open");
    // In a run of capitals the last one starts the next word if a small letter follows: ABC, then
    // Def.
    EXPECT_EQ(ToSnakeCase("ABCDef"), "abc_def");
    EXPECT_EQ(ToSnakeCase("ABC"), "abc");
    EXPECT_EQ(ToSnakeCase("tutorial_tip_title"), "tutorial_tip_title");
}

TEST(Text, BrokenUtf8AndCuts) {
    // Each broken byte gives one replacement character. C3 lacks its second byte, but the bracket
    // after it is kept; E2 82 is a cut sequence and gives two.
    EXPECT_EQ(EncodeUtf8(DecodeUtf8("a\xC3(\xE2\x82")), "a\uFFFD(\uFFFD\uFFFD");
    // The count is in letters, not bytes: each of these takes two bytes in UTF-8.
    EXPECT_EQ(FirstLetters("гонка", 3), "гон");
    EXPECT_EQ(FirstLetters("ab", 3), "ab");
}

TEST(Text, NumbersReadBack) {
    EXPECT_EQ(NumberText(0.1f), "0.1");
    EXPECT_EQ(NumberText(1.0f), "1");
    EXPECT_EQ(NumberText(1e20), "1e+20");
    EXPECT_EQ(ParseNumber(" -2.5 "), -2.5);
    EXPECT_FALSE(ParseNumber("2,5"));
    EXPECT_FALSE(ParseInteger("12a"));
    EXPECT_FALSE(ParseInteger(""));
}

TEST(Text, Digests) {
    EXPECT_EQ(Sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(ToBase64("race!"), "cmFjZSE=");
    EXPECT_EQ(FromBase64("cmFjZSE="), "race!");
    EXPECT_THROW(FromBase64("c*F"), FormatException);
    EXPECT_EQ(NewGuid().size(), 36u);
    EXPECT_NE(NewGuid(), NewGuid());
}

TEST(Format, FillsPlacesByTheirForm) {
    struct Case {
        const char* Pattern;
        FormatValue Value;
        const char* Expected;
    };
    // Places without an argument and unclosed ones stay as they are, and an argument's own braces
    // are not filled again. Halves go away from zero, 0.25 to 0.3, but 1.005f lies just below its
    // half and gives 1.00. A plain float shows seven digits, hence 16777220. What rounds to zero
    // loses its minus.
    const Case cases[] = {{"{0} left", 3, "3 left"},
                          {"{{{0}}}", 3, "{3}"},
                          {"{1} {x} {0", 3, "{1} {x} {0"},
                          {"{0:D3}", 7, "007"},
                          {"{0:F2}", 1.005f, "1.00"},
                          {"{0:F1}", 0.25, "0.3"},
                          {"{0:n2}", 1234567.891, "1,234,567.89"},
                          {"{0:P0}", 0.3f, "30%"},
                          {"{0:0.##}", 1.5, "1.5"},
                          {"{0:0.##}", 2.0, "2"},
                          {"{0:0.##}", -0.001, "0"},
                          {"{0:000.0}", 7.25, "007.3"},
                          {"{0}", 0.1f, "0.1"},
                          {"{0}%", 52.999996f, "53%"},
                          {"{0}", 16777216.0f, "16777220"},
                          {"{0}", -1234.5678f, "-1234.568"},
                          {"{0:F0}", 99.5, "100"},
                          {"{0}", "a{0}b", "a{0}b"},
                          {"{0:D}", -12, "-12"},
                          {"{0:F2}", -0.001, "0.00"}};
    for (const Case& one : cases)
        EXPECT_EQ(FormatText(one.Pattern, {one.Value}), one.Expected) << one.Pattern;
}

TEST(Clock, DurationsReadBack) {
    for (const char* text : {"00:00:00", "1.02:03:04", "-00:00:01.5000000", "12:00:00.0000001"})
        EXPECT_EQ(ToText(ParseDuration(text)), text);
    EXPECT_EQ(ToText(ParseDuration(ToText(Duration::Min()))), ToText(Duration::Min()));
    // A number without colons is a count of days.
    EXPECT_EQ(ParseDuration("3").TotalDays(), 3.0);
    for (const char* text : {"", "abc", "25:00:00", "00:61:00", "1:2:3x"})
        EXPECT_THROW(ParseDuration(text), FormatException) << text;
    // Sums stop at the limit and don't wrap round to a negative duration.
    EXPECT_EQ(Duration::Max() + Duration::FromSeconds(1), Duration::Max());
}

// The device's clock in Berlin, from that moment on.
void BeginInBerlin(const char* utc) {
    unsetenv("TZ");
    // The C library reads TZ again when tzset is called, so each change of the variable needs one.
    tzset();
    Clock::SetSource({});
    const DateTime now = ParseDateTime(utc).ToUtc();
    setenv("TZ", "Europe/Berlin", 1);
    tzset();
    // The moment is captured by value and the clock stands still at it until the next SetSource.
    Clock::SetSource([now] { return now; });
}
// Zone and source belong to the whole process and would reach later tests if they stayed.
void EndInBerlin() {
    unsetenv("TZ");
    tzset();
    Clock::SetSource({});
}

TEST(Clock, AWaitIsAsLongInTheNightInWhichTheClocksChange) {
    for (const char* night : {"2026-03-29", "2026-10-25"}) {
        BeginInBerlin((std::string(night) + "T00:00:00Z").c_str());
        // Counted on the local clock, the wait would be an hour off. In March 00:00Z is 01:00 in
        // Berlin and three hours later it is 05:00; in October 02:00 becomes 04:00.
        const DateTime end = Clock::Now() + Duration::FromHours(3);
        EXPECT_EQ(ToText(end), std::string(night) + "T03:00:00Z");
        EXPECT_EQ(ParseDateTime(std::string(night) + "T02:59:00Z"), end - Duration::FromMinutes(1));
    }
    EndInBerlin();
}

TEST(Clock, DatesAreUtcTextAndLocalInMemory) {
    BeginInBerlin("2026-07-15T00:00:00Z");
    const DateTime summer = ParseDateTime("2026-07-01T10:00:00Z");
    // In memory the date is local: 10:00Z is 12:00 in the Berlin summer.
    EXPECT_EQ(summer, DateTime::Of(2026, 7, 1, 12));
    EXPECT_EQ(ToText(summer), "2026-07-01T10:00:00Z");
    EXPECT_EQ(Clock::Now(), DateTime::Of(2026, 7, 15, 2));
    BeginInBerlin("2026-01-15T00:00:00Z");
    EXPECT_EQ(Clock::Now(), DateTime::Of(2026, 1, 15, 1));
    // 10:00 at +02:00 is 08:00Z, which is 09:00 in the Berlin winter.
    EXPECT_EQ(ParseDateTime("2026-01-01T10:00:00.25+02:00"), DateTime::Of(2026, 1, 1, 9) + Duration::FromSeconds(0.25));
    // The smallest date is not shifted by the zone, which would push it out of range or change its
    // text.
    EXPECT_EQ(ToText(DateTime::Min()), "0001-01-01T00:00:00Z");
    EXPECT_EQ(ParseDateTime("0001-01-01T00:00:00Z"), DateTime::Min());
    EXPECT_EQ(DateTime::Of(2026, 12, 22).DayOfWeek(), 2);
    EXPECT_EQ(DateTime::FromUnixSeconds(-1).UnixSeconds(), -1);
    // A day that the month lacks is refused and doesn't roll over into March.
    EXPECT_THROW(ParseDateTime("2026-02-30T00:00:00Z"), FormatException);
    EndInBerlin();
}

TEST(Random, SameSeedSameDrawsForEver) {
    Random random(42);
    // Braces evaluate their elements from left to right, so the order of the draws is fixed.
    // Function arguments would not promise that.
    const std::vector<int> draws{random.Below(1000), random.Between(-5, 5), random.Below(6), int(random.Unit() * 1000)};
    EXPECT_EQ(draws, (std::vector<int>{761, -1, 2, 266}));
    Random a(7), b(7);
    EXPECT_EQ(a.Below(0), 0);
    EXPECT_EQ(b.Between(3, 3), 3);
    // The two draws without a choice must leave both generators in the same state.
    EXPECT_EQ(a.Next(), b.Next());
    EXPECT_EQ(StableHash("a"), 0xe40c292cu);
    int counts[6] = {};
    for (int i = 0; i < 60000; ++i)
        ++counts[a.Below(6)];
    for (const int count : counts)
        EXPECT_NEAR(count, 10000, 400);
}

TEST(Version, Ranges) {
    struct Case {
        const char* Range;
        const char* Version;
        bool Fits;
    };
    // A partial upper end covers all of it, so 1.4 includes 1.4.7, and >2.1 excludes 2.1.0. With a
    // major of 0 the caret stops at the next minor. A pre-release fits where the bound names one
    // of the same version, as with 1.1.0-alpha.
    const Case cases[] = {{">= 0.12.x", "0.13.2", true},     {">= 0.12.x", "0.11.9", false},
                          {">=0.13", "0.12.7", false},       {"0.12.x", "0.12.7", true},
                          {"0.12.x", "0.13.0", false},       {"^1.2.3", "1.9.0", true},
                          {"^1.2.3", "2.0.0", false},        {"^0.2.3", "0.3.0", false},
                          {"~1.2.3", "1.2.9", true},         {"1.2 - 1.4", "1.4.7", true},
                          {"1.2 - 1.4", "1.5.0", false},     {"<1 || >2.1", "2.1.0", false},
                          {"<1 || >2.1", "2.2.0", true},     {"*", "3.0.0", true},
                          {">=1.0.0", "1.1.0-beta", false},  {">=1.1.0-alpha", "1.1.0-beta", true},
                          {">=1.0.0 <2.0.0", "1.5.0", true}, {"", "1.0.0", true}};
    for (const Case& one : cases)
        EXPECT_EQ(VersionRange(one.Range).Contains(Version::Parse(one.Version)), one.Fits)
            << one.Range << " " << one.Version;
    EXPECT_EQ(Version::Parse(" v01.2 ").Text(), "1.2.0");
    // Numeric parts compare as numbers; as text, 10 would come before 2.
    EXPECT_LT(Version::Parse("1.0.0-alpha.2"), Version::Parse("1.0.0-alpha.10"));
    // The caret's upper end is the next major. For 2147483646 that is the largest int, while one
    // more has no next and is refused.
    EXPECT_TRUE(VersionRange("^2147483646").Contains(Version::Parse("2147483646.1")));
    EXPECT_THROW(VersionRange("^2147483647"), FormatException);
    for (const char* text : {"", "a.b", "1.2.3.4", "1..2"})
        EXPECT_THROW(Version::Parse(text), FormatException) << text;
}

}
