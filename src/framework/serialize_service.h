#pragma once

#include <string>
#include <string_view>

#include "engine/core/record.h"

namespace Lumo {

// Compact JSON of records, of lists of them, and of everything else that a record can hold; zero values are written,
// type tags are not. Reading raises a format error that says where and why.
class ISerializeService {
public:
    virtual ~ISerializeService() = default;

    template <class T>
    std::string AsString(const T& value) {
        return Write(Engine::ValueTypeOf<T>(), &value);
    }
    template <class T>
    T FromString(std::string_view text) {
        T value{};
        Read(Engine::ValueTypeOf<T>(), &value, text);
        return value;
    }
    // UTF-8.
    template <class T>
    std::string AsBytes(const T& value) {
        return AsString(value);
    }
    template <class T>
    T FromBytes(std::string_view bytes) {
        return FromString<T>(bytes);
    }
    // For log lines: without secrets, and never fails. What can't be written is described instead.
    template <class T>
    std::string AsStringUnsafe(const T& value) {
        return WriteSafely(Engine::ValueTypeOf<T>(), &value);
    }
    template <class T>
    T FromStringUnsafe(std::string_view text) {
        return FromString<T>(text);
    }

protected:
    virtual std::string Write(const Engine::ValueType& type, const void* value) = 0;
    virtual std::string WriteSafely(const Engine::ValueType& type, const void* value) = 0;
    virtual void Read(const Engine::ValueType& type, void* value, std::string_view text) = 0;
};

}
