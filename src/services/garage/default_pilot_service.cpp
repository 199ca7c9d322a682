/*
 * Keeps the player's single pilot in the saved record and computes how training changes it.
 * CurrentAsync creates the pilot on first need, and UpgradeAsync relies on that before it saves a
 * trained one; the two Apply methods return a trained pilot without saving it.
 * LevelUpAvailableCountAsync asks the roulette and hunt services what can be done and, on the way,
 * keeps the stored roulette flag up to date.
 */
#include "services/garage/default_pilot_service.h"

#include "engine/core/random.h"
#include "framework/localization_service.h"
#include "framework/params_service.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/roulette.h"
#include "model/values.h"
#include "services/hunts/hunt_service.h"
#include "services/roulette/roulette_service.h"

namespace Tavren::Services {

using namespace Models;

DefaultPilotService::DefaultPilotService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                         Lumo::ILocalizationService& localizationService,
                                         IRouletteService& rouletteService, IHuntService& huntService,
                                         Lumo::IAnalyticsService& analyticsService)
    : _userService(userService),
      _paramsService(paramsService),
      _localizationService(localizationService),
      _rouletteService(rouletteService),
      _huntService(huntService),
      _analyticsService(analyticsService) {}

Engine::Ready<IPilotService::PilotPtr> DefaultPilotService::CurrentAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    if (player->Pilot) co_return player->Pilot;
    const Shared<BaseValuesWrapper> values = ParamsOf(_paramsService)->Values->Default;
    // The name ends in a random number from 60000 to 99999, so the pilot must be saved below, or
    // the next call would make another one.
    const PilotPtr pilot = Pilot::Builder()
                               .Name(_localizationService.GetString("default_pilot_name") +
                                     std::to_string(Engine::Random().Between(60000, 100000)))
                               .Plain(float(values->BootstrapPlainValue))
                               .OffRoad(float(values->BootstrapOffRoadValue))
                               .Icy(float(values->BootstrapIcyValue))
                               .Rainy(float(values->BootstrapRainyValue))
                               .Build();
    co_await _userService.UpdateAsync(Properties::Builder(player).Pilot(pilot).Build());
    co_return pilot;
}

Engine::Ready<IPilotService::PilotPtr> DefaultPilotService::UpgradeAsync(List<RouletteItemContext> rewards) {
    // Comes first because it may save a new pilot; the record read further down then already
    // contains it.
    const PilotPtr pilot = co_await CurrentAsync();
    SkillGain gain;
    for (const Shared<RouletteItemContext>& reward : rewards)
        gain.Add(reward->Value.Surface, float(reward->Value.Count));
    const PilotPtr upgraded = PilotExtensions::Train(pilot, gain);
    const Shared<Properties> player = PlayerOf(_userService);
    // An empty gain sends no event, but PilotUpgradeCount still goes up by one below.
    if (!gain.IsEmpty()) _analyticsService.Event(MetaPilotUpgrade(ResourceSourceType::Roulette, gain));
    co_await _userService.UpdateAsync(
        Properties::Builder(player).Pilot(upgraded).PilotUpgradeCount(player->PilotUpgradeCount + 1).Build());
    co_return upgraded;
}

Engine::Ready<IPilotService::PilotPtr> DefaultPilotService::ApplySurfaceAsync(PilotPtr pilot,
                                                                              Shared<BoxSurfaceRewardResult> surface) {
    if (!surface) co_return pilot;
    SkillGain gain;
    gain.Add(surface->Type, float(surface->Value));
    co_return PilotExtensions::Train(pilot, gain);
}

Engine::Ready<IPilotService::PilotPtr> DefaultPilotService::ApplyUltraNitroAsync(PilotPtr pilot) {
    const float bonus = float(ParamsOf(_paramsService)->Values->Default->UltraNitroSurfaceBonus);
    // The same bonus goes to each of the four skills: 5 gives 5, 5, 5 and 5.
    co_return PilotExtensions::Train(pilot, {bonus, bonus, bonus, bonus});
}

Engine::Ready<int> DefaultPilotService::LevelUpAvailableCountAsync() {
    const Shared<BaseValuesWrapper> values = ParamsOf(_paramsService)->Values->Default;
    const int maxCups = PlayerOf(_userService)->MaxCups;
    // Below the cup threshold the service isn't asked at all, since && stops first.
    const bool hasRoulette = maxCups >= values->PilotTraining1StartFrom && co_await _rouletteService.HasEnoughAsync();
    const bool hasHunt = maxCups >= values->PilotTraining2StartFrom && co_await _huntService.HasEnoughAsync();
    // Takes the answer of HasEnoughAsync, not of CanSpinAsync, so the flag can be set while the
    // roulette adds nothing to the count.
    co_await UpdateRouletteAvailableAsync(hasRoulette);
    // Gives 0 to 2, one for each training that can be done.
    co_return int(hasRoulette && co_await _rouletteService.CanSpinAsync()) + int(hasHunt);
}

// The first time that a spin can be paid is reported.
Engine::Ready<> DefaultPilotService::UpdateRouletteAvailableAsync(bool isAvailable) {
    // Reads the record anew on each call, since it may be replaced during an await; a player
    // without an index gets a default one.
    const auto roulette = [this] {
        const Shared<Properties> player = PlayerOf(_userService);
        return player->RouletteIndex ? player->RouletteIndex : std::make_shared<const RouletteIndex>();
    };
    // Only a change of the flag is saved, and the event goes out when it turns from false to true,
    // not while it stays true.
    if (roulette()->Available == isAvailable) co_return;
    if (isAvailable) {
        const CompositeCollectable cost = co_await _rouletteService.SpinCostAsync();
        // The coming spin is reported: after 4 spins it is number 5.
        _analyticsService.Event(
            MetaRouletteAvailable(roulette()->SpinCount + 1, cost.Safe(CollectableType::SimpleDumbbell)));
    }
    // Starts from the current record, as other changes may have been saved during the wait for the
    // cost.
    co_await _userService.UpdateAsync(
        Properties::Builder(PlayerOf(_userService))
            .RouletteIndex(RouletteIndex::Builder(roulette()).Available(isAvailable).Build())
            .Build());
}

}
