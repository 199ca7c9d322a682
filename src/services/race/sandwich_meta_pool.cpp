/*
 * Builds a line-up of rivals, the winner first, from the score that each place should have. Each
 * available car is listed under the places whose score it can reach, the derived pool picks one
 * car for each place, gaps are filled, and each car is tuned to the score of its place. These
 * steps share the random source of the context, so their order and the number of draws in each
 * decide the outcome for a seed.
 */
#include "services/race/sandwich_meta_pool.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/core/random.h"
#include "framework/utils/enumerable_extensions.h"
#include "model/race_time.h"
#include "model/values.h"

namespace Tavren::Services {

using namespace Models;
using Engine::Format;

namespace {

// Only selects the catalogue entry that a legendary car is judged by. The level it races at comes
// from the calibration.
constexpr int LegendaryCarLevel = 9;

void LogProblem(std::string& log, const std::string& text) {
    log += "<color=#FF3333>\n" + text + "\n</color>";
}

}

std::vector<MetaRival> SandwichMetaPool::Generate() {
    FindAvailableCars(false);
    const std::vector<float> gradient = FormScoreGradient();
    // This also fills _lowCars, so it has to come before FillGapsLast, which reads them.
    const Sandwich sandwich = RivalsSpreading(gradient);
    LogPoolType();
    RawRivals rawRivals = Assemble(sandwich);
    // Must run before FillGaps, which leaves no place empty and so would hide the gap at the end.
    FillGapsLast(rawRivals);
    const std::vector<bool> brokenRivals = FillGaps(rawRivals);
    std::vector<MetaRival> rivals = CalibrateRawRivals(gradient, rawRivals, brokenRivals);
    TryInsertLegendaryCar(gradient, rivals);
    return rivals;
}

SandwichMetaPool::Sandwich SandwichMetaPool::RivalsSpreading(const std::vector<float>& gradient) {
    Sandwich sandwich(gradient.size());
    _context.Log += "<color=yellow>\n- Cars Spreading [Begin] -\n</color>";
    for (const std::string& carId : _availableCars)
        SpreadRival(sandwich, gradient, carId);
    _context.Log += "<color=yellow>- Cars Spreading [End] -\n</color>";
    return sandwich;
}

void SandwichMetaPool::SpreadRival(Sandwich& sandwich, const std::vector<float>& gradient, const std::string& carId) {
    // The car is weighed at both ends of what it and the window allow. Where the two ranges don't
    // meet, low wins: a car that starts at level 9 in a window of 6 to 8 is weighed at 9 for both
    // ends.
    const int low = std::max(_context.Cars.MinLevel(carId), _window.MinCarLevel);
    const int high = std::max(std::min(_context.Cars.MaxLevel(carId), _window.MaxCarLevel), low);
    const float weakest = MetaScores(carId, low, _window.MinMetaScore).ResultMetaScore();
    const float strongest = MetaScores(carId, high, _window.MaxMetaScore).ResultMetaScore();
    for (std::size_t place = 0; place < gradient.size(); ++place)
        if (weakest <= gradient[place] && gradient[place] <= strongest) sandwich[place].push_back(carId);
    // With a last score of 50, a car that reaches 48 at best goes to the low cars. One that is too
    // strong even for the first place is listed nowhere.
    if (strongest < gradient.back()) _lowCars.push_back(carId);
    _context.Log += Format("    <color=white>{0}</color> | BMS {1:F2} Car: {2:D} RMS: {3:F2} | ", carId,
                           _window.MinMetaScore, low, weakest);
    _context.Log += Format("BMS {0:F2} Car: {1:D} RMS: {2:F2}\n", _window.MaxMetaScore, high, strongest);
}

const std::string& SandwichMetaPool::PickRandom(const std::vector<std::string>& carIds) const {
    // The list must not be empty, and it has to outlive the returned reference, which points into
    // it.
    return carIds.size() == 1 ? carIds.front() : carIds[std::size_t(_context.Seed.Below(int(carIds.size())))];
}

// Of five places with the last two empty, the fourth gets the fastest low car and FillGaps then
// clones it into the fifth. With only the fifth empty, the car goes there and is tuned in the
// normal window.
void SandwichMetaPool::FillGapsLast(RawRivals& rawRivals) const {
    const std::size_t count = rawRivals.size();
    if (count < 2 || !rawRivals[count - 1].empty() || _lowCars.empty()) return;
    std::vector<std::string> fastest = _lowCars;
    SortByAnchorFactor(fastest);
    // With both empty the last one follows the one before it.
    rawRivals[rawRivals[count - 2].empty() ? count - 2 : count - 1] = fastest.front();
}

std::vector<bool> SandwichMetaPool::FillGaps(RawRivals& rawRivals) const {
    std::vector<bool> brokenRivals(rawRivals.size());
    // Going down from the first place lets a car pass through several gaps in a row: with places 3
    // to 5 empty, all three get the car of place 2.
    for (std::size_t place = 0; place < rawRivals.size(); ++place) {
        if (!rawRivals[place].empty()) continue;
        if (place == 0) {
            // The car that everyone starts with.
            rawRivals[place] = _context.Cars.Params().Values->Default->BootstrapCarBaseId;
            LogProblem(_context.Log, "First place is null! Something went wrong. Set default;");
        } else {
            rawRivals[place] = rawRivals[place - 1];
            // Makes CalibrateRawRivals use its narrower window. The default car of the first place
            // isn't marked and keeps the normal one.
            brokenRivals[place] = true;
            LogProblem(_context.Log, Format("Place {0} is null! Cloned from cell above;", place));
        }
    }
    return brokenRivals;
}

std::vector<MetaRival> SandwichMetaPool::CalibrateRawRivals(const std::vector<float>& gradient,
                                                            const RawRivals& rawRivals,
                                                            const std::vector<bool>& brokenRivals) {
    // The same car again has to be weaker than it was in the place above.
    constexpr float BrokenRange = 400.0f;
    // A single level, and skills up to the anchor only: an anchor of 450 gives 50 to 450.
    const Window brokenWindow{_window.MinCarLevel, _window.MinCarLevel, _anchorBaseMetaScore - BrokenRange,
                              _anchorBaseMetaScore};
    std::vector<MetaRival> rivals;
    for (std::size_t place = 0; place < rawRivals.size(); ++place) {
        MetaRival& rival = rivals.emplace_back(MetaRival{.CarId = rawRivals[place]});
        CalibrateRival(rival, gradient[place], brokenRivals[place] ? brokenWindow : _window);
    }
    return rivals;
}

// A draw decides among the levels that reach the score, else between levels that miss it by as much.
void SandwichMetaPool::ChooseFromResults(MetaRival& rival, const std::vector<MetaRivalResult>& results,
                                         float targetScore) {
    std::vector<const MetaRivalResult*> hits;
    for (const MetaRivalResult& result : results)
        if (result.DistanceTo(targetScore) <= Epsilon) hits.push_back(&result);
    const MetaRivalResult* chosen = &results.front();
    if (!hits.empty()) {
        chosen = Utils::EnumerableExtensions::PickRandom(hits, &_context.Seed);
    } else {
        // Keeps the nearest level so far. For distances of 0.30, 0.32 and 0.10 a draw settles the
        // first two, and the third then wins by being closer by more than Epsilon.
        for (std::size_t i = 1; i < results.size(); ++i) {
            const float distance = chosen->DistanceTo(targetScore);
            const float nextDistance = results[i].DistanceTo(targetScore);
            const bool isNext =
                std::fabs(distance - nextDistance) <= Epsilon ? _context.Seed.Below(2) == 1 : nextDistance <= distance;
            if (isNext) chosen = &results[i];
        }
    }
    rival.Scores = chosen->MetaScores;
    rival.CarLevel = chosen->CarLevel;
    rival.BaseMetaScore = chosen->Score;
}

// Those that are at home on another surface than the first one.
std::vector<std::string> SandwichMetaPool::LegendaryCars() const {
    const SurfaceType firstSurface = RawSurfaceExtensions::AsOrderedSurfaces(*_context.Cars.Track()).at(0).Type;
    // The whole catalogue is searched, not just the available cars, and a car with several
    // matching entries is listed once.
    std::vector<std::string> carIds;
    for (const Shared<CarLevel>& level : _context.Cars.Params().Cars->Levels)
        if (level->GradeType == GradeType::Legendary && level->Level == LegendaryCarLevel &&
            CarExtensions::AsMainSurface(*level) != firstSurface && _context.Cars.Factor(*level) > 0.0f &&
            std::ranges::find(carIds, level->Id) == carIds.end())
            carIds.push_back(level->Id);
    return carIds;
}

void SandwichMetaPool::TryInsertLegendaryCar(const std::vector<float>& gradient, std::vector<MetaRival>& rivals) {
    const Base& base = _context.Cars.Base();
    if (_context.UserCups < base.LegendaryCarMinCups || _context.PlayerTargetPlace < 3 || rivals.size() < 2) return;

    // Comes down to the score of the second place: with scores of 80 and 76 and a deviation of 5,
    // a legendary car must land between 76 and 85.
    const float lowest = gradient[0] - (gradient[0] - gradient[1]);
    const float highest = gradient[0] + float(base.LegendaryCarMaxRMSDeviation);
    std::vector<MetaRival> candidates;
    const std::vector<std::string> legendaryCars = LegendaryCars();
    for (const std::string& carId : legendaryCars) {
        MetaRival candidate{.CarId = carId};
        CalibrateRival(candidate, gradient[0]);
        const float score = candidate.Scores->ResultMetaScore();
        if (lowest <= score && score <= highest) candidates.push_back(std::move(candidate));
    }
    const auto logRefusal = [this](const char* reason) {
        _context.Log += Format("\nDidn't insert legendary car{0}\n", reason);
    };
    if (legendaryCars.empty()) return logRefusal(": candidates count is 0");
    if (candidates.empty()) return logRefusal(": RMS-acceptable candidates count is 0");
    // Drawn only once a candidate exists. With a probability of 0.25, a draw of 0.4 refuses and
    // one of 0.2 goes on.
    if (_context.Seed.Unit() > double(base.LegendaryCarProbability)) return logRefusal(" due to probability");
    // With draws of its own, so that the rest of the line-up doesn't depend on how many qualify.
    Engine::Random seed(_context.LegendarySeed);
    rivals.front() = Utils::EnumerableExtensions::PickRandom(candidates, &seed);
}

}
