#pragma once

#include <deque>

#include "engine/core/subscription.h"
#include "engine/core/task.h"

// Values that arrive over time. Delivery is synchronous and in the order of subscribing; a subscriber's failure is
// reported and the next one still hears. Subscribers may come and go during a delivery. A stream never ends by itself,
// and the end of its owner ends nobody's subscription.
//
//   _playButton->ClickListener().Subscribe(*this, &HubBehaviour::OnPlay);            ends with *this
//   overlay->CloseListener().Subscribe([done](Unit) { done.Succeed(); }).Until(*overlay);
namespace Engine {

struct Unit {
    bool operator==(const Unit&) const = default;
};

namespace Detail {

// The part of all streams that doesn't depend on their type.
class Subscribers {
public:
    using Hear = std::function<void(const void* value)>;

    Subscribers() : _list(std::make_shared<List>()) {}
    Subscription Add(Hear hear, std::source_location where);
    // To everyone who was there when the delivery began and still is; with a limit, only to those who joined before it.
    void Deliver(const void* value, std::uint64_t joinedBefore = ~std::uint64_t(0));
    std::uint64_t NextJoin() const { return _list->NextJoin; }
    bool IsEmpty() const;

private:
    struct Entry {
        Hear Call;
        std::source_location Where;
        std::uint64_t Joined;
        bool IsActive = true;
    };
    struct List {
        std::vector<std::shared_ptr<Entry>> Entries;
        std::uint64_t NextJoin = 0;
        int Delivering = 0;
        bool HasGaps = false;
    };
    std::shared_ptr<List> _list;
};

void CallSafely(const Subscribers::Hear& hear, const void* value, std::source_location where);

// A handler takes the value or nothing and may be a flow.
template <class Handler, class T>
decltype(auto) Hand(Handler& handler, const T& value) {
    if constexpr (std::is_invocable_v<Handler&, const T&>)
        return std::invoke(handler, value);
    else
        return std::invoke(handler);
}

template <class T, class Handler>
void CallHandler(Handler& handler, const T& value, std::source_location where) {
    const auto finish = [where](auto call) {
        if constexpr (std::is_void_v<decltype(call())>)
            call();
        else if constexpr (requires { call().Detach(where); })
            call().Detach(where);
        else
            (void)call();
    };
    finish([&]() -> decltype(auto) { return Hand(handler, value); });
}

// A lambda that waits reads what it holds, and its value, again after each wait: they stay until its end, like the
// receiver's memory.
template <class Receiver, class Handler, class T>
Task<> RunFlow(Receiver& receiver, std::shared_ptr<Handler> handler, T value) {
    co_await Hand(*handler, value);
}

}

template <class T>
class Stream {
public:
    Stream() = default;
    Stream(const Stream&) = delete;
    Stream& operator=(const Stream&) = delete;
    virtual ~Stream() = default;

    // Bound to nothing but what Until names.
    template <class Handler>
        requires std::is_invocable_v<Handler&, const T&> || std::is_invocable_v<Handler&>
    Subscription Subscribe(Handler handler, std::source_location where = std::source_location::current()) {
        return SubscribeAny(
            [handler = std::move(handler), where](const void* value) mutable {
                Detail::CallHandler<T>(handler, *static_cast<const T*>(value), where);
            },
            where);
    }

    // Calls a member (or anything callable) and ends with the receiver, when that has a life.
    template <class Receiver, class Handler>
        requires std::is_class_v<Receiver>
    Subscription Subscribe(Receiver& receiver, Handler handler,
                           std::source_location where = std::source_location::current()) {
        Subscription subscription;
        if constexpr (std::is_member_function_pointer_v<Handler>) {
            if constexpr (std::is_invocable_v<Handler, Receiver&, const T&>)
                subscription =
                    Subscribe([&receiver, handler](const T& value) { return (receiver.*handler)(value); }, where);
            else
                subscription = Subscribe([&receiver, handler] { return (receiver.*handler)(); }, where);
        } else if constexpr (requires(const T& value) { Detail::Hand(handler, value).Detach(where); }) {
            subscription = Subscribe([&receiver, handler = std::make_shared<Handler>(std::move(handler))](
                                         const T& value) { return Detail::RunFlow(receiver, handler, value); },
                                     where);
        } else {
            subscription = Subscribe(std::move(handler), where);
        }
        if constexpr (requires { receiver.Life(); }) subscription.Until(receiver.Life());
        return subscription;
    }

