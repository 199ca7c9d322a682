/*
 * Picks the track for the next race and works out how hard its rivals should be. The player's cups
 * lead to a rank, the rank to a track id, and the count of races on that track to one of its
 * variants. The progress between two ranks then selects a step of the track's pool, and that step
 * sets the car level and pilot skill behind the required score. InitializeAsync fills the track
 * lists that ListAsync and ApplyDynamicSurfacesAsync use; the other methods read the parameters or
 * ranks afresh.
 */
#include "services/tracks/default_tracks_service.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/core/random.h"
#include "framework/params_service.h"
#include "model/event.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/scores.h"
#include "services/progress/progress_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// Gives the first track among the rank's researches. The reference points into that research, so
// the rank must be kept alive while it is used.
const std::string& UnlockedTrackId(const Rank& rank) {
    for (const Shared<Research>& research : rank.Researches)
        if (research->Type == ResearchType::Track) return research->SubjectValue;
    throw Engine::InvalidOperationException(Engine::Format("The rank {0} unlocks no track.", rank.Level));
}

// A track without a counter counts as raced 0 times, so a variant that requires race 0 fits a
// first visit.
int RacesOnTrack(const Properties& player, const std::string& trackId) {
    if (!player.RaceIndex) return 0;
    for (const TrackRaceIndex& counter : player.RaceIndex->Tracks)
        if (counter.TrackId == trackId) return counter.RaceIndex;
    return 0;
}

}

DefaultTracksService::DefaultTracksService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                           IProgressService& progressService)
    : _userService(userService), _paramsService(paramsService), _progressService(progressService) {}

Engine::Task<> DefaultTracksService::InitializeAsync() {
    // The copy below appends, so a second run would list the tracks twice.
    if (_isInitialized) co_return;
    const Shared<RacesWrapper> races = ParamsOf(_paramsService)->Races;
    if (races) _cachedTracks = races->Tracks;
    std::ranges::copy_if(_cachedTracks, std::back_inserter(_cachedNonDynamicTracks),
                         [](const Shared<Track>& track) { return !TrackExtensions::DynamicSurfaces(*track); });
    _isInitialized = true;
}

Engine::Ready<List<Track>> DefaultTracksService::ListAsync(bool excludeIndexed) {
    List<Track> tracks = _cachedTracks;
    if (excludeIndexed)
        std::erase_if(tracks, [](const Shared<Track>& track) { return track->RequiredRaceIndex().has_value(); });
    co_return tracks;
}

Engine::Ready<List<Rank>> DefaultTracksService::TrackRanksAsync(bool byCups) {
    List<Rank> ranks = co_await _progressService.ListRanksAsync(false);
    std::erase_if(ranks, [](const Shared<Rank>& rank) {
        return rank->RenderType != RankRenderType::Empty && rank->RenderType != RankRenderType::Track;
    });
    // The stable sort keeps ranks with equal cups in the parameters' order.
    if (byCups) std::ranges::stable_sort(ranks, {}, [](const Shared<Rank>& rank) { return rank->Cups; });
    co_return ranks;
}

Engine::Ready<Shared<Track>> DefaultTracksService::CurrentTrackAsync() {
    const List<Rank> ranks = co_await TrackRanksAsync(true);
    const int reachedCups = (co_await _progressService.ResearchDetailsAsync())->RankCups;
    Shared<Rank> current;
    // The ranks ascend by cups, so the last match is the highest one reached: with ranks at 0, 100
    // and 200, a player with 150 gets the one at 100.
    for (const Shared<Rank>& rank : ranks)
        if (rank->Cups <= reachedCups) current = rank;
    if (!current)
        throw Engine::InvalidOperationException(Engine::Format("No rank at {0} cups has a track.", reachedCups));

    const std::string& trackId = UnlockedTrackId(*current);
    const int races = RacesOnTrack(*PlayerOf(_userService), trackId);
    // The one for this very race, or else the first whose turn it is again, or else the last one for any.
    Shared<Track> recurring;
    Shared<Track> forAnyRace;
    for (const Shared<Track>& track : ParamsOf(_paramsService)->Races->Tracks) {
        if (track->TrackId() != trackId) continue;
        const std::optional<int> requiredRace = track->RequiredRaceIndex();
        const std::optional<int> period = track->RepeatsAfter();
        // An exact match returns at once, wherever it stands in the list. Of the recurring
        // variants the first match stays, and of those for any race the last. One that requires
        // race 3 and repeats after 4 fits the races 3, 7 and 11, but not 5, as (5 - 3) % 4 is 2.
        if (!requiredRace)
            forAnyRace = track;
        else if (!period && *requiredRace == races)
            co_return track;
        else if (period && !recurring && races >= *requiredRace && (races - *requiredRace) % *period == 0)
            recurring = track;
    }
    if (recurring) co_return recurring;
    if (!forAnyRace) throw Engine::InvalidOperationException("There is no track " + trackId + ".");
    co_return forAnyRace;
}

Engine::Ready<float> DefaultTracksService::CupsFactorAsync(Shared<Track> track) {
    const List<Rank> ranks = co_await TrackRanksAsync(true);
    const std::string trackId = track->TrackId();
    const auto own = std::ranges::find_if(ranks, [&](const auto& rank) { return UnlockedTrackId(*rank) == trackId; });
    // A track that no rank unlocks is measured from 0 cups.
    const int from = own == ranks.end() ? 0 : (*own)->Cups;
    // Strictly more cups, so the division below can't be by zero. After the last rank there is
    // nothing to measure against and the factor is 0.
    const auto next = std::ranges::find_if(ranks, [from](const auto& rank) { return rank->Cups > from; });
    if (next == ranks.end()) co_return 0.0f;
    const int cups = PlayerOf(_userService)->Collectables.Safe(CollectableType::Cups);
    // From 100 to 200 cups, a player with 150 gets 0.5 and one with 250 gets 1.5; anyone below 100
    // gets 0.
    co_return std::max(0.0f, float(cups - from) / float((*next)->Cups - from));
}

