/*
 * Answers the pilot interface from one pilot given at construction, without awaiting, reading or
 * saving anything.
 */
#pragma once

#include "services/garage/pilot_service.h"

namespace Tavren::Services {

// One pilot who never learns anything, for races without a player record.
class NopPilotService final : public IPilotService {
public:
    explicit NopPilotService(PilotPtr pilot) : _pilot(std::move(pilot)) {}

    Engine::Ready<int> LevelUpAvailableCountAsync() override { return 0; }
    Engine::Ready<PilotPtr> CurrentAsync() override { return _pilot; }
    Engine::Ready<PilotPtr> UpgradeAsync(Models::List<Models::RouletteItemContext>) override { return _pilot; }
    Engine::Ready<PilotPtr> ApplySurfaceAsync(PilotPtr pilot, Models::Shared<Models::BoxSurfaceRewardResult>) override {
        // The caller's pilot comes back here, not the stored one that CurrentAsync, UpgradeAsync
        // and ApplyUltraNitroAsync return.
        return pilot;
    }
    Engine::Ready<PilotPtr> ApplyUltraNitroAsync(PilotPtr) override { return _pilot; }

private:
    PilotPtr _pilot;
};

}
