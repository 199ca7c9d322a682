/*
 * Makes the race chains of events and finds the next race in them. AsSocketInstanceAsync turns an
 * event template into a socket, which either refers to a static chain from the params or carries
 * one drawn by DrawChainAsync. The draw takes length, tracks, rivals, factors and rewards from a
 * pool, passing one random generator along, and sets the difficulty by the player's pilot and
 * best-suited car. ChainOf later hides the difference between the two kinds of chain, and
 * FindStepAsync picks the race by the socket's CurrentIndex.
 */
#include <algorithm>

#include "engine/core/format.h"
#include "engine/core/random.h"
#include "engine/core/text.h"
#include "framework/logger_service.h"
#include "framework/serialize_service.h"
#include "framework/utils/enumerable_extensions.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/scores.h"
#include "services/events/default_events_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/progress_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// Rising from the minimum where the range has a step, else random.
std::vector<float> Apply(const RangeValue& range, int count, Engine::Random& generator) {
    std::vector<float> values;
    float next = range.Min;
    for (int i = 0; i < count; ++i) {
        // A step of 0.5 from a minimum of 2 gives 2, 2.5, 3 for a count of 3. Max isn't looked at
        // then, and the generator isn't used.
        if (range.Step) {
            values.push_back(next);
            next += *range.Step;
        } else {
            values.push_back(float(double(range.Min) + generator.Unit() * double(range.Max - range.Min)));
        }
    }
    return values;
}

std::string Joined(const std::vector<float>& values) {
    std::string text;
    for (const float value : values)
        text += (text.empty() ? "" : ", ") + Engine::NumberText(value);
    return text;
}

// The lowest base factor goes with the lowest car level; the order of the pairs may be random.
void OrderFactors(std::vector<float>& base, std::vector<float>& levels, OrderByType orderBy,
                  Engine::Random& generator) {
    // Sorting both lists pairs them by rank: base factors 30 and 10 with level factors 1 and 2
    // become 10 with 1 and 30 with 2. Both lists must have the same length, as the levels are read
    // by the index of the base.
    std::ranges::sort(base);
    std::ranges::sort(levels);
    // Without the shuffle the factors rise from race to race; with it the pairs move as a whole.
    if (orderBy != OrderByType::Random) return;
    std::vector<std::pair<float, float>> pairs;
    for (std::size_t i = 0; i < base.size(); ++i)
        pairs.emplace_back(base[i], levels[i]);
    pairs = Utils::EnumerableExtensions::Shuffle(pairs, &generator).ToList();
    for (std::size_t i = 0; i < pairs.size(); ++i)
        std::tie(base[i], levels[i]) = pairs[i];
}

// The score that a race is made for, the level of its cars, and what follows from both.
void SetDifficulty(Chain& race, float metaScore, float carLevel, int highestLevel, const Base& base) {
    race.BaseMetaScore =
        Engine::RoundHalfAway(double(std::max(metaScore, float(DefaultEventsService::MinBaseMetaScore))));
    // No rival drives a car above its highest level.
    race.RequiredCarLevel = std::max(DefaultEventsService::MinRequiredCarLevel,
                                     std::min(Engine::RoundHalfAway(double(carLevel)), highestLevel));
    const float score = float(race.BaseMetaScore);
    race.GradientFactor = std::min(
        base.DefaultGradientFactor,
        (base.GradientFactorMetaScoreOffset + score) / base.GradientFactorDenominator + base.GradientFactorOffset);
    race.MinMetaScoreDeviation = Engine::RoundHalfAway(
        double(std::max(float(base.DefaultMinMetaScoreDeviation),
                        base.MinMetaScoreDeviationMultiplier * score + base.MinMetaScoreDeviationOffset)));
    race.MaxMetaScoreDeviation = base.DefaultMaxMetaScoreDeviation;
}

}

List<Chain> DefaultEventsService::ChainOf(const EventSocket& socket) const {
    // A drawn chain belongs to its socket and is returned as it was stored. A static one is looked
    // up in the current params at each call, so a change there reaches events that are already
    // running.
    if (socket.DynamicChain) return *socket.DynamicChain;
    List<Chain> steps;
    for (const Shared<Chain>& step : ParamsOf(_paramsService)->Events->Chains)
        if (socket.StaticChainId == step->Id) steps.push_back(step);
    std::ranges::stable_sort(steps, {}, [](const Shared<Chain>& step) { return step->Index; });
    return steps;
}