Engine::Ready<Shared<TrackPool>> DefaultTracksService::CurrentPoolAsync(Shared<Track> track, Shared<Chain> chain) {
    // A chain decides alone, so neither cups nor the track's pool id matter then.
    if (chain) co_return ChainExtensions::AsTrackPool(*chain);
    const float cupsFactor = co_await CupsFactorAsync(track);
    Shared<TrackPool> current;
    for (const Shared<TrackPool>& pool : ParamsOf(_paramsService)->Races->Pools) {
        // Steps of a pool share its id. The highest one not above the factor wins, and the later
        // of two equals: with steps at 0, 0.5 and 1, a factor of 0.7 takes 0.5. A factor of 0
        // needs a step at 0 or below, or else this throws.
        if (pool->Id != track->PoolId || pool->CupsFactor > cupsFactor) continue;
        if (!current || pool->CupsFactor >= current->CupsFactor) current = pool;
    }
    if (!current)
        throw Engine::InvalidOperationException(
            Engine::Format("The pool {0} has no step for a cups factor of {1}.", track->PoolId, cupsFactor));
    co_return current;
}

Engine::Ready<float> DefaultTracksService::RequiredMetaScoreAsync(Shared<Track> track, Shared<TrackPool> trackPool) {
    const std::vector<std::string> unlocked = co_await _progressService.ListUnlockedRivalsAsync();
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    const Base& base = *params->Cars->Base;

    // The best car that a rival may drive there.
    Shared<CarLevel> bestLevel;
    Shared<Surfaces> bestSurfaces;
    float bestFactor = 0.0f;
    for (const Shared<CarLevel>& level : params->Cars->Levels) {
        if (level->Level != trackPool->RequiredCarLevel || level->GradeType == GradeType::Legendary) continue;
        if (std::ranges::find(unlocked, level->Id) == unlocked.end()) continue;
        const auto surfaces = std::make_shared<const Surfaces>(*level, *track, base.BaseBuffFactor, 0.0f);
        const float factor = Cars(surfaces).BaseFactor();
        // Takes the first candidate whatever its factor is; after that only a strictly better one
        // replaces it, so the earlier of two equals stays.
        if (bestLevel && factor <= bestFactor) continue;
        bestLevel = level;
        bestSurfaces = surfaces;
        bestFactor = factor;
    }
    if (!bestLevel)
        throw Engine::InvalidOperationException(Engine::Format("No unlocked car has the level {0} that {1} asks for.",
                                                               trackPool->RequiredCarLevel, trackPool->Id));

    // The rival's pilot has the same skill on all four surfaces, so differences between tracks
    // come from the car and its surfaces.
    const float skill = trackPool->AvgRequiredBaseMetaScore();
    const Shared<Pilot> pilot = Pilot::Builder().Plain(skill).OffRoad(skill).Icy(skill).Rainy(skill).Build();
    co_return Scores(*bestSurfaces, *pilot, *bestLevel, base).ResultMetaScore();
}

Engine::Ready<Shared<Track>> DefaultTracksService::TrackByMetaScoreAsync(int metaScore) {
    // Asked for before this service starts: old players are moved over first.
    const Shared<RacesWrapper> races = ParamsOf(_paramsService)->Races;
    List<TrackPool> pools = races->Pools;
    // Sorts a copy, so that the search finds the lowest pool that reaches the score: of the sums
    // 100, 200 and 300, a score of 150 takes 200.
    std::ranges::stable_sort(pools, {}, [](const auto& pool) { return pool->SumRequiredBaseMetaScore(); });
    const auto pool = std::ranges::find_if(
        pools, [metaScore](const auto& one) { return one->SumRequiredBaseMetaScore() >= metaScore; });
    const std::string poolId = pool == pools.end() ? std::string() : (*pool)->Id;
    co_return FindBy(races->Tracks, &Track::PoolId, poolId);
}

Engine::Ready<Shared<Track>> DefaultTracksService::ApplyDynamicSurfacesAsync(Shared<Track> track,
                                                                             Engine::Random* seed) {
    if (_cachedNonDynamicTracks.empty())
        throw Engine::InvalidOperationException("No track has surfaces that " + track->TrackId() + " could borrow.");
    Engine::Random unseeded;
    // The caller's generator is used itself, not a copy, so it moves on with each draw, and equal
    // seeds give equal donors only while the list stays the same.
    const Shared<Track> donor =
        _cachedNonDynamicTracks[std::size_t((seed ? *seed : unseeded).Below(int(_cachedNonDynamicTracks.size())))];
    co_return Track::Builder(track)
        .PlainSurfaces(donor->PlainSurfaces)
        .OffRoadSurfaces(donor->OffRoadSurfaces)
        .IcySurfaces(donor->IcySurfaces)
        .RainySurfaces(donor->RainySurfaces)
        .Build();
}

Engine::Ready<int> DefaultTracksService::TrackIndexAsync(int cupsValue) {
    // Counts in the parameters' order, not by cups, and needs an exact match: with ranks at 0, 100
    // and 200, 200 gives 2 while 150 throws.
    const List<Rank> ranks = co_await TrackRanksAsync(false);
    const auto rank = std::ranges::find(ranks, cupsValue, [](const auto& one) { return one->Cups; });
    if (rank == ranks.end())
        throw Engine::InvalidOperationException(Engine::Format("No track is unlocked at {0} cups.", cupsValue));
    co_return int(rank - ranks.begin());
}

}
