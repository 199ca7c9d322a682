#pragma once

#include "engine/stage/particles.h"

namespace Tumble {

// Sparks where cars touch, at most once a frame.
class VFX_Manager final : public Engine::Behaviour {
public:
    VFX_Manager();
    ~VFX_Manager() override;
    void PlayCarCollisionPS(Engine::SceneObject& parent, Engine::Vector3 position);

private:
    LIST_FIELD(Engine::Particles, carCollision_PSs);  // take turns
    std::size_t _next = 0;
    std::int64_t _lastFrame = -1;
};

}
