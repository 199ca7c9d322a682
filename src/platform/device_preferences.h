#pragma once

#include "platform/preferences.h"

namespace Platform {

// The entries of whoever plays in the current world: preferences.json in its folder.
Preferences& DevicePreferences();
// Forgets what isn't saved, as the end of the program does.
void ReopenDevicePreferences();

}
