#include <gtest/gtest.h>

#include <numeric>

#include "framework/utils/dynamic_pool.h"
#include "framework/utils/enumerable_extensions.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Utils;
using namespace Tavren::Utils::EnumerableExtensions;

namespace {

TEST(PickRandom, DrawsOnlyWhenThereIsAChoice) {
    Random seed(7);
    EXPECT_EQ(PickRandom(std::vector<int>(), &seed), 0);
    EXPECT_EQ(PickRandom(std::vector<std::shared_ptr<int>>(), &seed), nullptr);
    EXPECT_EQ(PickRandom(std::vector{5}, &seed), 5);
    EXPECT_EQ(seed.Next(), Random(7).Next());
    const std::vector letters{'a', 'b', 'c', 'd'};
    std::string first;
    std::string second;
    Random a(11);
    Random b(11);
    for (int i = 0; i < 40; ++i) {
        first += PickRandom(letters, &a);
        second += PickRandom(letters, &b);
    }
    EXPECT_EQ(first, second);
    for (const char letter : letters)
        EXPECT_NE(first.find(letter), std::string::npos);
}

TEST(RandomElementByWeight, NeverTakesWhatWeighsNothing) {
    const std::vector weights{0, 3, 0, 1};
    int counts[4] = {};
    for (int i = 0; i < 400; ++i)
        ++counts[RandomElementByWeight(std::vector{0, 1, 2, 3}, [&](int i) { return weights[std::size_t(i)]; })];
    EXPECT_EQ(counts[0] + counts[2], 0);
    EXPECT_GT(counts[1], counts[3]);
    EXPECT_GT(counts[3], 0);
    for (const std::vector<int>& none : {std::vector<int>{}, std::vector{1, 2}}) {
        try {
            RandomElementByWeight(none, [](int) { return 0; });
            ADD_FAILURE();
        } catch (const ArgumentException& error) {
            EXPECT_EQ(error.Message(), "Collection count and weights must be greater than 0");
        }
    }
}

TEST(Shuffle, DrawsAsItIsWalked) {
    std::vector<int> numbers(20);
    std::iota(numbers.begin(), numbers.end(), 0);
    Random seed(3);
    auto shuffled = Shuffle(numbers, &seed);
    const std::vector<int> first = shuffled.ToList();
    const std::vector<int> second = shuffled.ToList();
    EXPECT_NE(first, second);
    for (std::vector<int> order : {first, second}) {
        std::sort(order.begin(), order.end());
        EXPECT_EQ(order, numbers);
    }
    Random same(3);
    EXPECT_EQ(Shuffle(numbers, &same).ToList(), first);

    // Five elements draw five numbers, however they are taken.
    Random taken(3);
    EXPECT_EQ(Shuffle(numbers, &taken).Take(5), std::vector(first.begin(), first.begin() + 5));
    Random walked(3);
    int count = 0;
    for (const int number : Shuffle(numbers, &walked)) {
        EXPECT_EQ(number, first[std::size_t(count)]);
        if (++count == 5) break;
    }
    Random drawn(3);
    for (int i = 0; i < 5; ++i)
        drawn.Between(i, 20);
    const std::uint32_t next = drawn.Next();
    EXPECT_EQ(taken.Next(), next);
    EXPECT_EQ(walked.Next(), next);
    EXPECT_TRUE(Shuffle(std::vector<int>()).ToList().empty());
}

TEST(Replace, NeedsExactlyOne) {
    std::vector list{1, 2, 3, 2};
    Replace(list, 3, 7);
    EXPECT_EQ(list, (std::vector{1, 2, 7, 2}));
    EXPECT_THROW(Replace(list, 2, 8), InvalidOperationException);
    EXPECT_THROW(Replace(list, 9, 8), ArgumentOutOfRangeException);
    EXPECT_EQ(list, (std::vector{1, 2, 7, 2}));
}

TEST(WithIndex, CountsFromZero) {
    std::vector<std::string> words{"a", "b"};
    for (auto&& [word, index] : WithIndex(words))
        word += std::to_string(index);
    EXPECT_EQ(words, (std::vector<std::string>{"a0", "b1"}));
}

struct Cell : Behaviour {};
BEHAVIOUR(Cell)

TEST(DynamicPool, ReusesWhatIsSwitchedOff) {
    TestWorld world;
    const std::unique_ptr<Template> source = Templates::Parse("<Cell/>");
    const Ref<SceneObject> parent = SceneObject::Create("parent");
    DynamicPool<Cell> pool(source.get(), *parent, 2);
    const Ref<Cell> first = pool.Rent();
    const Ref<Cell> second = pool.Rent();
    EXPECT_EQ(first->Object().Parent(), &*parent);
    EXPECT_THROW(pool.Rent(), ArgumentOutOfRangeException);
    pool.Release(*second);
    EXPECT_FALSE(second->Object().ActiveSelf());
    EXPECT_EQ(pool.Rent(), second);
    first->Object().SetActive(false);  // whoever does it
    EXPECT_EQ(pool.Rent(), first);
    EXPECT_TRUE(first->Object().ActiveSelf());
    pool.Dispose();
    world.Frames(1);
    EXPECT_FALSE(first);
    EXPECT_TRUE(pool.Pool().empty());
    EXPECT_TRUE(pool.Rent());
}

}
