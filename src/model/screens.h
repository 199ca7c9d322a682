#pragma once

#include "engine/core/enum.h"
#include "engine/core/stream.h"
#include "model/forward.h"

// What screens are opened with, where it isn't a record of the game itself.
namespace Tavren::Models {

// ---- Hub

struct ChangeNameOverlayContext {
    bool ForceActiveSave = false;  // the name can be saved as it stands
};

// ---- Around a race

// Opens the preview with a track; comes back from it with the player's choice.
struct RacePreviewResultContext {
    Shared<Models::Track> Track;
    Shared<Models::EventContext> EventContext;  // null: an ordinary race
    bool UltraNitroEnabled = false;
};

struct LowMetaScoreContext {
    int BaseMetaScore = 0;
    int RequiredBaseMetaScore = 0;
    Shared<Models::EventContext> EventContext;  // null: an ordinary race
};

struct MatchmakingContext {
    Shared<RaceResult> Result;  // its subjects are the line-up
    Shared<Models::Track> Track;
    Shared<Models::EventContext> EventContext;  // null: an ordinary race
};

struct RaceResultContext {
    Shared<RaceResult> Result;
    Engine::Stream<CarRenderResultContext>* CarFinishedListener = nullptr;  // cars that arrive from now on
    List<CarRenderResultContext> FinishedCarsData;                          // those that have arrived
};

struct RaceRewardsContext {
    Shared<RaceResult> Result;
};

enum class RaceHintType { Pilot, Car, Box };
ENUM_NAMES(RaceHintType, Pilot, Car, Box)

struct RaceHintsContext {
    RaceHintType Type = RaceHintType::Pilot;
    int BaseMetaScore = 0;
    int RequiredMetaScore = 0;
    bool LowMetaScore = false;
};

// ---- Cars and pilot

struct CarLevelUpContext {
    Shared<Models::Car> Car;
    bool IsLocked = false;  // the player doesn't own it
    bool OnlyInfo = false;
};

struct CarLevelUpResultContext {
    Shared<Models::Car> Car;        // before
    Shared<CarLevelDetails> Level;  // before: its next level is the new one
    Shared<CarLevelUpResult> Result;
};

struct PilotUpgradeResultContext {
    Shared<Pilot> Before;
    Shared<Pilot> After;
};

struct CarResearchResultContext {
    std::string CarId;
};

// ---- The research road

struct ResearchLeagueInfoContext {
    Shared<Models::League> League;
};

struct ResearchLeagueNewContext {
    Shared<Models::League> League;  // just reached
};

// ---- Boxes

struct BoxSocketInfoContext {
    Shared<BoxSocket> Socket;
};

struct BoxLootRatesContext {
    Shared<Models::Box> Box;
};

struct ChoiceContext {
    int Index = 0;            // among the choices of whoever shows it
    bool WithEffect = false;  // skill points fly onto the pilot's panel
    Shared<BoxRewardStepResult> Step;
    Shared<Models::Pilot> Pilot;  // null: the player's
};

}
