#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/core/math.h"

namespace Engine {

// A signed length of time in steps of 100 ns. Arithmetic stops at the limits.
struct Duration {
    std::int64_t Ticks = 0;

    static constexpr std::int64_t TicksPerSecond = 10'000'000;
    static constexpr Duration Max() { return {INT64_MAX}; }
    static constexpr Duration Min() { return {INT64_MIN}; }
    static Duration FromSeconds(double seconds) { return {SaturateToInt64(seconds * double(TicksPerSecond))}; }
    static Duration FromMinutes(double minutes) { return FromSeconds(minutes * 60.0); }
    static Duration FromHours(double hours) { return FromSeconds(hours * 3600.0); }
    static Duration FromDays(double days) { return FromSeconds(days * 86400.0); }

    auto operator<=>(const Duration&) const = default;
    double TotalSeconds() const { return double(Ticks) / double(TicksPerSecond); }
    double TotalMinutes() const { return TotalSeconds() / 60.0; }
    double TotalHours() const { return TotalSeconds() / 3600.0; }
    double TotalDays() const { return TotalSeconds() / 86400.0; }
    // The parts of the written form; each has the sign of the whole.
    int Days() const { return int(Ticks / (TicksPerSecond * 86400)); }
    int Hours() const { return int(Ticks / (TicksPerSecond * 3600) % 24); }
    int Minutes() const { return int(Ticks / (TicksPerSecond * 60) % 60); }
    int Seconds() const { return int(Ticks / TicksPerSecond % 60); }
    int Milliseconds() const { return int(Ticks / (TicksPerSecond / 1000) % 1000); }
};
Duration operator+(Duration a, Duration b);
Duration operator-(Duration a, Duration b);
Duration operator-(Duration a);
Duration operator*(Duration a, double factor);

// "[-][d.]hh:mm:ss[.fffffff]"; reading raises a format error.
std::string ToText(Duration duration);
Duration ParseDuration(std::string_view text);

// A point of the calendar in steps of 100 ns since the start of year 1, compared as a plain value. In memory it means
// the device's local time unless a name says UTC. Its distance from UTC is that of the start: when the clocks change,
// nobody waits longer or shorter. The default one is the earliest date, which no conversion shifts.
struct DateTime {
    std::int64_t Ticks = 0;

    static constexpr DateTime Min() { return {0}; }
    static constexpr DateTime Max() { return {3'155'378'975'999'999'999}; }
    static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
    static DateTime FromUnixSeconds(std::int64_t seconds);  // UTC

    auto operator<=>(const DateTime&) const = default;
    int Year() const;
    int Month() const;  // 1..12
    int Day() const;    // 1..31
    int Hour() const;
    int Minute() const;
    int Second() const;
    int DayOfWeek() const;  // 0 is Sunday
    DateTime Date() const;  // midnight of the same day
    DateTime ToUtc() const;
    DateTime ToLocal() const;
    std::int64_t UnixSeconds() const;  // of a UTC value, rounded down
    std::int64_t UnixMilliseconds() const;
};
DateTime operator+(DateTime date, Duration duration);
DateTime operator-(DateTime date, Duration duration);
Duration operator-(DateTime a, DateTime b);

// "2026-03-01T12:30:00.5Z" of a local value; up to seven digits of fraction. Reading gives local time, understands
// offsets and takes a text without one as local; it raises a format error.
std::string ToText(DateTime local);
DateTime ParseDateTime(std::string_view text);

// The device's clock. Tests put their own in its place.
class Clock {
public:
    static DateTime Now();
    static DateTime UtcNow();
    // A source of UTC time; an empty one gives the clock back to the device. Also asks for the time zone anew.
    static void SetSource(std::function<DateTime()> utcNow);
    // Seconds since some fixed point, never going back; for measuring.
    static double Monotonic();
};

}
