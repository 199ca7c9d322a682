/*
 * Does the arithmetic, calendar fields and text forms of durations and dates on 64-bit counts of
 * 100 ns ticks. Sums that could leave 64 bits are made in __int128 and then clamped by Saturated
 * or InRange. UTC time comes from the source that was set or from the device, and one offset
 * shared by the whole process turns it into local time and back. Both parsers walk their text with
 * Reader, which raises a FormatException where the text doesn't fit.
 */
#include "engine/core/clock.h"

#include <atomic>
#include <chrono>
#include <ctime>

#include "engine/core/error.h"

namespace Engine {

namespace {

constexpr std::int64_t TicksPerDay = Duration::TicksPerSecond * 86400;
// 719,162 days lie between 1 January of year 1 and 1 January 1970.
constexpr std::int64_t UnixEpoch = 719'162 * TicksPerDay;

std::int64_t Saturated(__int128 ticks) {
    return ticks > INT64_MAX ? INT64_MAX : ticks < INT64_MIN ? INT64_MIN : std::int64_t(ticks);
}

// Days since the start of year 1, in the Gregorian calendar.
std::int64_t DaysOf(int year, int month, int day) {
    using namespace std::chrono;
    const sys_days date = std::chrono::year(year) / month / day;
    return date.time_since_epoch().count() + UnixEpoch / TicksPerDay;
}

// The division cuts towards zero, so it finds the right day only for ticks that aren't negative;
// InRange and Of give no others.
std::chrono::year_month_day DateOf(std::int64_t ticks) {
    using namespace std::chrono;
    return sys_days(days(ticks / TicksPerDay - UnixEpoch / TicksPerDay));
}

// Seconds east of Greenwich at that UTC time.
std::int64_t OffsetAt(std::int64_t unixSeconds) {
    const std::time_t time = unixSeconds;
    std::tm local{};
    // Without an answer from the system, local time is the same as UTC.
    if (!localtime_r(&time, &local)) return 0;
    return local.tm_gmtoff;
}

// Dates beyond the calendar become exactly Min or Max, which ToLocal and ToUtc then leave alone.
DateTime InRange(__int128 ticks) {
    const __int128 highest = DateTime::Max().Ticks;
    return {std::int64_t(ticks < 0 ? 0 : ticks > highest ? highest : ticks)};
}

// Created at the first call, so the clock also works while other static objects are being set up.
// Nothing locks it: set the source while no other thread asks for the time.
std::function<DateTime()>& Source() {
    static std::function<DateTime()> source;
    return source;
}

std::int64_t OffsetNow() {
    return OffsetAt(Clock::UtcNow().UnixSeconds());
}

// Seconds, for all dates together: with one for each of them, a wait through the night in which the clocks change would
// last an hour too long or too short.
std::atomic<std::int64_t>& Offset() {
    // The first use asks OffsetNow, which must not convert to local time itself, or this
    // initialisation would enter itself.
    static std::atomic<std::int64_t> offset = OffsetNow();
    return offset;
}

// Reads digits of a fixed width.
class Reader {
public:
    explicit Reader(std::string_view text, const char* what) : _text(text), _what(what) {}

