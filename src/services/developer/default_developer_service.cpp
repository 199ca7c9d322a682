/*
 * Reads and writes two developer switches in the key-value store, with no copy in memory. Reads
 * take their result on the spot, while writes are started and not awaited.
 */
#include "services/developer/default_developer_service.h"

#include "framework/storage_service.h"

namespace Tavren::Services {

namespace {
// The keys name saved values: after a rename the stored switch is no longer found.
constexpr const char* AdsEnabledKey = "tavren.developer.adsEnabled";
constexpr const char* RaceInfoEnabledKey = "tavren.developer.raceInfoEnabled";
}

bool DefaultDeveloperService::AdsEnabled() const {
    return _storageService.GetAsync(AdsEnabledKey, true).Result();
}
void DefaultDeveloperService::SetAdsEnabled(bool isEnabled) {
    Engine::Start(_storageService.SetAsync(AdsEnabledKey, isEnabled));
}
bool DefaultDeveloperService::RaceInfoEnabled() const {
    return _storageService.GetAsync(RaceInfoEnabledKey, false).Result();
}
void DefaultDeveloperService::SetRaceInfoEnabled(bool isEnabled) {
    Engine::Start(_storageService.SetAsync(RaceInfoEnabledKey, isEnabled));
}

}
