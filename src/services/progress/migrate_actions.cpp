/*
 * Brings old player records into the present shape, in three separate actions. Each one checks the
 * record for signs that it doesn't apply or has run before, works out new values from the old
 * fields and the game parameters, and saves them in one update at its end, so an action that
 * throws on the way has saved nothing itself. The first turns an old meta score into skills, cups
 * and researches, the second moves counters, roulette and hunts into new records, and the third
 * replaces old road gifts and tops up the pilot.
 */
#include "services/progress/migrate_actions.h"

#include <algorithm>
#include <array>

#include "engine/core/format.h"
#include "framework/logger_service.h"
#include "framework/serialize_service.h"
#include "model/dice.h"
#include "model/find_by.h"
#include "model/hunt.h"
#include "model/params.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/roulette.h"
#include "model/scores.h"
#include "model/store.h"
#include "model/tutorial.h"
#include "model/values.h"
#include "services/boxes/boxes_service.h"
#include "services/hunts/hunt_service.h"
#include "services/progress/activity_service.h"
#include "services/progress/progress_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

constexpr std::string_view NothingToDo = "[Migrate]: New player or no legacy user found, skipping.";

// The steps kept their names when they got new numbers.
int AsNewTutorialStep(int oldStep) {
    // Goes from old number to name to new number, since the same number may stand for another step
    // now. A name the new list lacks counts as a finished tutorial.
    long long step = 0;
    const std::string name = Engine::EnumText(TutorialStepOld(oldStep));
    return Engine::TryParseEnum(EnumNamesOf(TutorialStep()), name, step) ? int(step) : int(TutorialStep::Complete);
}

float BestScore(const Properties& player, const Track& track, const CarsWrapper& cars) {
    // The pilot alone is the floor, so a player without cars still gets a score; a car whose level
    // the parameters don't know is passed over.
    float best = PilotExtensions::AsBaseMetaScoreOnTrack(*player.Pilot, track);
    for (const Shared<Car>& car : player.Cars)
        if (const Shared<CarLevel> level = CarExtensions::FindLevel(cars.Levels, car->Id, car->Level))
            best = std::max(
                best, Scores(Surfaces(*level, track, 1.0f, 0.0f), *player.Pilot, *level, *cars.Base).ResultMetaScore());
    return best;
}

// Where the dice game paid its prizes before they moved closer together.
constexpr std::array OldPrizeFlags{5, 12, 20, 30, 42, 56, 72, 90, 110, 132, 156, 182, 210, 240};

// Only the throw that reaches a prize pays it: whoever stood beyond one that is still theirs would never get it.
int FlagsBeforeNextPrize(int flags, const DicesWrapper& dices) {
    // Counts the old prizes already reached, which is also the index of the next one in the sorted
    // new list. With 35 flags, those at 5, 12, 20 and 30 are paid, so the fifth new prize is next;
    // if it lay at 33, the flags would drop to 32.
    const auto paid = std::size_t(std::ranges::count_if(OldPrizeFlags, [flags](int prize) { return prize <= flags; }));
    List<DiceProgressReward> prizes = dices.Progress;
    std::ranges::stable_sort(prizes, {}, &DiceProgressReward::Flags);
    // Flags are lowered at most, never raised, and stay as they are once no new prize is left.
    return paid < prizes.size() ? std::min(flags, prizes[paid]->Flags - 1) : flags;
}

}

Version12MigrateAction::Version12MigrateAction(Lumo::ILoggerService& loggerService, ParamsCache& paramsCache,
                                               Lumo::IParamsService& paramsService, Lumo::IUserService& userService,
                                               IProgressService& progressService, ITracksService& tracksService,
                                               IActivityService& activityService)
    : _loggerService(loggerService),
      _paramsCache(paramsCache),
      _paramsService(paramsService),
      _userService(userService),
      _progressService(progressService),
      _tracksService(tracksService),
      _activityService(activityService) {}

