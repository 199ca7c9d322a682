#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "engine/core/clock.h"
#include "engine/core/enum.h"

namespace Engine {

// One value for a place of a pattern.
class FormatValue {
public:
    FormatValue(int value) : _kind(Kind::Integer), _integer(value) {}
    FormatValue(std::int64_t value) : _kind(Kind::Integer), _integer(value) {}
    FormatValue(std::size_t value) : _kind(Kind::Integer), _integer(std::int64_t(value)) {}
    FormatValue(float value) : _kind(Kind::Single), _number(value) {}
    FormatValue(double value) : _kind(Kind::Real), _number(value) {}
    FormatValue(bool value) : _text(value ? "True" : "False") {}
    FormatValue(const char* value) : _text(value ? value : "") {}
    FormatValue(std::string_view value) : _text(value) {}
    FormatValue(std::string value) : _text(std::move(value)) {}
    FormatValue(Duration value) : _text(ToText(value)) {}
    template <NamedEnum E>
    FormatValue(E value) : _text(EnumText(value)) {}

    // By the form behind the colon of a place: "", "D", "D3", "F2", "n2", "P0", "0.##", "000.0".
    std::string Text(std::string_view form) const;

private:
    enum class Kind { Text, Integer, Single, Real };
    Kind _kind = Kind::Text;
    std::int64_t _integer = 0;
    double _number = 0.0;
    std::string _text;
};

// Fills numbered places, as in Format("{0} left", 3), for every pattern that is only known at run time. "{{" and "}}"
// are braces. Never throws: a place without a value and a broken one stay as they stand.
std::string FormatText(std::string_view pattern, std::initializer_list<FormatValue> values);
template <class... Values>
std::string Format(std::string_view pattern, const Values&... values) {
    return FormatText(pattern, {FormatValue(values)...});
}

}
