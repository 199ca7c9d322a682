#pragma once

#include <functional>
#include <memory>
#include <typeinfo>

#include "engine/core/any.h"
#include "engine/core/error.h"
#include "engine/core/record.h"

namespace Webbo {

// What the client knows about a type without being compiled for it.
struct ResultType {
    const std::type_info* Type;
    const Engine::ValueType* Json;  // null for types without a JSON form
    // A new value, as the function fills it.
    Engine::Any (*Make)(const std::function<void(void* value)>& fill);
};

// Results travel as an Any that holds exactly their type; nothing stands for the default value.
template <class T>
Engine::Any Box(T value) {
    if constexpr (std::same_as<T, Engine::Any>)
        return value;
    else
        return Engine::Any::Object(std::make_shared<T>(std::move(value)));
}
// Raises an invalid-cast error for another type.
template <class T>
T Unbox(const Engine::Any& boxed) {
    if constexpr (std::same_as<T, Engine::Any>) {
        return boxed;
    } else {
        const std::shared_ptr<T> value = boxed.AsObject<T>();
        return value ? *value : T();
    }
}

// The value itself, shared; null when it is something else.
template <class T>
std::shared_ptr<T> TryUnbox(const Engine::Any& boxed) {
    try {
        return boxed.AsObject<T>();
    } catch (const Engine::InvalidCastException&) {
        return nullptr;
    }
}

template <class T>
const ResultType& ResultTypeOf() {
    static const ResultType type = {&typeid(T),
                                    [] {
                                        if constexpr (requires { sizeof(Engine::Detail::ValueTypeMaker<T>); })
                                            return &Engine::ValueTypeOf<T>();
                                        else
                                            return static_cast<const Engine::ValueType*>(nullptr);
                                    }(),
                                    [](const std::function<void(void*)>& fill) {
                                        T value{};
                                        fill(&value);
                                        return Box(std::move(value));
                                    }};
    return type;
}

}
