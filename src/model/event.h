#pragma once

#include "model/car.h"
#include "model/progress.h"

namespace Tavren::Models {

enum class TriggerType {
    CustomValue,     // a text that the refresh has to name
    CupsValue,       // "100", or a range: "100-200"
    SessionIndex,    // starts of the game
    RaceIndex,       // ordinary races
    RecurringHours,  // after its end, the event may come back that much later
    RecurringDays,
    RecurringMinutes,
    ActiveCount,  // how many events of the group may be under way together
    ActiveGroup
};
ENUM_NAMES(TriggerType, CustomValue, CupsValue, SessionIndex, RaceIndex, RecurringHours, RecurringDays,
           RecurringMinutes, ActiveCount, ActiveGroup)

// The kind of an event, and how it looks. What follows from it for the rules is said below.
enum class VisualType {
    Common,  // ordinary events, by grade
    Rare,
    Epic,
    Legendary,
    Daily,
    Dice,
    FortuneWheel,
    Experience  // only in old documents
};
ENUM_NAMES(VisualType, Common, Rare, Epic, Legendary, Daily, Dice, FortuneWheel, Experience)

// Its races are new each day.
constexpr bool IsDaily(VisualType event) {
    return event == VisualType::Daily;
}
// Nothing is raced: dice are thrown on a board.
constexpr bool IsBoard(VisualType event) {
    return event == VisualType::Dice;
}
// A race that is passed brings a spin of the wheel in place of its reward.
constexpr bool EndsWithWheel(VisualType event) {
    return event == VisualType::FortuneWheel;
}
// What may be won comes in no order.
constexpr bool PaysByLuck(VisualType event) {
    return IsBoard(event) || EndsWithWheel(event);
}

// Sections of the events tab.
enum class EventSortType { LuckyRide, FortuneWheel, Daily, Special, Permanent };
ENUM_NAMES(EventSortType, LuckyRide, FortuneWheel, Daily, Special, Permanent)

enum class EventRewardType {
    Collectable,
    Box,
    Car,
    Card  // copies of some car of a grade; only shown, never paid
};
ENUM_NAMES(EventRewardType, Collectable, Box, Car, Card)

enum class OrderByType { Ascend, Random };
ENUM_NAMES(OrderByType, Ascend, Random)

enum class EventIndexType { Static, Dynamic };
ENUM_NAMES(EventIndexType, Static, Dynamic)

// One condition or property of a template.
struct Trigger {
    TriggerType Type = TriggerType::CustomValue;
    std::string Value;

    bool operator==(const Trigger&) const = default;
    static void Describe(Engine::Description<Trigger>& type);
};

// The template of an event: when it appears, how long it stays and what it is about.
struct Event final : IResearchable {  // Cups is the lower bound of the cups trigger
    std::string TemplateId;
    Models::VisualType VisualType = VisualType::Common;
    bool DisplayAsResearch = false;  // a milestone of the research road, too
    std::string LocalizationPrefix;  // of ".title", ".notes" and ".rules"
    std::vector<Trigger> Triggers;
    int DurationSeconds = 0;  // 0: permanent
    // The cars that may race in it; empty for all.
    std::vector<GradeType> AllowedGradeTypes;
    std::vector<SurfaceType> AllowedSurfaceTypes;
    std::optional<int> RequiredCarLevel;
    std::optional<int> ViewSoftValue;   // paid when the player looks at it first
    std::optional<int> RetryHardValue;  // price of racing a failed step again; none: no such offer
    std::optional<std::string> ChainId;
    std::optional<std::string> PoolId;  // in place of a chain: one is generated for each socket

    bool IsSpecial() const { return _isSpecial; }
    // Marks the highlighted event of the research road, on the template itself.
    void SetSpecial(bool isSpecial) const { _isSpecial = isSpecial; }

    static void Describe(Engine::Description<Event>& type);

private:
    mutable bool _isSpecial = false;
};

struct EventReward {
    EventRewardType Type = EventRewardType::Collectable;
    GradeType Card = GradeType::Common;
    std::optional<Models::Collectable> Collectable;
    std::optional<std::string> BoxId;
    std::optional<std::string> CarId;
    std::optional<int> Count;  // copies

    class Builder;
    static void Describe(Engine::Description<EventReward>& type);
};
BUILDER(EventReward, Type, Card, Collectable, BoxId, CarId, Count)

// One race of an event.
struct Chain {
    std::string IndexedId;    // "forestCup:2"
    std::string RewardValue;  // "box:silver", "soft:500", "carId:3"
    std::string TrackId;
    int BaseMetaScore = 0;
    int RequiredCarLevel = 0;
    float GradientFactor = 0.0f;
    int MinMetaScoreDeviation = 0;
    int MaxMetaScoreDeviation = 0;
    std::optional<int> RequiredPlace;  // the worst one that passes; none: every finish does
    std::optional<int> TargetPlace;    // that the race is worked out towards
    int RivalsCount = 0;
    // What the texts say.
    std::string Id;
    int Index = 0;  // from 0
    Shared<EventReward> Reward;

    bool IsDuel() const { return RivalsCount == 1; }
    // Reads the texts. Raises a format error for one without its colon or number.
    static Shared<Chain> Create(Chain chain);
    static void Describe(Engine::Description<Chain>& type);

private:
    void Parse();
};

struct RangeValue {
    float Min = 0.0f;
    float Max = 0.0f;
    std::optional<float> Step;  // ascending from the minimum in place of random values

