#pragma once

#include <optional>
#include <string>

namespace Lumo {

struct IPrivacyService {
    virtual ~IPrivacyService() = default;
    virtual std::string PrivacyPolicyUrl() const = 0;
    virtual std::string TermsOfServiceUrl() const = 0;
    virtual int GdprStatus() const = 0;
    virtual std::optional<bool> GdprApplicable() const = 0;
    virtual void OpenSupportUrl() = 0;
    virtual void OpenTermsOfServiceUrl() = 0;
    virtual bool OpenRateAppPopup(int rating) = 0;
    virtual void GrantGdprConsent() = 0;
    virtual void RevokeGdprConsent() = 0;
};

}
