#pragma once

#include <deque>

#include "engine/scene/template.h"

namespace Engine {

// Copies of one template that are used again and again. Idle ones wait deactivated under the idle parent.
template <class T>
class ObjectPool {
public:
    ObjectPool() = default;
    ObjectPool(const Template* source, SceneObject* idleParent) : _source(source), _idleParent(idleParent) {}

    // An idle one or a new copy, active; it stands at the top of the active scene unless a parent is named.
    Ref<T> Rent(SceneObject* parent = nullptr) {
        while (!_idle.empty()) {
            const Ref<T> first = std::move(_idle.front());
            _idle.pop_front();
            if (!first) continue;
            ObjectOf(*first).SetParent(parent, false);
            ObjectOf(*first).SetActive(true);
            return first;
        }
        const Ref<T> made = Copy<T>(_source, parent);
        ObjectOf(*made).SetActive(true);
        return made;
    }
    // Does nothing for one that is destroyed or already idle.
    void Return(T& used) {
        const Ref<T> back(used);
        if (!back || std::ranges::find(_idle, back) != _idle.end()) return;
        ObjectOf(used).SetActive(false);
        ObjectOf(used).SetParent(_idleParent.Get(), false);
        _idle.push_back(back);
    }
    std::size_t IdleCount() const { return _idle.size(); }

private:
    static SceneObject& ObjectOf(T& target) {
        if constexpr (std::same_as<T, SceneObject>)
            return target;
        else
            return target.Object();
    }

    const Template* _source = nullptr;
    Handle<SceneObject> _idleParent;
    std::deque<Ref<T>> _idle;
};

}
