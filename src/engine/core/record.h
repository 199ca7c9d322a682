#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/any.h"
#include "engine/core/clock.h"
#include "engine/core/enum.h"

// Records: plain structs that are held as std::shared_ptr<const T> and never change. Each is described once, in its
// .cpp; every written form comes from that description.
//
//   struct Car {                                   // car.h
//       std::string Id;
//       int Level = 1;
//       std::optional<bool> IsNew;                 // unset differs from an explicit false
//       static void Describe(Engine::Description<Car>& type);
//   };
//
//   RECORD(Tavren::Models::Car, "Tavren.Models.Meta.Car, Tavren.Models") {     // car.cpp
//       type.Field("id", &Car::Id);
//       type.Field("level", &Car::Level);
//       type.Field("isNew", &Car::IsNew);
//   }
//
// Members can be flags, int, std::int64_t, float, double, std::string, named enumerations, DateTime, Duration, Any,
// records by value, std::shared_ptr<const Record>, and std::optional, std::vector and std::map (keys: text, int or
// enumeration) of all these. A member whose declared type is an interface points to a PolymorphicRecord.
namespace Engine {

// Base of record interfaces: what a member declared as one really holds is told by the type tag.
struct PolymorphicRecord {
    virtual ~PolymorphicRecord() = default;

protected:
    PolymorphicRecord() = default;
    PolymorphicRecord(const PolymorphicRecord&) = default;
    PolymorphicRecord& operator=(const PolymorphicRecord&) = default;
};

enum class ValueKind {
    Flag,
    Int32,
    Int64,
    Single,
    Double,
    Text,
    Enum,
    DateTime,
    Duration,
    Any,
    Optional,  // Target, or nothing
    List,      // of Element
    Map,       // of Element by Key, which is Text, Int32 or Enum
    Record,    // by value
    Pointer,   // shared and constant, or null
};

// How to handle a member without knowing its C++ type. Pointers go to the member itself.
struct ValueType {
    ValueKind Kind;
    std::span<const EnumName> (*Names)() = nullptr;  // Enum
    const ValueType& (*Element)() = nullptr;         // Optional, List, Map
    const ValueType& (*Key)() = nullptr;             // Map
    const RecordType* (*Record)() = nullptr;         // Record, Pointer; null for an interface
    long long (*EnumValue)(const void* value) = nullptr;
    void (*SetEnum)(void* value, long long number) = nullptr;
    // Optional and Pointer: what is held, or null. For a pointer to an interface this is the PolymorphicRecord.
    const void* (*Get)(const void* holder) = nullptr;
    // Optional: puts a fresh value in and gives it. List: appends one. Map: puts one under the key.
    void* (*Add)(void* container, const void* key) = nullptr;
    // Pointer: takes the record over. False when it isn't what the member was declared as.
    bool (*SetPointer)(void* holder, std::shared_ptr<void> record, const RecordType& type) = nullptr;
    // Optional, List, Map, Pointer: empties it.
    void (*Clear)(void* container) = nullptr;
    // List: takes the last one out again. Map: the one under the key.
    void (*Drop)(void* container, const void* key) = nullptr;
    // List, Map: each element, with the key or null.
    void (*Visit)(const void* container,
                  const std::function<void(const void* key, const void* value)>& visit) = nullptr;
};

template <class T>
const ValueType& ValueTypeOf();

struct RecordField {
    std::string_view Name;
    std::size_t Offset = 0;
    const ValueType* Type = nullptr;
    // Set for members with a written form of their own.
    std::function<Any(const void* member)> Write;
    std::function<void(void* member, const Any& value)> Read;
    bool IsSecret = false;  // never in a log line

    const void* In(const void* record) const { return static_cast<const char*>(record) + Offset; }
    void* In(void* record) const { return static_cast<char*>(record) + Offset; }
};

struct RecordType {
    // "Namespace.Name, Module": what "$type" says.
    std::string_view Tag;
    std::vector<RecordField> Fields;
    std::shared_ptr<void> (*Create)() = nullptr;
    // Called when all members have been read, to parse compact texts and fill what is derived.
    std::function<void(void* record)> Finish;
    // The record takes what the text holds, zero values included, as if through a constructor.
    bool TakesZeros = false;
    // Of no use in part: never salvaged from a damaged text.
    bool IsAllOrNothing = false;
    PolymorphicRecord* (*AsPolymorphic)(void* record) = nullptr;  // null for plain records
    const std::type_info* CppType = nullptr;

