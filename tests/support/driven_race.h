#pragma once

#include <array>

#include "race_engine/driving/race_manager.h"
#include "support/race_world.h"
#include "support/test_world.h"

// A race in the race engine: worked out by the game's own services from the game's own data, then driven. Nothing is
// drawn. Unless it shall be real, its cars are boxes on wheels, and its road has nothing beside it.

struct DrivenRaceOptions {
    std::string TrackId = "greenValleyDay";  // as in the parameters, with its race index
    std::string CarId = "pepper";            // the player's
    int CarLevel = 3;
    float Skill = 40.0f;  // of the player's pilot on each surface
    int RaceIndex = 5;    // chooses the line-up
    std::optional<bool> UseDynamicBalance;
    bool FinalPlacing = false;
    bool Alone = false;   // without rivals
    bool IsReal = false;  // the game's cars, with all that moves on them, on its road with all that stands there
    Tavren::Models::Shared<Tavren::Models::ParamsWrapper> Params;  // null: the game's
    Tavren::Models::Shared<Tavren::Models::RaceResult> Result;     // one that is worked out already
};

struct DrivenCar {
    std::string CarId;
    Tavren::Models::MechanicsType Mechanics = Tavren::Models::MechanicsType::Simple;
    Tavren::Models::SurfaceType Home = Tavren::Models::SurfaceType::Plain;
    bool IsPlayer = false;
    int PlannedPlace = 0;  // from 1
    int Place = 0;
    float PlannedTime = 0.0f;  // seconds
    float Time = 0.0f;
};

class DrivenRace {
public:
    // Read once; the same for all races.
    static const Tavren::Models::Shared<Tavren::Models::ParamsWrapper>& GameParams();

    explicit DrivenRace(DrivenRaceOptions options = {});
    ~DrivenRace();

    void Seconds(double seconds) { World.Seconds(seconds); }
    void Countdown();  // until the cars may go
    // Until everyone has arrived. Fails the test when that takes too long.
    void Finish();

    const std::vector<DrivenCar>& Finishers() const { return _finishers; }  // as they were told
    // In the order of the grid.
    const std::vector<Engine::Ref<Tumble::CarMainScript>>& Cars() const { return Manager->CarsInRace(); }
    int CarCount() const { return int(_result->Subjects.size()); }
    Tumble::CarMainScript& Player() const { return *Manager->GetPlayerCar(); }
    const Tavren::Models::Track& Track() const { return *_result->Race->Track; }

    TestWorld World{{.FrameSeconds = 0.02}};  // one physics step a frame
    Engine::Ref<Tumble::Race_Manager> Manager;
    Engine::Task<> Start;  // the set-up

private:
    struct Services;
    std::unique_ptr<Services> _services;
    Tavren::Models::Shared<Tavren::Models::RaceResult> _result;
    std::vector<DrivenCar> _finishers;
};
