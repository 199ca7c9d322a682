#pragma once

#include "engine/core/json.h"

// What the writer and the reader must agree on.
namespace Engine {

inline constexpr const char* TagName = "$type";
inline constexpr const char* MapTag = "Map, Core";

inline bool LeavesZerosOut(JsonProfile profile) {
    return profile == JsonProfile::Document || profile == JsonProfile::Strings;
}

}
