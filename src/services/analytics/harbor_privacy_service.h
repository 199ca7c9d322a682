/*
 * Declares the privacy service, a thin layer that holds no state of its own beyond two references.
 */
#pragma once

#include "framework/privacy_service.h"

namespace Lumo {
struct IUserService;
}

namespace Tavren::Services {

struct IHarborService;

// Consent, support and rating are the publisher's business.
class HarborPrivacyService final : public Lumo::IPrivacyService {
public:
    HarborPrivacyService(Lumo::IUserService& userService, IHarborService& harborService)
        : _userService(userService), _harborService(harborService) {}

    std::string PrivacyPolicyUrl() const override;
    std::string TermsOfServiceUrl() const override;
    int GdprStatus() const override;
    std::optional<bool> GdprApplicable() const override;
    void OpenSupportUrl() override;
    // Does nothing; the address itself is available from TermsOfServiceUrl.
    void OpenTermsOfServiceUrl() override {}
    bool OpenRateAppPopup(int rating) override;
    void GrantGdprConsent() override;
    void RevokeGdprConsent() override;

private:
    // Read only for the user's id when support is opened. Both services must outlive this one.
    Lumo::IUserService& _userService;
    IHarborService& _harborService;
};

}
