/*
 * Works out a spin in three steps: Reward picks the winner by weight, RewardIndex picks its place
 * from the pool count alone, and SortedValues takes both and lays the other pools around that
 * winner. No state is kept between calls, so the caller carries winner and index along.
 */
#include "services/events/wheel_draw.h"

#include <algorithm>

#include "engine/core/random.h"
#include "framework/utils/enumerable_extensions.h"

namespace Tavren::Services::WheelDraw {

using namespace Models;

namespace {

constexpr int RewardIndexMin = 7;  // places from the winner to the end of the strip
constexpr int RewardIndexMax = 10;
constexpr int RewardIndexMinOffset = 3;  // the part of the strip that is seen around the winner
constexpr int RewardIndexMaxOffset = 2;

void InsertAt(List<WheelValuePool>& order, int position, Shared<WheelValuePool> pool) {
    const int index = std::clamp(position, 0, int(order.size()));
    order.insert(order.begin() + index, std::move(pool));
}

}

int RewardIndex(int poolsCount) {
    // With 14 pools this draws 4 to 7, which leaves room for the 4 places that SortedValues may
    // move a legendary pool forward.
    return std::max(0, Engine::SharedRandom::Between(poolsCount - RewardIndexMax, poolsCount - RewardIndexMin + 1));
}

Shared<WheelValuePool> Reward(const List<WheelValuePool>& pools) {
    if (pools.empty()) throw Engine::InvalidOperationException("The fortune wheel has no rewards.");
    float total = 0.0f;
    for (const Shared<WheelValuePool>& pool : pools)
        total += pool->WinRate;
    // Weights 1 and 3 give a total of 4; a draw of 0.5 makes the threshold 2, which the running
    // sum passes at the second pool.
    const float threshold = total * float(Engine::Random().Unit());
    float sum = 0.0f;
    for (const Shared<WheelValuePool>& pool : pools) {
        sum += pool->WinRate;
        if (threshold <= sum) return pool;
    }
    return pools.front();
}

List<WheelValuePool> SortedValues(const List<WheelValuePool>& pools, const Shared<WheelValuePool>& winner,
                                  int rewardIndex) {
    List<WheelValuePool> others = pools;
    if (const auto found = std::ranges::find(others, winner); found != others.end()) others.erase(found);
    others = Utils::EnumerableExtensions::Shuffle(others).ToList();
    List<WheelValuePool> order;
    List<WheelValuePool> legendary;
    for (const Shared<WheelValuePool>& pool : others)
        (pool->IsLegendary ? legendary : order).push_back(pool);

    int position = Engine::SharedRandom::Between(0, 4);
    const int margin = Engine::SharedRandom::Between(2, 4);
    for (std::size_t i = 0; i < legendary.size(); ++i) {
        if (i > 0) {
            // Spreads the rest evenly over what is left: 19 others, 3 legendary, margin 3 and
            // position 2 give steps of 7, so places 2, 9 and 16.
            const float step = float(int(others.size()) - margin - position) / float(legendary.size() - i);
            position += Engine::RoundHalfEven(double(step));
        }
        InsertAt(order, position, legendary[i]);
    }
    InsertAt(order, rewardIndex, winner);

    for (int at = rewardIndex - RewardIndexMinOffset; at <= rewardIndex + RewardIndexMaxOffset; ++at) {
        if (at < 0 || at >= int(order.size()) || at == rewardIndex || !order[std::size_t(at)]->IsLegendary) continue;
        Shared<WheelValuePool> moved = order[std::size_t(at)];
        // Taking out a pool before the winner shifts the winner down by one, and putting it back
        // before the winner undoes that, so the winner stays at rewardIndex.
        order.erase(order.begin() + at);
        // A distance of 4 lies outside the window scanned here, 3 before and 2 after.
        const int distance = winner->IsLegendary ? 4 : Engine::SharedRandom::Between(1, 3);
        InsertAt(order, at < rewardIndex ? rewardIndex - distance : rewardIndex + distance, std::move(moved));
    }
    return order;
}

}
