/*
 * Implements both openings of IStoreUiService as calls that do no work and return at once.
 */
#pragma once

#include "store/store_ui_service.h"

namespace Tavren::Services {

class DefaultStoreUiService final : public IStoreUiService {
public:
    Engine::Task<> OpenCarResearchAsync(std::string) override { return {}; }
    Engine::Task<> OpenCarRewardAsync(Models::Shared<Models::CarRewardResult>) override { return {}; }
};

}
