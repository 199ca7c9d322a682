/*
 * Checks that a latch admits one holder until its turn is released or leaves scope, and that a
 * Once begins a single time.
 */
#include "engine/core/latch.h"

#include <gtest/gtest.h>

using Engine::Latch;
using Engine::Once;

TEST(Latch, LetsOneInAtATime) {
    Latch latch;
    {
        auto first = latch.Take();
        EXPECT_TRUE(first);
        {
            const auto second = latch.Take();
            EXPECT_FALSE(second);
        }
        EXPECT_TRUE(latch.IsTaken()) << "Who was turned away has freed it.";
        first.Release();
        const auto third = latch.Take();
        EXPECT_TRUE(third);
        // first has already given up its turn, so releasing it again must not end the turn that
        // third now holds.
        first.Release();
        EXPECT_TRUE(latch.IsTaken()) << "A turn that had ended has freed it.";
    }
    EXPECT_FALSE(latch.IsTaken());
}

TEST(Once, StaysSo) {
    Once paid;
    EXPECT_TRUE(paid.Begin());
    EXPECT_FALSE(paid.Begin());
}
