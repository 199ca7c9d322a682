/*
 * Checks how flows, that is coroutines returning a Task or a Ready, start, wait, finish and fail.
 * A flow runs inline until it awaits something pending; a Completion then finishes that from
 * outside and its waiters continue within the same call. The tests therefore need no loop or
 * thread: they call Succeed, Fail or Cancel and look at the log straight afterwards. Unhandled
 * errors and running flows are global state, which the tests concerned put back or empty.
 */
#include "engine/core/task.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

// Running goes up when a member flow begins and down when it ends, so it is 1 as long as Wait
// hangs on its signal.
struct Host final : FlowHost {
    int Running = 0;
    std::string Seen;
    void BeginFlow() override { ++Running; }
    void EndFlow() override { --Running; }

    Task<> Wait(Task<> signal) {
        co_await signal;
        Seen += "member";
    }
};

// Collects unhandled errors for as long as it lives and then puts the earlier handler back. The
// handler holds this, so the object has to stay where it was made.
struct Unhandled {
    std::vector<std::string> Errors;
    UnhandledHandler Earlier = SetUnhandledHandler(
        [this](const ErrorText& error, const std::string&) { Errors.push_back(error.Kind + ": " + error.Message); });
    ~Unhandled() { SetUnhandledHandler(Earlier); }
};

Task<int> Twice(Task<int> source) {
    co_return 2 * co_await source;
}

// The name is taken by value because the flow outlives the call that starts it. The log is a
// reference and must outlive the flow.
Task<> Note(Task<> signal, std::string& log, std::string name) {
    co_await signal;
    log += name;
}

TEST(Task, RunsInlineWhileNothingIsPending) {
    std::string order;
    // The log is a parameter and not a capture: a coroutine keeps its parameters, but reaches
    // captures through the lambda object, which may be gone when it resumes.
    const auto flow = [](std::string& log) -> Task<> {
        log += "a";
        co_await Task<>();
        log += "b" + std::to_string(co_await Twice(21));
    };
    const Task<> task = flow(order);
    order += "c";
    EXPECT_EQ(order, "ab42c");
    EXPECT_TRUE(task.IsDone());
}

// --- what never waits

template <class Flow, class Awaited>
concept CanAwait = requires(typename Flow::promise_type promise, Awaited awaited) { promise.await_transform(awaited); };
// A Ready must be finished when it is returned, so it may await another Ready but not a Task,
// which could still be pending. For the same reason a Task doesn't convert to one.
static_assert(CanAwait<Ready<int>, Ready<>>);
static_assert(!CanAwait<Ready<int>, Task<>>);
static_assert(!std::constructible_from<Ready<>, Task<>>);
static_assert(!std::constructible_from<Ready<int>, Task<int>>);

Ready<int> Half(int number) {
    if (number % 2 != 0) throw ArgumentException("odd");
    co_return number / 2;
}
// 20 gives 10 and then 5. 6 gives 3, on which the outer Half throws; the error is kept in the
// result and thrown again by Result.
Ready<int> Quarter(int number) {
    co_return co_await Half(co_await Half(number));
}

TEST(Ready, IsATaskThatHasFinishedWhenItIsReturned) {
    EXPECT_EQ(Quarter(20).Result(), 5);
    EXPECT_EQ(Twice(Quarter(20)).Result(), 10);
    EXPECT_EQ(Quarter(6).Status(), TaskStatus::Failed);
    EXPECT_THROW(Quarter(6).Result(), ArgumentException);
}

// --- what does

TEST(Task, AFinishWakesItsWaitersThereInOrder) {
    Completion<> signal;
    std::string log;
    Start(Note(signal.Task(), log, "1"));
    // Callbacks and flows share one queue, so this one runs between the two flows.
    signal.Task().OnFinished([&] { log += "2"; });
    Start(Note(signal.Task(), log, "3"));
    EXPECT_EQ(log, "");
    EXPECT_TRUE(signal.Succeed());
    EXPECT_EQ(log, "123");
    EXPECT_FALSE(signal.Succeed());
}

TEST(Task, HandsItselfToCallbacksWithoutBeingKeptByThem) {
    const auto captured = std::make_shared<int>(0);
    const auto add = [captured](const Task<int>& task) { *captured += task.Result(); };
    {
        const Completion<int> signal;
        signal.Task().OnFinished(add);
        EXPECT_TRUE(signal.Succeed(5));
        // The task has already finished, so the callback runs right away and brings the sum to 5 +
        // 5 = 10.
        signal.Task().OnFinished(add);
        // A callback that is never called must be freed with its completion too, or the use count
        // below would exceed 2.
        const Completion<int> neverFinished;
        neverFinished.Task().OnFinished(add);
    }
    EXPECT_EQ(*captured, 10);
    EXPECT_EQ(captured.use_count(), 2);  // with add
}

