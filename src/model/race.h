#pragma once

#include "model/collectable.h"
#include "model/pilot.h"
#include "model/race_time.h"

namespace Tavren::Models {

// What the player sets out with.
struct RaceBase {
    Shared<Models::Pilot> Pilot;
    Shared<Models::Car> Car;
    Shared<Models::Track> Track;
    Shared<Models::EventContext> EventContext;  // null: an ordinary race
    bool IsUltraNitroEnabled = false;

    static void Describe(Engine::Description<RaceBase>& type);
};

// What races pay from a number of cups on. Rates are shares of the first place's prize.
struct RaceRank {
    int RequiredCups = 0;
    std::string RivalPackId;
    int BasePrizeDumbbells = 0;
    int BasePrizeSoft = 0;
    int BasePrizeCups = 0;
    float SecondPlaceRate = 0.0f;  // of soft currency and dumbbells
    float ThirdPlaceRate = 0.0f;
    float FourthPlaceRate = 0.0f;
    float FifthPlaceRate = 0.0f;
    float SixthPlaceRate = 0.0f;
    float RestPlacesRate = 0.0f;
    float CupsSecondPlaceRate = 0.0f;  // negative: cups are lost
    float CupsThirdPlaceRate = 0.0f;
    float CupsFourthPlaceRate = 0.0f;
    float CupsFifthPlaceRate = 0.0f;
    float CupsSixthPlaceRate = 0.0f;
    float CupsRestPlacesRate = 0.0f;

    static void Describe(Engine::Description<RaceRank>& type);
};

struct RaceScenarioStep {
    float StartPercent = 0.0f;  // share of the race from which on the step holds
    int TargetPlace = 0;        // the player's, from 1

    bool operator==(const RaceScenarioStep&) const = default;
    static void Describe(Engine::Description<RaceScenarioStep>& type);
};

// The course of a race for a player who is this much stronger than the track asks for.
struct RaceScenario {
    int TrackMetaScoreDiff = 0;  // summed over the four surfaces
    int StartPosition = 0;
    std::vector<RaceScenarioStep> SimpleSteps;

    float AvgTrackMetaScoreDiff() const { return float(TrackMetaScoreDiff) * 0.25f; }
    int SumTrackMetaScoreDiff() const { return TrackMetaScoreDiff; }

    static void Describe(Engine::Description<RaceScenario>& type);
};

struct WinStreak {
    int WinStreakCount = 0;  // races won in a row from which on the multiplier applies
    float FirstPlaceCupsMultiplier = 0.0f;

    static void Describe(Engine::Description<WinStreak>& type);
};

struct RacesWrapper {
    List<RaceRank> Ranks;
    List<Track> Tracks;
    List<RaceScenario> Scenarios;
    List<TrackPool> Pools;
    List<WinStreak> WinStreaks;

    static void Describe(Engine::Description<RacesWrapper>& type);
};

enum class RaceSubjectType { Player, Rival };
ENUM_NAMES(RaceSubjectType, Player, Rival)

// A car in a race, with who drives it and how it will fare.
struct RaceSubject {
    std::string Id;
    RaceSubjectType Type = RaceSubjectType::Player;
    Shared<Models::Car> Car;
    Shared<Models::Pilot> Pilot;
    Models::PilotCoreValues PilotCoreValues;
    int ResultPlace = 0;  // from 1
    int DisplayLevel = 0;
    int DisplayMetaScore = 0;
    float ResultMetaScore = 0.0f;
    int DisplayCups = 0;
    std::vector<CheckPoint> CheckPoints;  // the planned race

    class Builder;
    static void Describe(Engine::Description<RaceSubject>& type);
};
BUILDER(RaceSubject, Id, Type, Car, Pilot, PilotCoreValues, ResultPlace, DisplayLevel, DisplayMetaScore,
        ResultMetaScore, DisplayCups, CheckPoints)

// A rival as a list of them writes it down.
struct Rival {
    std::string IndexedTrackId;
    std::string Name;
    std::string CarId;
    std::string SkinId;
    Models::ColorType ColorType = Models::ColorType::Black;
    int DisplayMetaScore = 0;
    int DisplayCups = 0;

