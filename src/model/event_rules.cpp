/*
 * Decides whether an event may start, and derives its sort order, grade, text keys and recurrence
 * dates. A start is tested in two stages: first each trigger of the event against the values in
 * TriggerContext, then the events already under way against the event's own limit. Trigger values
 * are text and are parsed anew at each call. No state is kept here: the functions read the records
 * they are given, and the socket helpers return new records through EventSocket::Builder.
 */
#include <algorithm>

#include "model/compact_text.h"
#include "model/event.h"
#include "model/find_by.h"

namespace Tavren::Models {

namespace {

// The first trigger of this type, or null. Later ones of the same type are passed over here,
// though Triggered tests them all. The pointer leads into event.Triggers and lasts no longer than
// that list.
const Trigger* FindTrigger(const Event& event, TriggerType type) {
    return FindBy(event.Triggers, &Trigger::Type, type);
}

std::int64_t ParseLong(std::string_view text) {
    const auto number = Engine::ParseInteger(text);
    if (!number) throw Engine::FormatException("'" + std::string(text) + "' is not a whole number.");
    return *number;
}

// Both ends belong to the range: with "300-500", 299 fails, 300 and 500 pass, and 501 passes only
// with IgnoreMaxCupsValue. "300" alone has no upper end. The caller deals with empty text first.
bool IsInCupsRange(std::string_view range, const TriggerContext& context) {
    const std::vector<std::string> ends = Engine::Split(range, '-');
    if (context.CupsValue < CompactText::ParseInt(ends[0])) return false;
    return ends.size() < 2 || context.CupsValue <= CompactText::ParseInt(ends[1]) || context.IgnoreMaxCupsValue;
}

}

namespace EventExtensions {

// The lower end of the cups range, so "300-500" gives 300. Without a cups trigger, or with an
// empty value, it is 0.
int CupsValue(const Event& event) {
    const Trigger* trigger = FindTrigger(event, TriggerType::CupsValue);
    if (!trigger || trigger->Value.empty()) return 0;
    return CompactText::ParseInt(Engine::Split(Engine::Trim(trigger->Value), '-')[0]);
}

std::string TitleKey(const Event& event) {
    return event.LocalizationPrefix + ".title";
}
std::string NotesKey(const Event& event) {
    return event.LocalizationPrefix + ".notes";
}
std::string RulesKey(const Event& event) {
    return event.LocalizationPrefix + ".rules";
}
bool Dynamic(const Event& event) {
    return event.PoolId.has_value();
}
bool Permanent(const Event& event) {
    return event.DurationSeconds == 0;
}

// The visual type goes before the duration: a Daily event with duration 0 is sorted as Daily, not
// as Permanent.
EventSortType AsSortType(const Event& event) {
    switch (event.VisualType) {
        case VisualType::Daily:
            return EventSortType::Daily;
        case VisualType::Dice:
            return EventSortType::LuckyRide;
        case VisualType::FortuneWheel:
            return EventSortType::FortuneWheel;
        default:
            return Permanent(event) ? EventSortType::Permanent : EventSortType::Special;
    }
}

GradeType AsGradeType(const Event& event) {
    switch (event.VisualType) {
        case VisualType::Rare:
            return GradeType::Rare;
        case VisualType::Epic:
            return GradeType::Epic;
        case VisualType::Legendary:
            return GradeType::Legendary;
        default:
            return GradeType::Common;
    }
}

// The first recurring trigger in list order, whatever its unit, or null. AsDateAfter turns it into
// a date.
const Trigger* DynamicTrigger(const Event& event) {
    const auto found = std::ranges::find_if(event.Triggers, [](const Trigger& trigger) {
        return trigger.Type == TriggerType::RecurringHours || trigger.Type == TriggerType::RecurringDays ||
               trigger.Type == TriggerType::RecurringMinutes;
    });
    return found == event.Triggers.end() ? nullptr : &*found;
}

int AllowedActiveCount(const Event& event) {
    const Trigger* trigger = FindTrigger(event, TriggerType::ActiveCount);
    return trigger ? CompactText::ParseInt(trigger->Value) : 0;
}

std::string ActiveGroup(const Event& event) {
    const Trigger* trigger = FindTrigger(event, TriggerType::ActiveGroup);
    return trigger ? trigger->Value : std::string();
}

}

namespace TriggerExtensions {

bool Triggered(const Event& event, const TriggerContext& context) {
    if (!std::ranges::all_of(event.Triggers, [&](const Trigger& t) { return TriggeredBase(t, context); })) return false;
    const auto isOfTemplate = [&](const auto& one) { return one->TemplateId == event.TemplateId; };
    if (std::ranges::any_of(context.Active, isOfTemplate)) return false;

    // Without an ActiveGroup trigger the group is the empty string, so the event shares its limit
    // with the entries whose group is empty too.
    const std::string group = EventExtensions::ActiveGroup(event);
    const auto isInGroup = [&](const auto& one) { return one->ActiveGroup == group; };
    const auto underWay =
        std::ranges::count_if(context.Active, isInGroup) + std::ranges::count_if(context.Indices, isInGroup);
    // With a limit of 2, one active entry and one index of the group make 2, and the event must
    // wait. Without an ActiveCount trigger the limit is 0, which even a count of 0 reaches, so
    // such an event doesn't start.
    if (underWay >= EventExtensions::AllowedActiveCount(event)) return false;
    return std::ranges::none_of(context.Indices, isOfTemplate);
}

// An empty value means no limit for cups, but fails the custom, session and race conditions. Types
// that set no condition, such as ActiveCount or the recurring ones, pass, since Triggered needs a
// yes from every trigger.
bool TriggeredBase(const Trigger& trigger, const TriggerContext& context) {
    const std::string value(Engine::Trim(trigger.Value));
    switch (trigger.Type) {
        case TriggerType::CustomValue:
            return !value.empty() && context.CustomValue == value;
        case TriggerType::CupsValue:
            return value.empty() || IsInCupsRange(value, context);
        case TriggerType::SessionIndex:
            return !value.empty() && context.SessionIndex >= ParseLong(value);
        case TriggerType::RaceIndex:
            return !value.empty() && context.RaceIndex >= CompactText::ParseInt(value);
        default:
            return true;
    }
}

// A RecurringHours trigger of "6" gives six hours after the given time. Types that don't recur
// return the time unchanged.
Engine::DateTime AsDateAfter(const Trigger& trigger, Engine::DateTime at) {
    switch (trigger.Type) {
        case TriggerType::RecurringHours:
            return at + Engine::Duration::FromHours(CompactText::ParseInt(trigger.Value));
        case TriggerType::RecurringDays:
            return at + Engine::Duration::FromDays(CompactText::ParseInt(trigger.Value));
        case TriggerType::RecurringMinutes:
            return at + Engine::Duration::FromMinutes(CompactText::ParseInt(trigger.Value));
        default:
            return at;
    }
}

}

namespace EventSocketExtensions {

// The place won belongs to the step just left, so it goes back to 0 as the index moves on. The
// index isn't checked against the chain's length.
Shared<EventSocket> IncrementIndex(const EventSocket& socket) {
    return EventSocket::Builder(socket).CurrentIndex(socket.CurrentIndex + 1).WonPlace(0).Build();
}
Shared<EventSocket> View(const EventSocket& socket) {
    return EventSocket::Builder(socket).Viewed(true).Presented(true).Build();
}
Shared<EventSocket> Complete(const EventSocket& socket) {
    return EventSocket::Builder(socket).Completed(true).Build();
}
bool Dynamic(const EventSocket& socket) {
    return socket.DynamicChain.has_value();
}

}

}