Engine::Task<> Version12MigrateAction::ApplyAsync() {
    _loggerService.Info("[Migrate]: Applying 0.12.x migrate action...");
    // Cleared before the parameters are read below, and also for players who are then skipped.
    co_await _paramsCache.ClearAsync();
    const Shared<Properties> player = PlayerOf(_userService);
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    // The old skills stay in the record: whoever has new ones has been here before, whatever became of the note of it.
    const bool hasNewSkills = player->Pilot && PilotExtensions::BaseMetaScore(*player->Pilot) > 0.0f;
    if (!player->Pilot || player->Pilot->LegacyMetaScore() == 0 || hasNewSkills) {
        _loggerService.Info(NothingToDo);
        co_return;
    }
    Properties::Builder changed(player);
    List<IActivity> activities = co_await _activityService.ListAsync(ActivityPriorityType::All);
    std::erase_if(activities, [](const auto& activity) { return activity->Type == ActivityType::PilotLevelUp; });
    changed.Activities(std::move(activities));

    const int metaScore = player->Pilot->LegacyMetaScore();
    // Whole-number division shares the score among four skills and drops the remainder: 403 gives
    // 100 each.
    const float skill = float(metaScore / 4);
    _loggerService.Info(Engine::Format("[Migrate]: Migrating legacy meta-score: {0} -> {1}x4", metaScore, skill));
    changed.Pilot(Pilot::Builder(player->Pilot).Plain(skill).OffRoad(skill).Icy(skill).Rainy(skill).Build());

    _loggerService.Info("[Migrate]: Migrating legacy purchases: " + std::to_string(player->LegacyPurchases.size()));
    List<Purchase> purchases;
    for (const std::string& productId : player->LegacyPurchases) {
        Purchase purchase;
        purchase.ProductId = productId;
        // The old list holds product ids only, so the moment of migration stands in for the date.
        purchase.PurchasedAt = Engine::Clock::Now();
        purchases.push_back(Share(std::move(purchase)));
    }
    changed.Purchases(std::move(purchases))
        .TutorialStep(int(TutorialStep::Complete))
        .EventsSockets({})
        .EventsIndices({});

    const int cups = co_await CupsTargetAsync(metaScore);
    const CompositeCollectable gifts{{CollectableType::SimpleDice, 10},
                                     {CollectableType::MagicDice, 1},
                                     {CollectableType::Keys, 1},
                                     {CollectableType::SimpleDumbbell, 100}};
    const CompositeCollectable holdings = player->Collectables.Increase(gifts);
    // The difference brings the cups to the target itself: 300 held and 500 aimed at add 200.
    // Adding the whole target would count the old cups on top.
    changed.MaxCups(cups).Collectables(
        holdings.Increase(CollectableType::Cups, cups - holdings.Safe(CollectableType::Cups)));

    // Everything up to the new cups is unlocked, the rank exactly at them included; ids without a
    // research are skipped.
    for (const Shared<RankLevel>& rank : params->Progress->Ranks) {
        if (rank->Cups > cups) continue;
        for (const std::string& researchId : rank->UnlocksResearches)
            if (const Shared<Research> research = params->Progress->FetchResearchById(researchId))
                changed.Unlockable(ProgressExtensions::AsDefaultUnlockable(*research));
    }
    co_await _userService.UpdateAsync(changed.PilotNameChanged(true).Build());
    _loggerService.Info("[Migrate]: 0.12.x migrate action applied.");
}

// Goes from score to track to rank and returns that rank's own cups, not a computed number. A
// missing track throws before ApplyAsync has saved anything.
Engine::Task<int> Version12MigrateAction::CupsTargetAsync(int metaScore) {
    const Shared<Track> track = co_await _tracksService.TrackByMetaScoreAsync(metaScore);
    if (!track)
        throw Engine::InvalidOperationException("There is no track for the meta score " + std::to_string(metaScore) +
                                                ".");
    Shared<Rank> rank = co_await _progressService.RankByTrackAsync(track);
    // A rank at 1300 cups is traded for the one found for 1300 - 200 = 1100 cups; one below 1200
    // stays.
    if (rank->Cups >= MaxCupsCount) rank = co_await _progressService.RankByCupsAsync(rank->Cups - DiffCupsCount);
    co_return rank->Cups;
}

