#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {
class Random;
}

namespace Tavren::Services {

// What rivals call themselves.
struct RivalsNamesDatabase {
    static std::span<const std::string_view> All();  // a name that stands here twice comes up twice as often
    // Now and then a player who never chose a name. One that is taken gives way to the next, without another draw.
    static std::string PickRandom(Engine::Random& random, const std::vector<std::string>& taken);
};

}
