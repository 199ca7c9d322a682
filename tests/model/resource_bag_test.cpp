/*
 * Checks a bag of amounts by type: how entries merge, rise, fall, cover prices and are stored as
 * JSON. Text joins the items in the order the bag gives them, so the tests compare order as well
 * as amounts. Increase and Decrease return a new bag and leave their own unchanged, which lets one
 * const bag serve a whole test.
 */
#include <gtest/gtest.h>

#include "engine/core/error.h"
#include "engine/core/json.h"
#include "model/collectable.h"

namespace Tavren::Models {
namespace {

using enum CollectableType;

std::string Text(const CompositeCollectable& bag) {
    std::string text;
    for (const Collectable& item : bag)
        text += ToText(item) + " ";
    return text;
}

TEST(ResourceBag, KeepsOneAmountOfEachTypeInTheOrderOfEntry) {
    // A repeated type takes the later amount but keeps its first place: 5, then 9, gives Soft=9
    // before Hard.
    const CompositeCollectable bag{{Soft, 5}, {Hard, 1}, {Soft, 9}};
    EXPECT_EQ(Text(bag), "Soft=9 Hard=1 ");
    EXPECT_EQ(Text(bag.Increase({{Keys, 2}, {Soft, 1}})), "Soft=10 Hard=1 Keys=2 ");
    EXPECT_EQ(Text(bag.Increase(Keys, 0)), "Soft=9 Hard=1 Keys=0 ");
    EXPECT_EQ(Text(bag.Increase(Soft, -30)), "Soft=-21 Hard=1 ");
    // Decrease by a list stops at zero (9 - 150 gives 0) and adds no Tickets, while Increase by
    // -30 above goes down to -21.
    EXPECT_EQ(Text(bag.Decrease({{Soft, 150}, {Tickets, 5}})), "Soft=0 Hard=1 ");
    EXPECT_EQ(Text(bag), "Soft=9 Hard=1 ");
}

TEST(ResourceBag, CoversPrices) {
    const CompositeCollectable bag{{Soft, 100}};
    EXPECT_TRUE(bag.Enough({}));
    EXPECT_TRUE(bag.Enough({{Hard, 0}, {Soft, 100}}));
    EXPECT_FALSE(bag.Enough({{Soft, 101}}));
    EXPECT_FALSE(bag.Enough({{Hard, 1}}));
    EXPECT_EQ(bag.Diff({{Soft, 130}}, Soft), 30);
    EXPECT_EQ(bag.Diff({}, Keys), 0);
    EXPECT_THROW((void)(Collectable{Soft, 5} < Collectable{Hard, 5}), Engine::InvalidOperationException);
}

TEST(ResourceBag, AmountsStopAtTheirLimits) {
    EXPECT_EQ(CompositeCollectable({{Soft, INT32_MAX}}).Increase(Soft, 1).Safe(Soft), INT32_MAX);
    EXPECT_EQ(CompositeCollectable({{Soft, INT32_MIN}}).Increase(Soft, -1).Safe(Soft), INT32_MIN);
    // INT32_MIN has no positive counterpart in 32 bits, so it can't simply be negated and added.
    EXPECT_EQ(CompositeCollectable({{Soft, INT32_MAX}}).Decrease(Soft, INT32_MIN).Safe(Soft), INT32_MAX);
    EXPECT_EQ(CompositeCollectable({{Soft, INT32_MIN}}).Diff({{Soft, INT32_MAX}}, Soft), INT32_MAX);
    EXPECT_EQ((Collectable{Soft, INT32_MIN} - Collectable{Soft, 1}).Amount, INT32_MIN);
}

TEST(ResourceBag, IsStoredByTheNamesOfItsTypes) {
    const CompositeCollectable bag{{SimpleDice, 3}, {Soft, 0}};
    const std::string text = Engine::ToJson(bag);
    EXPECT_EQ(text,
              R"({"collectables":{"SimpleDice":{"type":"simple_dice","amount":3},"Soft":{"type":"soft","amount":0}}})");
    EXPECT_EQ(Text(Engine::FromJson<CompositeCollectable>(text)), "SimpleDice=3 Soft=0 ");
    EXPECT_EQ(Text(Engine::FromJson<CompositeCollectable>(R"({"collectables":{"Hard":{"amount":2}}})")), "Hard=2 ");
    // The second entry's key and type disagree, so its 7 reaches neither Soft nor Hard.
    EXPECT_EQ(Text(Engine::FromJson<CompositeCollectable>(
                  R"({"collectables":{"Hard":{"amount":2},"Soft":{"type":"hard","amount":7}}})")),
              "Hard=2 ");
}

}
}
