#pragma once

#include <vector>

#include "engine/core/error.h"
#include "engine/core/random.h"

namespace Tavren::Models {

// The value at a random point of the summed rates; one draw. Null when there is no value.
// Single precision throughout: rolls repeat on every machine.
template <class Value>
const Value* PickByRate(const std::vector<Value>& values, float total, Engine::Random& generator) {
    const float target = total * float(generator.Unit());
    float sum = 0.0f;
    const Value* last = nullptr;
    for (const Value& value : values) {
        sum += value.Rate;
        if (target <= sum) return &value;
        if (value.Rate > 0.0f) last = &value;
    }
    return last;  // only rounding puts the point behind it
}

// An amount between two bounds, both included; one draw. Raises an argument error when the lower one is higher.
inline int DrawAmount(int min, int max, Engine::Random& generator) {
    if (std::int64_t(min) > std::int64_t(max) + 1) throw Engine::ArgumentOutOfRangeException("min");
    return generator.Between(min, max == INT32_MAX ? max : max + 1);
}

}