Version13MigrateAction::Version13MigrateAction(Lumo::ILoggerService& loggerService,
                                               Lumo::ISerializeService& serializeService, ParamsCache& paramsCache,
                                               Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                               IHuntService& huntService, IBoxesService& boxesService,
                                               IVirtualTimeService& timeService)
    : _loggerService(loggerService),
      _serializeService(serializeService),
      _paramsCache(paramsCache),
      _userService(userService),
      _paramsService(paramsService),
      _huntService(huntService),
      _boxesService(boxesService),
      _timeService(timeService) {}

Engine::Task<> Version13MigrateAction::ApplyAsync() {
    _loggerService.Info("[Migrate]: Applying 0.13.x migrate action...");
    co_await _paramsCache.ClearAsync();
    const Shared<Properties> player = PlayerOf(_userService);
    const int races = player->LegacyRaceIndex;
    // The old counter isn't cleared by this action, so a new counter that has caught up with it is
    // the mark of an earlier run.
    if (races == 0 || (player->RaceIndex && player->RaceIndex->Base >= races)) {
        _loggerService.Info(NothingToDo);
        co_return;
    }
    const auto log = [this](std::string_view what, const auto& record) {
        _loggerService.Info("[Migrate]: Migrated " + std::string(what) + "... " +
                            _serializeService.AsStringUnsafe(record));
    };
    const Shared<RouletteIndex> roulette = AsRoulette(*player);
    log("roulette index", roulette);
    RaceIndex counters{races, 0, {}};
    for (const Shared<TrackRaceIndex>& track : player->LegacyRaceIndices)
        counters.Tracks.push_back(*track);
    const Shared<RaceIndex> raceIndex = Share(std::move(counters));
    log("indices", raceIndex);
    const Shared<HuntIndex> hunt = co_await AsHuntAsync(player);
    log("hunts index", hunt);
    const int step = AsNewTutorialStep(player->TutorialStep);
    log("tutorial step", step);
    // Read afresh, because the record may have changed during the awaits above; building on player
    // would write back the older state.
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService))
                                          .RaceIndex(raceIndex)
                                          .RouletteIndex(roulette)
                                          .HuntIndex(hunt)
                                          .TutorialStep(step)
                                          .Build());
    _loggerService.Info("[Migrate]: 0.13.x migrate action applied.");
}

Shared<RouletteIndex> Version13MigrateAction::AsRoulette(const Properties& player) const {
    const Shared<RouletteSettings> settings = ParamsOf(_paramsService)->Roulette->Settings;
    return RouletteIndex::Builder()
        .Available(player.LegacyRouletteAvailable)
        .SpinCount(player.LegacyRouletteSpinCount)
        .NextSpinAvailableAt(player.LegacyNextSpinAvailableAt)
        .FreeSpinCount(settings->FreeSpinDefaultCount)
        .SkipTimerCount(settings->SkipTimerDefaultCount)
        .LastFreeSpinRefreshAt(_timeService.Current())
        .LastSkipTimerRefreshAt(_timeService.Current())
        .Build();
}

