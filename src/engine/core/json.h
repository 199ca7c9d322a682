#pragma once

#include <string>
#include <string_view>

#include "engine/core/record.h"

namespace Engine {

// What is written and how strictly it is read. Absent values are left out by all but Plain.
enum class JsonProfile {
    Service,   // requests, parameters, log lines: zero values written, no type tags
    Document,  // what the player owns: "$type" first in every object, zero values left out and never assigned
    Strings,   // string tables: no tags, zero values left out and never assigned
    Plain,     // payloads: every member in declared order, absent texts as "", enumerations as numbers; write only
};

// Compact JSON. Reading raises a format error that says where and why.
std::string WriteJson(const ValueType& type, const void* value, JsonProfile profile);
void ReadJson(const ValueType& type, void* value, std::string_view json, JsonProfile profile);

// The members of an object as they stand in the text, without reading their values. Stops at the first thing that isn't
// JSON and gives what was whole before it: for saving what can be saved of a damaged document.
struct JsonMembers {
    std::vector<std::pair<std::string, std::string>> Members;
    bool IsWhole = false;
};
JsonMembers SplitJsonObject(std::string_view json);

template <class T>
std::string ToJson(const T& value, JsonProfile profile = JsonProfile::Service) {
    return WriteJson(ValueTypeOf<T>(), &value, profile);
}
template <class T>
T FromJson(std::string_view json, JsonProfile profile = JsonProfile::Service) {
    T value{};
    ReadJson(ValueTypeOf<T>(), &value, json, profile);
    return value;
}

}
