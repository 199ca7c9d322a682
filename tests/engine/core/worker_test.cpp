/*
 * Checks that work given to Workers runs on another thread, while its result or exception reaches
 * the waiting flow on the main thread, during Drain.
 */
#include "engine/core/worker.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Engine;

namespace {

TEST(Workers, ResultsAndFailuresArriveOnTheMainThread) {
    const std::thread::id main = std::this_thread::get_id();
    std::thread::id worked, resumed;
    const auto flow = [](std::thread::id& where, std::thread::id& back) -> Task<int> {
        const int value = co_await Workers::Run([&where] {
            where = std::this_thread::get_id();
            return 42;
        });
        back = std::this_thread::get_id();
        co_return value;
    };
    const Task<int> task = flow(worked, resumed);
    const Task<> failing = Workers::Run([] { throw IoException("disk"); });
    // Even if the worker is done by now, nothing is delivered before Drain, so this doesn't depend
    // on timing.
    EXPECT_FALSE(task.IsFinished());
    Workers::Drain();
    EXPECT_EQ(task.Result(), 42);
    EXPECT_NE(worked, main);
    EXPECT_EQ(resumed, main);
    EXPECT_THROW(failing.Result(), IoException);
}

TEST(Workers, ManyAtOnce) {
    int sum = 0;
    std::vector<Task<int>> tasks;
    for (int i = 0; i < 1000; ++i)
        tasks.push_back(Workers::Run([i] { return i; }));
    Workers::Drain();
    for (const Task<int>& task : tasks)
        sum += task.Result();
    // 0 to 999 add up to 999 * 1000 / 2, so no result is lost or doubled.
    EXPECT_EQ(sum, 499500);
}

}
