#pragma once

#include <map>
#include <string>

#include "data_rules/game_data.h"
#include "engine/core/json.h"
#include "engine/core/record.h"

// Plans: what designers write in place of many rows of the parameters.
namespace Tavren::Data {

// Puts the rows in place of the plans of all groups.
void ApplyPlans(std::map<std::string, GroupSource>& groups);

// Reads one row into a list. Errors name the row's place.
void ReadRow(const Engine::ValueType& list, void* value, const SourceText& row);

// A plan with its place. Raises a format error for names that it doesn't have.
template <class T>
struct Placed {
    T Plan;
    std::string Place;
};
void CheckNames(const Engine::RecordType& type, const SourceText& object);

template <class T>
std::vector<Placed<T>> ReadPlans(const std::vector<SourceText>& rows) {
    std::vector<Placed<T>> plans;
    for (const SourceText& row : rows) {
        CheckNames(Engine::RecordTypeOf<T>(), row);
        std::vector<T> read;
        ReadRow(Engine::ValueTypeOf<std::vector<T>>(), &read, row);
        plans.push_back({std::move(read.front()), row.Place});
    }
    return plans;
}

// cars/roster and cars/growth -> cars/levels
void ApplyCarPlans(GroupSource& cars);
// progress/road -> progress/ranks, progress/researches
void ApplyRoadPlans(GroupSource& progress);
// races/circuits and races/difficulty -> races/tracks, races/pools; a track's demands follow from where the research
// road unlocks it.
void ApplyCircuitPlans(GroupSource& races, const GroupSource& progress, const GroupSource& cars);

}
