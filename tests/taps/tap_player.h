#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/core/random.h"
#include "support/game_run.h"
#include "taps/belongings.h"

// Somebody who knows nothing of the game and taps whatever can be tapped, rather what is new to them:
//
//   TapPlayer player(seed);
//   GameRun game(…);
//   player.Play(game, 300);   five minutes of the game's time
//
// They stop where a player would be lost: nothing answers any more, a screen has no way out, something they owned is
// gone, or the game has logged an error. Fault() says so, with what they did last.
class TapPlayer {
public:
    explicit TapPlayer(int seed) : _random(seed) {}

    void Play(GameRun& game, double seconds);
    // This run of the game ends here: it was left, or it crashed.
    void Leave(bool hasQuit) { _kept = _belongings.Safe(hasQuit); }
    // Whoever plays by plan would rather tap these, by the names of their objects.
    std::map<std::string, double> Favourites{{"_pauseButton", 0.1}, {"_quitButton", 0.3}, {"_playButton", 4.0}};

    std::string Wealth() const { return _wealth; }  // at the end of the last run
    const std::string& Fault() const { return _fault; }
    // How often each screen was opened, and each thing was tapped.
    const std::map<std::string, int>& Screens() const { return _screens; }
    const std::map<std::string, int>& Taps() const { return _taps; }
    // How many objects there were whenever the hub lay open, in this run of the game.
    const std::vector<int>& ObjectsInHub() const { return _objectsInHub; }
    Engine::Random& Dice() { return _random; }

private:
    struct Choice {
        Engine::SceneObject* Object = nullptr;
        std::string Name;
    };
    // A scene, a tab or a screen: its name, and an address that no other shares while it is there.
    using Place = std::pair<std::string, const void*>;
    // From when a screen opens until it is gone.
    struct Visit {
        std::map<std::string, int> Taps;
        int Count = 0;
        double Seconds = 0.0;
    };

    void Step();
    void Wait(double seconds);
    std::vector<Choice> Choices();
    void Do(const Choice& choice);
    void TapAt(Engine::Vector2 point);
    void Agree(Engine::Vector2 point);
    void TapAnywhere();
    void Type();
    // What is open, from the lowest on.
    std::vector<Place> Places();
    void Look();
    void CompareWithBefore();
    void Fail(const std::string& what);

    Engine::Random _random;
    GameRun* _game = nullptr;
    std::map<std::string, int> _taps;
    std::map<std::string, int> _screens;
    std::map<Place, Visit> _visits;
    std::vector<std::string> _history;
    std::vector<std::string> _errors;  // of the log
    Belongings _belongings;
    Tavren::Models::Shared<Tavren::Models::Properties> _kept;  // what this start has to find
    std::vector<int> _objectsInHub;
    double _idleSeconds = 0.0;
    std::string _wealth;
    std::string _fault;
};
