#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <typeindex>
#include <utility>
#include <variant>
#include <vector>

namespace Engine {

struct RecordType;
template <class T>
concept DescribedRecord = requires { &T::Describe; };
template <DescribedRecord T>
const RecordType& RecordTypeOf();

class Any;
using AnyList = std::vector<Any>;
// In the order of writing; small enough that looking a name up means walking.
using AnyMap = std::vector<std::pair<std::string, Any>>;

// Any value: nothing, a flag, a number, a text, a list, a map, a record with its description, or some other object.
// Asking for what it doesn't hold raises an invalid-cast error.
class Any {
public:
    enum class Kind { Nothing, Flag, Integer, Real, Text, List, Map, Record, Object };

    Any() = default;
    Any(bool value) : _value(value) {}
    Any(int value) : _value(std::int64_t(value)) {}
    Any(std::int64_t value) : _value(value) {}
    Any(float value) : _value(Number{double(value), true}) {}
    Any(double value) : _value(Number{value, false}) {}
    Any(const char* value) : _value(std::string(value)) {}
    Any(std::string value) : _value(std::move(value)) {}
    Any(AnyList value) : _value(std::make_shared<const AnyList>(std::move(value))) {}
    Any(AnyMap value) : _value(std::make_shared<const AnyMap>(std::move(value))) {}
    template <DescribedRecord T>
    Any(std::shared_ptr<const T> record) {
        if (record) _value = Described{record, &RecordTypeOf<T>()};
    }
    Any(std::shared_ptr<const void> record, const RecordType& type) : _value(Described{std::move(record), &type}) {}
    template <class T>
    static Any Object(std::shared_ptr<T> object) {
        Any any;
        if (object) any._value = Other{std::const_pointer_cast<std::remove_const_t<T>>(object), typeid(T)};
        return any;
    }

    Kind Holds() const { return Kind(_value.index()); }
    bool IsNothing() const { return Holds() == Kind::Nothing; }

    bool AsFlag() const;
    // A whole number; a real one without a fraction will do.
    std::int64_t AsInteger() const;
    int AsInt() const;
    double AsReal() const;
    bool IsSinglePrecision() const;
    const std::string& AsText() const;
    const AnyList& AsList() const;
    const AnyMap& AsMap() const;
    // The value under a name of a map; nothing when there is none.
    const Any& operator[](std::string_view name) const;

    const RecordType& Type() const;
    const std::shared_ptr<const void>& Record() const;
    // Null for nothing.
    template <DescribedRecord T>
    std::shared_ptr<const T> AsRecord() const {
        if (IsNothing()) return nullptr;
        if (&Type() != &RecordTypeOf<T>()) FailCast(typeid(T));
        return std::static_pointer_cast<const T>(Record());
    }
    template <class T>
    std::shared_ptr<T> AsObject() const {
        if (IsNothing()) return nullptr;
        const Other* other = std::get_if<Other>(&_value);
        if (!other || other->Type != typeid(T)) FailCast(typeid(T));
        return std::static_pointer_cast<T>(std::const_pointer_cast<void>(other->Object));
    }

private:
    struct Number {
        double Value;
        bool IsSingle;
    };
    struct Described {
        std::shared_ptr<const void> Record;
        const RecordType* Type;
    };
    struct Other {
        std::shared_ptr<void> Object;
        std::type_index Type;
    };
    [[noreturn]] void FailCast(const std::type_info& wanted) const;

    std::variant<std::monostate, bool, std::int64_t, Number, std::string, std::shared_ptr<const AnyList>,
                 std::shared_ptr<const AnyMap>, Described, Other>
        _value;
};

}
