/*
 * Declares the provider of parameter addresses, which computes each answer anew from the two
 * services it refers to.
 */
#pragma once

#include "framework/params_service.h"

namespace Lumo {
struct IEnvironmentService;
}

namespace Tavren::Services {

struct IHarborService;

class ParamsUrlProvider final : public Lumo::IParamsUrlProvider {
public:
    ParamsUrlProvider(Lumo::IEnvironmentService& environmentService, IHarborService* harborService);

    std::string RemoteUrl() const override;
    std::string LocalUrl() const override;
    std::optional<std::string> Group() const override;

private:
    Lumo::IEnvironmentService& _environmentService;
    /* May be null, which means no overrides. Not owned, so it must outlive the provider. */
    IHarborService* _harborService;
};

}
