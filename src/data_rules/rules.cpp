#include "data_rules/rules.h"

#include <algorithm>

#include "engine/core/error.h"
#include "model/box.h"
#include "model/race.h"

using namespace Tavren::Models;

namespace Tavren::Data {

void Findings::Add(const void* row, const std::string& problem) {
    _problems.push_back(Data.PlaceOf(row) + ": " + problem);
}

std::vector<std::string> CheckGameData(const GameData& data) {
    Findings findings(data);
    for (void (*check)(Findings&) : {CheckValues, CheckCars, CheckRaces, CheckProgress, CheckEvents, CheckBoxes,
                                     CheckHunts, CheckDice, CheckRoulette, CheckWheel, CheckStore, CheckDaily}) {
        try {
            check(findings);
        } catch (const Engine::Error& error) {
            // Numbers inside of texts.
            findings.Add(nullptr, error.Message());
        }
    }
    return findings.Problems();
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
    for (const Shared<Track>& track : data.Params->Races->Tracks)
        if (track->TrackId() == trackId) return track;
    return nullptr;
}

}
