/*
 * Draws repeatable random numbers and hashes text. Ranged and fractional draws are all derived
 * from Next, which moves the state one step, so results depend on the number and order of calls.
 * The SharedRandom functions draw on one generator, made at first use, which Seed replaces whole.
 */
#include "engine/core/random.h"

#include <algorithm>
#include <random>

namespace Engine {

// A permuted congruential generator: 64 bits of state, 32 bits a draw.
namespace {
constexpr std::uint64_t Multiplier = 6364136223846793005ull;

Random& Shared() {
    static Random shared;
    return shared;
}
}

Random::Random(std::int64_t seed) : _state(0), _stream(1442695040888963407ull) {
    Next();
    _state += std::uint64_t(seed);
    Next();
}

Random::Random() : Random(std::int64_t((std::uint64_t(std::random_device()()) << 32) | std::random_device()())) {}

std::uint32_t Random::Next() {
    const std::uint64_t old = _state;
    _state = old * Multiplier + _stream;
    const std::uint32_t shifted = std::uint32_t(((old >> 18) ^ old) >> 27);
    const std::uint32_t turn = std::uint32_t(old >> 59);
    // Rotates right by turn; the mask turns a left shift by 32, which is undefined, into 0 when
    // turn is 0.
    return (shifted >> turn) | (shifted << ((32 - turn) & 31));
}

int Random::Below(int n) {
    // Drawn before the check, so an empty range moves the sequence on too. The product scales the
    // draw: for n = 6, 2^31 gives 3.
    const std::uint32_t draw = Next();
    return n <= 0 ? 0 : int((std::uint64_t(draw) * std::uint64_t(n)) >> 32);
}

int Random::Between(int a, int b) {
    const std::uint32_t draw = Next();
    if (b <= a) return a;
    const std::uint64_t width = std::uint64_t(std::int64_t(b) - a);
    return int(a + std::int64_t((std::uint64_t(draw) * width) >> 32));
}

double Random::Unit() {
    // 27 high and 26 low bits fill the 53 of a double's precision; the divisor is 2^53.
    const std::uint64_t high = Next() >> 5;
    const std::uint64_t low = Next() >> 6;
    return double((high << 26) | low) / 9007199254740992.0;
}

namespace SharedRandom {

void Seed(std::int64_t seed) {
    Shared() = Random(seed);
}

int Between(int a, int b) {
    return Shared().Between(std::min(a, b), std::max(a, b));
}
float Between(float a, float b) {
    return a + (b - a) * float(Shared().Unit());
}

Vector3 InUnitSphere() {
    while (true) {
        const Vector3 point{Between(-1.0f, 1.0f), Between(-1.0f, 1.0f), Between(-1.0f, 1.0f)};
        // Points in the cube's corners are thrown away, which keeps the density even.
        if (point.SqrLength() <= 1.0f) return point;
    }
}

Quaternion Rotation() {
    while (true) {
        const Quaternion q{Between(-1.0f, 1.0f), Between(-1.0f, 1.0f), Between(-1.0f, 1.0f), Between(-1.0f, 1.0f)};
        const float squared = q.X * q.X + q.Y * q.Y + q.Z * q.Z + q.W * q.W;
        if (squared <= 1.0f && squared > 1e-4f) return q.Normalized();
    }
}

}

std::uint32_t StableHash(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    // Without the cast, letters above 127 would hash differently where char is signed.
    for (const char letter : text)
        hash = (hash ^ std::uint8_t(letter)) * 16777619u;
    return hash;
}

}
