/*
 * Declares the store's opener of overlays, which holds the UI service by reference and so must not
 * outlive it.
 */
#pragma once

#include "services/store/store_ui_service.h"

namespace Lumo {
class IUiService;
}

namespace Tavren::Services {

class DefaultStoreUiService final : public IStoreUiService {
public:
    explicit DefaultStoreUiService(Lumo::IUiService& uiService) : _uiService(uiService) {}
    Engine::Task<> OpenCarResearchAsync(std::string carId) override;
    Engine::Task<> OpenCarRewardAsync(Models::Shared<Models::CarRewardResult> reward) override;

private:
    Lumo::IUiService& _uiService;
};

}