    std::string_view ShortName() const;
};

// Only described records can be named by a type tag. Null when there is no such record.
const RecordType* FindRecordType(std::string_view tag);
// The description of what really stands behind an interface.
const RecordType& DynamicTypeOf(const PolymorphicRecord& record);

template <class T>
class Description {
public:
    explicit Description(RecordType& type) : _type(type), _sample(std::make_unique<T>()) {}

    template <class M, class Owner>
    Description& Field(std::string_view name, M Owner::* member) {
        _type.Fields.push_back({name, OffsetOf(member), &ValueTypeOf<M>(), {}, {}});
        return *this;
    }
    // A member that is written in another form, such as a compact text.
    template <class M, class Owner>
    Description& Field(std::string_view name, M Owner::* member, std::function<Any(const M&)> write,
                       std::function<M(const Any&)> read) {
        _type.Fields.push_back({name, OffsetOf(member), nullptr,
                                [write](const void* value) { return write(*static_cast<const M*>(value)); },
                                [read](void* value, const Any& any) { *static_cast<M*>(value) = read(any); }});
        return *this;
    }
    // The field before.
    Description& Secret() {
        _type.Fields.back().IsSecret = true;
        return *this;
    }
    Description& AllOrNothing() {
        _type.IsAllOrNothing = true;
        return *this;
    }
    Description& TakesZeros() {
        _type.TakesZeros = true;
        return *this;
    }
    Description& Finish(void (*finish)(T&)) {
        _type.Finish = [finish](void* record) { finish(*static_cast<T*>(record)); };
        return *this;
    }

private:
    template <class M, class Owner>
    std::size_t OffsetOf(M Owner::* member) const {
        return std::size_t(reinterpret_cast<const char*>(&(_sample.get()->*member)) -
                           reinterpret_cast<const char*>(_sample.get()));
    }
    RecordType& _type;
    std::unique_ptr<T> _sample;
};

namespace Detail {
const RecordType& RegisterRecord(std::string_view tag, const std::type_info& cppType, std::shared_ptr<void> (*create)(),
                                 PolymorphicRecord* (*asPolymorphic)(void*), void (*describe)(RecordType&));
const RecordType& GetRecordType(const std::type_info& cppType);

template <class T>
const RecordType& Register(std::string_view tag) {
    PolymorphicRecord* (*asPolymorphic)(void*) = nullptr;
    if constexpr (std::derived_from<T, PolymorphicRecord>)
        asPolymorphic = [](void* record) -> PolymorphicRecord* { return static_cast<T*>(record); };
    return RegisterRecord(
        tag, typeid(T), []() -> std::shared_ptr<void> { return std::make_shared<T>(); }, asPolymorphic,
        [](RecordType& type) {
            Description<T> description(type);
            T::Describe(description);
        });
}
}

template <DescribedRecord T>
const RecordType& RecordTypeOf() {
    static const RecordType& type = Detail::GetRecordType(typeid(T));
    return type;
}

// Any of a record's own type.
template <DescribedRecord T>
Any ToAny(const T& record) {
    return Any(std::make_shared<const T>(record));
}

namespace Detail {

template <class T>
struct ValueTypeMaker;

#define ENGINE_PLAIN_VALUE(T, KindName)           \
    template <>                                   \
    struct ValueTypeMaker<T> {                    \
        static ValueType Make() {                 \
            return {.Kind = ValueKind::KindName}; \
        }                                         \
    }
ENGINE_PLAIN_VALUE(bool, Flag);
ENGINE_PLAIN_VALUE(std::int32_t, Int32);
ENGINE_PLAIN_VALUE(std::int64_t, Int64);
ENGINE_PLAIN_VALUE(float, Single);
ENGINE_PLAIN_VALUE(double, Double);
ENGINE_PLAIN_VALUE(std::string, Text);
ENGINE_PLAIN_VALUE(DateTime, DateTime);
ENGINE_PLAIN_VALUE(Duration, Duration);
ENGINE_PLAIN_VALUE(Any, Any);
#undef ENGINE_PLAIN_VALUE

template <NamedEnum E>
struct ValueTypeMaker<E> {
    static ValueType Make() {
        return {.Kind = ValueKind::Enum,
                .Names = [] { return EnumNamesOf(E{}); },
                .EnumValue = [](const void* value) { return static_cast<long long>(*static_cast<const E*>(value)); },
                .SetEnum = [](void* value, long long number) { *static_cast<E*>(value) = static_cast<E>(number); }};
    }
};

template <DescribedRecord T>
struct ValueTypeMaker<T> {
    static ValueType Make() {
        return {.Kind = ValueKind::Record, .Record = [] { return &RecordTypeOf<T>(); }};
    }
};

template <class T>
struct ValueTypeMaker<std::optional<T>> {
    using Holder = std::optional<T>;
    static ValueType Make() {
        return {.Kind = ValueKind::Optional,
                .Element = &ValueTypeOf<T>,
                .Get = [](const void* holder) -> const void* {
                    const Holder& optional = *static_cast<const Holder*>(holder);
                    return optional ? &*optional : nullptr;
                },
                .Add = [](void* holder, const void*) -> void* { return &static_cast<Holder*>(holder)->emplace(); },
                .Clear = [](void* holder) { static_cast<Holder*>(holder)->reset(); }};
    }
};

template <class T>
struct ValueTypeMaker<std::shared_ptr<const T>> {
    using Holder = std::shared_ptr<const T>;
    static ValueType Make() {
        ValueType type{.Kind = ValueKind::Pointer,
                       .Clear = [](void* holder) { static_cast<Holder*>(holder)->reset(); }};
        if constexpr (DescribedRecord<T>) {
            type.Record = [] { return &RecordTypeOf<T>(); };
            type.Get = [](const void* holder) -> const void* { return static_cast<const Holder*>(holder)->get(); };
        } else {
            static_assert(std::derived_from<T, PolymorphicRecord>,
                          "A member points to a described record or to an interface of records.");
            type.Record = []() -> const RecordType* { return nullptr; };
            type.Get = [](const void* holder) -> const void* {
                return static_cast<const PolymorphicRecord*>(static_cast<const Holder*>(holder)->get());
            };
        }
        type.SetPointer = [](void* holder, std::shared_ptr<void> record, const RecordType& actual) {
            if constexpr (DescribedRecord<T>) {
                if (&actual != &RecordTypeOf<T>()) return false;
                *static_cast<Holder*>(holder) = std::static_pointer_cast<const T>(record);
            } else {
                const T* cast =
                    actual.AsPolymorphic ? dynamic_cast<const T*>(actual.AsPolymorphic(record.get())) : nullptr;
                if (!cast) return false;
                *static_cast<Holder*>(holder) = Holder(std::move(record), cast);
            }
            return true;
        };
        return type;
    }
};

template <class T>
struct ValueTypeMaker<std::vector<T>> {
    using List = std::vector<T>;
    static_assert(!std::same_as<T, bool>, "A list of flags has no elements to point to.");
    static ValueType Make() {
        return {.Kind = ValueKind::List,
                .Element = &ValueTypeOf<T>,
                .Add = [](void* list, const void*) -> void* { return &static_cast<List*>(list)->emplace_back(); },
                .Clear = [](void* list) { static_cast<List*>(list)->clear(); },
                .Drop = [](void* list, const void*) { static_cast<List*>(list)->pop_back(); },
                .Visit =
                    [](const void* list, const auto& visit) {
                        for (const T& element : *static_cast<const List*>(list))
                            visit(nullptr, &element);
                    }};
    }
};

template <class K, class T>
struct ValueTypeMaker<std::map<K, T>> {
    using Map = std::map<K, T>;
    static ValueType Make() {
        return {.Kind = ValueKind::Map,
                .Element = &ValueTypeOf<T>,
                .Key = &ValueTypeOf<K>,
                .Add = [](void* map, const void* key) -> void* {
                    return &(*static_cast<Map*>(map))[*static_cast<const K*>(key)];
                },
                .Clear = [](void* map) { static_cast<Map*>(map)->clear(); },
                .Drop = [](void* map, const void* key) { static_cast<Map*>(map)->erase(*static_cast<const K*>(key)); },
                .Visit =
                    [](const void* map, const auto& visit) {
                        for (const auto& [key, value] : *static_cast<const Map*>(map))
                            visit(&key, &value);
                    }};
    }
};

}

template <class T>
const ValueType& ValueTypeOf() {
    static const ValueType type = Detail::ValueTypeMaker<T>::Make();
    return type;
}

}

// Describes and registers a record; the body follows and speaks to `type`.
#define RECORD(Record, tag)                                                                                         \
    static const ::Engine::RecordType& ENGINE_JOIN(recordType, __LINE__) = ::Engine::Detail::Register<Record>(tag); \
    void Record::Describe([[maybe_unused]] ::Engine::Description<Record>& type)
#define ENGINE_JOIN(a, b) ENGINE_JOIN_NOW(a, b)
#define ENGINE_JOIN_NOW(a, b) a##b
