/*
 * Chooses where parameters come from: a remote address, a bundled file and a group name. The
 * environment picks between develop and master values, and the harbor service, if there is one,
 * can override the address and the group.
 */
#include "base/params_url_provider.h"

#include "base/harbor_service.h"
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "framework/environment_service.h"
#include "platform/build_settings.h"

namespace Tavren::Services {

namespace {

template <class T>
T ByEnvironment(const Lumo::IEnvironmentService& environment, T develop, T master) {
    switch (environment.Type()) {
        case Lumo::EnvironmentType::Develop:
            return develop;
        case Lumo::EnvironmentType::Master:
            return master;
        default:
            // Any other environment throws, so a new type needs its own case here.
            throw Engine::ArgumentOutOfRangeException("type", "This environment has no parameters.");
    }
}

}

ParamsUrlProvider::ParamsUrlProvider(Lumo::IEnvironmentService& environmentService, IHarborService* harborService)
    : _environmentService(environmentService), _harborService(harborService) {}

std::string ParamsUrlProvider::RemoteUrl() const {
    std::string replaced = _harborService ? _harborService->OverwriteParamsUrl().value_or("") : "";
    // Empty and "default" both mean that nothing is replaced.
    if (!replaced.empty() && replaced != "default") {
        if (Engine::StartsWith(Engine::ToLower(replaced), "https://")) return replaced;
        Engine::Log::Warning("[Params]: An address that isn't secure can't replace the parameters: " + replaced);
    }
    const Platform::BuildSettings& settings = Platform::Settings();
    const std::string host = ByEnvironment(_environmentService, settings.DevelopHost, settings.MasterHost);
    return host + "/config/tavren/settings";
}

std::string ParamsUrlProvider::LocalUrl() const {
    return std::string("assets://settings/") +
           ByEnvironment(_environmentService, "params-develop.json", "params-master.json");
}

// Never an empty optional: without a harbor service or a test group it is "default".
std::optional<std::string> ParamsUrlProvider::Group() const {
    return _harborService ? _harborService->AbTestGroup().value_or("default") : "default";
}

}
