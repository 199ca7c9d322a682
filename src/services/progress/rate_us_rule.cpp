#include "services/progress/rate_us_rule.h"

#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "platform/build_settings.h"

namespace Tavren::Services {

using namespace Models;

RateUsService::RateUsService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService)
    : _userService(userService), _paramsService(paramsService) {}

int RateUsService::BaseRaceIndex() const {
    return RaceIndexExtensions::CountRaces(PlayerOf(_userService)->RaceIndex);
}

bool RateUsService::TryGetShowType(RateUsType& type) const {
    type = RateUsType::Undefined;
    const Shared<RateIndex> rated = PlayerOf(_userService)->RateIndex;
    const int races = BaseRaceIndex();
    const int firstRaces = ParamsOf(_paramsService)->Values->Default->RateUsRaceIndex;
    if (rated && rated->Clicked) return false;
    if (races == (rated ? rated->LastRaceIndexShown : 0)) return false;
    if (races < firstRaces || (races - firstRaces) % RateUsPopupPeriodicity != 0) return false;
    type = Platform::Settings().Device == Platform::DeviceType::Iphone ? RateUsType::Native : RateUsType::Custom;
    return true;
}

Engine::Ready<> RateUsService::SetLastShownRaceIndexAsync() {
    return SaveAsync(false, BaseRaceIndex());
}

Engine::Ready<> RateUsService::SetActionClickedAsync(bool isClicked) {
    return SaveAsync(isClicked, 0);
}

Engine::Ready<> RateUsService::SaveAsync(bool isClicked, int lastRaceIndexShown) {
    co_await _userService.UpdateAsync(
        Properties::Builder(PlayerOf(_userService)).RateIndex(Share(RateIndex{isClicked, lastRaceIndexShown})).Build());
}

}