    bool Has(char letter) const { return _at < _text.size() && _text[_at] == letter; }
    bool HasDigit() const { return _at < _text.size() && _text[_at] >= '0' && _text[_at] <= '9'; }
    bool Take(char letter) {
        if (!Has(letter)) return false;
        ++_at;
        return true;
    }
    void Expect(char letter) {
        if (!Take(letter)) Fail();
    }
    // Stops after highestDigits even if more digits follow, and leaves those to the next check: of
    // "20261" a four-digit year takes 2026, and the "1" fails where a '-' is expected.
    std::int64_t Number(int lowestDigits, int highestDigits) {
        std::int64_t number = 0;
        int digits = 0;
        for (; digits < highestDigits && HasDigit(); ++digits)
            number = number * 10 + (_text[_at++] - '0');
        if (digits < lowestDigits) Fail();
        return number;
    }
    // Digits behind the point, in ticks; more than seven are cut.
    std::int64_t Fraction() {
        if (!HasDigit()) Fail();
        std::int64_t ticks = 0;
        // The first digit is worth 1,000,000 ticks, so "5" gives 5,000,000. After the seventh,
        // worth is 0: further digits are still read but add nothing.
        for (std::int64_t worth = Duration::TicksPerSecond / 10; HasDigit(); worth /= 10)
            ticks += (_text[_at++] - '0') * worth;
        return ticks;
    }
    bool IsAtEnd() const { return _at == _text.size(); }
    void ExpectEnd() const {
        if (!IsAtEnd()) Fail();
    }
    [[noreturn]] void Fail() const {
        // Quotes at most 64 characters, to keep the message short for a long text.
        throw FormatException("'" + std::string(_text.substr(0, 64)) + "' is not a " + _what + ".");
    }

private:
    // Only a view: the text has to outlive the reader.
    std::string_view _text;
    const char* _what;
    std::size_t _at = 0;
};

// Fills up with zeros but never cuts: 5 in two digits is "05", 123 stays "123".
std::string Padded(std::int64_t number, int digits) {
    std::string text = std::to_string(number);
    return text.size() < std::size_t(digits) ? std::string(digits - text.size(), '0') + text : text;
}

}

Duration operator+(Duration a, Duration b) {
    return {Saturated(__int128(a.Ticks) + b.Ticks)};
}
Duration operator-(Duration a, Duration b) {
    return {Saturated(__int128(a.Ticks) - b.Ticks)};
}
// Widened first because the negative of INT64_MIN doesn't fit 64 bits; it becomes INT64_MAX.
Duration operator-(Duration a) {
    return {Saturated(-__int128(a.Ticks))};
}
// Goes through double, so lengths above 2^53 ticks, about 28 years, may lose their last ticks even
// with a factor of 1.
Duration operator*(Duration a, double factor) {
    return {SaturateToInt64(double(a.Ticks) * factor)};
}

std::string ToText(Duration duration) {
    // Negated as unsigned, since INT64_MIN has no positive counterpart in a signed 64-bit number.
    std::uint64_t ticks = duration.Ticks < 0 ? 0 - std::uint64_t(duration.Ticks) : std::uint64_t(duration.Ticks);
    const std::uint64_t fraction = ticks % Duration::TicksPerSecond;
    ticks /= Duration::TicksPerSecond;
    std::string text = duration.Ticks < 0 ? "-" : "";
    // Days appear only from a full day on: 90,000 seconds give "1.01:00:00", 3,600 give
    // "01:00:00".
    if (ticks >= 86400) text += std::to_string(ticks / 86400) + ".";
    text += Padded(ticks / 3600 % 24, 2) + ":" + Padded(ticks / 60 % 60, 2) + ":" + Padded(ticks % 60, 2);
    if (fraction) text += "." + Padded(fraction, 7);
    return text;
}

Duration ParseDuration(std::string_view text) {
    Reader reader(text, "duration");
    const bool isNegative = reader.Take('-');
    std::int64_t days = 0;
    // Days or hours; what follows decides. "1.02:03" is one day and two hours, "02:03" is two
    // hours, and a lone "5" is five days.
    std::int64_t hours = reader.Number(1, 8);
    if (reader.Take('.')) {
        days = hours;
        hours = reader.Number(1, 2);
    } else if (reader.IsAtEnd()) {
        // Eight digits of days can exceed 64 bits of ticks, hence the wide product and the clamp.
        return {Saturated((isNegative ? -1 : 1) * __int128(hours) * TicksPerDay)};
    }
    reader.Expect(':');
    const std::int64_t minutes = reader.Number(1, 2);
    const std::int64_t seconds = reader.Take(':') ? reader.Number(1, 2) : 0;
    const std::int64_t fraction = reader.Take('.') ? reader.Fraction() : 0;
    reader.ExpectEnd();
    // Hours stay below 24 even without days, so "24:00" is refused and has to be written
    // "1.00:00".
    if (hours > 23 || minutes > 59 || seconds > 59) reader.Fail();
    const __int128 ticks =
        ((__int128(days) * 24 + hours) * 3600 + minutes * 60 + seconds) * Duration::TicksPerSecond + fraction;
    return {Saturated(isNegative ? -ticks : ticks)};
}

DateTime DateTime::Of(int year, int month, int day, int hour, int minute, int second) {
    // The calendar check catches days that a month doesn't have, such as 30 February, or 29
    // February outside a leap year.
    if (year < 1 || year > 9999 || !std::chrono::year_month_day(std::chrono::year(year) / month / day).ok() ||
        hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 || second > 59)
        throw ArgumentOutOfRangeException("", "There is no such date and time.");
    return {DaysOf(year, month, day) * TicksPerDay + (hour * 3600LL + minute * 60 + second) * Duration::TicksPerSecond};
}

DateTime DateTime::FromUnixSeconds(std::int64_t seconds) {
    return InRange(__int128(seconds) * Duration::TicksPerSecond + UnixEpoch);
}

int DateTime::Year() const {
    return int(DateOf(Ticks).year());
}
int DateTime::Month() const {
    return int(unsigned(DateOf(Ticks).month()));
}
int DateTime::Day() const {
    return int(unsigned(DateOf(Ticks).day()));
}
int DateTime::Hour() const {
    return int(Ticks / (Duration::TicksPerSecond * 3600) % 24);
}
int DateTime::Minute() const {
    return int(Ticks / (Duration::TicksPerSecond * 60) % 60);
}
int DateTime::Second() const {
    return int(Ticks / Duration::TicksPerSecond % 60);
}
// Day 0, the first of year 1, was a Monday, hence the 1 added to make Sunday 0.
int DateTime::DayOfWeek() const {
    return int((Ticks / TicksPerDay + 1) % 7);
}
DateTime DateTime::Date() const {
    return {Ticks - Ticks % TicksPerDay};
}

std::int64_t DateTime::UnixSeconds() const {
    const std::int64_t ticks = Ticks - UnixEpoch;
    // Division cuts towards zero, so times before 1970 with a remainder need one less: one tick
    // before the epoch is second -1, not 0.
    return ticks / Duration::TicksPerSecond - (ticks % Duration::TicksPerSecond < 0);
}
std::int64_t DateTime::UnixMilliseconds() const {
    const std::int64_t ticks = Ticks - UnixEpoch;
    return ticks / 10'000 - (ticks % 10'000 < 0);
}