// Carries the old hunt over and adds the box keys, found by type in the parameters. The special
// box is needed whatever the hunt type, so parameters without one stop the whole migration by
// throwing before the save.
Engine::Task<Shared<HuntIndex>> Version13MigrateAction::AsHuntAsync(Shared<Properties> player) {
    const Shared<HuntsWrapper> hunts = ParamsOf(_paramsService)->Hunts;
    const auto boxOf = [&](HuntBoxType type) {
        const auto value = FindBy(hunts->Values, &HuntValues::Type, type);
        if (!value)
            throw Engine::InvalidOperationException("Hunts have no box of the type " + Engine::EnumText(type) + ".");
        return value->Id;
    };
    HuntIndex::Builder hunt;
    hunt.Completed(player->LegacyHuntCompleted)
        .SpecialBoxKey(boxOf(HuntBoxType::Special))
        .RefreshAt(player->LegacyLastHuntsRefreshAt)
        .OpenedBoxKeys(player->LegacyOpenedHuntBoxes);
    List<HuntSocket> sockets = player->LegacyHuntSockets;
    // Only hunts of this type get an idol: a new socket behind the old ones, and its box key in
    // the record.
    if (hunts->Settings->Type == HuntType::Idols) {
        const std::string idol = boxOf(HuntBoxType::Idol);
        const Shared<Box> box = co_await _boxesService.FindAsync(idol);
        sockets.push_back(co_await _huntService.CreateSocket(box));
        hunt.IdolBoxKey(idol);
    }
    co_return hunt.Sockets(std::move(sockets)).Build();
}

// What pilot and cars lack for the races at the player's cups becomes skill, so that they end as everybody's do.
Engine::Ready<Shared<Pilot>> RoadGiftsMigrateAction::TrainedPilotAsync() {
    // The caller makes sure there is a pilot, since BestScore reads it without asking. Everything
    // is measured on the stored record, which ApplyAsync hasn't updated yet.
    const Shared<Properties> player = PlayerOf(_userService);
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    const Shared<Track> current = co_await _tracksService.CurrentTrackAsync();
    const Shared<TrackPool> pool = co_await _tracksService.CurrentPoolAsync(current, nullptr);
    float missing = 0.0f;
    int roads = 0;
    // Its races take turns on several roads.
    for (const Shared<Track>& track : params->Races->Tracks) {
        if (track->TrackId() != current->TrackId()) continue;
        // A surplus on one road makes up for a lack on another: 30 missing on one and 10 to spare
        // on the next add up to 20, an average of 10.
        missing +=
            co_await _tracksService.RequiredMetaScoreAsync(track, pool) - BestScore(*player, *track, *params->Cars);
        ++roads;
    }
    // A player who is strong enough on average gains nothing, rather than losing skill. The same
    // gain is passed for all four skills.
    const float gain = std::max(missing / float(roads), 0.0f);
    co_return PilotExtensions::Train(player->Pilot, {gain, gain, gain, gain});
}

Engine::Task<> RoadGiftsMigrateAction::ApplyAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    // Works on a copy, so that erasing the old gifts leaves the stored record alone until the
    // final update.
    Properties changed = *player;
    const auto isOld = [](const Shared<IUnlockable>& taken) { return taken->ResearchId.starts_with("rank"); };
    if (std::erase_if(changed.Unlockables, isOld) == 0) co_return;
    Properties::Builder builder(changed);
    const Shared<ProgressWrapper> progress = ParamsOf(_paramsService)->Progress;
    for (const Shared<RankLevel>& rank : progress->Ranks) {
        if (rank->Cups > player->MaxCups) continue;
        // Only boxes and collectables up to MaxCups are added as unlocked; researches of other
        // kinds are passed over, and unlockables without the old prefix stay.
        for (const std::string& researchId : rank->UnlocksResearches)
            if (const Shared<Research> gift = progress->FetchResearchById(researchId);
                gift && (gift->Type == ResearchType::Box || gift->Type == ResearchType::Collectable))
                builder.Unlockable(ProgressExtensions::AsDefaultUnlockable(*gift));
    }
    const int flags = player->Collectables.Safe(CollectableType::Flags);
    // With 35 flags capped at 32, past is 3; it is zero when the next prize still lies ahead.
    const int past = flags - FlagsBeforeNextPrize(flags, *ParamsOf(_paramsService)->Dices);
    builder.Collectables(player->Collectables.Decrease(CollectableType::Flags, past));
    if (player->Pilot) builder.Pilot(co_await TrainedPilotAsync());
    // All at once: without an old gift, the next start takes them for somebody who has been here.
    co_await _userService.UpdateAsync(builder.Build());
}

}
