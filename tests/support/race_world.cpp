/*
 * Holds the parts of the race world that work on the parameters: choosing a track's pool, rating
 * the car that suits a track best, and putting together and running a single race.
 */
#include "support/race_world.h"

#include "model/event.h"
#include "model/scores.h"

namespace Tavren::Services {

Engine::Ready<Shared<TrackPool>> RaceTracks::CurrentPoolAsync(Shared<Track> track, Shared<Chain> chain) {
    // A chain decides alone; the track's own pool is looked up only without one.
    if (chain) return ChainExtensions::AsTrackPool(*chain);
    for (const Shared<TrackPool>& pool : Params.Params->Races->Pools)
        if (pool->Id == track->PoolId) return pool;
    throw Engine::InvalidOperationException(track->PoolId + " is no pool.");
}

Engine::Ready<float> RaceTracks::RequiredMetaScoreAsync(Shared<Track> track, Shared<TrackPool> trackPool) {
    const Base& base = *Params.Params->Cars->Base;
    const float skill = trackPool->AvgRequiredBaseMetaScore();
    const Shared<Pilot> pilot = Pilot::Builder().Plain(skill).OffRoad(skill).Icy(skill).Rainy(skill).Build();
    float bestFactor = 0.0f;
    float score = 0.0f;
    for (const std::string& carId : Progress.UnlockedRivals) {
        const Shared<CarLevel> level =
            CarExtensions::FindLevel(Params.Params->Cars->Levels, carId, trackPool->RequiredCarLevel);
        if (level->GradeType == GradeType::Legendary) continue;
        const auto surfaces = std::make_shared<const Surfaces>(*level, *track, base.BaseBuffFactor, 0.0f);
        const float factor = Cars(surfaces).BaseFactor();
        // Keeps the first of equal cars, so the order of UnlockedRivals matters. The score belongs
        // to the car with the best factor, not to the highest score, and stays 0 when no car has a
        // factor above 0.
        if (factor <= bestFactor) continue;
        bestFactor = factor;
        score = Scores(*surfaces, *pilot, *level, base).ResultMetaScore();
    }
    return score;
}

// A track outside the list, a negative one included, makes at() throw.
Shared<RaceBase> RaceWorld::Base(int track, float skill, const char* carId, int level) const {
    return Share(
        RaceBase{.Pilot = Pilot::Builder().Name("Me").Plain(skill).OffRoad(skill).Icy(skill).Rainy(skill).Build(),
                 .Car = Car::Builder().Id(carId).Level(level).SkinId("default").Color(ColorType::Blue).Count(1).Build(),
                 .Track = Params.Params->Races->Tracks.at(std::size_t(track))});
}

Shared<RaceResult> RaceWorld::Simulate(Shared<RaceBase> raceBase, RaceOptions options) {
    return Races.SimulateAsync(std::move(raceBase), std::move(options)).Result();
}

}
