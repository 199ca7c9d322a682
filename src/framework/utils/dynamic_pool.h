#pragma once

#include <limits>
#include <vector>

#include "engine/core/error.h"
#include "engine/scene/template.h"

namespace Tavren::Utils {

// Views of a screen that are made from one template and used again. A view is free exactly while its own object is
// switched off, whoever did that.
template <class T>
class DynamicPool {
public:
    DynamicPool(const Engine::Template* source, Engine::SceneObject& parent,
                int maximum = std::numeric_limits<int>::max())
        : _source(source), _parent(parent), _maximum(maximum) {}
    DynamicPool(const Engine::TemplateField<T>& source, Engine::SceneObject& parent,
                int maximum = std::numeric_limits<int>::max())
        : DynamicPool(source.Source(), parent, maximum) {}

    // The first free view, switched on, or a new one, switched on or off as its template is.
    Engine::Ref<T> Rent() {
        const std::vector<T*> pool = Pool();
        for (T* view : pool) {
            if (view->Object().ActiveSelf()) continue;
            view->Object().SetActive(true);
            return view;
        }
        if (int(pool.size()) >= _maximum) throw Engine::ArgumentOutOfRangeException();
        Engine::SceneObject* parent = _parent.Get();
        if (!parent) throw Engine::InvalidOperationException("The place for the pool's views is gone.");
        const Engine::Ref<T> view = Engine::Copy<T>(_source, parent);
        _pool.push_back(view);
        return view;
    }

    void Release(const T& view) {
        for (T* one : Pool())
            if (one == &view) one->Object().SetActive(false);
    }

    // Destroys all views; the pool can be used again.
    void Dispose() {
        for (T* view : Pool())
            view->Object().Destroy();
        _pool.clear();
    }

    // In the order of their making. Views that somebody else has destroyed are left out.
    std::vector<T*> Pool() const {
        std::vector<T*> views;
        for (const Engine::Handle<T>& view : _pool)
            if (T* alive = view.Get()) views.push_back(alive);
        return views;
    }

private:
    const Engine::Template* _source;
    Engine::Handle<Engine::SceneObject> _parent;
    int _maximum;
    std::vector<Engine::Handle<T>> _pool;
};

}
