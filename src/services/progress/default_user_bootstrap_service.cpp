/*
 * Brings the player's record into a usable state at the start of a run. The session part runs for
 * everyone: it completes the box slots, notes the start time and resets entry offers on a new day.
 * After that a player with a pilot and a car is done, a new one gets holdings and the researches
 * of the zero rank, and whoever lacks a pilot or a car gets that. Each step reads the latest
 * record and writes it back through the user service, so steps must be awaited one after another,
 * and the grants are written to bear a repeat after an interrupted start.
 */
#include "services/progress/default_user_bootstrap_service.h"

#include <algorithm>

#include "engine/core/random.h"
#include "framework/audio_service.h"
#include "framework/logger_service.h"
#include "framework/serialize_service.h"
#include "framework/settings_service.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/dice.h"
#include "model/find_by.h"
#include "model/offers.h"
#include "model/params.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/roulette.h"
#include "model/values.h"
#include "platform/crash_reporter.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/progress_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// Adds those that are missing: all of them for a new player. After damage, a slot may have no name of its own and takes
// a missing one.
List<BoxSocket> WithAllSlots(List<BoxSocket> slots) {
    // Names are struck off as slots claim them, and the rest are given out below. With "socket1",
    // "" and "socket1" again, the second and third slots end up unnamed and become "socket0" and
    // "socket2", and a new "socket3" is appended.
    std::vector<std::string> missing{"socket0", "socket1", "socket2", "socket3"};
    // This can only shorten the list: taking the smaller size keeps resize from adding null slots
    // to a short one.
    slots.resize(std::min(slots.size(), missing.size()));  // nobody sees a fifth one
    for (Shared<BoxSocket>& slot : slots)
        if (std::erase(missing, slot->Id) == 0) slot = BoxSocket::Builder(slot).Id("").Build();
    // At most four slots remain, so there are at least as many missing names as unnamed slots.
    // Each unnamed slot therefore gets a name, and the result has exactly four. A renamed slot is
    // built from the old one, to keep what it holds.
    for (const std::string& id : missing) {
        auto slot = std::ranges::find(slots, "", &BoxSocket::Id);
        if (slot == slots.end()) slot = slots.insert(slot, BoxSocket::Builder().Build());
        *slot = BoxSocket::Builder(*slot).Id(id).Build();
    }
    return slots;
}

// Whoever has done anything is no new player, even if the pilot and all cars are gone with a damaged record.
bool IsNew(const Properties& player) {
    // RaceIndex may be null, which counts as no races.
    const bool hasRaced = player.RaceIndex && (player.RaceIndex->Base > 0 || player.RaceIndex->Events > 0);
    // Either count may be lost with a damaged record, so the higher one decides: a stored maximum
    // of 40 with no cups held still marks an old player.
    const int cups = std::max(player.MaxCups, player.Collectables.Safe(CollectableType::Cups));
    return !player.Pilot && player.Cars.empty() && !hasRaced && player.Purchases.empty() && cups == 0;
}

}

DefaultUserBootstrapService::DefaultUserBootstrapService(
    Lumo::ILoggerService& loggerService, Lumo::IAudioService& audioService, Lumo::ISettingsService& settingsService,
    Lumo::IUserService& userService, Lumo::IParamsService& paramsService, ICarService& carService,
    IPilotService& pilotService, IProgressService& progressService, Lumo::ISerializeService& serializeService,
    Lumo::IAnalyticsService& analyticsService, IVirtualTimeService& timeService,
    Platform::ICrashReporter* crashReporter)
    : _loggerService(loggerService),
      _audioService(audioService),
      _settingsService(settingsService),
      _userService(userService),
      _paramsService(paramsService),
      _carService(carService),
      _pilotService(pilotService),
      _progressService(progressService),
      _serializeService(serializeService),
      _analyticsService(analyticsService),
      _timeService(timeService),
      _crashReporter(crashReporter) {}

void DefaultUserBootstrapService::Log(std::string_view line) const {
    _loggerService.Info("[UserBootstrap]: " + std::string(line));
}

Engine::Task<> DefaultUserBootstrapService::InitializeAsync() {
    // A second call after success does nothing. The flag is set only at the ends of this method,
    // so a start that threw can be run again.
    if (_isInitialized) co_return;
    Log("Bootstrapping...");
    if (_crashReporter) _crashReporter->SetUser(_userService.Latest()->Id, "", "");
    Log("Restore audio settings...");
    _audioService.SetVolume(_settingsService.SoundsEnabled() ? 1.0f : 0.0f);

    // Comes before the early return, so that players who have everything get their session saved
    // too. The record is read after it, to include what it wrote.
    co_await SaveSessionAsync();
    const Shared<Properties> player = PlayerOf(_userService);
    const bool hasCars = !(co_await _carService.ListAsync(false)).empty();
    if (player->Pilot && hasCars) {
        Log("User already has a pilot. Complete.");
        _isInitialized = true;
        co_return;
    }
    // The grants come before the pilot and the car, because having either makes IsNew false: after
    // an interruption the next start would then skip what was still to be given.
    if (IsNew(*player)) {
        _analyticsService.Event(BaseFirstLaunch());
        co_await GiveHoldingsAsync();
        co_await UnlockZeroRankAsync();
    }
    // Also reached by a player who isn't new but lost his pilot or cars. He gets back just what is
    // missing, without the starting holdings.
    if (!player->Pilot) {
        Log("Hiring pilot ...");
        const Shared<Pilot> pilot = co_await _pilotService.CurrentAsync();
        Log("Pilot -> " + _serializeService.AsStringUnsafe(pilot));
    }
    if (!hasCars) co_await GiveCarAsync();
    _isInitialized = true;
}

