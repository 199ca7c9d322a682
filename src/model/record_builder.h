#pragma once

#include "engine/core/error.h"
#include "engine/core/record.h"
#include "model/forward.h"

// Builders copy a record, change the copy and build a new one:
//
//   const Shared<Car> painted = Car::Builder(car).Color(ColorType::Red).Build();
//
// A record declares `class Builder;` and, behind its own definition, BUILDER(Car, Id, Level, Color).
namespace Tavren::Models {

template <class T>
Shared<T> Share(T record) {
    return std::make_shared<const T>(std::move(record));
}

template <class T>
class RecordBuilder {
public:
    RecordBuilder() = default;
    explicit RecordBuilder(const T& source) : _record(source) {}
    explicit RecordBuilder(const Shared<T>& source) {
        if (!source) throw Engine::ArgumentNullException("source");
        _record = *source;
    }
    Shared<T> Build() const { return std::make_shared<const T>(_record); }

protected:
    using Record = T;
    T _record;
};

}

#define SETTER(Name)                              \
    Builder& Name(decltype(Record::Name) value) { \
        this->_record.Name = std::move(value);    \
        return *this;                             \
    }
#define SETTERS(...) ENGINE_EXPAND(SETTERS_NEXT(__VA_ARGS__))
#define SETTERS_NEXT(name, ...) SETTER(name) __VA_OPT__(SETTERS_AGAIN ENGINE_PARENS(__VA_ARGS__))
#define SETTERS_AGAIN() SETTERS_NEXT

#define BUILDER(Type, ...)                             \
    class Type::Builder : public RecordBuilder<Type> { \
    public:                                            \
        using RecordBuilder::RecordBuilder;            \
        SETTERS(__VA_ARGS__)                           \
    };
