#pragma once

#include <cstdint>
#include <string_view>

#include "engine/core/math.h"

namespace Engine {

// A seedable generator with an algorithm of its own: the same seed gives the same draws on every machine, for ever.
class Random {
public:
    explicit Random(std::int64_t seed);
    // Unseeded: another sequence each time.
    Random();

    std::uint32_t Next();
    // Uniform in 0..n-1; 0 when n is 0 or less.
    int Below(int n);
    // Uniform in a..b-1; a when they are equal, but a draw is used up all the same.
    int Between(int a, int b);
    // Uniform in [0, 1).
    double Unit();

private:
    std::uint64_t _state;
    std::uint64_t _stream;
};

// The shared unseeded generator, for what is only seen. The bounds may come in either order.
namespace SharedRandom {
void Seed(std::int64_t seed);  // for what shall happen the same way again
int Between(int a, int b);     // the higher one is left out
float Between(float a, float b);
Quaternion Rotation();
Vector3 InUnitSphere();
}

// 32-bit FNV-1a, the stable hash of a text, for seeds.
std::uint32_t StableHash(std::string_view text);

}
