/*
 * Tells the platform by comparing the device type in the build settings, read anew at each call,
 * so at most one of the three tests is true. The switches go straight to the engine and keep no
 * state here.
 */
#include "framework/utils/rich_host.h"

#include "engine/scene/world.h"
#include "engine/stage/light.h"
#include "platform/build_settings.h"

namespace Tavren::Utils {

using Platform::DeviceType;

bool RichHost::IsAndroid() {
    return Platform::Settings().Device == DeviceType::Android;
}
bool RichHost::IsApple() {
    return Platform::Settings().Device == DeviceType::Iphone;
}
bool RichHost::IsAnyEditor() {
    return Platform::Settings().Device == DeviceType::Editor;
}

void RichHost::UnlockFpsUnsafe(bool isUnlocked) {
    Engine::Time::SetTargetFrameRate(isUnlocked ? 60 : 30);
}
void RichHost::EnableShadowsUnsafe(bool isEnabled) {
    Engine::DirectionalLight::SetShadowsEnabled(isEnabled);
}

}
