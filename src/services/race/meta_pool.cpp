/*
 * Holds the groundwork shared by the meta pools: which cars may be used, which result scores the
 * rivals should reach, and which skill brings a given car to such a score. The constructor derives
 * a window of car levels and skills around what the track pool requires. FormScoreGradient
 * supplies target scores, and CalibrateRival searches that skill range at each allowed level for
 * the closest match to one target. AllCarsMetaPool stands apart from this and simply lists each
 * car once.
 */
#include "services/race/meta_pool.h"

#include <algorithm>
#include <limits>

#include "engine/core/format.h"
#include "engine/core/random.h"
#include "model/race.h"

namespace Tavren::Services {

using namespace Models;
using Engine::Format;

// A result without scores counts as infinitely far for practical purposes, so it loses to one that
// was evaluated.
float MetaRivalResult::DistanceTo(float targetScore) const {
    return MetaScores ? std::fabs(MetaScores->ResultMetaScore() - targetScore) : std::numeric_limits<float>::max();
}

MetaPoolBase::MetaPoolBase(const MetaPoolContext& context) : _context(context) {
    const TrackPool& pool = *_context.Pool;
    const Base& base = _context.Cars.Base();
    _anchorCarLevel = pool.RequiredCarLevel;
    _anchorBaseMetaScore = pool.AvgRequiredBaseMetaScore();
    // The window is the anchor plus signed deviations, so a lower limit below the anchor needs a
    // negative one.
    _window.MinCarLevel = _anchorCarLevel + base.MinCarLevelDeviation;
    _window.MaxCarLevel = _anchorCarLevel + base.MaxCarLevelDeviation;
    // Deviations are given for the sum of the four skills.
    const int minDeviation = pool.MinMetaScoreDeviation.value_or(base.DefaultMinMetaScoreDeviation);
    // Values of the track pool replace the defaults even when they are 0. A quarter of each
    // deviation applies to the single skill used here: around an average of 50, deviations of -20
    // and 20 give a window of 45 to 55.
    const int maxDeviation = pool.MaxMetaScoreDeviation.value_or(base.DefaultMaxMetaScoreDeviation);
    _window.MinMetaScore = _anchorBaseMetaScore + 0.25f * float(minDeviation);
    _window.MaxMetaScore = _anchorBaseMetaScore + 0.25f * float(maxDeviation);
    _gradientMult = pool.GradientFactor.value_or(base.DefaultGradientFactor);
    LogSetup();
}

// Not free of side effects: the SeedNext entry takes a number from Seed. Dropping or repeating
// this call would shift the later draws from that source and with them the rivals.
void MetaPoolBase::LogSetup() {
    const TrackPool& pool = *_context.Pool;
    const Track& track = *_context.Cars.Track();
    const auto optional = [](const std::optional<int>& value) {
        return value ? std::to_string(*value) : std::string("null");
    };
    std::string& log = _context.Log;
    log += "<color=yellow>\n- Setup Data: [Begin] -\n</color>";
    log += Format("    TrackId: {0};\n    Track Len: {1:F2};\n    Track Start: {2:F2};\n", track.TrackId(),
                  track.TrackLength, track.StartsAt);
    log += Format("    PoolId: {0};\n    OptTargetPlace: {1};\n", pool.Id, optional(pool.TargetPlace));
    log += Format("    SumRequiredBMS: {0:F2};\n", float(pool.SumRequiredBaseMetaScore()));
    log += Format("    AvgRequiredBMS: {0:F2} | Range: [{1:F2}; {2:F2}];\n", _anchorBaseMetaScore, _window.MinMetaScore,
                  _window.MaxMetaScore);
    log += Format("    RequiredCarLevel: {0:D} | Range: [{1:D}; {2:D}];\n", _anchorCarLevel, _window.MinCarLevel,
                  _window.MaxCarLevel);
    log +=
        Format("    RequiredRMS: {0:F2};\n    GradientMul: {1:F2};\n", _context.RequiredResultMetaScore, _gradientMult);
    log += Format("    Race Stage: {0};\n", optional(track.RequiredRaceIndex()));
    // Two logs with the same number here come from the same draws.
    log += Format("    SeedNext: {0:D};\n", int(_context.Seed.Next() >> 1));
    log += "<color=yellow>- Setup Data: [End] -\n</color>";
}

// Appends to _availableCars without clearing it, so a second call would add the same cars again. A
// car has to exist at the anchor level, which is tested first because AnchorFactor looks that
// level up. Its factor there has to be above 0 unless an artificial target place is set.
void MetaPoolBase::FindAvailableCars(bool cutOptional) {
    constexpr std::size_t EnoughCars = 6;
    for (const std::string& carId : _context.UnlockedCars)
        if (_context.Cars.Has(carId, _anchorCarLevel) && (_context.ArtificialTargetPlace || AnchorFactor(carId) > 0.0f))
            _availableCars.push_back(carId);
    // On this path the cars keep the order of UnlockedCars. Only a list that gets cut is sorted,
    // best factor first.
    if (!cutOptional || _availableCars.size() <= EnoughCars) return;
    SortByAnchorFactor(_availableCars);
    // About half of the surplus over 6 is cut from the weak end, with halves rounded to even. Of
    // 11 cars 2 go and 9 stay, of 9 cars 2 go and 7 stay, and of 7 cars none goes.
    const int surplus = int(_availableCars.size() - EnoughCars);
    _availableCars.resize(_availableCars.size() - std::size_t(Engine::RoundHalfEven(double(surplus) * 0.5)));
}

float MetaPoolBase::AnchorFactor(const std::string& carId) const {
    return _context.Cars.Factor(_context.Cars.Level(carId, _anchorCarLevel));
}

void MetaPoolBase::SortByAnchorFactor(std::vector<std::string>& carIds) const {
    // Stable, so cars with equal factors keep their order and the same input gives the same list.
    std::ranges::stable_sort(carIds, std::greater(), [this](const std::string& carId) { return AnchorFactor(carId); });
}

std::vector<float> MetaPoolBase::FormScoreGradient() {
    const List<RaceScenario>& scenarios = _context.Cars.Params().Races->Scenarios;
    // Ends up as the smallest score difference that still wins. If wins have 4 and 2 and the other
    // scenarios 5, 1 and -3, it is 2, and the differences kept below are 2, 1 and -3.
    std::optional<float> winning;
    for (const Shared<RaceScenario>& scenario : scenarios)
        if (RaceExtensions::AsResultPosition(*scenario) == 1)
            winning = std::min(winning.value_or(std::numeric_limits<float>::max()), scenario->AvgTrackMetaScoreDiff());
    if (!winning) throw Engine::InvalidOperationException("The parameters have no race scenario that is won.");

    std::vector<float> differences;
    for (const Shared<RaceScenario>& scenario : scenarios)
        if (scenario->AvgTrackMetaScoreDiff() <= *winning) differences.push_back(scenario->AvgTrackMetaScoreDiff());
    // Has to come before the resize, which would otherwise fill the missing entries with zeros.
    if (int(differences.size()) < _context.RivalsCount)
        throw Engine::InvalidOperationException(
            Format("The parameters have only {0} race scenarios from the won one down, too few for {1} rivals.",
                   differences.size(), _context.RivalsCount));
    std::ranges::sort(differences, std::greater());
    differences.resize(std::size_t(_context.RivalsCount));

    std::vector<float> gradient;
    _context.Log += "<color=yellow>\n- RMS Gradient [Begin] -\n</color>";
    for (const float difference : differences) {
        // With a required score of 100 and a factor of 1.5, the differences 2 and 1 become targets
        // of 103 and 101.5.
        gradient.push_back(_context.RequiredResultMetaScore + difference * _gradientMult);
        _context.Log += Format("    {0:F2}\n", gradient.back());
    }
    _context.Log += "<color=yellow>- RMS Gradient [End] -\n</color>";
    return gradient;
}

Scores MetaPoolBase::MetaScores(const std::string& carId, int carLevel, float baseMetaScore) const {
    const CarLevel& level = _context.Cars.Level(carId, carLevel);
    Pilot pilot;
    pilot.Plain = pilot.OffRoad = pilot.Icy = pilot.Rainy = baseMetaScore;
    return {_context.Cars.Surfaces(level), pilot, level, _context.Cars.Base()};
}

// Bisection, which relies on the result score rising with the skill. Between 40 and 60 it tries
// 50, and if that scores too low, 55 comes next. A target beyond the range leads towards its
// nearer end. The rival is used as scratch space and keeps the last skill tried, so the returned
// result is what counts.
MetaRivalResult MetaPoolBase::BinarySearchScore(MetaRival& rival, float targetScore, float bottom, float top) const {
    MetaRivalResult best{rival.BaseMetaScore, rival.CarLevel, {}};
    float bestDistance = std::numeric_limits<float>::max();
    for (int evaluation = 0; evaluation < 100; ++evaluation) {
        const float middle = (top + bottom) * 0.5f;
        rival.BaseMetaScore = middle;
        const Scores scores = MetaScores(rival.CarId, rival.CarLevel, middle);
        const float distance = std::fabs(scores.ResultMetaScore() - targetScore);
        if (distance <= Epsilon) return {middle, rival.CarLevel, scores};
        (scores.ResultMetaScore() < targetScore ? bottom : top) = middle;
        // The last trial need not be the closest one, so the best so far is kept apart.
        if (distance < bestDistance) {
            best = {middle, rival.CarLevel, scores};
            bestDistance = distance;
        }
        if (std::fabs(bottom - top) <= Epsilon) break;
    }
    return best;
}

void MetaPoolBase::CalibrateRival(MetaRival& rival, float targetScore, const Window& window) {
    const int highest = _context.Cars.MaxLevel(rival.CarId);
    // A car whose levels all lie outside the window races at its nearest one.
    const int from = std::min(std::max(_context.Cars.MinLevel(rival.CarId), window.MinCarLevel), highest);
    // Never below from, so at least one level is tried and results is not empty. For a window of 7
    // to 9, a car with levels 3 to 5 is tried at 5 and one with levels 12 to 15 at 12.
    const int to = std::max(std::min(highest, window.MaxCarLevel), from);
    std::vector<MetaRivalResult> results;
    for (int level = from; level <= to; ++level) {
        rival.CarLevel = level;
        results.push_back(BinarySearchScore(rival, targetScore, window.MinMetaScore, window.MaxMetaScore));
    }
    // At this point the rival still carries the highest level and the last skill tried, not a
    // chosen result.
    ChooseFromResults(rival, results, targetScore);
}

// Cars come in the order of their first level entry, and further entries of the same car are
// skipped. The entries supply only the id; the level is the same constant for all cars.
std::vector<MetaRival> AllCarsMetaPool::Generate() {
    constexpr int Level = 9;
    std::vector<MetaRival> rivals;
    for (const Shared<CarLevel>& level : _params->Cars->Levels)
        if (std::ranges::find(rivals, level->Id, &MetaRival::CarId) == rivals.end())
            rivals.push_back({.CarId = level->Id, .CarLevel = Level});
    return rivals;
}

}
