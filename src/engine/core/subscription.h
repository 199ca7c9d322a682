#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace Engine {

class Lifetime;
template <class T>
class Stream;

// Something that goes on until it is ended: a subscription, a timer, a listener. The handle can be dropped; what it
// stands for then goes on until whatever it was bound to ends it.
class Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::function<void()> onEnd);

    bool IsActive() const;
    void Dispose() const;

    // Ends with that life, at once when it is already over. Can be said more than once: the first end counts.
    const Subscription& Until(Lifetime& life) const;
    // Ends with the life of an object, a behaviour or whatever else has a Life().
    template <class Living>
        requires requires(Living& living) { living.Life(); }
    const Subscription& Until(Living& living) const {
        return Until(living.Life());
    }
    // Ends when the other stream gives its next value.
    template <class T>
    const Subscription& Until(Stream<T>& other) const;

private:
    struct State {
        bool IsActive = true;
        std::function<void()> OnEnd;
    };
    std::shared_ptr<State> _state;
};

// What subscriptions are bound to: the life of an object, the time until it is disabled, a group that is cleared.
class Lifetime {
public:
    Lifetime() = default;
    Lifetime(const Lifetime&) = delete;
    Lifetime& operator=(const Lifetime&) = delete;
    ~Lifetime() { End(); }

    void Bind(const Subscription& subscription);
    // Ends what is bound, in the order of binding, and goes on living.
    void Clear();
    // Ends for good: whatever is bound later ends at once.
    void End();

private:
    std::vector<Subscription> _bound;
    std::size_t _pruneAt = 16;
    bool _isOver = false;
};

// Holds one subscription; a new one ends the one before.
class SubscriptionSlot {
public:
    SubscriptionSlot() = default;
    SubscriptionSlot(const SubscriptionSlot&) = delete;
    SubscriptionSlot& operator=(const SubscriptionSlot&) = delete;
    SubscriptionSlot& operator=(Subscription next) {
        std::exchange(_current, std::move(next)).Dispose();
        return *this;
    }
    ~SubscriptionSlot() { Clear(); }
    void Clear() { *this = Subscription(); }
    bool IsActive() const { return _current.IsActive(); }

private:
    Subscription _current;
};

}
