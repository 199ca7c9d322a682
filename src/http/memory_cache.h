#pragma once

#include <functional>
#include <mutex>
#include <string>

#include "engine/core/any.h"
#include "http/linked_dictionary.h"

namespace Webbo {

// Mapped results by key, a bounded number of them, each for a limited time. Safe on any thread.
class MemoryCache {
public:
    static constexpr int PutCollectDisabled = -1;
    static constexpr int CollectEveryPut = 0;

    // Hears each value that has to go, and whether its time had run out. Called under the lock.
    using OnEvictValue = std::function<void(const Engine::Any& value, bool isExpired)>;

    // Times in milliseconds. Every so many puts the expired values are thrown out; see the constants.
    MemoryCache(int size, int maxAge, int collectFrequency, OnEvictValue onEvictValue = {});

    // A value that is replaced by one of the same key isn't evicted: its reader may still use it.
    void Put(const std::string& key, Engine::Any value, int maxAge);
    void Put(const std::string& key, Engine::Any value) { Put(key, std::move(value), _maxAge); }
    // Nothing for a missing or expired value, unless there is a fallback.
    Engine::Any Get(const std::string& key, const std::function<Engine::Any()>& fallback = {});
    int Size() const { return _size; }
    std::size_t Count() const;

private:
    struct Item {
        Engine::Any Value;
        int MaxAge;
        std::int64_t CreatedAt;
        bool IsExpired() const;
    };
    void TryCollect();
    void RemoveFirst();

    mutable std::mutex _guard;
    const int _size;
    const int _maxAge;
    const int _collectFrequency;
    const OnEvictValue _onEvictValue;
    int _collectAfter;
    LinkedDictionary<std::string, Item> _items;
};

}
