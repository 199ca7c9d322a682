/*
 * Hands collision sparks round a fixed list of particle systems, moving the chosen one to the
 * point of contact and under the given parent.
 */
#include "race_engine/view/vfx_manager.h"

#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(VFX_Manager)

using namespace Engine;

VFX_Manager::VFX_Manager() = default;
VFX_Manager::~VFX_Manager() = default;

void VFX_Manager::PlayCarCollisionPS(SceneObject& parent, Vector3 position) {
    if (carCollision_PSs.empty() || std::exchange(_lastFrame, Time::Frame()) == Time::Frame()) return;
    Particles& sparks = *carCollision_PSs[_next];
    // The turn passes on before the check, so one that isn't alive can't hold up the others.
    _next = (_next + 1) % carCollision_PSs.size();
    if (!sparks.IsAlive()) return;
    sparks.Object().SetParent(&parent);
    sparks.Object().SetPosition(position);
    sparks.Play();
}

}
