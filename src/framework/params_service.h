#pragma once

#include <optional>
#include <string>

#include "engine/core/record.h"
#include "engine/core/task.h"

namespace Lumo {

// The parameter document: loaded once at start-up, the same object for the whole run.
class IParamsService {
public:
    virtual ~IParamsService() = default;
    // Raises an invalid operation before the start-up has loaded it.
    template <class T>
    std::shared_ptr<const T> Current() const {
        return CurrentRecord().template AsRecord<T>();
    }

protected:
    virtual Engine::Any CurrentRecord() const = 0;
};

struct IParamsUrlProvider {
    virtual ~IParamsUrlProvider() = default;
    virtual std::string RemoteUrl() const = 0;
    virtual std::string LocalUrl() const = 0;
    virtual std::optional<std::string> Group() const = 0;
};

// Keeps the last copy that came from the network.
template <class T>
struct IParamsCacheProvider {
    virtual ~IParamsCacheProvider() = default;
    virtual Engine::Task<std::shared_ptr<const T>> ReadAsync() = 0;  // null when there is none
    virtual Engine::Task<> WriteAsync(std::shared_ptr<const T> value) = 0;
    virtual Engine::Task<> ClearAsync() = 0;
};

}
