/*
 * Checks the rules that decide whether a store product may be shown, first one by one and then
 * linked in a chain. A product is built from JSON with the requirements under test, a filter gets
 * the player's state or the time through its constructor, and Apply compares the two. Times are
 * counted from one fixed noon, so no result depends on the real clock.
 */
#include "services/store/filters.h"

#include <gmock/gmock.h>

#include "engine/core/json.h"
#include "model/store.h"
#include "support/test_services.h"

namespace Lumo {
namespace {

const Engine::DateTime noon = Engine::DateTime::Of(2026, 3, 10, 12);

// A product "pack" with these requirements, as JSON.
Product Pack(const std::string& requirements, const char* tags = R"(["Shop", "offer"])") {
    return Engine::FromJson<Product>(R"({"productId": "pack", "active": true, "tags": )" + std::string(tags) +
                                     R"(, "requirements": [)" + requirements + "]}");
}

// The hours count back from noon, so a negative number puts the purchase in the future. The order
// given is kept, which lets a case put an old purchase before a recent one.
std::vector<PurchasePtr> Bought(std::initializer_list<std::pair<const char*, double>> hoursAgo) {
    std::vector<PurchasePtr> purchases;
    for (const auto& [productId, hours] : hoursAgo)
        purchases.push_back(
            std::make_shared<const Purchase>(Purchase{productId, noon - Engine::Duration::FromHours(hours)}));
    return purchases;
}

TEST(Filters, JudgeByTheFirstRequirementOfTheirKind) {
    // Bought exactly 24 hours ago, the product is free again; at 23.9 hours it is not, even when a
    // purchase of 90 hours ago stands first in the list. So looking at the first purchase found
    // isn't enough.
    const char* const day = R"({"type": "rollback_hours", "value": "24"})";
    // Together these make a cycle of 7 days: 2 days on, 5 days off. Day 1.9 passes, 2 and 6.9
    // don't, and 7 opens the next round. A time before the start, as in at(-1), falls in no round.
    const char* const window = R"({"type": "duration_days", "value": "2"}, {"type": "recurring_days", "value": "5"})";
    const auto at = [](double days) { return DurationFilter(noon + Engine::Duration::FromDays(days), noon); };
    const auto on = [](int d, int h, int m = 0) { return DateFilter(Engine::DateTime::Of(2026, 3, d, h, m)); };
    // Both ends belong to the span: noon passes on either day, while a minute before the first or
    // after the last doesn't.
    const std::string march =
        R"({"type": "start_date", "value": "2026-03-10T12:00:00"}, {"type": "end_date", "value": "2026-03-11T12:00:00"})";
    struct Answer {
        bool Passes;
        unsigned Line;
    };
    // A default argument is evaluated where the call is written, so "where" holds the line of the
    // case and not of this lambda. A failure in the loop below can then name its case.
    const auto passes = [](const IFilter& filter, const std::string& requirements,
                           std::source_location where = std::source_location::current()) {
        return Answer{filter.Apply(Pack(requirements)), where.line()};
    };
    // The answers are worked out while the table is built. With two requirements of one kind the
    // first counts: a hard value of 10 passes although 99 follows. Without a requirement of its
    // kind, SessionFilter passes but FreeFilter refuses. Stock counts purchases of the same
    // product, so "other" takes nothing from a limit of 2. Product ids must match in case, whereas
    // tags needn't.
    const std::pair<Answer, bool> cases[] = {
        {passes(SessionFilter(1), R"({"type": "session", "value": "1"})"), true},
        {passes(SessionFilter(2), R"({"type": "session", "value": "1"}, {"type": "session", "value": "9"})"), false},
        {passes(SessionFilter(900), ""), true},
        {passes(LevelFilter(0), R"({"type": "level", "value": "0"})"), true},
        {passes(LevelFilter(1), R"({"type": "level", "value": "0"})"), false},
        {passes(on(10, 12), march), true},
        {passes(on(10, 11, 59), march), false},
        {passes(on(11, 12), march), true},
        {passes(on(11, 12, 1), march), false},
        {passes(StockLimitFilter(Bought({{"pack", 1}, {"other", 1}})), R"({"type": "stock_limit", "value": "2"})"),
         true},
        {passes(StockLimitFilter(Bought({{"pack", 1}, {"pack", 9}})), R"({"type": "stock_limit", "value": "2"})"),
         false},
        {passes(StockLimitFilter({}), R"({"type": "stock_limit", "value": "0"})"), false},
        {passes(DependencyFilter(Bought({{"first", 1}})), R"({"type": "dependency", "value": "first"})"), true},
        {passes(DependencyFilter(Bought({{"First", 1}})), R"({"type": "dependency", "value": "first"})"), false},
        {passes(RollbackFilter(Bought({{"pack", 24}, {"pack", 90}}), noon), day), true},
        {passes(RollbackFilter(Bought({{"pack", 90}, {"pack", 23.9}}), noon), day), false},
        {passes(RollbackFilter(Bought({{"pack", 0}}), noon), R"({"type": "rollback", "value": "24"})"), true},
        {passes(RollbackFilter(Bought({{"pack", -1}}), noon), ""), true},  // the clock was moved back
        {passes(at(1.9), window), true},
        {passes(at(2), window), false},
        {passes(at(6.9), window), false},
        {passes(at(7), window), true},
        {passes(at(-1), window), false},
        {passes(at(1.9), R"({"type": "duration_days", "value": "2"})"), true},
        {passes(at(7), R"({"type": "duration_days", "value": "2"})"), false},
        {passes(at(7), R"({"type": "recurring_days", "value": "2"})"), true},
        {passes(at(0), R"({"type": "duration_days", "value": "0"}, {"type": "recurring_days", "value": "0"})"), false},
        {passes(HardValueFilter(10), R"({"type": "hard_value", "value": "10"}, {"type": "hard_value", "value": "99"})"),
         true},
        {passes(SoftValueFilter(9), R"({"type": "soft_value", "value": "10"})"), false},
        {passes(AdsFilter(), R"({"type": "ads"})"), true},
        {passes(FreeFilter(), ""), false},
        {passes(ConsumableFilter(), R"({"type": "non_consumable"})"), false},
        {passes(TagsFilter({"shop", "OFFER"}), ""), true},
        {passes(TagsFilter({"shop", "hard"}), ""), false},
    };
    for (const auto& [answer, isExpected] : cases)
        EXPECT_EQ(answer.Passes, isExpected) << "the case in line " << answer.Line;
    EXPECT_FALSE(TagsFilter({"shop"}).Apply(Pack("", "[]")));
    // These stand outside the table because they give no answer: a value that can't be read, or is
    // absent, throws instead of passing or refusing.
    EXPECT_THROW(passes(LevelFilter(0), R"({"type": "level", "value": "soon"})"), Engine::FormatException);
    EXPECT_THROW(passes(DateFilter(noon), R"({"type": "end_date"})"), Engine::FormatException);
}

TEST(Filters, AreChainedAndChanged) {
    TestLogger logger;
    const auto chain = CompositeFilter::Builder()
                           .Enable(ActiveFilter())
                           .Enable(RollbackFilter(Bought({{"pack", 1}}), noon))
                           .Enable(EmptyFilter())
                           .Verbose(logger)
                           .Build();
    const Product pack = Pack(R"({"type": "rollback_days", "value": "1"})");
    EXPECT_FALSE(chain->Apply(pack));
    // The new builder starts from the chain's filters and removes one by its type. The chain it
    // was copied from must stay as it was, which the next call checks.
    EXPECT_TRUE(CompositeFilter::Builder(*chain).Disable<RollbackFilter>().Build()->Apply(pack));
    EXPECT_FALSE(chain->Apply(pack));
    // A chain stops at the first refusal, so EmptyFilter is missing from the first and third
    // lines. The second line shows that the changed copy has kept the logger.
    EXPECT_THAT(logger.Lines,
                testing::ElementsAre("Verbose: [CompositeFilter]: pack (ActiveFilter: True, RollbackFilter: False)",
                                     "Verbose: [CompositeFilter]: pack (ActiveFilter: True, EmptyFilter: True)",
                                     "Verbose: [CompositeFilter]: pack (ActiveFilter: True, RollbackFilter: False)"));
}

}
}
