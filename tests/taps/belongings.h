#pragma once

#include <deque>
#include <set>
#include <string>
#include <vector>

#include "model/properties.h"

// Watches what the player owns, change by change, and says what went where it mustn't.
class Belongings {
public:
    // What the screen says before a tap: only a price that was seen may be taken.
    void Saw(std::set<int> numbers);
    void Change(const Tavren::Models::Shared<Tavren::Models::Properties>& player);
    // The next start may find an earlier moment, but only a late one. Empty when all is well.
    static std::string Lost(const Tavren::Models::Properties& before, const Tavren::Models::Properties& after);

    std::vector<std::string> Faults;

private:
    bool WasSeen(int price) const;

    std::deque<std::set<int>> _seen;
    Tavren::Models::Shared<Tavren::Models::Properties> _player;
};
