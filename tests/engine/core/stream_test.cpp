/*
 * Checks how values travel from a stream to its subscribers, and when a subscription ends.
 * Subjects pass on what is emitted, while cells, properties and replay subjects also give a
 * newcomer what they hold. Subscribers write to a shared log or counter, so one expected text or
 * sum proves both the order and the number of calls, even when a handler emits, subscribes,
 * disposes or destroys the stream during delivery.
 */
#include "engine/core/stream.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct Receiver {
    Lifetime Own;
    std::string Heard;
    Lifetime& Life() { return Own; }
    void OnText(const std::string& text) { Heard += text; }
    Task<> OnFlow(std::string text) {
        Heard += text;
        co_return;
    }
};

TEST(Stream, DeliversInOrderAlsoWhenNestedAndWhileSubscribersComeAndGo) {
    Subject<int> subject;
    std::string log;
    Subscription second;
    // A nested emission is delivered at once, so a2 and b2 come before the rest of 1. By then
    // second is disposed and b never hears 1. The late subscriber misses 1 as well and begins with
    // 3.
    subject.Subscribe([&](int value) {
        log += "a" + std::to_string(value);
        if (value == 1) {
            subject.Emit(2);
            second.Dispose();
            subject.Subscribe([&](int late) { log += "c" + std::to_string(late); });
        }
    });
    second = subject.Subscribe([&](int value) { log += "b" + std::to_string(value); });
    subject.Emit(1);
    subject.Emit(3);
    EXPECT_EQ(log, "a1a2b2a3c3");
}

TEST(Stream, ASubscriptionEndsWithItsReceiverOrEarlier) {
    Subject<std::string> subject;
    Subject<Unit> closed;
    auto receiver = std::make_unique<Receiver>();
    subject.Subscribe(*receiver, &Receiver::OnText);
    // Both subscriptions hear x, but closed ends this one before y, which leaves "xxy".
    subject.Subscribe(*receiver, &Receiver::OnFlow).Until(closed);
    subject.Emit("x");
    closed.Emit();
    subject.Emit("y");
    EXPECT_EQ(receiver->Heard, "xxy");
    receiver.reset();
    subject.Emit("z");
    EXPECT_FALSE(subject.HasSubscribers());

    Receiver over;
    // A receiver whose life is already over gets a subscription that was never active.
    over.Own.End();
    EXPECT_FALSE(subject.Subscribe(over, &Receiver::OnText).IsActive());
}

TEST(Stream, AFailingSubscriberIsReportedAndTheNextHears) {
    int errors = 0;
    const UnhandledHandler earlier = SetUnhandledHandler([&](const ErrorText&, const std::string&) { ++errors; });
    Subject<Unit> subject;
    int heard = 0;
    subject.Subscribe([] { throw FormatException("bad"); });
    subject.Subscribe([&] { ++heard; });
    subject.Emit();
    // The handler refers to the local errors, so it has to be replaced before the test returns.
    SetUnhandledHandler(earlier);
    EXPECT_EQ(errors, 1);
    EXPECT_EQ(heard, 1);
}

TEST(Stream, AHandlerTakesTheSubscriptionsThatItHoldsWithIt) {
    Subject<Unit> subject;
    int heard = 0;
    std::vector<Subscription> handlers;
    for (int i = 0; i < 4; ++i) {
        const auto held = std::make_shared<SubscriptionSlot>();
        // The handler owns the slot and through it a second subscription. Disposing the handler
        // while it runs must not cut that one off in this emission: 4 times 1 and 4 times 100 make
        // 404. Afterwards both are gone.
        handlers.push_back(subject.Subscribe([&, i, held] {
            ++heard;
            handlers[std::size_t(i)].Dispose();
        }));
        *held = subject.Subscribe([&heard] { heard += 100; });
    }
    subject.Emit();
    EXPECT_EQ(heard, 404);
    EXPECT_FALSE(subject.HasSubscribers());
}

TEST(Stream, CellsQueueNestedSetsAndHideTheQueueFromWhoJoins) {
    Cell<int> cell(0);
    std::string first, second, late;
    cell.Subscribe([&](int value) {
        first += std::to_string(value);
        if (value == 1) {
            // The new value can be read at once, but its delivery waits until everyone has heard
            // 1. Who joins here is given 2 on joining and not again from the queue; the second 2
            // in late comes from the last Set.
            cell.Set(2);
            EXPECT_EQ(cell.Value(), 2);
            cell.Subscribe([&](int joined) { late += std::to_string(joined); });
        }
    });
    cell.Subscribe([&](int value) { second += std::to_string(value); });
    cell.Set(1);
    cell.Set(2);
    EXPECT_EQ(first, "0122");
    EXPECT_EQ(second, "0122");
    EXPECT_EQ(late, "22");
}

TEST(Stream, PropertiesPublishOnlyChangesAndEmptyCellsReplayNothing) {
    Property<int> property(5);
    Cell<int> empty;
    std::string log;
    property.Subscribe([&](int value) { log += std::to_string(value); });
    empty.Subscribe([&](int value) { log += "e" + std::to_string(value); });
    // An equal value is silent for a property, whereas the cell below publishes 1 twice.
    property.Set(5);
    property.Set(6);
    empty.Set(1);
    empty.Set(1);
    EXPECT_EQ(log, "56e1e1");
}

TEST(Stream, ReplayCanBeCleared) {
    ReplaySubject<int> subject;
    std::string early, late;
    subject.Emit(1);
    subject.Subscribe([&](int value) { early += std::to_string(value); });
    subject.Emit(2);
    subject.Clear();
    subject.Subscribe([&](int value) { late += std::to_string(value); });
    subject.Emit(3);
    EXPECT_EQ(early, "123");
    EXPECT_EQ(late, "3");
}

TEST(Stream, NextSkipsWhatIsReplayed) {
    Cell<int> cell(1);
    const Task<int> next = cell.Next();
    // The 1 that a new subscriber would be given doesn't finish the task. The first later value,
    // 2, does, and 3 changes nothing.
    EXPECT_FALSE(next.IsFinished());
    cell.Set(2);
    cell.Set(3);
    EXPECT_EQ(next.Result(), 2);
}

TEST(Stream, ASubscriberMayDestroyTheStream) {
    auto cell = std::make_unique<Cell<int>>(0);
    int heard = 0;
    cell->Subscribe([&](int value) {
        // The cell dies inside its own Set. This closure must outlive that, as heard is reached
        // through it on the next line, and the second subscriber still hears 1: two calls for 0
        // and two for 1.
        if (value == 1) cell.reset();
        ++heard;
    });
    cell->Subscribe([&](int) { ++heard; });
    cell->Set(1);
    EXPECT_EQ(heard, 4);
}

}
