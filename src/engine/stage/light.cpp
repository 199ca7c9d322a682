/*
 * Lists the sun, ambient light, sky and fog with the stage system while they are enabled, and
 * holds the shadow switch.
 */
#include "engine/stage/light.h"

#include "engine/stage/stage_system.h"

namespace Engine {

BEHAVIOUR(DirectionalLight)
BEHAVIOUR(Ambient)
BEHAVIOUR(Sky)
BEHAVIOUR(Fog)

namespace {
// Shared by all directional lights; switching it leaves their registration alone.
bool areShadowsEnabled = true;
}

void DirectionalLight::SetShadowsEnabled(bool enabled) {
    areShadowsEnabled = enabled;
}
bool DirectionalLight::ShadowsEnabled() {
    return areShadowsEnabled;
}

void DirectionalLight::OnEnable() {
    StageSystem::Current().Suns.Add(*this);
}
void DirectionalLight::OnDisable() {
    // Undoes OnEnable, so that the list doesn't go on holding a disabled light.
    StageSystem::Current().Suns.Remove(*this);
}
void Ambient::OnEnable() {
    StageSystem::Current().Ambients.Add(*this);
}
void Ambient::OnDisable() {
    StageSystem::Current().Ambients.Remove(*this);
}
void Sky::OnEnable() {
    StageSystem::Current().Skies.Add(*this);
}
void Sky::OnDisable() {
    StageSystem::Current().Skies.Remove(*this);
}
void Fog::OnEnable() {
    StageSystem::Current().Fogs.Add(*this);
}
void Fog::OnDisable() {
    StageSystem::Current().Fogs.Remove(*this);
}

}