    // The next value that arrives after this call.
    Task<T> Next() {
        struct Once {
            Completion<T> Result;
            SubscriptionSlot Slot;
        };
        auto once = std::make_shared<Once>();
        // A stream that replays gives its present values inside Subscribe; they are not the next one.
        auto armed = std::make_shared<bool>(false);
        const Task<T> result = once->Result.Task();
        Once* state = once.get();
        state->Slot = Subscribe([once = std::move(once), armed](const T& value) {
            if (!*armed) return;
            const Completion<T> arrived = once->Result;
            once->Slot.Clear();
            arrived.Succeed(value);
        });
        *armed = true;
        return result;
    }

protected:
    virtual Subscription SubscribeAny(Detail::Subscribers::Hear hear, std::source_location where) = 0;
};

template <class T>
const Subscription& Subscription::Until(Stream<T>& other) const {
    other.Next().OnFinished([ended = *this] { ended.Dispose(); });
    return *this;
}

// Replays nothing.
template <class T>
class Subject : public Stream<T> {
public:
    void Emit(const T& value) { _subscribers.Deliver(static_cast<const void*>(&value)); }
    void Emit()
        requires std::same_as<T, Unit>
    {
        Emit(Unit{});
    }
    bool HasSubscribers() const { return !_subscribers.IsEmpty(); }

protected:
    Subscription SubscribeAny(Detail::Subscribers::Hear hear, std::source_location where) override {
        return _subscribers.Add(std::move(hear), where);
    }

private:
    Detail::Subscribers _subscribers;
};

// Replays everything since the start or the last Clear.
template <class T>
class ReplaySubject : public Stream<T> {
public:
    void Emit(const T& value) {
        _history->push_back(value);
        const T copy = value;
        _subscribers.Deliver(&copy);
    }
    // Present subscribers stay; later ones hear only what comes from now on.
    void Clear() { _history = std::make_shared<std::deque<T>>(); }

protected:
    Subscription SubscribeAny(Detail::Subscribers::Hear hear, std::source_location where) override {
        const auto history = _history;
        const std::size_t present = history->size();
        const Subscription subscription = _subscribers.Add(hear, where);
        for (std::size_t i = 0; i < present && subscription.IsActive(); ++i) {
            const T value = (*history)[i];
            Detail::CallSafely(hear, &value, where);
        }
        return subscription;
    }

private:
    std::shared_ptr<std::deque<T>> _history = std::make_shared<std::deque<T>>();
    Detail::Subscribers _subscribers;
};

// A readable value that publishes every set. The value changes at once; sets made inside a delivery wait their turn, so
// that everyone hears all values in order. Who joins meanwhile hears the present value and none of those in the queue.
template <class T>
class Cell : public Stream<T> {
public:
    Cell() = default;
    explicit Cell(T value) : _value(std::move(value)) {}

    bool HasValue() const { return _value.has_value(); }
    const T& Value() const {
        if (!_value) throw InvalidOperationException("The cell has no value yet.");
        return *_value;
    }
    void Set(T value) { Publish(std::move(value)); }

protected:
    void Publish(T value) {
        _value = value;
        _queue->push_back({std::move(value), _subscribers.NextJoin()});
        if (_queue->size() > 1) return;
        // The queue outlives this cell when a subscriber destroys it.
        const auto queue = _queue;
        Detail::Subscribers subscribers = _subscribers;
        while (!queue->empty()) {
            const Queued& next = queue->front();
            subscribers.Deliver(&next.Value, next.JoinedBefore);
            queue->pop_front();
        }
    }
    Subscription SubscribeAny(Detail::Subscribers::Hear hear, std::source_location where) override {
        const std::optional<T> present = _value;
        const Subscription subscription = _subscribers.Add(hear, where);
        if (present) Detail::CallSafely(hear, &*present, where);
        return subscription;
    }

private:
    struct Queued {
        T Value;
        std::uint64_t JoinedBefore;
    };
    std::optional<T> _value;
    std::shared_ptr<std::deque<Queued>> _queue = std::make_shared<std::deque<Queued>>();
    Detail::Subscribers _subscribers;
};

// A cell that publishes only changes.
template <class T>
class Property : public Cell<T> {
public:
    using Cell<T>::Cell;
    void Set(T value) {
        if (!this->HasValue() || !(this->Value() == value)) this->Publish(std::move(value));
    }
};

}
