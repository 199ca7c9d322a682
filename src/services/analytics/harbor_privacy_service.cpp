/*
 * Answers questions about privacy and consent by passing them to the harbor service, with the
 * terms link taken from the build settings instead.
 */
#include "services/analytics/harbor_privacy_service.h"

#include "base/harbor_service.h"
#include "framework/user_service.h"
#include "platform/build_settings.h"

namespace Tavren::Services {

std::string HarborPrivacyService::PrivacyPolicyUrl() const {
    return _harborService.PrivacyPolicyLink();
}
std::string HarborPrivacyService::TermsOfServiceUrl() const {
    return Platform::Settings().TermsOfUseLink;
}
int HarborPrivacyService::GdprStatus() const {
    return _harborService.GetGdprStatus();
}
std::optional<bool> HarborPrivacyService::GdprApplicable() const {
    return _harborService.GdprApplicable();
}

void HarborPrivacyService::OpenSupportUrl() {
    const auto user = _userService.Latest();
    // Without a known user the support page still opens, with an empty id.
    _harborService.OpenSupportPage(user ? user->Id : "");
}

// The rating is ignored, so the popup is requested whatever it is.
bool HarborPrivacyService::OpenRateAppPopup(int) {
    return _harborService.ShowRateAppPopup();
}
void HarborPrivacyService::GrantGdprConsent() {
    _harborService.GrantGdprConsent();
}
void HarborPrivacyService::RevokeGdprConsent() {
    _harborService.RevokeGdprConsent();
}

}
