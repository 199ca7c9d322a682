/*
 * Turns the chosen rivals into racers that arrive in a planned order. Offsets lays their target
 * times around the player's track time, SearchLevel tries car levels around an anchor, and
 * SearchCoreValue looks for the pilot value that brings a given level closest to the target.
 * Generate does this rival by rival. The draws come from the shared Seed, so changing the order or
 * number of draws also changes what is drawn later.
 */
#include "services/race/core_pool.h"

#include <algorithm>
#include <limits>

#include "engine/core/format.h"
#include "engine/core/random.h"
#include "framework/utils/enumerable_extensions.h"

namespace Tavren::Services {

using namespace Models;
using Engine::Format;

namespace {

// Serves twice: as the margin for being on time, and as the difference below which two distances
// count as equal.
constexpr float Epsilon = 0.01f;  // seconds
constexpr int LevelRange = 13;
constexpr int LegendaryWinnerLevel = 13;
// Between these pilot values the search goes on; 0 to 1 is the range of pilots.
constexpr float LowestCoreValue = -2.0f;
constexpr float HighestCoreValue = 3.0f;

}

// All four surfaces get the same score, so the pilot starts out even. For rivals this is a first
// value, which Generate replaces with the one it finds.
CoreRival::CoreRival(const MetaRival& rival, const Base& base) : CarId(rival.CarId), CarLevel(rival.CarLevel) {
    Pilot pilot;
    pilot.Plain = pilot.OffRoad = pilot.Icy = pilot.Rainy = rival.BaseMetaScore;
    PilotCoreValues = PilotExtensions::AsPilotCoreValues(pilot, base);
}

std::vector<CoreRival> DefaultCorePool::Generate(const std::vector<MetaRival>& metaRivals) {
    const std::vector<Offset> offsets = Offsets(metaRivals);
    std::vector<CoreRival> rivals;
    for (std::size_t i = 0; i < metaRivals.size(); ++i) {
        CoreRival& rival = rivals.emplace_back(metaRivals[i], _context.Cars.Base());
        const int place = int(i) + 1;
        // Rivals fill the grid around the player. If he starts second, three rivals get places 1,
        // 3 and 4.
        rival.StartPlace = place < _context.PlayerStartPlace ? place : place + 1;
        // Offsets returns one entry per rival as long as the player's target lies between 1 and
        // the number of rivals plus 1. With target 3 and four rivals the entries are -2, -1, 1 and
        // 2, which gives places 1, 2, 4 and 5.
        rival.TargetPlace = _context.PlayerTargetPlace + offsets[i].Place;
        rival.TargetTime = _context.Player.Cars->TrackTime() + offsets[i].Time;

        const CarLevel& anyLevel = _context.Cars.Level(rival.CarId, _context.Cars.MinLevel(rival.CarId));
        const bool isLegendaryWinner = rival.TargetPlace == 1 && anyLevel.GradeType == GradeType::Legendary;
        // A legendary car that is to win gets a range of 0, so a single level is tried and only
        // the pilot value can adapt.
        const RivalResult result =
            isLegendaryWinner
                ? SearchLevel(rival, std::min(LegendaryWinnerLevel, _context.Cars.MaxLevel(rival.CarId)), 0)
                : SearchLevel(rival, rival.CarLevel, LevelRange);
        rival.PilotCoreValues = result.PilotCoreValues;
        rival.CarLevel = result.CarLevel;
        rival.Cars = result.Cars;
    }
    WriteLog(rivals);
    return rivals;
}

// By place, the winner's first.
std::vector<DefaultCorePool::Offset> DefaultCorePool::Offsets(const std::vector<MetaRival>& metaRivals) const {
    const Base& base = _context.Cars.Base();
    const float multiplier = _context.Cars.Track()->TimeOffsetMultiplier.value_or(1.0f);
    const int target = _context.PlayerTargetPlace;
    const int count = int(metaRivals.size());
    const std::optional<Scores>& player = _context.PlayerMetaRival.Scores;
    std::vector<Offset> offsets;

    // A player who comes last by far loses by more.
    const float gapAhead = multiplier * base.FactorOffsetBaseFwd;
    float ahead = gapAhead;
    // The extra depends on how far the player's score falls short beyond the threshold, and is
    // capped so that the whole gap does not exceed MaxInferiority.
    if (target == count + 1 && metaRivals.back().Scores)
        ahead += std::min(std::max(metaRivals.back().Scores->ResultMetaScore() - player->ResultMetaScore() -
                                       base.InferiorityThreshold,
                                   0.0f) *
                              base.InferiorityMultiplier,
                          base.MaxInferiority - gapAhead);
    // Runs from the rival just ahead of the player to the winner. With a multiplier of 1, a base
    // gap of 0.5, a step of 0.3 and a nitro gap of 0.2 the times are -0.5, -1.0 and -1.3; the
    // nitro gap is added once, from the second rival on.
    for (int i = 0; i <= target - 2; ++i) {
        float time = -ahead - multiplier * base.FactorOffsetStepFwd * float(i);
        if (i > 0) time -= multiplier * base.FactorOffsetNitroGap;
        offsets.push_back({-(i + 1), time});
    }
    // Puts the winner first, so that the entries behind the player can simply follow.
    std::ranges::reverse(offsets);

    // A clearly stronger winner wins by more.
    const float gapBehind = multiplier * base.FactorOffsetBaseBwd;
    float behind = gapBehind;
    if (target == 1)
        behind += std::min(
            std::max(player->ResultMetaScore() - _context.RequiredResultMetaScore - base.SuperiorityThreshold, 0.0f) *
                base.SuperiorityMultiplier,
            base.MaxSuperiority - gapBehind);
    for (int i = 1; i <= count - target + 1; ++i)
        offsets.push_back({i, behind + multiplier * base.FactorOffsetStepBwd * float(i - 1)});
    return offsets;
}

// One of the levels with which the car is on time; a draw decides among several.
DefaultCorePool::RivalResult DefaultCorePool::SearchLevel(const CoreRival& rival, int anchorLevel, int range) const {
    const int highest = _context.Cars.MaxLevel(rival.CarId);
    // Both ends are held within the car's levels and in order, so at least one level is tried and
    // results.front() exists. Anchor 5 with range 13 on levels 1 to 20 gives 1 to 18.
    const int from = std::min(std::max(anchorLevel - range, _context.Cars.MinLevel(rival.CarId)), highest);
    const int to = std::max(std::min(anchorLevel + range, highest), from);
    std::vector<RivalResult> results;
    for (int level = from; level <= to; ++level)
        results.push_back(SearchCoreValue(rival, level));

    std::vector<const RivalResult*> hits;
    for (const RivalResult& result : results)
        if (result.DistanceTo(rival.TargetTime) <= Epsilon) hits.push_back(&result);
    if (!hits.empty()) return *Utils::EnumerableExtensions::PickRandom(hits, &_context.Seed);

    const RivalResult* best = &results.front();
    for (std::size_t i = 1; i < results.size(); ++i) {
        const float distance = best->DistanceTo(rival.TargetTime);
        const float nextDistance = results[i].DistanceTo(rival.TargetTime);
        // Without a hit the closest level wins. Distances within Epsilon of each other are settled
        // by a draw, so the Seed moves on only at such ties.
        const bool isNext =
            std::fabs(distance - nextDistance) <= Epsilon ? _context.Seed.Below(2) != 0 : nextDistance <= distance;
        if (isNext) best = &results[i];
    }
    return *best;
}

DefaultCorePool::RivalResult DefaultCorePool::SearchCoreValue(const CoreRival& rival, int level) const {
    const CarLevel& carLevel = _context.Cars.Level(rival.CarId, level);
    const Shared<Track>& track = _context.Cars.Track();
    const float startOffset =
        RoadCarsOffsets::GetStartOffsetTrackPercent(rival.StartPlace, _context.RivalsCount + 1, _context.Duel, *track);
    // Level and start place are fixed during the search, so the surfaces are built once and shared
    // by all evaluations and the result.
    const auto surfaces =
        std::make_shared<const Surfaces>(carLevel, *track, _context.Cars.Base().BaseBuffFactor, startOffset);
    const Cars model(surfaces, rival.PilotCoreValues, track, _context.Cars.Road());

    float bottom = LowestCoreValue;
    float top = HighestCoreValue;
    float best = 0.0f;
    float bestDistance = std::numeric_limits<float>::max();
    // Halves the interval each time, on the rule that a higher pilot value means a shorter time.
    // If 0.5 gives 60 s for a target of 62 s, the rival is too fast, the top drops to 0.5 and
    // -0.75 comes next. The limit on evaluations ends the search when the target is out of reach;
    // the closest value tried is then used.
    for (int evaluation = 0; evaluation < 100 && bottom != top; ++evaluation) {
        const float middle = (bottom + top) * 0.5f;
        const float time = model.TrackTimeOf({middle});
        const float distance = std::fabs(time - rival.TargetTime);
        if (distance < bestDistance) {
            best = middle;
            bestDistance = distance;
        }
        if (distance < Epsilon) break;
        (time < rival.TargetTime ? top : bottom) = middle;
    }
    const Models::PilotCoreValues values{best};
    return {values, level, std::make_shared<const Cars>(surfaces, values, track, _context.Cars.Road())};
}

void DefaultCorePool::WriteLog(const std::vector<CoreRival>& rivals) const {
    std::string& log = _context.Log;
    const std::string player = Format("<b>    Player | Time: {0:F3};\n</b>", _context.Player.Cars->TrackTime());
    log += "<color=yellow>\n- Core Pool [Begin] -\n</color>";
    bool isPlayerWritten = false;
    for (std::size_t i = 0; i < rivals.size(); ++i) {
        const CoreRival& rival = rivals[i];
        // The rivals come in finishing order, so the player's line belongs before the index that
        // matches his place. If he comes last no index matches, and the line is added after the
        // loop.
        if (int(i) + 1 == _context.PlayerTargetPlace) {
            log += player;
            isPlayerWritten = true;
        }
        log += Format("    Rival_{0:D} | PilotCV: {1:F4} | Car: <color=white>{2}_{3:D}</color> | ", rival.TargetPlace,
                      rival.PilotCoreValues.Value, rival.CarId, rival.CarLevel);
        log += Format("Target Time: {0:F3} | Time: {1:F3};\n", rival.TargetTime, rival.Cars->TrackTime());
    }
    if (!isPlayerWritten) log += player;
    log += "<color=yellow>- Core Pool [End] -\n</color>";
}

}
