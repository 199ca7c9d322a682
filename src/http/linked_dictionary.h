#pragma once

#include <list>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/error.h"

namespace Webbo {

// A map in the order of use: what was read or added last stands last. Looking something up takes the same time however
// much there is.
template <class K, class V>
class LinkedDictionary {
public:
    using Pair = std::pair<const K, V>;

    // Raises an argument error when the key is there already.
    V& Add(const K& key, V value) {
        if (ContainsKey(key))
            throw Engine::ArgumentException("An item with the same key has already been added.", "key");
        _policy.emplace_back(key, std::move(value));
        _nodes.emplace(key, std::prev(_policy.end()));
        return _policy.back().second;
    }
    bool Remove(const K& key) {
        const auto node = _nodes.find(key);
        if (node == _nodes.end()) return false;
        _policy.erase(node->second);
        _nodes.erase(node);
        return true;
    }
    // Null when it isn't there; else it counts as used.
    V* TryGetValue(const K& key) {
        const auto node = _nodes.find(key);
        if (node == _nodes.end()) return nullptr;
        _policy.splice(_policy.end(), _policy, node->second);
        return &node->second->second;
    }
    // The same without using it.
    const V* Peek(const K& key) const {
        const auto node = _nodes.find(key);
        return node == _nodes.end() ? nullptr : &node->second->second;
    }
    V& operator[](const K& key) {
        if (V* value = TryGetValue(key)) return *value;
        throw Engine::KeyNotFoundException("The given key was not present in the dictionary.");
    }
    bool ContainsKey(const K& key) const { return _nodes.contains(key); }
    std::size_t Count() const { return _nodes.size(); }
    void Clear() {
        _nodes.clear();
        _policy.clear();
    }
    std::vector<K> Keys() const {
        std::vector<K> keys;
        for (const Pair& pair : _policy)
            keys.push_back(pair.first);
        return keys;
    }
    // Least recently used first.
    auto begin() const { return _policy.begin(); }
    auto end() const { return _policy.end(); }

private:
    std::list<Pair> _policy;
    std::unordered_map<K, typename std::list<Pair>::iterator> _nodes;
};

}