DateTime DateTime::ToLocal() const {
    // The two limits serve as marks that must still compare equal after a conversion, so they
    // don't move.
    if (*this == Min() || *this == Max()) return *this;
    return InRange(__int128(Ticks) + Offset() * Duration::TicksPerSecond);
}

DateTime DateTime::ToUtc() const {
    if (*this == Min() || *this == Max()) return *this;
    return InRange(__int128(Ticks) - Offset() * Duration::TicksPerSecond);
}

DateTime operator+(DateTime date, Duration duration) {
    return InRange(__int128(date.Ticks) + duration.Ticks);
}
DateTime operator-(DateTime date, Duration duration) {
    return InRange(__int128(date.Ticks) - duration.Ticks);
}
// Can't overflow while both dates lie between Min and Max.
Duration operator-(DateTime a, DateTime b) {
    return {a.Ticks - b.Ticks};
}

std::string ToText(DateTime local) {
    const DateTime utc = local.ToUtc();
    std::string text = Padded(utc.Year(), 4) + "-" + Padded(utc.Month(), 2) + "-" + Padded(utc.Day(), 2) + "T" +
                       Padded(utc.Hour(), 2) + ":" + Padded(utc.Minute(), 2) + ":" + Padded(utc.Second(), 2);
    if (const std::int64_t fraction = utc.Ticks % Duration::TicksPerSecond) {
        text += "." + Padded(fraction, 7);
        // Drops trailing zeros, so ".5000000" becomes ".5". The fraction isn't 0 here, so the
        // search stops at one of its digits and never reaches the point.
        text.erase(text.find_last_not_of('0') + 1);
    }
    return text + "Z";
}

DateTime ParseDateTime(std::string_view text) {
    Reader reader(text, "date and time");
    const int year = int(reader.Number(4, 4));
    reader.Expect('-');
    const int month = int(reader.Number(2, 2));
    reader.Expect('-');
    const int day = int(reader.Number(2, 2));
    int hour = 0, minute = 0, second = 0;
    std::int64_t fraction = 0;
    if (reader.Take('T') || reader.Take(' ')) {
        hour = int(reader.Number(2, 2));
        reader.Expect(':');
        minute = int(reader.Number(2, 2));
        if (reader.Take(':')) second = int(reader.Number(2, 2));
        if (reader.Take('.')) fraction = reader.Fraction();
    }
    DateTime value;
    // Fields that have the right width but name no real date, such as month 13, are reported as a
    // format error like any other bad text.
    try {
        value = DateTime::Of(year, month, day, hour, minute, second);
    } catch (const ArgumentException&) {
        reader.Fail();
    }
    // Less than a second, so no other field changes; the last second of 9999 with seven nines ends
    // exactly at Max.
    value.Ticks += fraction;
    if (reader.Take('Z')) {
        reader.ExpectEnd();
        return value.ToLocal();
    }
    if (reader.Has('+') || reader.Has('-')) {
        // Has saw one of the two signs, so if it isn't '-', the second Take consumes the '+'.
        const int sign = reader.Take('-') ? -1 : (reader.Take('+'), 1);
        const std::int64_t hours = reader.Number(2, 2);
        // The colon may be missing: "+02:00" and "+0200" mean the same.
        reader.Take(':');
        const std::int64_t minutes = reader.Number(2, 2);
        reader.ExpectEnd();
        // Taking the offset away gives UTC: 12:00+02:00 is 10:00 UTC, which then becomes local.
        return (value - Duration{sign * (hours * 3600 + minutes * 60) * Duration::TicksPerSecond}).ToLocal();
    }
    reader.ExpectEnd();
    return value;
}

DateTime Clock::Now() {
    return UtcNow().ToLocal();
}

DateTime Clock::UtcNow() {
    if (Source()) return Source()();
    using namespace std::chrono;
    const auto now = duration_cast<nanoseconds>(system_clock::now().time_since_epoch()).count();
    return {now / 100 + UnixEpoch};
}

void Clock::SetSource(std::function<DateTime()> utcNow) {
    Source() = std::move(utcNow);
    // Comes after the new source is in place, because OffsetNow reads the time through it: a
    // source set in summer gives the summer offset. Local values made before keep the old offset
    // and may convert back to a different UTC time.
    Offset() = OffsetNow();
}

// Doesn't ask the source, so a clock set by a test has no effect on it.
double Clock::Monotonic() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

}
