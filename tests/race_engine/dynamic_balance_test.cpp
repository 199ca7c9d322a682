/*
 * Checks the speed correction for a car that arrives later or earlier than planned.
 */
#include "race_engine/driving/dynamic_balance.h"

#include <gtest/gtest.h>

namespace Tumble {
namespace {

TEST(DynamicBalance, PushesLateCarsAndHoldsEarlyOnes) {
    const DynamicBalanceParams params{.BuffAmount = 2.0f, .DeBuffAmount = 3.0f};
    // Half a second late gives 0.5 * 2 = 1, half a second early -0.5 * 3 = -1.5. Small delays give
    // 0, and large ones stop at the full amounts.
    const std::pair<float, float> cases[] = {{0.5f, 1.0f},   {-0.5f, -1.5f}, {0.1f, 0.0f},
                                             {-0.15f, 0.0f}, {4.0f, 2.0f},   {-9.0f, -3.0f}};
    for (const auto& [delay, correction] : cases)
        EXPECT_NEAR(params.CorrectionFor(10.0f + delay, 10.0f), correction, 1e-5f) << delay;
}

}
}
