/*
 * Plays many races through a RaceWorld and checks the outcome of each. SimulateRaces derives
 * track, car, skill and options from the race's number alone, hands the result to RaceProblem, and
 * adds it to the statistics only when no problem comes back.
 */
#include "support/race_check.h"

#include "engine/core/format.h"
#include "model/progress.h"

namespace Tavren::Services {

std::string RaceProblem(const RaceResult& result, int rivalsCount) {
    if (int(result.Subjects.size()) != rivalsCount + 1) return Engine::Format("{0} cars", result.Subjects.size());
    float previousTime = 0.0f;
    for (std::size_t i = 0; i < result.Subjects.size(); ++i) {
        const RaceSubject& subject = *result.Subjects[i];
        if (subject.ResultPlace != int(i) + 1)
            return Engine::Format("place {0} is taken by {1}", i + 1, subject.ResultPlace);
        float time = 0.0f;
        for (const CheckPoint& point : subject.CheckPoints) {
            // Each car starts from 0, so its first checkpoint must lie above 0. Written with a
            // negation, the test also turns down a time that is not a number.
            if (!(point.Time > time)) return Engine::Format("{0} goes back in time at {1}", i + 1, point.Percent);
            time = point.Time;
        }
        // A tie fails too, and so does a car without checkpoints, whose time is still 0.
        if (!(time > previousTime)) return Engine::Format("place {0} is faster than the one ahead", i + 1);
        previousTime = time;
    }
    return {};
}

RaceStatistics SimulateRaces(RaceWorld& world, int count) {
    const ParamsWrapper& params = *world.Params.Params;
    const int tracksCount = int(params.Races->Tracks.size());
    RaceStatistics statistics;
    for (int i = 0; i < count; ++i) {
        world.Logger.Lines.clear();
        world.User.Set(Properties::Builder()
                           .RaceIndex(Share(RaceIndex{.Base = i}))
                           .Collectables({{CollectableType::Cups, i % 2000}})
                           .Build());
        const int track = i % tracksCount;
        const Shared<TrackPool> pool =
            world.Tracks.CurrentPoolAsync(params.Races->Tracks[std::size_t(track)], nullptr).Result();
        // Goes from 20 below the pool's average to 20 above, in steps of 1, and not under 0: race
        // 0 takes 20 off, race 20 nothing, race 40 adds 20.
        const float skill = std::max(0.0f, pool->AvgRequiredBaseMetaScore() + float(i % 41 - 20));
        const std::string& carId = world.Progress.UnlockedRivals[std::size_t(i) % world.Progress.UnlockedRivals.size()];
        RaceOptions options;
        // Race 0 gets strategy 0, race 3 gets 1, race 15 gets 5, and race 18 starts again at 0.
        if (i % 3 == 0) options.PoolStrategy = PoolStrategy(i / 3 % 6);
        const Shared<RaceResult> result =
            world.Simulate(world.Base(track, skill, carId.c_str(), pool->RequiredCarLevel), options);
        if (const std::string problem = RaceProblem(*result, DefaultRaceService::DefaultRivalsCount); !problem.empty())
            throw Engine::InvalidOperationException(Engine::Format("Race {0}: {1}", i, problem));
        ++statistics.PlayerPlaces[std::size_t(RaceResultExtensions::AsPlayerPlace(*result))];
        // RaceProblem has let the result pass, so both cars have a last checkpoint and the lead is
        // above 0.
        const float lead = result->Subjects[1]->CheckPoints.back().Time - result->Subjects[0]->CheckPoints.back().Time;
        statistics.SmallestLead = std::min(statistics.SmallestLead, lead);
        statistics.LargestLead = std::max(statistics.LargestLead, lead);
    }
    return statistics;
}

}
