/*
 * Decides at which race counts the player is asked for a rating, and in which form, and keeps the
 * answers in the player's properties. TryGetShowType only reads. The three setters each hand a
 * complete RateIndex to SaveAsync, which replaces the stored one, so a field that a setter leaves
 * out goes back to its default.
 */
#include "services/progress/rate_us_rule.h"

#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/values.h"
#include "platform/build_settings.h"

namespace Tavren::Services {

using namespace Models;

RateUsService::RateUsService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService)
    : _userService(userService), _paramsService(paramsService) {}

int RateUsService::BaseRaceIndex() const {
    return RaceIndexExtensions::CountRaces(PlayerOf(_userService)->RaceIndex);
}

RateIndex RateUsService::Rated() const {
    const Shared<RateIndex> rated = PlayerOf(_userService)->RateIndex;
    return rated ? *rated : RateIndex();
}

bool RateUsService::TryGetShowType(RateUsType& type) const {
    type = RateUsType::Undefined;
    const RateIndex rated = Rated();
    const int races = BaseRaceIndex();
    const int firstRaces = ParamsOf(_paramsService)->Values->Default->RateUsRaceIndex;
    if (rated.Clicked || races == rated.LastRaceIndexShown) return false;
    // With a first chance at 3 races the next ones come at 8 and 13. Smaller counts need their own
    // test, since a difference of -5 also leaves no remainder.
    if (races < firstRaces || (races - firstRaces) % RateUsPopupPeriodicity != 0) return false;
    type = Platform::Settings().Device == Platform::DeviceType::Iphone ? RateUsType::Native : RateUsType::Custom;
    return true;
}

Engine::Ready<> RateUsService::SetLastShownRaceIndexAsync() {
    return SaveAsync({.LastRaceIndexShown = BaseRaceIndex(), .Closings = Rated().Closings});
}

Engine::Ready<> RateUsService::SetActionClickedAsync(bool isClicked) {
    return SaveAsync({.Clicked = isClicked, .Closings = Rated().Closings});
}

Engine::Ready<> RateUsService::SetClosedAsync() {
    RateIndex rated = Rated();
    // At the second closing Closings reaches MaxClosings, and TryGetShowType then refuses as if
    // the player had clicked.
    rated.Clicked = ++rated.Closings >= MaxClosings;
    return SaveAsync(rated);
}

Engine::Ready<> RateUsService::SaveAsync(RateIndex rated) {
    co_await _userService.UpdateAsync(
        Properties::Builder(PlayerOf(_userService)).RateIndex(Share(std::move(rated))).Build());
}

}
