#pragma once

#include <string>
#include <vector>

#include "data_rules/game_data.h"
#include "engine/core/error.h"

// What the game relies on in its parameters. A broken rule here is a crash, a dead end or a gift without end there.
namespace Tavren::Data {

class Findings {
public:
    explicit Findings(const GameData& data) : Data(data) {}

    const GameData& Data;

    // The row is a record of the document; null for the document as a whole.
    void Add(const void* row, const std::string& problem);
    void Require(bool holds, const void* row, const std::string& problem) {
        if (!holds) Add(row, problem);
    }
    // For what the game can't run without: a document that breaks such a rule is refused, wherever it comes from.
    void Need(bool holds, const void* row, const std::string& problem);
    // What a row's text says, which is read anew each time; nothing for one with a number that is too large.
    template <class Row>
    auto ValuesOf(const Row& row) -> decltype(row.Values()) {
        try {
            return row.Values();
        } catch (const Engine::Error& error) {
            Need(false, &row, error.Message());
            return {};
        }
    }
    const std::vector<std::string>& Problems() const { return _problems; }
    const std::vector<std::string>& DeadEnds() const { return _deadEnds; }

private:
    std::vector<std::string> _problems;
    std::vector<std::string> _deadEnds;  // those of the problems that are one
};

void CheckValues(Findings& findings);
void CheckCars(Findings& findings);
void CheckRaces(Findings& findings);
void CheckProgress(Findings& findings);
void CheckEvents(Findings& findings);
void CheckBoxes(Findings& findings);
void CheckHunts(Findings& findings);
void CheckDice(Findings& findings);
void CheckRoulette(Findings& findings);
void CheckWheel(Findings& findings);
void CheckStore(Findings& findings);
void CheckDaily(Findings& findings);

// All of them: "assets/params/boxes/hub.json:12: the box asks for the pool 'x', which isn't there."
std::vector<std::string> CheckGameData(const GameData& data);
// Only what the game can't run without.
std::vector<std::string> FindDeadEnds(const GameData& data);

// What several groups refer to.
bool HasBox(const GameData& data, std::string_view boxId);
bool HasCar(const GameData& data, std::string_view carId);
bool HasCarOf(const GameData& data, Models::GradeType grade);
Models::Shared<Models::Track> FindTrack(const GameData& data, std::string_view trackId);

}
