/*
 * Opens the store's two result overlays through the UI service; each call finishes when the
 * service's open task does, so a caller can await it before going on.
 */
#include "screens/store/default_store_ui_service.h"

#include "screens/rewards/car_research_result_overlay.h"
#include "screens/rewards/car_reward_overlay.h"

namespace Tavren::Services {

using namespace Models;

Engine::Task<> DefaultStoreUiService::OpenCarResearchAsync(std::string carId) {
    co_await _uiService.OpenOverlayAsync<Ui::CarResearchResultOverlay>(Share(CarResearchResultContext{carId}));
}

Engine::Task<> DefaultStoreUiService::OpenCarRewardAsync(Shared<CarRewardResult> reward) {
    co_await _uiService.OpenOverlayAsync<Ui::CarRewardOverlay>(reward);
}

}
