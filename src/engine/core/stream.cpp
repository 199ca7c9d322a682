/*
 * Ends subscriptions and hands values to subscribers. Subscribers::Add appends an entry and
 * returns a Subscription whose end function takes it out again; Lifetime collects such handles and
 * disposes them together. Copies of a handle share one state, so ending one ends them all.
 * Handlers may subscribe, end subscriptions or start a nested delivery while Deliver runs, hence
 * removal is put off until the outermost delivery is over.
 */
#include "engine/core/stream.h"

namespace Engine {

Subscription::Subscription(std::function<void()> onEnd) : _state(std::make_shared<State>(true, std::move(onEnd))) {}

bool Subscription::IsActive() const {
    return _state && _state->IsActive;
}

void Subscription::Dispose() const {
    if (!IsActive()) return;
    const auto state = _state;
    // Flag and function are cleared before the call, so a nested Dispose returns at once; the
    // local state survives even if the call destroys this handle.
    state->IsActive = false;
    const std::function<void()> end = std::move(state->OnEnd);
    state->OnEnd = nullptr;
    if (end) end();
}

const Subscription& Subscription::Until(Lifetime& life) const {
    life.Bind(*this);
    return *this;
}

void Lifetime::Bind(const Subscription& subscription) {
    if (!subscription.IsActive()) return;
    if (_isOver) return subscription.Dispose();
    // Ended handles pile up until this threshold: with 16 bound and 10 still active, the next
    // pruning comes at 20; with 3 active it stays at 16.
    if (_bound.size() >= _pruneAt) {
        std::erase_if(_bound, [](const Subscription& one) { return !one.IsActive(); });
        _pruneAt = std::max<std::size_t>(16, _bound.size() * 2);
    }
    _bound.push_back(subscription);
}

void Lifetime::Clear() {
    const std::vector<Subscription> bound = std::exchange(_bound, {});
    for (const Subscription& subscription : bound)
        subscription.Dispose();
}

void Lifetime::End() {
    _isOver = true;
    Clear();
}

namespace Detail {

void CallSafely(const Subscribers::Hear& hear, const void* value, std::source_location where) {
    try {
        hear(value);
    } catch (...) {
        ReportUnhandled(std::current_exception(), where);
    }
}

Subscription Subscribers::Add(Hear hear, std::source_location where) {
    const auto entry = std::make_shared<Entry>(std::move(hear), where, _list->NextJoin++);
    _list->Entries.push_back(entry);
    // Only the list owns entries: a handler may hold its own subscription.
    return Subscription([own = std::weak_ptr(entry), weak = std::weak_ptr(_list)] {
        const auto entry = own.lock();
        const auto list = weak.lock();
        if (!entry || !list) return;
        entry->IsActive = false;
        if (list->Delivering > 0) {
            list->HasGaps = true;
        } else {
            std::erase(list->Entries, entry);
        }
    });
}

void Subscribers::Deliver(const void* value, std::uint64_t joinedBefore) {
    const auto list = _list;
    // Whoever joins during the delivery is appended past this count, and nothing is erased while
    // Delivering is above zero, so the indexes stay valid.
    const std::size_t present = list->Entries.size();
    ++list->Delivering;
    for (std::size_t i = 0; i < present; ++i) {
        const std::shared_ptr<Entry> entry = list->Entries[i];
        if (entry->IsActive && entry->Joined < joinedBefore) CallSafely(entry->Call, value, entry->Where);
    }
    if (--list->Delivering == 0 && list->HasGaps) {
        list->HasGaps = false;
        // What their handlers hold may end other subscriptions, so they go when the list is whole again.
        std::vector<std::shared_ptr<Entry>> gone;
        std::ranges::copy_if(list->Entries, std::back_inserter(gone),
                             [](const auto& entry) { return !entry->IsActive; });
        std::erase_if(list->Entries, [](const auto& entry) { return !entry->IsActive; });
    }
}

bool Subscribers::IsEmpty() const {
    return std::ranges::none_of(_list->Entries, [](const auto& entry) { return entry->IsActive; });
}

}

}
