#pragma once

#include <string>

#include "engine/core/record.h"
#include "engine/core/task.h"

namespace Lumo {

namespace Detail {
template <class T>
struct Stored {
    static Engine::Any ToAny(T value) { return Engine::Any(std::move(value)); }
    static T FromAny(const Engine::Any& any) {
        if constexpr (std::same_as<T, bool>)
            return any.AsFlag();
        else if constexpr (std::same_as<T, int>)
            return any.AsInt();
        else if constexpr (std::integral<T>)
            return any.AsInteger();
        else if constexpr (std::floating_point<T>)
            return T(any.AsReal());
        else
            return any.AsText();
    }
};
template <class T>
struct Stored<std::shared_ptr<const T>> {
    static Engine::Any ToAny(std::shared_ptr<const T> record) { return Engine::Any(std::move(record)); }
    static std::shared_ptr<const T> FromAny(const Engine::Any& any) { return any.AsRecord<T>(); }
};
}

// The key-value store: flags, whole numbers, real ones, texts and records by key. Asking for a value of another type
// than the stored one raises an invalid-cast error.
class IStorageService {
public:
    virtual ~IStorageService() = default;

    template <class T>
    Engine::Ready<> SetAsync(std::string key, T value) {
        return StoreAsync(std::move(key), Detail::Stored<T>::ToAny(std::move(value)));
    }
    // The default stands for an absent key.
    template <class T>
    Engine::Ready<T> GetAsync(std::string key, T defaultValue) {
        const Engine::Any found =
            co_await FetchAsync(std::move(key), Detail::Stored<T>::ToAny(std::move(defaultValue)));
        co_return Detail::Stored<T>::FromAny(found);
    }
    template <class T>
    Engine::Ready<> SetOneAsync(std::string key, std::shared_ptr<const T> record) {
        return SetAsync(std::move(key), std::move(record));
    }
    // Gives the very record that was stored.
    template <class T>
    Engine::Ready<std::shared_ptr<const T>> GetOneAsync(std::string key, std::shared_ptr<const T> defaultValue = {}) {
        return GetAsync(std::move(key), std::move(defaultValue));
    }
    virtual Engine::Ready<> DeleteAsync(std::string key) = 0;

protected:
    virtual Engine::Ready<> StoreAsync(std::string key, Engine::Any value) = 0;
    virtual Engine::Ready<Engine::Any> FetchAsync(std::string key, Engine::Any defaultValue) = 0;
};

}
