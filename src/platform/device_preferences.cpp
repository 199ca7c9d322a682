/*
 * Keeps a single store open for the folder of the current world, and opens another as soon as that
 * folder is a different one.
 */
#include "platform/device_preferences.h"

#include <memory>

#include "engine/scene/world.h"

namespace Platform {

namespace {
std::unique_ptr<Preferences> preferences;
std::filesystem::path file;
}

Preferences& DevicePreferences() {
    const std::filesystem::path wanted = Engine::World::Current().Settings().PersistentData / "preferences.json";
    if (!preferences || wanted != file) {
        preferences = std::make_unique<Preferences>(wanted);
        file = wanted;
    }
    return *preferences;
}

void ReopenDevicePreferences() {
    // The next call of DevicePreferences reads the file again.
    preferences.reset();
}

}