    bool operator==(const RangeValue&) const = default;
    static void Describe(Engine::Description<RangeValue>& type);
};

// Generates the races of an event.
struct Pool {
    std::string Id;
    RangeValue ChainLength;
    RangeValue RivalsCount;
    std::optional<int> RequiredPlace;
    std::vector<std::string> Rewards;  // of all races but the last; empty: all pay the last one's
    std::string LastReward;
    std::vector<std::string> IncludeTracks;  // empty: those that the player has unlocked
    std::vector<std::string> ExcludeTracks;
    RangeValue BaseScaleFactors;  // added to the meta score that a race asks for
    RangeValue CarLevelFactors;   // added to the car level
    OrderByType OrderBy = OrderByType::Ascend;

    static void Describe(Engine::Description<Pool>& type);
};

struct EventsWrapper {
    List<Event> Events;
    List<Chain> Chains;
    List<Pool> Pools;

    static void Describe(Engine::Description<EventsWrapper>& type);
};

// An event that the player has.
struct EventSocket {
    std::string Id;
    std::string TemplateId;
    std::optional<std::string> ActiveGroup;  // unset, unlike the empty group, for those with a static chain
    bool Viewed = false;
    bool Presented = false;
    bool Completed = false;
    bool RulesRead = false;  // those of its races
    Models::VisualType VisualType = VisualType::Common;
    Engine::DateTime CreatedAt;
    int CurrentIndex = 0;  // of the race to drive next; the chain's length once all are passed
    int SerialNumber = 0;  // from 1, among the player's events of the template
    std::optional<std::string> StaticChainId;
    std::optional<List<Chain>> DynamicChain;  // the generated races
    std::optional<Collectable> EntryValue;    // to be paid before the failed race may be driven again
    int WonPlace = 0;                         // in a race whose wheel waits to be spun; 0: none does

    class Builder;
    static void Describe(Engine::Description<EventSocket>& type);
};
BUILDER(EventSocket, Id, TemplateId, ActiveGroup, Viewed, Presented, Completed, RulesRead, VisualType, CreatedAt,
        CurrentIndex, SerialNumber, StaticChainId, DynamicChain, EntryValue, WonPlace)

// The memory of a finished event: keeps its template away, for a time or for good.
struct EventIndex {
    EventIndexType Type = EventIndexType::Static;
    std::string TemplateId;
    Models::VisualType VisualType = VisualType::Common;
    Engine::DateTime CompletedAt;
    std::optional<std::string> ActiveGroup;
    std::optional<Engine::DateTime> ReoccursAt;

    static void Describe(Engine::Description<EventIndex>& type);
};

struct EventCounter {
    std::string TemplateId;
    int EventCount = 0;  // events started from the template so far

    bool operator==(const EventCounter&) const = default;
    static void Describe(Engine::Description<EventCounter>& type);
};

// An event with the race that is being driven.
struct EventContext {
    Shared<EventSocket> Socket;
    Shared<Models::Chain> Chain;

    static void Describe(Engine::Description<EventContext>& type);
};

// What an event's race came to.
struct EventResult {
    Shared<EventSocket> Socket;  // after the race
    bool Complete = false;
    Shared<EventReward> Reward;           // null: failed, or it paid nothing
    Shared<Models::BoxResult> BoxResult;  // the rolled box of a reward, not paid yet

    static void Describe(Engine::Description<EventResult>& type);
};

// An event that is to come.
struct EventLock {
    Shared<Models::Event> Event;
    std::optional<Engine::DateTime> ReoccursAt;

    static void Describe(Engine::Description<EventLock>& type);
};

// What triggers are tested against.
struct TriggerContext {
    int CupsValue = 0;
    std::int64_t SessionIndex = 0;
    int RaceIndex = 0;
    bool IgnoreMaxCupsValue = false;  // a cups range has no upper end
    List<EventSocket> Active;
    List<EventSocket> Collected;
    List<EventIndex> Indices;
    std::optional<std::string> CustomValue;

    class Builder;
};
BUILDER(TriggerContext, CupsValue, SessionIndex, RaceIndex, IgnoreMaxCupsValue, Active, Collected, Indices, CustomValue)

namespace ChainExtensions {
// Raises a format error for a text without a colon, and for copies of a car that are no whole number.
Shared<EventReward> TryGetReward(std::string_view text);
// At that place, from 1; 0 for a player who isn't in the result.
bool IsPassed(const Chain& step, int place);
// What tunes the race of a step.
Shared<TrackPool> AsTrackPool(const Chain& step);
}

namespace EventExtensions {
int CupsValue(const Event& event);  // raises a format error for a trigger that is no number
std::string TitleKey(const Event& event);
std::string NotesKey(const Event& event);
std::string RulesKey(const Event& event);
bool Dynamic(const Event& event);
bool Permanent(const Event& event);
EventSortType AsSortType(const Event& event);
GradeType AsGradeType(const Event& event);
const Trigger* DynamicTrigger(const Event& event);  // the recurrence, or null
int AllowedActiveCount(const Event& event);         // 0 without a trigger for it: then it never starts
std::string ActiveGroup(const Event& event);        // empty without one
}

// Trigger values that are no numbers raise a format error.
namespace TriggerExtensions {
bool Triggered(const Event& event, const TriggerContext& context);
bool TriggeredBase(const Trigger& trigger, const TriggerContext& context);
Engine::DateTime AsDateAfter(const Trigger& trigger, Engine::DateTime at);
}

namespace EventSocketExtensions {
Shared<EventSocket> IncrementIndex(const EventSocket& socket);
Shared<EventSocket> View(const EventSocket& socket);
Shared<EventSocket> Complete(const EventSocket& socket);
bool Dynamic(const EventSocket& socket);
}

}