TEST(Task, AWokenFlowMayReplaceWhatWokeIt) {
    std::optional<Completion<int>> signal(std::in_place);
    int sum = 0;
    const auto flow = [](std::optional<Completion<int>>& source, int& total) -> Task<> {
        for (int i = 0; i < 3; ++i) {
            total += co_await source->Task();
            // This destroys the completion whose Succeed is still running further up the stack, so
            // Succeed must not touch it after waking the flow. Each round leaves a fresh one for
            // the next: 1 + 2 + 3 = 6.
            source.emplace();
        }
    };
    const Task<> task = flow(signal, sum);
    for (int i = 1; i <= 3; ++i)
        signal->Succeed(i);
    EXPECT_EQ(sum, 6);
    EXPECT_TRUE(task.IsDone());
}

TEST(Task, FailuresReachTheWaiterAndCanceledEndsSilently) {
    Unhandled unhandled;
    Completion<> signal;
    const auto failing = [](Task<> wait) -> Task<> {
        co_await wait;
        throw InvalidOperationException("boom");
    };
    const auto catching = [](Task<> inner) -> Task<std::string> {
        try {
            co_await inner;
        } catch (const Error& error) {
            co_return error.Message();
        }
        co_return "";
    };
    // The same failure takes two ways: here a waiter catches it, while the started flow below has
    // no waiter and reports it. Cancellation also leaves failing through its co_await, but is not
    // reported.
    const Task<std::string> caught = catching(failing(signal.Task()));
    Start(failing(signal.Task()));
    Completion<> canceled;
    Start(failing(canceled.Task()));
    signal.Succeed();
    canceled.Cancel();
    EXPECT_EQ(caught.Result(), "boom");
    EXPECT_EQ(unhandled.Errors, std::vector<std::string>{"InvalidOperationException: boom"});
}

TEST(Task, AFailureThatNobodyLooksAtIsReported) {
    Unhandled unhandled;
    {
        const Task<> forgotten = []() -> Task<> {
            throw FormatException("lost");
            // Never reached, but it makes the lambda a coroutine. Without it the exception would
            // leave the call itself and not be kept in the task.
            co_return;
        }();
    }
    EXPECT_EQ(unhandled.Errors.size(), 1u);
}

TEST(Task, AMemberFlowKeepsItsObject) {
    Host host;
    Completion<> signal;
    const Task<> task = host.Wait(signal.Task());
    EXPECT_EQ(host.Running, 1);
    signal.Succeed();
    EXPECT_EQ(host.Running, 0);
    EXPECT_EQ(host.Seen, "member");
}

TEST(Task, DroppingRunsGuardsOutermostFirstAndWakesNobody) {
    std::string log;
    Completion<> never;
    const auto inner = [](Task<> wait, std::string& text) -> Task<> {
        const ScopeGuard guard([&] { text += "inner "; });
        co_await wait;
        text += "wrong ";
    };
    const auto outer = [&inner](Task<> wait, std::string& text) -> Task<> {
        const ScopeGuard guard([&] { text += "outer "; });
        co_await inner(wait, text);
        text += "wrong ";
    };
    // Both flows now hang on never, the outer one through the inner. Dropping them destroys the
    // guards without resuming either, so "wrong" is never written.
    Start(outer(never.Task(), log));
    EXPECT_EQ(CountRunningFlows(), 2);
    DropAllFlows();
    EXPECT_EQ(log, "outer inner ");
    EXPECT_EQ(CountRunningFlows(), 0);
}

TEST(Task, WhenAllWaitsForEachAndThenFails) {
    Completion<> first;
    Completion<> second;
    const Task<> all = WhenAll({first.Task(), second.Task()});
    first.Fail(InvalidOperationException("first"));
    // One failure is not enough to finish: the second task is awaited first, and then the failure
    // comes out.
    EXPECT_FALSE(all.IsFinished());
    second.Succeed();
    EXPECT_THROW(all.Result(), InvalidOperationException);
}

TEST(Task, CancellationCallsEachCallbackOnce) {
    const CancellationSource source;
    int calls = 0;
    source.Token().Register([&] { ++calls; });
    const auto forget = source.Token().Register([&] { calls += 10; });
    forget();
    source.Cancel();
    source.Cancel();
    // The source is already canceled, so this callback runs at once. With the first one that makes
    // 2; the forgotten one would have added 10, and the second Cancel calls nobody.
    source.Token().Register([&] { ++calls; });
    EXPECT_EQ(calls, 2);
    EXPECT_FALSE(CancellationToken().CanBeCanceled());
    EXPECT_THROW(source.Token().ThrowIfCancellationRequested(), CanceledException);
}

}
