/*
 * Reads the value inside an Any as the type the caller asks for. Each reader looks for its type in
 * the variant and throws an InvalidCastException saying what is held and what was wanted; only the
 * two kinds of number convert into each other.
 */
#include "engine/core/any.h"

#include <cmath>

#include "engine/core/error.h"
#include "engine/core/record.h"
#include "engine/core/type_name.h"

namespace Engine {

namespace {
// Indexed by Any::Kind, so the order must follow that enum.
constexpr const char* kindNames[] = {"nothing", "a flag", "a whole number", "a number", "a text",
                                     "a list",  "a map",  "a record",       "an object"};

// Never returns, so the readers may end with it instead of a value.
[[noreturn]] void Fail(Any::Kind held, const char* wanted) {
    throw InvalidCastException(std::string("The value is ") + kindNames[int(held)] + ", not " + wanted + ".");
}
}

bool Any::AsFlag() const {
    if (const bool* flag = std::get_if<bool>(&_value)) return *flag;
    Fail(Holds(), "a flag");
}

std::int64_t Any::AsInteger() const {
    if (const std::int64_t* number = std::get_if<std::int64_t>(&_value)) return *number;
    // 3.0 passes as 3, but 3.5 doesn't. The bound keeps the cast within 64 bits and also shuts out
    // infinity; NaN fails the comparison with itself.
    if (const Number* real = std::get_if<Number>(&_value);
        real && std::trunc(real->Value) == real->Value && std::fabs(real->Value) < 9e18)
        return std::int64_t(real->Value);
    Fail(Holds(), "a whole number");
}

int Any::AsInt() const {
    const std::int64_t number = AsInteger();
    if (number < INT32_MIN || number > INT32_MAX)
        throw OverflowException(std::to_string(number) + " is too large for 32 bits.");
    return int(number);
}

double Any::AsReal() const {
    if (const Number* real = std::get_if<Number>(&_value)) return real->Value;
    if (const std::int64_t* number = std::get_if<std::int64_t>(&_value)) return double(*number);
    Fail(Holds(), "a number");
}

bool Any::IsSinglePrecision() const {
    const Number* real = std::get_if<Number>(&_value);
    return real && real->IsSingle;
}

const std::string& Any::AsText() const {
    if (const std::string* text = std::get_if<std::string>(&_value)) return *text;
    Fail(Holds(), "a text");
}

const AnyList& Any::AsList() const {
    if (const auto* list = std::get_if<std::shared_ptr<const AnyList>>(&_value)) return **list;
    Fail(Holds(), "a list");
}

const AnyMap& Any::AsMap() const {
    if (const auto* map = std::get_if<std::shared_ptr<const AnyMap>>(&_value)) return **map;
    Fail(Holds(), "a map");
}

const Any& Any::operator[](std::string_view name) const {
    // Static, so the returned reference stays valid. A missing name gives this empty value, while
    // anything but a map throws in AsMap.
    static const Any nothing;
    for (const auto& [key, value] : AsMap())
        if (key == name) return value;
    return nothing;
}

const RecordType& Any::Type() const {
    if (const Described* record = std::get_if<Described>(&_value)) return *record->Type;
    Fail(Holds(), "a record");
}

const std::shared_ptr<const void>& Any::Record() const {
    if (const Described* record = std::get_if<Described>(&_value)) return record->Record;
    Fail(Holds(), "a record");
}

void Any::FailCast(const std::type_info& wanted) const {
    // A record is named by its own type, which says more than "a record".
    const std::string held = Holds() == Kind::Record ? std::string(Type().ShortName()) : kindNames[int(Holds())];
    throw InvalidCastException("The value is " + held + ", not " + ShortTypeName(wanted) + ".");
}

}