    static void Describe(Engine::Description<Rival>& type);
};

// A race as it was worked out.
struct Race {
    Shared<RaceRank> Rank;
    Shared<Models::Track> Track;
    Shared<TrackPool> Pool;
    Shared<RaceScenario> Scenario;
    Shared<Models::WinStreak> WinStreak;  // null: none applies
    int RaceIndex = 0;                    // the player's ordinary races before this one; seeds the line-up
    int TrackRaceIndex = 0;               // those on this track
    float BaseMetaScore = 0.0f;           // the player's
    float ResultMetaScore = 0.0f;
    float MetaScoreDiff = 0.0f;  // a surface; chose the scenario
    int PlayerStartPlace = 0;    // on the grid, from 1
    bool Duel = false;

    class Builder;
    static void Describe(Engine::Description<Race>& type);
};
BUILDER(Race, Rank, Track, Pool, Scenario, WinStreak, RaceIndex, TrackRaceIndex, BaseMetaScore, ResultMetaScore,
        MetaScoreDiff, PlayerStartPlace, Duel)

struct RaceResult {
    Shared<Models::Race> Race;
    Shared<Models::Chain> Chain;              // of an event race
    List<RaceSubject> Subjects;               // by place
    CompositeCollectable Rewards;             // for the player's place
    bool Nitro = false;                       // was used
    Shared<Models::EventResult> EventResult;  // after an event race

    class Builder;
    static void Describe(Engine::Description<RaceResult>& type);
};
BUILDER(RaceResult, Race, Chain, Subjects, Rewards, Nitro, EventResult)

struct TrackRaceIndex {
    std::string TrackId;
    int RaceIndex = 0;  // ordinary races saved on the track

    bool operator==(const TrackRaceIndex&) const = default;
    static void Describe(Engine::Description<TrackRaceIndex>& type);
};

// How many races the player has finished.
struct RaceIndex {
    int Base = 0;  // ordinary ones
    int Events = 0;
    std::vector<TrackRaceIndex> Tracks;

    static void Describe(Engine::Description<RaceIndex>& type);
};

// What the race scene opens with.
struct CoreContext {
    Shared<Models::Car> Car;
    Shared<Models::Track> Track;
    bool UltraNitroEnabled = false;
    Shared<Models::EventContext> EventContext;      // null: an ordinary race
    Shared<Models::SandboxContext> SandboxContext;  // null: not a developer's race

    bool EventEnabled() const { return EventContext != nullptr; }
    bool SandboxEnabled() const { return SandboxContext != nullptr; }
};

// A car has crossed the finish line.
struct CarRenderResultContext {
    bool Player = false;
    int Place = 0;  // from 0
    float RaceTimeSeconds = 0.0f;
    Shared<Models::RaceSubject> RaceSubject;  // may be null
};

namespace RaceExtensions {
// Cups, soft currency and dumbbells for a place. Only the first place's cups grow with a win streak.
CompositeCollectable ResultCollectables(const RaceRank& rank, const Shared<WinStreak>& winStreak, int placeResult,
                                        bool withWinStreak);
CompositeCollectable ResultCollectables(const Race& race, int placeResult, bool isPlayer);
// The place of the scenario's last step. Raises an invalid operation for a scenario without steps.
int AsResultPosition(const RaceScenario& scenario);
}

namespace RaceResultExtensions {
int AsPlayerPlace(const RaceResult& result);   // from 1; 0 without the player
bool VictoryUnsafe(const RaceResult& result);  // one of the first three, or without the player
}

// Each gives a changed copy; null counts as no races yet.
namespace RaceIndexExtensions {
int CountRaces(const Shared<RaceIndex>& index);  // those for cups; none without an index
Shared<RaceIndex> IncrementBaseIndexSafe(const Shared<RaceIndex>& index);
Shared<RaceIndex> IncrementEventIndexSafe(const Shared<RaceIndex>& index);
Shared<RaceIndex> IncrementTrackIndexSafe(const Shared<RaceIndex>& index, std::string_view trackId);
}

}
