/*
 * Builds one rival for each score of a gradient, starting from one rival per available car. Each
 * car is snapped to its nearest score, one car is chosen per place, and the left-overs are tried
 * at fixed offsets before clusters are spread and the last gaps are filled with copies. Rivals are
 * moved from list to list, so a car is held once until the copying step. CalibrateRival is called
 * whenever a rival gets a new target score, and ChooseFromResults decides which search result it
 * keeps.
 */
#include "services/race/wide_meta_pool.h"

#include <algorithm>

#include "engine/core/random.h"
#include "model/find_by.h"

namespace Tavren::Services {

std::vector<MetaRival> WideMetaPool::Generate() {
    FindAvailableCars(true);
    const std::vector<float> gradient = FormScoreGradient();
    RawRivals rawRivals;
    for (const std::string& carId : _availableCars)
        SnapRivalToGradient(rawRivals, gradient, carId);

    FinalRivals finalRivals(gradient.size());
    ChooseAmongTheCandidates(rawRivals, finalRivals);
    Remaining remaining = GatherRemainingRivals(rawRivals, gradient);
    // Offsets count from the place a left-over suits, and a whole pass ends before the next
    // begins. A rival left at place 1 is tried at 2, then at 3, and at 0 only if both were taken.
    for (const int offset : {1, 2, -1})
        FillGapsWithRemaining(finalRivals, gradient, remaining, offset);
    FixClusters(finalRivals, gradient);
    FillGapsWithClosest(finalRivals, gradient);

    std::vector<MetaRival> rivals;
    // FillGapsWithClosest has filled every place or thrown, so each optional holds a rival here.
    for (std::optional<MetaRival>& rival : finalRivals)
        rivals.push_back(std::move(*rival));
    return rivals;
}

void WideMetaPool::SnapRivalToGradient(RawRivals& rawRivals, const std::vector<float>& gradient,
                                       const std::string& carId) {
    // The anchor level may lie outside what this car has: an anchor of 7 becomes 5 for a car with
    // levels 1 to 5.
    const int level = std::clamp(_anchorCarLevel, _context.Cars.MinLevel(carId), _context.Cars.MaxLevel(carId));
    MetaRival rival{carId, level, _anchorBaseMetaScore, MetaScores(carId, level, _anchorBaseMetaScore)};
    const float score = rival.Scores->ResultMetaScore();
    // On a tie the earlier place wins. With targets 100, 120 and 140, a score of 128 is 28, 8 and
    // 12 away and goes to place 1.
    const auto closest =
        std::ranges::min_element(gradient, {}, [score](float target) { return std::fabs(target - score); });
    if (std::fabs(score - *closest) > Epsilon) CalibrateRival(rival, *closest);

    const std::size_t place = std::size_t(closest - gradient.begin());
    auto candidates = std::ranges::find(rawRivals, place, &Candidates::Place);
    if (candidates == rawRivals.end()) candidates = rawRivals.insert(rawRivals.end(), {place, {}});
    candidates->Rivals.push_back(std::move(rival));
}

// Does not depend on the rival's current level, so calibrating a rival leaves its rank among the
// others unchanged.
float WideMetaPool::TopFactor(const MetaRival& rival) const {
    return _context.Cars.Factor(_context.Cars.Level(rival.CarId, _context.Cars.MaxLevel(rival.CarId)));
}

void WideMetaPool::ChooseAmongTheCandidates(RawRivals& rawRivals, FinalRivals& finalRivals) const {
    // Places are settled in ascending order, so the look at the place before sees its final choice
    // of this step.
    for (std::size_t place = 0; place < finalRivals.size(); ++place) {
        const auto candidates = Models::FindBy(rawRivals, &Candidates::Place, place);
        if (!candidates) continue;
        std::vector<MetaRival>& rivals = candidates->Rivals;
        std::ranges::stable_sort(rivals, std::greater(), [this](const MetaRival& rival) { return TopFactor(rival); });
        // The fastest one is kept for the empty place above.
        const bool takesSecond = rivals.size() > 1 && place > 0 && !finalRivals[place - 1];
        const auto chosen = rivals.begin() + (takesSecond ? 1 : 0);
        finalRivals[place] = std::move(*chosen);
        // The chosen rival has been moved from; left in the list, it would be gathered as a
        // left-over.
        rivals.erase(chosen);
    }
}

WideMetaPool::Remaining WideMetaPool::GatherRemainingRivals(RawRivals& rawRivals,
                                                            const std::vector<float>& gradient) const {
    Remaining remaining;
    for (Candidates& candidates : rawRivals) {
        // Places with nearly the same score count as the first of them.
        const float score = gradient[candidates.Place];
        // The place's own score is at distance 0, so the search finds one. With targets 100, 100
        // and 110, left-overs of place 1 count as place 0.
        const auto place =
            std::ranges::find_if(gradient, [score](float target) { return std::fabs(target - score) <= Epsilon; });
        for (MetaRival& rival : candidates.Rivals)
            remaining.emplace_back(std::size_t(place - gradient.begin()), std::move(rival));
    }
    // Faster cars get the first pick of the gaps in each pass.
    std::ranges::stable_sort(remaining, std::greater(), [this](const auto& rest) { return TopFactor(rest.second); });
    return remaining;
}

void WideMetaPool::FillGapsWithRemaining(FinalRivals& finalRivals, const std::vector<float>& gradient,
                                         Remaining& remaining, int offset) {
    for (auto rest = remaining.begin(); rest != remaining.end();) {
        // Signed, so that place 0 with offset -1 gives -1 and fails the range check instead of
        // wrapping round.
        const std::ptrdiff_t place = std::ptrdiff_t(rest->first) + offset;
        if (place < 0 || place >= std::ssize(finalRivals) || finalRivals[std::size_t(place)]) {
            ++rest;
            continue;
        }
        CalibrateRival(rest->second, gradient[std::size_t(place)]);
        finalRivals[std::size_t(place)] = std::move(rest->second);
        rest = remaining.erase(rest);
    }
}

// Spreads rivals that stand together at one end of the first five places.
void WideMetaPool::FixClusters(FinalRivals& finalRivals, const std::vector<float>& gradient) {
    if (finalRivals.size() < 5) return;
    std::string pattern;
    for (std::size_t place = 0; place < 5; ++place)
        pattern += finalRivals[place] ? 'F' : 'E';
    // The source must hold a rival. It is exchanged for nullopt because an optional that is merely
    // moved from still counts as filled.
    const auto move = [&](std::size_t from, std::size_t to) {
        CalibrateRival(*finalRivals[from], gradient[to]);
        finalRivals[to] = std::exchange(finalRivals[from], std::nullopt);
    };
    if (pattern == "FFEEE") {
        // FFEEE becomes FEEFE, so the two rivals no longer touch.
        move(1, 3);
    } else if (pattern == "FFFEE") {
        // Place 2 has to be vacated before the rival of place 1 can take it; the result is FEFEF.
        move(2, 4);
        move(1, 2);
    } else if (pattern == "EEEFF") {
        move(3, 1);
    } else if (pattern == "EEFFF") {
        // The same order for the mirrored case: place 2 is freed first, then filled from place 3.
        move(2, 0);
        move(3, 2);
    }
}

void WideMetaPool::FillGapsWithClosest(FinalRivals& finalRivals, const std::vector<float>& gradient) {
    for (std::size_t place = 0; place < finalRivals.size(); ++place) {
        if (finalRivals[place]) continue;
        const MetaRival* closest = nullptr;
        float closestDistance = 0.0f;
        for (const std::optional<MetaRival>& rival : finalRivals) {
            if (!rival) continue;
            const float distance = std::fabs(rival->Scores->ResultMetaScore() - gradient[place]);
            // Only a greater distance is skipped, so on a tie the later rival wins. Gaps filled
            // earlier in this loop serve as sources too.
            if (closest && distance > closestDistance) continue;
            closest = &*rival;
            closestDistance = distance;
        }
        // Can only happen at the first place: once one place is filled, every later gap finds a
        // rival.
        if (!closest) throw Engine::InvalidOperationException("There is no car that rivals could drive on this track.");
        MetaRival copy = *closest;
        CalibrateRival(copy, gradient[place]);
        finalRivals[place] = std::move(copy);
    }
}

// What the rival was before the search competes with what the search found.
void WideMetaPool::ChooseFromResults(MetaRival& rival, const std::vector<MetaRivalResult>& results, float targetScore) {
    // Without results, or with none that is better, the rival stays as it was. Level, base score
    // and scores change together because they describe one result.
    MetaRivalResult best{rival.BaseMetaScore, rival.CarLevel, rival.Scores};
    for (const MetaRivalResult& result : results)
        if (IsBetter(result, best, targetScore)) best = result;
    rival.CarLevel = best.CarLevel;
    rival.BaseMetaScore = best.Score;
    rival.Scores = best.MetaScores;
}

// By the distance to the score, then by how close skill and car are to what the track asks for.
bool WideMetaPool::IsBetter(const MetaRivalResult& one, const MetaRivalResult& other, float targetScore) const {
    const float distance = one.DistanceTo(targetScore);
    const float otherDistance = other.DistanceTo(targetScore);
    if (std::fabs(distance - otherDistance) > Epsilon) return distance < otherDistance;
    const float skillDistance = std::fabs(one.Score - _anchorBaseMetaScore);
    const float otherSkillDistance = std::fabs(other.Score - _anchorBaseMetaScore);
    if (std::fabs(skillDistance - otherSkillDistance) > Epsilon) return skillDistance < otherSkillDistance;
    const int levelDistance = std::abs(one.CarLevel - _anchorCarLevel);
    const int otherLevelDistance = std::abs(other.CarLevel - _anchorCarLevel);
    if (levelDistance != otherLevelDistance) return levelDistance < otherLevelDistance;
    // A full tie is settled by a draw, so two calls with the same arguments can differ. That suits
    // the single scan in ChooseFromResults, but not a sort, which needs a consistent order.
    return _context.Seed.Below(2) == 0;
}

}