Engine::Task<> DefaultUserBootstrapService::SaveSessionAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    const Engine::DateTime epoch = Engine::DateTime::FromUnixSeconds(0);
    // Works on a copy, with the epoch as last entry if there is no index yet. The other fields of
    // an existing index are kept.
    OffersIndex offers = player->OffersIndex ? *player->OffersIndex : OffersIndex{.LastEntryAt = epoch};
    // Entry offers are due again on a new day.
    if (_timeService.PreviousDay(offers.LastEntryAt)) offers.LastEntryAt = epoch;
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .BoxSockets(WithAllSlots(player->BoxSockets))
                                          .SessionStartedAt(_timeService.Current())
                                          .OffersIndex(Share(std::move(offers)))
                                          .Build());
}

Engine::Task<> DefaultUserBootstrapService::GiveHoldingsAsync() {
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    const BaseValuesWrapper& values = *params->Values->Default;
    Log("Unlocking bootstrap currency...");
    // Cups aren't among the holdings, so storing them leaves IsNew true, and a start broken off
    // right after this step gives the rest next time.
    CompositeCollectable holdings{{CollectableType::Soft, values.BootstrapSoftValue},
                                  {CollectableType::Hard, values.BootstrapHardValue},
                                  {CollectableType::Tickets, values.TicketsMaxCount},
                                  {CollectableType::SimpleDice, params->Dices->Settings->DiceMaxCount},
                                  {CollectableType::MagicDice, values.BootstrapMagicDiceValue},
                                  {CollectableType::Keys, values.BootstrapKeysValue}};
    // Stored only if the record has no roulette index yet; spins already used up aren't given
    // back.
    const Shared<RouletteIndex> roulette = RouletteIndex::Builder()
                                               .FreeSpinCount(params->Roulette->Settings->FreeSpinDefaultCount)
                                               .SkipTimerCount(params->Roulette->Settings->SkipTimerDefaultCount)
                                               .LastFreeSpinRefreshAt(_timeService.Current())
                                               .LastSkipTimerRefreshAt(_timeService.Current())
                                               .Build();
    // The loop below moves each amount by the difference to what is held. If the start value is
    // 500 and the player holds 120, the change is 120 - 500 = -380, which leaves 120. Types that
    // aren't held keep their start value.
    const Shared<Properties> player = PlayerOf(_userService);
    // An earlier start may have been interrupted, or the record damaged: what is there stays.
    for (const Collectable& held : player->Collectables)
        holdings = holdings.Increase(held.Type, held.Amount - holdings.Safe(held.Type));
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .BoxSeedIndex(Engine::Random().Below(0x3FFFFFFF))
                                          .Collectables(holdings)
                                          .RouletteIndex(player->RouletteIndex ? player->RouletteIndex : roulette)
                                          .Build());
    Log("Collectables -> " + _serializeService.AsStringUnsafe(holdings));
    Log("Roulette Index -> " + _serializeService.AsStringUnsafe(roulette));
}

Engine::Task<> DefaultUserBootstrapService::UnlockZeroRankAsync() {
    Log("Unlocking zero rank...");
    // Takes the unfiltered list: a zero rank without a reward on the road would be missing from
    // the filtered one, and its researches would be left out.
    const List<Rank> ranks = co_await _progressService.ListRanksAsync(false);
    // Parameters without a rank at exactly 0 cups are accepted, and nothing is unlocked then.
    const Shared<Rank> rank = FindBy(ranks, &Rank::Cups, 0);
    if (!rank) co_return;
    for (const Shared<Research>& research : rank->Researches) {
        // An earlier start that was interrupted may have taken it already.
        const auto isIt = [&](const Shared<IUnlockable>& taken) { return taken->ResearchId == research->Id; };
        // The list is fetched anew for each research, so it includes what the previous rounds
        // took.
        if (std::ranges::any_of(co_await _progressService.ListUnlockablesAsync(), isIt)) continue;
        const Shared<IUnlockable> item = co_await _progressService.ResearchAsync(research->Id);
        Log("Research -> " + _serializeService.AsStringUnsafe(item));
    }
}

Engine::Task<> DefaultUserBootstrapService::GiveCarAsync() {
    Log("Acquiring car ...");
    // The car comes from the parameters by its base id. This runs for whoever has no cars, new or
    // not.
    co_await _carService.AcquireAsync(ParamsOf(_paramsService)->Values->Default->BootstrapCarBaseId);
    const Shared<Car> car = co_await _carService.SelectedAsync();
    Log("Car -> " + _serializeService.AsStringUnsafe(car));
    // The record is read again here, so the log shows it after the purchase of the car.
    Log("User -> " + _serializeService.AsStringUnsafe(PlayerOf(_userService)));
}

}
