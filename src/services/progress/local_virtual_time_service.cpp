/*
 * Reads the clock, works out how much time an activity has left and turns time spans into text.
 * The formats split a span into its parts and join them again, with unit labels looked up in the
 * localization service. They differ in which zero parts they leave out; the race format alone uses
 * bare digits.
 */
#include "services/progress/local_virtual_time_service.h"

#include <cstdlib>

#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "model/activity.h"

namespace Tavren::Services {

LocalVirtualTimeService::LocalVirtualTimeService(Lumo::ILocalizationService& localizationService)
    : _lnService(localizationService) {}

Engine::DateTime LocalVirtualTimeService::Current() const {
    return Engine::Clock::Now();
}

Engine::Duration LocalVirtualTimeService::TimeLeft(const Models::IActivity& activity) const {
    // A paused activity has a fixed rest: 60 minutes with 20 passed leave 40, however long it
    // waits. Otherwise the rest shrinks with the clock and turns negative after the end.
    return activity.State == Models::ActivityState::Pause ? activity.Duration - activity.Passed
                                                          : activity.EndsAt - Current();
}

Engine::Duration LocalVirtualTimeService::TimeLeft(Engine::DateTime createdAt) const {
    return Current() - createdAt;
}

bool LocalVirtualTimeService::PreviousDay(Engine::DateTime at) const {
    // Compares calendar days, not 24 hours: at 00:01, a time of 23:59 two minutes earlier counts
    // as the previous day.
    return at.Date() == Current().Date() - Engine::Duration::FromDays(1);
}

std::string LocalVirtualTimeService::Days(Engine::Duration span) const {
    return std::to_string(span.Days()) + _lnService.GetString("d");
}
std::string LocalVirtualTimeService::Hours(Engine::Duration span) const {
    return std::to_string(span.Hours()) + _lnService.GetString("h");
}
std::string LocalVirtualTimeService::Minutes(Engine::Duration span) const {
    return std::to_string(span.Minutes()) + _lnService.GetString("m");
}
std::string LocalVirtualTimeService::Seconds(Engine::Duration span) const {
    return std::to_string(span.Seconds()) + _lnService.GetString("s");
}

std::string LocalVirtualTimeService::DefaultFormat(Engine::Duration span) const {
    // Two units at most, from the largest that isn't zero: 1 day, 0 hours and 5 minutes show days
    // and hours, the zero included.
    if (span.Days() != 0) return Days(span) + " " + Hours(span);
    if (span.Hours() != 0) return Hours(span) + " " + Minutes(span);
    if (span.Minutes() != 0) return Minutes(span) + " " + Seconds(span);
    return Seconds(span);
}

std::string LocalVirtualTimeService::ExtendedFormat(Engine::Duration span) const {
    std::string text;
    if (span.Days() != 0) text += Days(span) + " ";
    if (span.Hours() != 0) text += Hours(span) + " ";
    return text + Minutes(span) + " " + Seconds(span);
}

std::string LocalVirtualTimeService::OnlyNonZeroTimeValuesFormat(Engine::Duration span) const {
    std::string text;
    if (span.Days() != 0) text += Days(span) + " ";
    if (span.Hours() != 0) text += Hours(span) + " ";
    if (span.Minutes() != 0) text += Minutes(span) + " ";
    // 2 hours and 5 seconds skip the minutes between; a zero span gives an empty string.
    if (span.Seconds() != 0) text += Seconds(span);
    return text;
}

std::string LocalVirtualTimeService::RaceTimeFormat(Engine::Duration span) const {
    // Each part drops its sign, so 1 minute, 5 seconds and 42 milliseconds give 01:05:042, whether
    // the span is positive or negative.
    return Engine::Format("{0:D2}:{1:D2}:{2:D3}", std::abs(span.Minutes()), std::abs(span.Seconds()),
                          std::abs(span.Milliseconds()));
}

}
