#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <set>

#include "data_rules/rules.h"
#include "model/box.h"
#include "model/event.h"
#include "model/progress.h"
#include "model/race.h"
#include "model/road_data.h"
#include "model/tutorial.h"
#include "model/values.h"

using namespace Tavren::Models;

namespace Tavren::Data {

namespace {

constexpr int CarsInRace = 6;
// An evening is raced on one or two tracks: none looks like one of its last three races.
constexpr int FewestTurns = 4;

void CheckTrack(Findings& findings, const Track& track) {
    const auto require = [&](bool holds, const std::string& problem) {
        findings.Need(holds, &track, "the track '" + track.IndexedTrackId + "' " + problem);
    };
    require(track.TrackLength > 0.0f && track.TrackLength <= 1.0f, "has a length that isn't above 0 and at most 1.");
    require(RoadDataByTrack::GetRoadData(track) != nullptr,
            "has the layout '" + TrackExtensions::AsBaseTrackId(track) + "', for which there are no road speeds.");
    const float grid = RoadCarsOffsets::GetStartOffsetPercent(1, CarsInRace, false, track);
    require(track.StartsAt >= 0.0f && track.StartsAt + grid < 1.0f, "has a start grid that passes the spline's seam.");
    if (TrackExtensions::DynamicSurfaces(track)) return;

    float end = 0.0f;
    const std::vector<RawSurface> spans = RawSurfaceExtensions::AsOrderedSurfaces(track);
    for (std::size_t i = 0; i < spans.size(); ++i) {
        require(std::fabs(spans[i].StartsAt - end) < 0.0001f, "has surfaces that leave a gap or overlap.");
        require(spans[i].Length() >= Surfaces::MinSurfaceLength + (i == 0 ? grid / track.TrackLength : 0.0f),
                "has a surface that is too short to be driven.");
        require(i == 0 || spans[i].Type != spans[i - 1].Type, "has the same surface twice in a row.");
        end = spans[i].EndsAt;
    }
    require(std::fabs(end - 1.0f) < 0.0001f, "has surfaces that don't end at the finish.");
}

// The reference car of a pool: one that rivals may drive when the track is raced.
void CheckPools(Findings& findings) {
    const ParamsWrapper& params = *findings.Data.Params;
    const RacesWrapper& races = *params.Races;
    std::set<std::string> used;
    for (const Shared<Track>& track : races.Tracks)
        if (!track->PoolId.empty()) used.insert(track->PoolId);
    for (const std::string& poolId : used)
        findings.Need(
            std::ranges::any_of(races.Pools,
                                [&](const auto& pool) { return pool->Id == poolId && pool->CupsFactor <= 0.0f; }),
            &races, "the pool '" + poolId + "' has no row for a track that was just reached.");
    std::map<std::string, int> stops;
    for (const Shared<RankLevel>& rank : params.Progress->Ranks)
        for (const std::string& id : rank->UnlocksResearches)
            if (const auto research = params.Progress->FetchResearchById(id))
                if (const auto track = FindTrack(findings.Data, research->SubjectValue))
                    stops[track->PoolId] = rank->Cups;
    for (const Shared<TrackPool>& pool : races.Pools) {
        const auto require = [&](bool holds, const std::string& problem) {
            findings.Need(holds, pool.get(), "the pool '" + pool->Id + "' " + problem);
        };
        findings.Require(used.contains(pool->Id), pool.get(), "the pool '" + pool->Id + "' belongs to no track.");
        require(pool->GradientFactor.value_or(1.0f) > 0.0f, "has a gradient factor that isn't above 0.");
        require(pool->PoolStrategy != PoolStrategy::AllSandwichCars,
                "asks for AllSandwichCars, which makes no line-up.");
        require(!pool->TargetPlace || std::ranges::any_of(races.Scenarios,
                                                          [&](const auto& scenario) {
                                                              return RaceExtensions::AsResultPosition(*scenario) ==
                                                                     *pool->TargetPlace;
                                                          }),
                "aims at a place on which no scenario ends.");

        // Cars of the leagues up to the track's own.
        const int cups = stops[pool->Id];
        bool hasCar = false;
        for (const Shared<League>& league : params.Progress->Leagues)
            for (const std::string& car : league->UnlocksCars)
                if (const auto row = CarExtensions::FindLevel(params.Cars->Levels, car, pool->RequiredCarLevel))
                    hasCar |= league->Cups <= cups && row->GradeType != GradeType::Legendary;
        require(hasCar, "asks for car level " + std::to_string(pool->RequiredCarLevel) +
                            ", which no unlocked car below legendary has.");
    }
}

void CheckScenarios(Findings& findings) {
    const List<RaceScenario>& scenarios = findings.Data.Params->Races->Scenarios;
    const auto races = findings.Data.Params->Races.get();
    int firstWin = INT32_MAX;
    for (const Shared<RaceScenario>& scenario : scenarios) {
        const auto require = [&](bool holds, const char* problem) { findings.Need(holds, scenario.get(), problem); };
        require(!scenario->SimpleSteps.empty(), "this scenario has no steps.");
        if (scenario->SimpleSteps.empty()) return;
        float before = -1.0f;
        for (const RaceScenarioStep& step : scenario->SimpleSteps) {
            require(step.StartPercent > before && step.StartPercent < 1.0f, "the steps of this scenario don't ascend.");
            require(step.TargetPlace >= 1 && step.TargetPlace <= CarsInRace,
                    "a step aims at a place that isn't there.");
            before = step.StartPercent;
        }
        if (RaceExtensions::AsResultPosition(*scenario) == 1)
            firstWin = std::min(firstWin, scenario->TrackMetaScoreDiff);
    }
    findings.Need(firstWin != INT32_MAX, races, "no scenario is won.");

    std::set<int> upToFirstWin;
    int rows = 0;
    for (const Shared<RaceScenario>& scenario : scenarios)
        if (scenario->TrackMetaScoreDiff <= firstWin) {
            upToFirstWin.insert(scenario->TrackMetaScoreDiff);
            ++rows;
        }
    findings.Need(int(upToFirstWin.size()) == rows, races,
                  "two scenarios up to the first winning one are for the same difference.");
    int rivals = CarsInRace - 1;
    for (const Shared<Chain>& chain : findings.Data.Params->Events->Chains)
        rivals = std::max(rivals, chain->RivalsCount);
    for (const Shared<Pool>& pool : findings.Data.Params->Events->Pools)
        rivals = std::max(rivals, int(pool->RivalsCount.Max));
    findings.Need(rows >= rivals, races,
                  "there are fewer scenarios up to the first winning one than rivals in a race.");
}

}

void CheckRaces(Findings& findings) {
    const RacesWrapper& races = *findings.Data.Params->Races;
    std::set<std::string> ids;
    std::set<std::string> plainIds;
    std::map<std::string, int> turns;
    for (const Shared<Track>& track : races.Tracks) {
        CheckTrack(findings, *track);
        ++turns[track->TrackId()];
        findings.Require(ids.insert(track->IndexedTrackId).second, track.get(),
                         "the track '" + track->IndexedTrackId + "' is listed twice.");
        if (!track->RequiredRaceIndex()) plainIds.insert(track->TrackId());
    }
    for (const Shared<Track>& track : races.Tracks) {
        findings.Need(plainIds.contains(track->TrackId()), track.get(),
                      "the track '" + track->TrackId() + "' has no entry without a race index.");
        findings.Require(track->PoolId.empty() || track->RequiredRaceIndex() || turns[track->TrackId()] >= FewestTurns,
                         track.get(), "the track '" + track->TrackId() + "' has surfaces for fewer than four races.");
    }
    CheckPools(findings);
    CheckScenarios(findings);

    for (const Shared<RaceRank>& rank : races.Ranks)
        findings.Require(rank->RequiredCups >= 0, rank.get(), "these prizes begin below 0 cups.");
    findings.Need(std::ranges::any_of(races.Ranks, [](const auto& rank) { return rank->RequiredCups == 0; }), &races,
                  "no prizes hold from 0 cups on.");
    findings.Need(std::ranges::any_of(races.WinStreaks, [](const auto& streak) { return streak->WinStreakCount == 0; }),
                  &races, "there is no win streak of 0.");
    // The game starts its first event after a race on this track.
    findings.Require(plainIds.contains("zizaRizuDay"), &races, "there is no track 'zizaRizuDay'.");
    findings.Require(
        std::ranges::any_of(races.Pools,
                            [](const auto& pool) { return pool->Id.find("greenValleyDay") != std::string::npos; }),
        &races, "no pool has 'greenValleyDay' in its id: no race would settle its places at the end.");
}

namespace {

// As many levels have a badge; the other leagues show theirs at every level.
int LastLeagueLevel(LeagueType type) {
    switch (type) {
        case LeagueType::Platinum:
            return 2;
        case LeagueType::Diamond:
            return 3;
        case LeagueType::Master:
            return 5;
        default:
            return std::numeric_limits<int>::max();
    }
}

// Where the road gives each of its cars.
std::map<std::string, int> CarStops(const ProgressWrapper& progress) {
    std::map<std::string, int> stops;
    for (const Shared<RankLevel>& rank : progress.Ranks)
        for (const std::string& id : rank->UnlocksResearches)
            if (const Shared<Research> research = progress.FetchResearchById(id);
                research && research->Type == ResearchType::Car)
                stops[research->SubjectValue] = rank->Cups;
    return stops;
}

void CheckResearches(Findings& findings) {
    std::set<std::string> ids;
    for (const Shared<Research>& research : findings.Data.Params->Progress->Researches) {
        const auto require = [&](bool holds, const std::string& problem) {
            findings.Need(holds, research.get(), "the research '" + research->Id + "' " + problem);
        };
        require(ids.insert(research->Id).second, "is listed twice.");
        switch (research->Type) {
            case ResearchType::Car:
                require(HasCar(findings.Data, research->SubjectValue), "names no car.");
                break;
            case ResearchType::Track:
                require(FindTrack(findings.Data, research->SubjectValue) != nullptr, "names no track.");
                break;
            case ResearchType::Box:
                require(HasBox(findings.Data, research->SubjectValue), "names no box.");
                break;
            case ResearchType::Collectable:
                require(UnlockableCollectable::TryParseValue(*research).has_value(), "names no amount.");
                break;
        }
    }
}

void CheckLeagues(Findings& findings) {
    const ProgressWrapper& progress = *findings.Data.Params->Progress;
    const std::map<std::string, int> carStops = CarStops(progress);
    int previousCups = -1;
    std::map<LeagueType, int> firstLevels;
    for (const Shared<League>& league : progress.Leagues) {
        firstLevels[league->Type] += league->Level == 1;
        findings.Require(league->Level >= 1 && league->Level <= LastLeagueLevel(league->Type), league.get(),
                         "there is no badge for level " + std::to_string(league->Level) + " of this league.");
        findings.Need(league->Cups > previousCups, league.get(), "the leagues aren't sorted by cups.");
        previousCups = league->Cups;
        findings.Need(league == progress.Leagues.back() || !league->UnlocksCars.empty(), league.get(),
                      "this league has no cars.");
        for (const std::string& car : league->UnlocksCars) {
            findings.Need(HasCar(findings.Data, car), league.get(),
                          "this league unlocks '" + car + "', which is no car.");
            // New players' rivals need cars for all roads.
            const auto stop = carStops.find(car);
            findings.Require(league->Cups == 0 || stop == carStops.end() || stop->second <= league->Cups, league.get(),
                             "boxes hold the car '" + car + "' before the road gives it.");
        }
    }
    findings.Need(!progress.Leagues.empty() && progress.Leagues.front()->Cups == 0, &progress,
                  "no league begins at 0 cups.");
    for (const Shared<League>& league : progress.Leagues)
        findings.Require(firstLevels[league->Type] == 1, league.get(),
                         "this kind of league needs exactly one with level 1: its stretch of the road begins there.");
}

// What boxes hold that players open before the shop, where all others come from at the earliest.
std::set<std::string> FirstPools(const ParamsWrapper& params) {
    std::set<std::string> boxes;
    for (const Shared<BoxDynamicReward>& reward : params.Boxes->Dynamics)
        boxes.insert(reward->BoxId);
    for (const Shared<BoxStaticReward>& reward : params.Boxes->Statics)
        boxes.insert(reward->BoxId);
    for (const Shared<RankLevel>& rank : params.Progress->Ranks)
        for (const std::string& id : rank->UnlocksResearches)
            if (const Shared<Research> research = params.Progress->FetchResearchById(id);
                research && research->Type == ResearchType::Box &&
                rank->Cups < params.Values->Default->ShopUnlockCupsCount)
                boxes.insert(research->SubjectValue);
    std::set<std::string> pools;
    for (const Shared<Box>& box : params.Boxes->Boxes)
        if (boxes.contains(box->Id)) pools.insert(box->Steps.begin(), box->Steps.end());
    return pools;
}

// Players choose between cars that they own. For whoever has fewer than two, a box takes others, and the road may be
// yet to give them.
void CheckCarChoices(Findings& findings) {
    const ParamsWrapper& params = *findings.Data.Params;
    std::map<GradeType, int> owned;  // by everybody, once the shop opens
    for (const auto& [car, cups] : CarStops(*params.Progress))
        if (const Shared<CarLevel> level = CarExtensions::FindAnyLevel(params.Cars->Levels, car))
            owned[level->GradeType] += cups <= params.Values->Default->ShopUnlockCupsCount;
    const std::set<std::string> firstPools = FirstPools(params);
    for (const Shared<BoxStepsPool>& pool : params.Boxes->Pools)
        for (const BoxPoolValue& value : findings.ValuesOf(*pool)) {
            if (!value.Choice || !value.CarValue) continue;
            const CarPoolValue& car = *value.CarValue;
            findings.Require(
                car.GradeType && !car.NonExistent && owned[*car.GradeType] >= 2, pool.get(),
                "the pool '" + pool->Id +
                    "' has a choice of cars, but the road gives fewer than two of them before the shop opens.");
            findings.Require(!firstPools.contains(pool->Id), pool.get(),
                             "the pool '" + pool->Id +
                                 "' has a choice of cars, but stands in a box that comes before players own two.");
        }
}

void CheckRank(Findings& findings, const RankLevel& rank) {
    const auto require = [&](bool holds, const std::string& problem) { findings.Require(holds, &rank, problem); };
    const auto need = [&](bool holds, const std::string& problem) { findings.Need(holds, &rank, problem); };
    const int garageCups = findings.Data.Params->Values->Default->GarageUnlockCupsCount;
    bool hasTrack = false;
    bool hasCar = false;
    for (const std::string& id : rank.UnlocksResearches) {
        const Shared<Research> research = findings.Data.Params->Progress->FetchResearchById(id);
        need(research != nullptr, "this rank unlocks '" + id + "', which is no research.");
        if (!research) continue;
        hasTrack |= research->Type == ResearchType::Track;
        hasCar |= research->Type == ResearchType::Car;
        require(rank.RenderType != RankRenderType::Track || research->Type == ResearchType::Track,
                "a rank with a track can't give anything else: players wouldn't be told.");
    }
    const bool isForTracks = rank.RenderType == RankRenderType::Empty || rank.RenderType == RankRenderType::Track;
    require(isForTracks == hasTrack, "a rank has a track exactly when it is drawn as one or as empty.");
    require(!hasCar || rank.Cups == 0 || rank.Cups > garageCups,
            "this car comes before the garage opens, where the tutorial leads to it.");
    if (rank.Cups == 0)
        need(rank.RenderType == RankRenderType::Empty && hasTrack && hasCar,
             "the first rank needs a track and a car, and is drawn empty.");
}

void CheckRanks(Findings& findings) {
    const ProgressWrapper& progress = *findings.Data.Params->Progress;
    int previousCups = -1;
    int previousLevel = 0;
    for (const Shared<RankLevel>& rank : progress.Ranks) {
        findings.Need(rank->Cups > previousCups && rank->Level > previousLevel, rank.get(),
                      "the ranks aren't sorted by cups and level.");
        previousCups = rank->Cups;
        previousLevel = rank->Level;
        CheckRank(findings, *rank);
    }
    findings.Need(!progress.Ranks.empty() && progress.Ranks.front()->Cups == 0, &progress, "no rank is at 0 cups.");
}

// The road shows one thing at each number of cups.
void CheckStops(Findings& findings) {
    const ParamsWrapper& params = *findings.Data.Params;
    std::set<int> taken;
    const auto addStop = [&](int cups, const void* row, const std::string& what) {
        findings.Require(taken.insert(cups).second, row,
                         what + " stands at " + std::to_string(cups) + " cups, where something else stands already.");
    };
    const List<League>& leagues = params.Progress->Leagues;
    for (const Shared<League>& league : leagues)
        addStop(league->Cups, league.get(), "this league");
    for (const Shared<RankLevel>& rank : params.Progress->Ranks)
        if (std::ranges::find(leagues, rank->Cups, &League::Cups) == leagues.end())
            addStop(rank->Cups, rank.get(), "this rank");

    const BaseValuesWrapper& values = *params.Values->Default;
    addStop(values.ShopUnlockCupsCount, &values, "the shop");
    addStop(values.GarageUnlockCupsCount, &values, "the garage");
    addStop(values.EventsUnlockCupsCount, &values, "the events tab");
    addStop(values.PilotTraining2StartFrom, &values, "the hunt");
    Shared<Event> featured;
    for (const Shared<Event>& event : params.Events->Events)
        if (EventExtensions::ActiveGroup(*event) == "secondMainGroup" && (!featured || event->Cups < featured->Cups))
            featured = event;
    for (const Shared<Event>& event : params.Events->Events)
        if (event->DisplayAsResearch || event == featured) addStop(event->Cups, event.get(), "this event");
}

// Events lead to their page.
void CheckEventsTab(Findings& findings) {
    const ParamsWrapper& params = *findings.Data.Params;
    const int opensAt = params.Values->Default->EventsUnlockCupsCount;
    for (const Shared<RankLevel>& rank : params.Progress->Ranks)
        for (const std::string& id : rank->UnlocksResearches) {
            const Shared<Research> research = params.Progress->FetchResearchById(id);
            const bool isFirst =
                research && research->Type == ResearchType::Track && research->SubjectValue == TutorialTrackId;
            findings.Require(!isFirst || rank->Cups > opensAt, rank.get(),
                             "the first event begins on this track, before the events tab opens.");
        }
    for (const Shared<Event>& event : params.Events->Events)
        findings.Require(event->Cups == 0 || event->Cups > opensAt, event.get(),
                         "this event begins before the events tab opens.");
}

}

void CheckProgress(Findings& findings) {
    CheckResearches(findings);
    CheckLeagues(findings);
    CheckCarChoices(findings);
    CheckRanks(findings);
    CheckStops(findings);
    CheckEventsTab(findings);
}

}
