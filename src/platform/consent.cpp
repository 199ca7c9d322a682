/*
 * Stores the consent as its enum number in the device preferences and saves at once; renumbering
 * would change stored answers.
 */
#include "platform/consent.h"

#include "platform/device_preferences.h"

namespace Platform {

namespace {
const std::string consentKey = "platform.consent";
}

Consent PlayerConsent() {
    return Consent(DevicePreferences().GetInteger(consentKey));
}

void SetPlayerConsent(Consent consent) {
    DevicePreferences().SetInteger(consentKey, int(consent));
    DevicePreferences().Save();
}

}
