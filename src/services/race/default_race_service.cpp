/*
 * Works out the result of a race, lets it be changed, and saves it. SimulateAsync scores the
 * player's car and pilot, settles scenario and place through ChooseCourse and asks the rivals
 * service for the line-up, without writing to the player. AdjustAsync rebuilds a result with other
 * subjects and another place. PersistAsync pays for the place that the subjects show and moves on
 * the race index, from which SimulateAsync takes its seed.
 */
#include "services/race/default_race_service.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "framework/logger_service.h"
#include "framework/params_service.h"
#include "framework/serialize_service.h"
#include "model/analytics_events.h"
#include "model/event.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/properties.h"
#include "model/race_rules.h"
#include "model/scores.h"
#include "model/values.h"
#include "platform/build_settings.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/race/rivals_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Services {

using namespace Models;
using Engine::Format;

namespace {

// Coloured where a developer reads the console.
std::string Highlighted(const char* color, const std::string& text) {
    if (Platform::Settings().Device != Platform::DeviceType::Editor) return text;
    return Format("<b><color={0}>{1}</color></b>", color, text);
}

// The player's strength on the track, and what the track asks for.
struct Strength {
    float ResultMetaScore = 0.0f;
    float Required = 0.0f;
    float GradientFactor = 0.0f;  // how steeply a race answers to the difference

    // A smaller factor makes the same gap count for more: 120 against 100 is a difference of 2
    // with a factor of 10, but 0.5 with 40.
    float Difference() const { return (ResultMetaScore - Required) / GradientFactor; }
};

// The course of the race and the place in which it ends.
struct Course {
    Shared<TrackPool> Pool;
    Shared<RaceScenario> Scenario;
    int TargetPlace = 0;
    bool IsArtificial = false;
};

// Changes strength.Required when the pool's target overrules the scenario. It therefore has to run
// before the rivals are asked for and the difference is logged, as both use the moved value.
Course ChooseCourse(const List<RaceScenario>& scenarios, Shared<TrackPool> pool, Strength& strength, int carsCount,
                    const Pilot& pilot, const CarLevel& level) {
    const auto placeOf = [carsCount](const RaceScenario& scenario) {
        // A scenario may end on a place that a small field does not have; place 5 in a duel
        // becomes 2.
        return std::clamp(RaceExtensions::AsResultPosition(scenario), 1, carsCount);
    };
    const Shared<RaceScenario> scenario = RaceRules::FindScenario(scenarios, strength.Difference());
    const int place = placeOf(*scenario);
    // Lower numbers are better places. A pool that wants place 3 leaves a player alone who would
    // come second, and so does a pool without a target.
    if (!pool->TargetPlace || *pool->TargetPlace >= place) return {std::move(pool), scenario, place, false};

    // The pool wants a better end: its demands are moved to where the player is just strong enough for that.
    const auto wanted = std::ranges::find_if(scenarios, [&pool](const Shared<RaceScenario>& candidate) {
        return RaceExtensions::AsResultPosition(*candidate) == *pool->TargetPlace;
    });
    if (wanted == scenarios.end())
        throw Engine::InvalidOperationException(
            Format("No race scenario ends on place {0}, which the pool {1} wants.", *pool->TargetPlace, pool->Id));
    // Solves Difference() for Required. With a score of 100, a factor of 20 and a scenario average
    // of 0.5, Required becomes 90, and (100 - 90) / 20 is 0.5 again.
    strength.Required = strength.ResultMetaScore - (*wanted)->AvgTrackMetaScoreDiff() * strength.GradientFactor;
    // The other demands are tied to the player's own pilot and car level, so that they fit the
    // moved requirement.
    pool = TrackPool::Builder(pool)
               .RequiredBaseMetaScore(Engine::RoundHalfAway(PilotExtensions::BaseMetaScore(pilot) * 4.0f))
               .RequiredCarLevel(level.Level)
               .Build();
    return {std::move(pool), *wanted, placeOf(**wanted), true};
}

// Gives 0 for a player without any index and for a track not yet in it.
int TrackCounter(const Shared<RaceIndex>& index, const std::string& trackId) {
    if (!index) return 0;
    const auto found = FindBy(index->Tracks, &TrackRaceIndex::TrackId, trackId);
    return found ? found->RaceIndex : 0;
}

}

