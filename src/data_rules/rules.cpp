/*
 * Runs the rule checks one after another over a GameData and collects what they find in one
 * Findings. Each entry point starts such a run anew and hands out one of its two lists: the
 * problems, or those of them that are dead ends. The lookups at the end serve checks of several
 * groups.
 */
#include "data_rules/rules.h"

#include <algorithm>

#include "engine/core/error.h"
#include "model/box.h"
#include "model/find_by.h"
#include "model/race.h"

using namespace Tavren::Models;

namespace Tavren::Data {

void Findings::Add(const void* row, const std::string& problem) {
    _problems.push_back(Data.PlaceOf(row) + ": " + problem);
}

void Findings::Need(bool holds, const void* row, const std::string& problem) {
    if (holds) return;
    Add(row, problem);
    // Taken from the end of _problems, where Add has just put it with its place.
    _deadEnds.push_back(_problems.back());
}

namespace {

Findings CheckAll(const GameData& data) {
    Findings findings(data);
    for (void (*check)(Findings&) : {CheckValues, CheckCars, CheckRaces, CheckProgress, CheckEvents, CheckBoxes,
                                     CheckHunts, CheckDice, CheckRoulette, CheckWheel, CheckStore, CheckDaily}) {
        // The try stands inside the loop, so an error ends just the check that raised it; its
        // earlier findings stay and the next check still runs.
        try {
            check(findings);
        } catch (const Engine::Error& error) {
            // Numbers inside of texts.
            findings.Need(false, nullptr, error.Message());
        }
    }
    return findings;
}

}

std::vector<std::string> CheckGameData(const GameData& data) {
    return CheckAll(data).Problems();
}

std::vector<std::string> FindDeadEnds(const GameData& data) {
    return CheckAll(data).DeadEnds();
}

bool HasBox(const GameData& data, std::string_view boxId) {
    return std::ranges::any_of(data.Params->Boxes->Boxes, [&](const auto& box) { return box->Id == boxId; });
}

bool HasCar(const GameData& data, std::string_view carId) {
    return CarExtensions::FindAnyLevel(data.Params->Cars->Levels, carId) != nullptr;
}

bool HasCarOf(const GameData& data, GradeType grade) {
    return std::ranges::any_of(data.Params->Cars->Levels, [&](const auto& row) { return row->GradeType == grade; });
}

Shared<Track> FindTrack(const GameData& data, std::string_view trackId) {
    return FindBy(data.Params->Races->Tracks, &Track::TrackId, trackId);
}

}
