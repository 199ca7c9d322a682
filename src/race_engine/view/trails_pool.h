#pragma once

#include "engine/scene/pool.h"
#include "engine/stage/trail.h"

namespace Tumble {

// The marks that wheels leave. Used ones wait for the next wheel, also for one of the next race.
class TrailsPool final : public Engine::Behaviour {
public:
    TrailsPool();
    ~TrailsPool() override;

    // Active, at the top of the active scene unless a parent is named.
    Engine::Ref<Engine::Trail> Rent(Engine::SceneObject* parent = nullptr);
    // Once for each rent; more often changes nothing.
    void Return(Engine::Trail& trail);
    std::size_t IdleCount() const { return _pool.IdleCount(); }

private:
    void OnWake() override;

    TEMPLATE_FIELD(Engine::Trail, _trail);
    FIELD(Engine::SceneObject, _poolParent);  // idle trails wait here
    Engine::ObjectPool<Engine::Trail> _pool;
};

}