Engine::Ready<Shared<RaceResult>> DefaultRaceService::SimulateAsync(Shared<RaceBase> raceBase, RaceOptions options) {
    const Shared<ParamsWrapper> params = _paramsService.Current<ParamsWrapper>();
    const Shared<Properties> player = _userService.Latest()->Properties<Properties>();
    const Shared<Track>& track = raceBase->Track;
    const Shared<Chain> chain = raceBase->EventContext ? raceBase->EventContext->Chain : nullptr;
    const Shared<CarLevelDetails> details = co_await _carService.DescribeLevelAsync(raceBase->Car);
    const CarLevel& level = *details->Current;
    // Scored with a buff factor of 1 and no start offset, so the place on the grid has no
    // influence on the player's score.
    const Scores scores(Surfaces(level, *track, 1.0f, 0.0f), *raceBase->Pilot, level, *params->Cars->Base);

    const Shared<RaceRank> rank =
        RaceRules::FindRank(params->Races->Ranks, player->Collectables.Safe(CollectableType::Cups));
    // An option given by the caller goes before the event's chain, and the chain before the
    // default. A duel has one rival whatever count the options name.
    const bool isDuel = options.OptionalDuel.value_or(chain && chain->IsDuel());
    const int rivalsCount =
        isDuel ? 1 : options.OptionalRivalsCount.value_or(chain ? chain->RivalsCount : DefaultRivalsCount);
    const int carsCount = rivalsCount + 1;
    // Zero rivals are allowed. The test has to come before the clamp below, which is undefined
    // when its upper bound is less than 1.
    if (carsCount < 1) throw Engine::ArgumentException("A race can't have fewer than no rivals.", "rivalsCount");
    // Without a wish the player starts from the last place.
    const int startPlace = std::clamp(options.OptionalPlayerStartPlace.value_or(carsCount), 1, carsCount);

    const Shared<TrackPool> trackPool = co_await _tracksService.CurrentPoolAsync(track, chain);
    Strength strength{.ResultMetaScore = scores.ResultMetaScore(),
                      .Required = co_await _tracksService.RequiredMetaScoreAsync(track, trackPool),
                      .GradientFactor = trackPool->GradientFactor.value_or(params->Cars->Base->DefaultGradientFactor)};
    const Course course =
        ChooseCourse(params->Races->Scenarios, trackPool, strength, carsCount, *raceBase->Pilot, level);
    // Races of an event use the event's own streak and ignore the player's count.
    const Shared<WinStreak> winStreak =
        raceBase->EventContext ? RaceRules::FindEventWinStreak(params->Races->WinStreaks)
                               : RaceRules::FindWinStreak(params->Races->WinStreaks, player->WinStreakCount);

    // Only a saved race changes the counter, so that the same race can be worked out again.
    const int seed = RaceIndexExtensions::CountRaces(player->RaceIndex);
    // Lives in this coroutine's frame, so the pointer handed to RivalsAsync stays valid while that
    // call is awaited.
    Engine::Random random(seed);
    const std::optional<int> requiredRaceIndex = track->RequiredRaceIndex();
    _logger.Debug(Format("[Race]: TargetPlace: {0:D}; Duel: {1}; RivalsCount: {2:D}; PlayerStartPlace: {3:D}; ",
                         course.TargetPlace, isDuel, rivalsCount, startPlace) +
                  Format("BaseMetaScore: {0}; ResultMetaScore: {1}; Required: {2}; Meta Score Diff: {3}; ",
                         scores.BaseMetaScore(), strength.ResultMetaScore, strength.Required, strength.Difference()) +
                  Format("RequiredRaceIndex: {0}; Seed: {1};",
                         requiredRaceIndex ? std::to_string(*requiredRaceIndex) : "", seed));

    // Pool and requirement come from the chosen course, not from the pool first fetched; after an
    // override the two would no longer match.
    const List<RaceSubject> subjects =
        co_await _rivalsService.RivalsAsync({.Race = raceBase,
                                             .TrackPool = course.Pool,
                                             .RequiredMetaScore = strength.Required,
                                             .RivalsCount = rivalsCount,
                                             .Duel = isDuel,
                                             .TargetPlace = course.TargetPlace,
                                             .PlayerStartPlace = startPlace,
                                             .ArtificialTargetPlace = course.IsArtificial},
                                            raceBase,
                                            {.OptionalTargetPlace = options.OptionalTargetPlace,
                                             .RandomSeed = &random,
                                             .SandboxRivals = options.SandboxRivals,
                                             .PoolStrategy = options.PoolStrategy,
                                             .FullPoolLog = options.FullPoolLog});

    // Keeps the seed as the race index, so the result itself tells with which numbers it was
    // drawn.
    const Shared<Race> race = Race::Builder()
                                  .Rank(rank)
                                  .Track(track)
                                  .Pool(course.Pool)
                                  .Scenario(course.Scenario)
                                  .WinStreak(winStreak)
                                  .RaceIndex(seed)
                                  .TrackRaceIndex(TrackCounter(player->RaceIndex, track->TrackId()))
                                  .BaseMetaScore(scores.BaseMetaScore())
                                  .ResultMetaScore(strength.ResultMetaScore)
                                  .MetaScoreDiff(strength.Difference())
                                  .PlayerStartPlace(startPlace)
                                  .Duel(isDuel)
                                  .Build();
    // These rewards are for the planned place. PersistAsync works them out again from the place in
    // the subjects.
    const Shared<RaceResult> result =
        RaceResult::Builder()
            .Race(race)
            .Chain(chain)
            .Subjects(subjects)
            .Rewards(RaceExtensions::ResultCollectables(*rank, winStreak, course.TargetPlace, true))
            .Nitro(options.HasNitro)
            .Build();
    _logger.Info(Highlighted("cyan", Format("[SimulateAsync](metaScore->{0}, diff->{1}, place->{2}):",
                                            strength.ResultMetaScore, strength.Difference(), course.TargetPlace)) +
                 " " + _serializer.AsStringUnsafe(*result));
    co_return result;
}

