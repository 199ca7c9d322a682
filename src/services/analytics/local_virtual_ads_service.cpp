/*
 * Cuts the player's advertisement entries down to those that still count as recent at the time
 * service's current time, stores the rebuilt player record, and returns that same record once the
 * update is done.
 */
#include "services/analytics/local_virtual_ads_service.h"

#include "model/ads.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Services {

using namespace Models;

Engine::Ready<Shared<Properties>> LocalVirtualAdsService::RefreshAdsIndicesAsync() {
    const auto player = PlayerOf(_userService);
    List<AdsIndex> recent = AdsIndexExtensions::Recent(player->AdsIndices, _timeService.Current());
    const Shared<Properties> refreshed = Properties::Builder(player).AdsIndices(std::move(recent)).Build();
    co_await _userService.UpdateAsync(refreshed);
    co_return refreshed;
}

}
