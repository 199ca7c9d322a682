/*
 * Checks how research, rank and league records are read and searched, how activities keep time,
 * and which triggers let an event start. Activity methods return a changed copy and leave the
 * activity they are called on as it was, so one object can serve several checks. Moments are
 * passed in as arguments and not read from a clock, which makes the expected times exact. For
 * triggers, TriggeredBase judges a single condition against the numbers of a context, while
 * Triggered judges a whole event and also looks at the events already active or indexed.
 */
#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "model/activity.h"
#include "model/box_result.h"
#include "model/event.h"

namespace Tavren::Models {
namespace {

using Engine::DateTime;
using Engine::Duration;

TEST(ProgressRecords, ResearchesAreFoundByIdAndSubject) {
    // When both lists are there, the one under research replaces the one under researches, so the
    // entry named old is gone and three remain. An id or subject that occurs twice finds the later
    // entry: r1 gives the box at index 1, and fox gives the track at index 2.
    const auto progress = Engine::FromJson<ProgressWrapper>(
        R"({"researches":[{"researchId":"old","subjectValue":"old"}],)"
        R"("research":[{"researchId":"r1","subjectValue":"fox"},{"researchId":"r1","researchType":"box","subjectValue":"b"},)"
        R"({"researchId":"r2","researchType":"track","subjectValue":"fox"}]})");
    EXPECT_EQ(progress.Researches.size(), 3);
    EXPECT_EQ(progress.FetchResearchById("r1"), progress.Researches[1]);
    EXPECT_EQ(progress.FetchResearchBySubjectValue("fox"), progress.Researches[2]);
    EXPECT_FALSE(progress.FetchResearchById("R1"));
    // The first r1 names no type and counts as a car.
    EXPECT_EQ(progress.ResearchesByType(ResearchType::Car).size(), 1);
    // Whatever name the list was read under, it is written as researches.
    EXPECT_NE(Engine::ToJson(progress).find(R"("researches":[{"researchId":"r1")"), std::string::npos);
    // The first text lacks the subject and the second the id; neither has a default.
    for (const char* broken : {R"({"researches":[{"researchId":"r1"}]})", R"({"researches":[{"subjectValue":"fox"}]})"})
        EXPECT_THROW(Engine::FromJson<ProgressWrapper>(broken), Engine::FormatException);
}

TEST(ProgressRecords, EveryResearchUnlocksSomething) {
    const auto unlocked = [](ResearchType type, const char* subject) {
        const Shared<IUnlockable> one = ProgressExtensions::AsDefaultUnlockable({"r", type, subject});
        return Engine::ToJson(one);
    };
    // The space before fox stays: the subject isn't trimmed on its way to the car id.
    EXPECT_EQ(unlocked(ResearchType::Car, " fox"), R"({"researchId":"r","type":"car","carId":" fox"})");
    EXPECT_EQ(unlocked(ResearchType::Track, "lake"), R"({"researchId":"r","type":"track","trackId":"lake"})");
    EXPECT_EQ(unlocked(ResearchType::Box, "b"), R"({"researchId":"r","type":"box","boxId":"b"})");
    // A collectable's subject is split at the dot into type and amount. Text that can't be split
    // that way, like the x below, leaves the collectable out instead of throwing.
    EXPECT_EQ(unlocked(ResearchType::Collectable, "Soft.5"),
              R"({"researchId":"r","type":"collectable","collectable":{"type":"soft","amount":5}})");
    EXPECT_EQ(unlocked(ResearchType::Collectable, "x"), R"({"researchId":"r","type":"collectable"})");
    // A number outside the named types throws and doesn't fall back to one of them.
    EXPECT_THROW(unlocked(ResearchType(9), "x"), Engine::ArgumentException);

    const auto track = Share(Research{"t", ResearchType::Track, "lake"});
    const auto box = Share(Research{"b", ResearchType::Box, "b"});
    Rank rank;
    rank.Researches = {track};
    // A track alone leaves nothing to show for the rank, and with a box beside it the box is
    // chosen, although the track comes first.
    EXPECT_FALSE(RankExtensions::Filtered(Share(rank)));
    rank.Researches = {track, box};
    EXPECT_EQ(RankExtensions::Filtered(Share(rank)), box);
    EXPECT_EQ(ProgressExtensions::RenderType(&rank), ResearchRenderType::Rank);
    // The temporary lives until the end of the full expression, so the raw pointer is valid during
    // the call.
    EXPECT_EQ(ProgressExtensions::RenderType(std::make_unique<Banner>().get()), ResearchRenderType::None);
    EXPECT_EQ(ProgressExtensions::RenderType(nullptr), ResearchRenderType::None);
}

TEST(ProgressRecords, RanksAndLeaguesNameTheirCars) {
    // The same cars come as one text and as a list. The text wins, and the empty part between its
    // two commas is kept as an empty id, so positions don't shift.
    const auto league = Engine::FromJson<League>(R"({"unlocksCars":"a,,b","UnlocksCars":["c"]})");
    EXPECT_EQ(league.UnlocksCars, (std::vector<std::string>{"a", "", "b"}));
    // Both forms are written, and both now come from the text; the c of the list is gone.
    EXPECT_NE(Engine::ToJson(league).find(R"("unlocksCars":"a,,b","UnlocksCars":["a","","b"])"), std::string::npos);
    EXPECT_TRUE(Engine::FromJson<League>("{}").UnlocksCars.empty());

    const RankLevel rank = RankLevel::Create(3, 50, RankRenderType::Car, {"r1"}, {{"fox", "owl"}});
    EXPECT_EQ(rank.RivalsText, "fox, owl");
    EXPECT_EQ(Engine::FromJson<RankLevel>(Engine::ToJson(rank)).UnlocksRivals, rank.UnlocksRivals);
}

TEST(Activities, PausesPutTheEndOff) {
    // In minutes after the start: the activity would end at 60, is paused at 10 with 50 left, and
    // is resumed at 30. The new end is 30 + 50 = 80.
    const DateTime start = DateTime::Of(2030, 1, 1);
    const Duration hour = Duration::FromHours(1);
    const Duration minute = Duration::FromMinutes(1);
    const Shared<IActivity> active = Activity<BoxOpenRequest>::Builder()
                                         .Id("a")
                                         .State(ActivityState::Active)
                                         .CreatedAt(start)
                                         .EndsAt(start + hour)
                                         .Duration(hour)
                                         .StartDuration(hour)
                                         .Subject(Share(BoxOpenRequest()))
                                         .Build();
    const Shared<IActivity> paused = active->Pause(start + minute * 10);
    EXPECT_EQ(paused->State, ActivityState::Pause);
    // A pause leaves the end alone; only Resume moves it, since the length of the pause isn't
    // known before.
    EXPECT_EQ(paused->EndsAt, active->EndsAt);
    const Shared<IActivity> resumed = paused->Resume(start + minute * 30);
    EXPECT_EQ(resumed->State, ActivityState::Active);
    EXPECT_EQ(resumed->EndsAt, start + minute * 80);
    // The duration shrinks to what was left, while StartDuration keeps the full hour.
    EXPECT_EQ(resumed->Duration, minute * 50);
    EXPECT_EQ(resumed->StartDuration, hour);
    // Passed counts from the resumption, so this is 5 minutes and not 15.
    EXPECT_EQ(resumed->Pause(start + minute * 35)->Passed, minute * 5);

    // An end before the start gives a negative duration, which isn't raised to zero.
    EXPECT_EQ(active->Accelerate(start - minute)->Duration, -minute);
    const Shared<IActivity> completed = paused->Complete();
    EXPECT_EQ(completed->State, ActivityState::Completed);
    // Completing a paused activity keeps the 10 minutes that had passed at the pause.
    EXPECT_EQ(completed->Passed, minute * 10);
    // A cast to a reference throws if the copy is no longer of this type, so this checks both the
    // type and the subject.
    EXPECT_TRUE(dynamic_cast<const Activity<BoxOpenRequest>&>(*completed).Subject);
    EXPECT_EQ(active->State, ActivityState::Active);
}

TEST(EventRecords, TriggersDecideWhatStarts) {
    // An empty value passes for cups but not for a session, race or custom value. Both ends of a
    // cups range count: 100 is inside 100 - 200 but above 50-99. Spaces around values are ignored.
    // 4000000000 doesn't fit a signed 32-bit number and merely fails to match. RecurringDays
    // passes here even with a value that isn't a number.
    const TriggerContext context{.CupsValue = 100, .SessionIndex = 3, .RaceIndex = 20, .CustomValue = "tutorial"};
    const struct {
        TriggerType Type;
        const char* Value;
        bool Passes;
    } cases[] = {
        {TriggerType::CupsValue, " 100 ", true},
        {TriggerType::CupsValue, "101", false},
        {TriggerType::CupsValue, "", true},
        {TriggerType::CupsValue, "100 - 200", true},
        {TriggerType::CupsValue, "50-99", false},
        {TriggerType::SessionIndex, "3", true},
        {TriggerType::SessionIndex, "4000000000", false},
        {TriggerType::SessionIndex, "", false},
        {TriggerType::RaceIndex, "20", true},
        {TriggerType::RaceIndex, "", false},
        {TriggerType::CustomValue, " tutorial", true},
        {TriggerType::CustomValue, "", false},
        {TriggerType::CustomValue, "other", false},
        {TriggerType::RecurringDays, "x", true},
    };
    for (const auto& [type, value, passes] : cases)
        EXPECT_EQ(TriggerExtensions::TriggeredBase({type, value}, context), passes) << Engine::EnumText(type) << value;
    TriggerContext endless = context;
    // Without the upper limit only the 50 counts, so 100 cups now pass.
    endless.IgnoreMaxCupsValue = true;
    EXPECT_TRUE(TriggerExtensions::TriggeredBase({TriggerType::CupsValue, "50-99"}, endless));
    // A cups text that can't be read throws, whereas the oversized session number above only fails
    // to match.
    EXPECT_THROW(TriggerExtensions::TriggeredBase({TriggerType::CupsValue, "-5"}, context), Engine::FormatException);
    // Two days are added and the time of day stays.
    EXPECT_EQ(TriggerExtensions::AsDateAfter({TriggerType::RecurringDays, "2"}, DateTime::Of(2030, 1, 1, 10)),
              DateTime::Of(2030, 1, 3, 10));
}

TEST(EventRecords, AGroupHoldsOnlySoManyEvents) {
    const auto event = Engine::FromJson<Event>(
        R"({"templateId":"new","triggers":[{"type":"active_group","value":"g"},{"type":"active_count","value":"2"},)"
        R"({"type":"cups_value","value":"50-80"}]})");
    // Cups is taken from the lower end of the range 50-80.
    EXPECT_EQ(event.Cups, 50);
    const Shared<EventSocket> inGroup = EventSocket::Builder().TemplateId("a").ActiveGroup("g").Build();
    const Shared<EventSocket> withoutGroup = EventSocket::Builder().TemplateId("b").Build();
    const Shared<EventSocket> same = EventSocket::Builder().TemplateId("new").Build();
    const auto pending = Share(EventIndex{.TemplateId = "c", .ActiveGroup = "g"});
    const auto finished = Share(EventIndex{.TemplateId = "new"});
    // 60 cups lie within 50-80, so the answers below depend on the two lists alone.
    const auto starts = [&](List<EventSocket> active, List<EventIndex> indices) {
        return TriggerExtensions::Triggered(
            event, {.CupsValue = 60, .Active = std::move(active), .Indices = std::move(indices)});
    };
    // Two events are active but just one is in group g, which is below the limit of 2.
    EXPECT_TRUE(starts({inGroup, withoutGroup}, {}));
    // A pending index takes a place in the group like an active event does: one and one reach the
    // limit.
    EXPECT_FALSE(starts({inGroup}, {pending}));
    // The group is empty in this case and the next. What blocks the event is its own template,
    // found first among the active events and then among the indices.
    EXPECT_FALSE(starts({same}, {}));
    EXPECT_FALSE(starts({}, {finished}));
}

}
}