Engine::Ready<List<Chain>> DefaultEventsService::FindChainAsync(SocketPtr socket) {
    co_return ChainOf(*socket);
}

Engine::Ready<Shared<Chain>> DefaultEventsService::FindStepAsync(SocketPtr socket, bool isUnsafe) {
    const List<Chain> steps = ChainOf(*socket);
    // Must precede the search for the highest index, which dereferences its result and so needs at
    // least one step.
    if (steps.empty()) throw Engine::InvalidOperationException("The event " + socket->TemplateId + " has no races.");
    const int last = (*std::ranges::max_element(steps, {}, [](const auto& step) { return step->Index; }))->Index;
    // With indexes 0 to 2, a CurrentIndex of 3 means that the chain is done.
    if (last < socket->CurrentIndex) co_return isUnsafe ? nullptr : steps.back();
    co_return FindBy(steps, &Chain::Index, socket->CurrentIndex);
}

Engine::Ready<IEventsService::SocketPtr> DefaultEventsService::AsSocketInstanceAsync(Shared<Event> event,
                                                                                     Engine::Random& generator) {
    const std::string socketId = Engine::NewGuid();
    EventSocket::Builder socket;
    socket.Id(socketId).CreatedAt(_timeService.Current()).TemplateId(event->TemplateId).VisualType(event->VisualType);
    if (event->ChainId && !event->ChainId->empty()) {
        const SocketPtr withChain = socket.StaticChainId(event->ChainId).Build();
        // Checked while the socket is being made, so that a wrong chain id fails here and not
        // later in FindStepAsync.
        if (ChainOf(*withChain).empty())
            throw Engine::InvalidOperationException("There are no races '" + *event->ChainId + "'.");
        co_return withChain;
    }

    socket.ActiveGroup(EventExtensions::ActiveGroup(*event))
        .DynamicChain(co_await DrawChainAsync(event->PoolId.value_or(""), socketId, generator));
    // ViewEventAsync sets this flag when a wheel is viewed. Wheels made after that start as
    // viewed, so ViewEventAsync pays nothing for them.
    if (EndsWithWheel(event->VisualType) && PlayerOf(_userService)->FortuneWheelViewed)
        socket.Viewed(true).Presented(true);
    co_return socket.Build();
}

Engine::Ready<List<Chain>> DefaultEventsService::DrawChainAsync(std::string poolId, std::string socketId,
                                                                Engine::Random& generator) {
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    const Shared<Pool> pool = FindBy(params->Events->Pools, &Pool::Id, poolId);
    if (!pool) throw Engine::InvalidOperationException("There is no pool '" + poolId + "' of races.");

    // The cast cuts off the fraction: a drawn length of 5.9 makes 5 races, while 0.9 makes none
    // and throws.
    const int count = int(Apply(pool->ChainLength, 1, generator)[0]);
    if (count < 1) throw Engine::InvalidOperationException("The pool '" + pool->Id + "' makes no races.");
    // The draws share one generator, so their order matters: a given seed leads to the same values
    // only while length, tracks, rivals, factors, shuffle and rewards are drawn in this sequence.
    const List<Track> tracks = co_await FetchTracksAsync(pool, count, generator);
    const std::vector<float> rivals = Apply(pool->RivalsCount, count, generator);
    std::vector<float> baseFactors = Apply(pool->BaseScaleFactors, count, generator);
    std::vector<float> levelFactors = Apply(pool->CarLevelFactors, count, generator);
    OrderFactors(baseFactors, levelFactors, pool->OrderBy, generator);
    _loggerService.Debug("[Events]: Generated dynamic... " + socketId + ", baseFactors: " + Joined(baseFactors) +
                         ", carLevelFactors: " + Joined(levelFactors));

    const float average = PilotExtensions::BaseMetaScore(*co_await _pilotService.CurrentAsync());
    List<Chain> chain;
    for (int i = 0; i < count; ++i) {
        const std::size_t step = std::size_t(i);
        Chain race;
        race.IndexedId = Engine::Format("{0}:{1}", Engine::NewGuid(), i);
        // The surfaces get a seed of their own from the race's id, so choosing the car takes
        // nothing from the chain's generator.
        const Shared<Car> car = co_await FetchPlayerCarAsync(tracks[step], Engine::StableHash(race.IndexedId));
        // The last race's draw is made too: the others must not depend on the length.
        const std::string drawn = Utils::EnumerableExtensions::PickRandom(pool->Rewards, &generator);
        // In a chain of three the first two races pay what was drawn and the third pays
        // LastReward, which also stands in for an empty draw.
        race.RewardValue = i + 1 == count || drawn.empty() ? pool->LastReward : drawn;
        race.TrackId = tracks[step]->TrackId();
        race.RequiredPlace = pool->RequiredPlace;
        race.RivalsCount = int(rivals[step]);
        // An average of 50 and a base factor of -20 give 50 * 4 - 20 = 180 as the score. A level
        // factor of 1.4 on a car of level 5 gives 6.4. SetDifficulty then rounds and limits both.
        SetDifficulty(race, average * 4.0f + baseFactors[step], levelFactors[step] + float(car->Level),
                      CarExtensions::Max(params->Cars->Levels, car->Id), *params->Cars->Base);
        chain.push_back(Chain::Create(std::move(race)));
        LogRace(i, chain.back(), *car);
    }
    _loggerService.Debug("[Events]: Generated dynamic... Done.");
    co_return chain;
}

