#pragma once

#include <string>
#include <string_view>

#include "engine/core/record.h"

namespace Engine {

// What is written and how strictly it is read. Absent values are left out by all but Plain.
enum class JsonProfile {
    Service,   // requests and parameters: zero values written, no type tags
    Log,       // the same without secrets; write only
    Document,  // what the player owns: "$type" first in every object, zero values left out and never assigned
    Strings,   // string tables: no tags, zero values left out and never assigned
    Plain,     // payloads: every member in declared order, absent texts as "", enumerations as numbers; write only
};

// Compact JSON. Reading raises a format error that says where and why.
std::string WriteJson(const ValueType& type, const void* value, JsonProfile profile);
void ReadJson(const ValueType& type, void* value, std::string_view json, JsonProfile profile);

// Reads what can be read of a damaged text, and gives a line for each loss: a member that can't be read keeps its
// construction value, an element of a list stays while its texts and whole numbers are readable, and what follows a
// place that is no JSON is gone.
std::vector<std::string> SalvageJson(const ValueType& type, void* value, std::string_view json, JsonProfile profile);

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
