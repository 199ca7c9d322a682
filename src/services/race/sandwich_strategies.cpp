/*
 * Gives the sandwich pools their ways of taking one car for each place from the cars that can
 * reach its score. The best-car and ordered random pools first settle the places with a single
 * candidate, then go down from the winner and count how often each car is used; the full random
 * pool looks at each place alone. A place left empty here is filled later by the inherited
 * Generate. The pool of all cars skips the picking and only lists the cars that fit somewhere.
 */
#include "services/race/sandwich_strategies.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/core/random.h"

namespace Tavren::Services {

using Engine::Format;

namespace {

std::string White(const std::string& text) {
    return "<color=white>" + text + "</color>";
}

// Places that only one car can take; the limits don't count there.
template <class RawRivals, class Sandwich>
void SetDespairedRivals(const Sandwich& sandwich, RawRivals& rawRivals, std::map<std::string, int>& entrances) {
    for (std::size_t place = 0; place < sandwich.size(); ++place) {
        // All of these are counted before any other place is filled: with a limit of 2, a car that
        // alone fits the last two places is no longer free for the first.
        if (sandwich[place].size() != 1) continue;
        rawRivals[place] = sandwich[place].front();
        ++entrances[rawRivals[place]];
    }
}

}

// --- the best cars

SandwichMetaPool::RawRivals BestCarSandwichMetaPool::Assemble(const Sandwich& sandwich) {
    FormCarsEntrances(sandwich);
    RawRivals rawRivals(sandwich.size());
    std::map<std::string, int> entrances;
    SetDespairedRivals(sandwich, rawRivals, entrances);
    for (std::size_t place = 0; place < sandwich.size(); ++place) {
        if (!rawRivals[place].empty()) continue;
        std::vector<std::string> free;
        std::ranges::copy_if(sandwich[place], std::back_inserter(free),
                             [&](const std::string& carId) { return entrances[carId] < MaxEntrances(carId); });
        // Every candidate has reached its limit, so the place is left to the gap filling.
        if (free.empty()) continue;
        SortByAnchorFactor(free);
        rawRivals[place] = free.front();
        ++entrances[free.front()];
    }
    return rawRivals;
}

void BestCarSandwichMetaPool::LogPoolType() {
    _context.Log += White(Format("\nSandwich Pool Strategy: Best Car | Max CarEntrances: {0:D}\n", _maxCarEntrances));
}

void IndividualEntrancesBestCarSandwichMetaPool::FormCarsEntrances(const Sandwich& sandwich) {
    // One limit is drawn for each car, when it is first met going down the places, and then holds
    // for the whole line-up.
    for (const std::vector<std::string>& carIds : sandwich)
        for (const std::string& carId : carIds)
            if (!_limits.contains(carId)) _limits[carId] = _context.Seed.Between(_bottom, _top + 1);
}

void IndividualEntrancesBestCarSandwichMetaPool::LogPoolType() {
    _context.Log += White("\nSandwich Pool Strategy: Best Car | ") + White("Individual Max CarEntrances: ") +
                    White(Format("[{0:D}, {1:D}]\n", _bottom, _top));
}

// --- random cars

SandwichMetaPool::RawRivals OrderedRandomSandwichMetaPool::Assemble(const Sandwich& sandwich) {
    RawRivals rawRivals(sandwich.size());
    std::map<std::string, int> entrances;
    SetDespairedRivals(sandwich, rawRivals, entrances);
    for (std::size_t place = 0; place < sandwich.size(); ++place) {
        if (!rawRivals[place].empty() || sandwich[place].empty()) continue;
        rawRivals[place] =
            place == 0 ? FirstRival(sandwich[place]) : OtherRival(sandwich[place], rawRivals, place, entrances);
        if (!rawRivals[place].empty()) ++entrances[rawRivals[place]];
    }
    return rawRivals;
}

std::string OrderedRandomSandwichMetaPool::FirstRival(std::vector<std::string> carIds) const {
    SortByAnchorFactor(carIds);
    // The slowest are cut, and their number is rounded down: with 0.5, five cars lose two and a
    // single car stays. The share must be below 1 so that a car remains.
    carIds.resize(carIds.size() - std::size_t(_cutoffPercentage * float(carIds.size())));
    return PickRandom(carIds);
}

std::string OrderedRandomSandwichMetaPool::OtherRival(std::vector<std::string> carIds, const RawRivals& rawRivals,
                                                      std::size_t place,
                                                      const std::map<std::string, int>& entrances) const {
    float factorAbove = 0.0f;
    // Looks past empty places to the nearest filled one.
    for (std::size_t above = place; above-- > 0;) {
        if (rawRivals[above].empty()) continue;
        factorAbove = AnchorFactor(rawRivals[above]);
        break;
    }
    SortByAnchorFactor(carIds);
    // An equal factor stays, so the car from above may come again. Below a car of 1.2, one of 1.3
    // is dropped while 1.2 and 0.9 are kept.
    std::erase_if(carIds, [&](const std::string& carId) { return AnchorFactor(carId) > factorAbove; });
    // Cars that are in the race as often as that already come first: the field stays small.
    std::vector<std::string> frequent;
    std::ranges::copy_if(carIds, std::back_inserter(frequent), [&](const std::string& carId) {
        const auto count = entrances.find(carId);
        return count != entrances.end() && count->second >= _maxCarEntrances;
    });
    // With a maximum of 2, a car used twice is preferred to one used once. If no car passed the
    // filter, the empty string leaves a gap.
    const std::vector<std::string>& choice = frequent.empty() ? carIds : frequent;
    return choice.empty() ? std::string() : PickRandom(choice);
}

void OrderedRandomSandwichMetaPool::LogPoolType() {
    _context.Log += White("\nSandwich Pool Strategy: Ordered Random\n");
}

SandwichMetaPool::RawRivals FullRandomSandwichMetaPool::Assemble(const Sandwich& sandwich) {
    RawRivals rawRivals(sandwich.size());
    // Single candidates need no step of their own, as PickRandom takes the only car without a
    // draw.
    for (std::size_t place = 0; place < sandwich.size(); ++place)
        if (!sandwich[place].empty()) rawRivals[place] = PickRandom(sandwich[place]);
    return rawRivals;
}

void FullRandomSandwichMetaPool::LogPoolType() {
    _context.Log += White("\nSandwich Pool Strategy: Full Random\n");
}

// --- all cars

std::vector<MetaRival> AllSandwichCars::Generate() {
    FindAvailableCars(false);
    std::vector<std::string> carIds;
    for (const std::vector<std::string>& place : RivalsSpreading(FormScoreGradient()))
        for (const std::string& carId : place)
            if (std::ranges::find(carIds, carId) == carIds.end()) carIds.push_back(carId);
    SortByAnchorFactor(carIds);
    // Nothing is tuned here: apart from the car, each entry keeps the defaults of MetaRival, with
    // level 1, skill 30 and no scores.
    std::vector<MetaRival> rivals;
    for (std::string& carId : carIds)
        rivals.push_back({.CarId = std::move(carId)});
    return rivals;
}

void AllSandwichCars::LogPoolType() {
    _context.Log += White("\nSandwich Pool Strategy: All Sandwich Cars\n");
}

}
