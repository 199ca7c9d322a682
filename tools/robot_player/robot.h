#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "engine/core/random.h"
#include "model/box_result.h"
#include "model/event.h"
#include "model/race.h"
#include "robot_player/robot_world.h"

namespace Tavren::Robot {

// What has happened since the last line of the table.
struct Diary {
    std::array<int, 7> Places{};  // of ordinary races, from 1
    int Races = 0;
    double RaceSeconds = 0;  // of the winners
    double Spread = 0;       // seconds from the first car to the last
    int EventRaces = 0;
    int EventsWon = 0;
    int RacesWithoutBoxRoom = 0;
    int Boxes = 0;        // from slots
    double BoxHours = 0;  // that they took
    int Workouts = 0;
    int LevelUps = 0;
    int Throws = 0;
    int HuntBoxes = 0;
    int Hunts = 0;
    int Spins = 0;  // of the wheel
};

// How varied the rivals of ordinary races have been.
struct Fields {
    int Races = 0;
    std::array<int, 7> MostAlike{};  // races by how many rivals drove the commonest car
    int Namesakes = 0;               // races with two rivals of one name
};

struct EventRecord {
    int Starts = 0;
    int Races = 0;
    int Wins = 0;  // with all their races passed
};

// How steadily something can be done.
struct Pace {
    int Count = 0;
    Engine::Duration First;  // since the player began
    Engine::Duration Last;
    Engine::Duration LongestPause;
    int LongPauses = 0;  // of more than 30 hours
};

// What the figures of a long game are made of.
struct History {
    struct Month {  // of ordinary races
        int Races = 0;
        int Won = 0;
        int Warnings = 0;  // that the pilot is too weak
    };
    std::vector<Month> Months;
    int Races = 0;
    int KnownRoads = 0;                   // races whose track had the surfaces of one of its last three
    std::vector<Engine::Duration> Stops;  // when stops of the road were taken
    int CarStops = 0;
    int EmptyCarStops = 0;  // whose car the player had already
    int DiceGames = 0;
    int DiceGamesWon = 0;  // to the last prize
    double Coins = 0;      // earned
};

// Plays like somebody who likes the game: races with the best car and with nitro, opens boxes, trains, levels up the
// cars that it races with, takes part in events, and buys with gems what they do for twice. Watches no advertisements
// and pays nothing.
class Robot {
public:
    explicit Robot(RobotWorld& world) : _world(world) {}

    // One sitting: so many ordinary races, and everything that can be done between them.
    void Play(int races);
    const std::map<std::string, EventRecord>& Events() const { return _events; }
    const Fields& Rivals() const { return _rivals; }
    // What each part of the game has given so far, less what it cost: currencies, skill and cards.
    using Gains = std::map<std::string, double>;
    const std::map<std::string, Gains>& GainsBySource() const { return _gains; }
    const std::map<std::string, Pace>& Paces() const { return _paces; }
    const History& Past() const { return _past; }
    Diary TakeDiary() { return std::exchange(_diary, {}); }
    // The one that the game advises; null when the event admits none.
    Models::Shared<Models::Car> BestCar(Models::Shared<Models::Track> track,
                                        Models::Shared<Models::EventContext> event = nullptr);

private:
    void Do(const char* source, void (Robot::*part)());
    void DoChores();
    void Did(const char* what);
    void TakeResearches();
    void OpenBoxes();
    void OpenOwedBoxes();
    Models::Shared<Models::BoxResult> Chosen(Models::Shared<Models::BoxResult> result);
    void Pay(Models::Shared<Models::BoxResult> result);
    void Train();
    void VisitShop();
    void BuyBoxes(Models::CollectableType currency, int reserve);
    void LookAtNewCars();
    void LevelUpCars();

    void Race();
    void Compare(const Models::RaceResult& race);
    void Remember(const Models::RaceResult& race, int place);
    Models::Shared<Models::RaceResult> UseNitro(Models::Shared<Models::RaceResult> planned);
    void RaceEvents();
    void RollDice();
    void Hunt();
    void SpinWheel(Models::Shared<Models::EventSocket> event);
    Models::Shared<Models::RaceResult> Drive(Models::Shared<Models::Track> track,
                                             Models::Shared<Models::EventContext> event);
    int Holds(Models::CollectableType type);
    // What it could do without may cost half of what it holds.
    bool HasPlenty(const Models::Collectable& price) { return Holds(price.Type) >= 2 * price.Amount; }

    RobotWorld& _world;
    Diary _diary;
    Fields _rivals;
    std::map<std::string, Gains> _gains;
    std::map<std::string, Pace> _paces;
    std::map<std::string, EventRecord> _events;  // by template
    History _past;
    std::map<std::string, std::vector<std::string>> _roads;  // surfaces of the last races, by track
    Engine::Random _random;
};

}