Engine::Ready<Shared<RaceResult>> DefaultRaceService::AdjustAsync(Shared<RaceResult> raceResult,
                                                                  AdjustResultOptions options) {
    _logger.Info(Highlighted("orange", Format("[AdjustAsync]: Override Place -> {0}", options.PlaceOverride)));
    const Shared<ParamsWrapper> params = _paramsService.Current<ParamsWrapper>();
    const Shared<Properties> player = _userService.Latest()->Properties<Properties>();
    // The rank follows the cups the player has now, while the win streak stays the one recorded in
    // the race.
    const Shared<RaceRank> rank =
        RaceRules::FindRank(params->Races->Ranks, player->Collectables.Safe(CollectableType::Cups));
    // Starts from the given result, so what is not set here, such as race and chain, is carried
    // over.
    co_return RaceResult::Builder(raceResult)
        .Subjects(options.Subjects)
        .Rewards(RaceExtensions::ResultCollectables(*rank, raceResult->Race->WinStreak, options.PlaceOverride, true))
        .Nitro(options.HasNitro)
        .Build();
}

Engine::Task<> DefaultRaceService::PersistAsync(Shared<RaceResult> result) {
    co_await _boxesService.UpdateSocketsAsync();
    co_await Engine::WaitFrame();

    const int place = RaceResultExtensions::AsPlayerPlace(*result);
    if (place == 0) throw Engine::InvalidOperationException("The race to save has no player.");
    const Shared<ParamsWrapper> params = _paramsService.Current<ParamsWrapper>();
    // Read only after both waits. The update below builds on this snapshot, so one taken earlier
    // would miss what changed in the meantime.
    const Shared<Properties> player = _userService.Latest()->Properties<Properties>();

    // Worked out from the race and the actual place; the rewards stored in the result are not
    // used.
    const CompositeCollectable reward = RaceExtensions::ResultCollectables(*result->Race, place, true);
    const CompositeCollectable earned = player->Collectables.Increase(reward);
    // Lost cups end at zero.
    std::vector<Collectable> held(earned.begin(), earned.end());
    // With 5 cups and a loss of 8 the sum is -3 and 0 is stored.
    for (Collectable& collectable : held)
        collectable.Amount = std::max(collectable.Amount, 0);

    // The streak moves only outside events and once the cups, with this race's reward included,
    // reach the unlock value. If that is 100, a win that lifts the player from 95 to 105 already
    // counts. A place beyond WinStreakPlace sets it back to 0.
    int winStreakCount = player->WinStreakCount;
    if (!result->EventResult && earned.Safe(CollectableType::Cups) >= params->Values->Default->WinStreakUnlockCupsCount)
        winStreakCount = place > WinStreakPlace ? 0 : winStreakCount + 1;

    // A purchase may have brought cards for the car while it was racing, and it may have raced below its level.
    Shared<Car> car = result->Subjects[std::size_t(place) - 1]->Car;
    if (const auto owned = FindBy(player->Cars, &Car::Id, car->Id)) car = owned;

    // Counts the race twice, in the total that seeds the next simulation and in the counter of its
    // track.
    const Shared<RaceIndex> raceIndex = RaceIndexExtensions::IncrementTrackIndexSafe(
        RaceIndexExtensions::IncrementBaseIndexSafe(player->RaceIndex), result->Race->Track->TrackId());
    // Counters, currencies, streak and car go out in one update, so a race is not saved in part.
    // LastUseNitro counts the saved races since nitro was last used and returns to 0 with each
    // use.
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .RaceIndex(raceIndex)
                                          .Collectables(CompositeCollectable(held))
                                          .WinStreakCount(winStreakCount)
                                          .Car(car)
                                          .LastUseNitro(result->Nitro ? 0 : player->LastUseNitro + 1)
                                          .Build());
    // Reported after the save and with the full amounts, so a loss of 8 cups appears as such even
    // where the stored cups stopped at zero.
    for (const Collectable& collectable : reward)
        _analytics.Event(ResourceReceived(collectable, ResourceSourceType::RaceReward));
}

}
