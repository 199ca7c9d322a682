#pragma once

namespace Platform {

// Whether the player lets the game write down how they play. Kept on the device.
enum class Consent { NotAsked = 0, Granted = 1, Revoked = 2 };

Consent PlayerConsent();
void SetPlayerConsent(Consent consent);

}
