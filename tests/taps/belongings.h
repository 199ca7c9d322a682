#pragma once

#include <deque>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/world.h"
#include "model/properties.h"

// Watches what the player owns, change by change, and says what went where it mustn't.
class Belongings {
public:
    // What the screen says before a tap: only a price that was seen may be taken.
    void Saw(std::set<int> numbers);
    // The player has tapped a button that says that it spends something.
    void Agreed() { _agreedAt = Engine::Time::Real(); }
    void Change(const Tavren::Models::Shared<Tavren::Models::Properties>& player);
    // What the next start has to know at least. A race is written when it is over, all else within some seconds.
    Tavren::Models::Shared<Tavren::Models::Properties> Safe(bool hasQuit) const;
    // Says what is missing, or nothing.
    static std::string Lost(const Tavren::Models::Properties& before, const Tavren::Models::Properties& after);

    std::vector<std::string> Faults;

private:
    bool WasSeen(int price) const;

    struct Moment {
        double Time = 0.0;
        Tavren::Models::Shared<Tavren::Models::Properties> Player;
    };

    std::deque<std::set<int>> _seen;
    double _agreedAt = 0.0;
    std::deque<Moment> _latest;  // of those that may not be written yet, and one before
    Tavren::Models::Shared<Tavren::Models::Properties> _player;
};