void DefaultEventsService::LogRace(int index, const Shared<Chain>& race, const Car& car) {
    _loggerService.Debug(Engine::Format("[Events]: Chain index [{0}]... {1} {2}:{3}/{4}+{5} -> ", index,
                                        race->BaseMetaScore, car.Id, car.Level, race->TrackId, race->RivalsCount) +
                         _serializeService.AsStringUnsafe(race) +
                         Engine::Format(" \nGradientMult: {0:F2} | MinMsDeviation: {1} | MaxMsDeviation: {2}",
                                        race->GradientFactor, race->MinMetaScoreDeviation,
                                        race->MaxMetaScoreDeviation));
}

Engine::Ready<List<Track>> DefaultEventsService::FetchTracksAsync(Shared<Pool> pool, int count,
                                                                  Engine::Random& generator) {
    const List<Track> all = co_await _tracksService.ListAsync(true);
    std::vector<std::string> candidates = pool->IncludeTracks;
    // The pool's own list wins over the player's progress: its tracks are taken without asking
    // whether they are unlocked.
    if (candidates.empty()) candidates = co_await _progressService.ListUnlockedTracksAsync();
    // Filtering also drops repeats: A, A, B becomes A, B. Without excluded tracks the repeats stay
    // in the list as candidates of their own.
    if (!pool->ExcludeTracks.empty()) {
        std::vector<std::string> kept;
        for (const std::string& id : candidates)
            if (std::ranges::find(pool->ExcludeTracks, id) == pool->ExcludeTracks.end() &&
                std::ranges::find(kept, id) == kept.end())
                kept.push_back(id);
        candidates = std::move(kept);
    }
    List<Track> tracks;
    for (int i = 0; i < count; ++i) {
        const std::string id = Utils::EnumerableExtensions::PickRandom(candidates, &generator);
        const auto track = FindBy(all, &Track::TrackId, id);
        if (!track) throw Engine::InvalidOperationException("There is no track '" + id + "' for a race.");
        tracks.push_back(track);
    }
    co_return tracks;
}

// The owned car that suits the track best, compared at one level for all.
Engine::Ready<Shared<Car>> DefaultEventsService::FetchPlayerCarAsync(Shared<Track> track, std::uint32_t seed) {
    constexpr int comparedLevel = 6;
    if (TrackExtensions::DynamicSurfaces(*track)) {
        Engine::Random generator(seed);
        track = co_await _tracksService.ApplyDynamicSurfacesAsync(track, &generator);
    }
    const List<CarLevel>& levels = ParamsOf(_paramsService)->Cars->Levels;
    Shared<Car> best;
    float bestFactor = 0.0f;
    for (const Shared<Car>& car : co_await _carService.ListAsync(false)) {
        // The player's own level of a car plays no part in the choice: cars are rated at the
        // compared level, and one without an entry for it is passed over. The caller still gets
        // the car with its own level.
        const Shared<CarLevel> level = CarExtensions::FindLevel(levels, car->Id, comparedLevel);
        if (!level) continue;
        const float factor = Cars(Share(Surfaces(*level, *track, 1.0f, 0.0f))).BaseFactor();
        // Equal factors leave the earlier car in place. The test of best lets the first rated car
        // in even with a factor of 0.
        if (best && factor <= bestFactor) continue;
        best = car;
        bestFactor = factor;
    }
    if (!best) throw Engine::InvalidOperationException("The player has no car for the races of an event.");
    co_return best;
}

}
