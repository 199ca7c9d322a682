#pragma once

#include <span>
#include <string>
#include <string_view>
#include <type_traits>

// Names for enumerators, listed once behind the enumeration, in its namespace:
//
//   enum class SurfaceType { Any = -1, Plain, OffRoad, Icy, Rainy };
//   ENUM_NAMES(SurfaceType, Any, Plain, OffRoad, Icy, Rainy)
namespace Engine {

struct EnumName {
    std::string_view Name;
    long long Value;
};

template <class E>
concept NamedEnum = std::is_enum_v<E> && requires(E value) { EnumNamesOf(value); };

// The declared name, or the number of a value that has none.
std::string EnumText(std::span<const EnumName> names, long long value);
// By exact name; a decimal number is taken as that value. False for anything else.
bool TryParseEnum(std::span<const EnumName> names, std::string_view text, long long& value);

template <NamedEnum E>
std::string EnumText(E value) {
    return EnumText(EnumNamesOf(value), static_cast<long long>(value));
}

// Raises an argument error that names the text.
long long ParseEnum(std::span<const EnumName> names, std::string_view text);
template <NamedEnum E>
E ParseEnum(std::string_view text) {
    return static_cast<E>(ParseEnum(EnumNamesOf(E{}), text));
}

}

#define ENGINE_PARENS ()
#define ENGINE_EXPAND(...) ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(__VA_ARGS__))))
#define ENGINE_EXPAND3(...) ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(__VA_ARGS__))))
#define ENGINE_EXPAND2(...) ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(__VA_ARGS__))))
#define ENGINE_EXPAND1(...) __VA_ARGS__
#define ENGINE_ENUM_ENTRY(E, name, ...) \
    {#name, static_cast<long long>(E::name)}, __VA_OPT__(ENGINE_ENUM_AGAIN ENGINE_PARENS(E, __VA_ARGS__))
#define ENGINE_ENUM_AGAIN() ENGINE_ENUM_ENTRY

#define ENGINE_ENUM_CASE(E, name, ...) \
    case E::name:                      \
        __VA_OPT__(ENGINE_ENUM_CASE_AGAIN ENGINE_PARENS(E, __VA_ARGS__))
#define ENGINE_ENUM_CASE_AGAIN() ENGINE_ENUM_CASE

// The switch is there for the compiler's warning about an enumerator without a name.
#define ENUM_NAMES(E, ...)                                                                                \
    inline std::span<const ::Engine::EnumName> EnumNamesOf(E value) {                                     \
        static constexpr ::Engine::EnumName names[] = {ENGINE_EXPAND(ENGINE_ENUM_ENTRY(E, __VA_ARGS__))}; \
        switch (value) {                                                                                  \
            ENGINE_EXPAND(ENGINE_ENUM_CASE(E, __VA_ARGS__))                                               \
            break;                                                                                        \
        }                                                                                                 \
        return names;                                                                                     \
    }
