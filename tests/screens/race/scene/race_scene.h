#pragma once

#include "base/tavren_ui_service.h"
#include "data_rules/game_data.h"
#include "framework/environment_service.h"
#include "model/event.h"
#include "model/hub.h"
#include "screens/race/scene/core_behaviour.h"
#include "services/garage/nop_pilot_service.h"
#include "support/after_race.h"
#include "support/player.h"
#include "support/race_world.h"
#include "support/silent_services.h"
#include "support/test_cars.h"
#include "support/test_context.h"
#include "support/test_harbor.h"
#include "support/test_scenes.h"
#include "support/test_tracks.h"

// The race scene as a player finds it, over the game's rules for races; the cars are boxes and the track is a plain
// loop. Where the player leaves to is kept, and not opened.
class RaceScene {
public:
    struct Options {
        int RaceIndex = 5;
        std::string TrackId = "greenValleyDay";
        std::string CarId = "pepper";
        bool IsUltraNitro = false;
        std::optional<Tavren::Models::VisualType> Event = {};  // whose first step it is, whatever the place
        bool HasPicture = false;
        bool HasLessons = false;   // the tutorial, as it is for a new player
        bool HasRealCars = false;  // on real tracks; otherwise boxes on a plain loop
        Lumo::EnvironmentType Environment = Lumo::EnvironmentType::Master;
        std::function<void(RaceScene&)> Prepare = {};  // before the scene loads
    };

    explicit RaceScene(Options options);
    ~RaceScene();

    // Leaves the scene for good, as another one would, and begins the same race anew.
    void Unload();
    void Open();
    void Countdown();            // until the cars may go
    void FinishCars(int count);  // until so many have arrived
    void ReachHub();             // through the table and the reward
    Tavren::Scenes::CoreBehaviour& Driver() const;
    Tumble::Race_Manager& Race() const;
    Tavren::Models::Shared<Tavren::Models::MainContext> Left() const;  // null: still there
    int Switches() const;                                              // to other scenes
    std::vector<std::string> EventNames() const;
    Tavren::Models::Shared<Tavren::Models::Properties> Player() const;
    int PlannedPlace() const;
    bool IsAudible() const;
    TestHaptic& Haptic() const;
    AfterRaceAds& Ads() const;
    void HoldPlayer();   // he stands still, and never arrives
    void BreakCars();    // no car can be had any more
    void BreakSaving();  // of the race

    struct Fakes;
    TestServices Services;
    std::unique_ptr<Fakes> Game;
    TestAudio Audio;
    std::optional<TestWorld> World;
    std::optional<::Player> Finger;
    Engine::Task<> Opening;
    int Finished = 0;
    const int FirstRaceIndex;

private:
    const Options _options;
};
