/*
 * Keeps values under a lock in a map ordered by use, so the first entry is the one to drop when
 * the cache is full. Put runs the periodic cleanup, makes room and stores the value with its own
 * age limit; Get passes over an expired value and leaves its removal to later puts.
 */
#include "http/memory_cache.h"

#include "engine/core/clock.h"

using namespace Engine;

namespace Webbo {

namespace {
std::int64_t UnixTime() {
    return Clock::UtcNow().UnixMilliseconds();
}
}

// With MaxAge 1000 and CreatedAt 5000, the value lives at 5999 and is expired at 6000.
bool MemoryCache::Item::IsExpired() const {
    // However the clock was changed meanwhile, a value never lives longer than it may.
    return std::abs(UnixTime() - CreatedAt) >= MaxAge;
}

MemoryCache::MemoryCache(int size, int maxAge, int collectFrequency, OnEvictValue onEvictValue)
    : _size(size),
      _maxAge(maxAge),
      _collectFrequency(collectFrequency),
      _onEvictValue(std::move(onEvictValue)),
      _collectAfter(collectFrequency) {}

std::size_t MemoryCache::Count() const {
    const std::lock_guard lock(_guard);
    return _items.Count();
}

void MemoryCache::Put(const std::string& key, Any value, int maxAge) {
    const std::lock_guard lock(_guard);
    TryCollect();
    if (int(_items.Count()) >= _size && _items.Count() > 0) RemoveFirst();
    _items.Remove(key);
    _items.Add(key, {std::move(value), maxAge, UnixTime()});
}

Any MemoryCache::Get(const std::string& key, const std::function<Any()>& fallback) {
    {
        const std::lock_guard lock(_guard);
        const Item* const item = _items.Peek(key);
        if (item && !item->IsExpired()) return _items[key].Value;
    }
    // The lock is released by now, so the fallback may use this cache itself; its value isn't
    // stored.
    return fallback ? fallback() : Any();
}

void MemoryCache::RemoveFirst() {
    const std::string key = _items.begin()->first;
    if (_onEvictValue) _onEvictValue(_items.begin()->second.Value, false);
    _items.Remove(key);
}

void MemoryCache::TryCollect() {
    if (_collectAfter == PutCollectDisabled) return;
    // With a frequency of 3 the first three puts count down to 0, the fourth collects, and then
    // every third one does.
    if (_collectAfter == 0) {
        for (const std::string& key : _items.Keys()) {
            const Item* const item = _items.Peek(key);
            if (!item->IsExpired()) continue;
            if (_onEvictValue) _onEvictValue(item->Value, true);
            _items.Remove(key);
        }
        _collectAfter = _collectFrequency;
    }
    // Stopping at 0 matters: with CollectEveryPut the counter would otherwise reach -1, which is
    // PutCollectDisabled.
    _collectAfter = std::max(_collectAfter - 1, 0);
}

}
