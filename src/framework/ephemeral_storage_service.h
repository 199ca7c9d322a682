#pragma once

#include <map>

#include "framework/storage_service.h"

namespace Lumo {

// Keeps values in memory, and no longer than that.
class EphemeralStorageService : public IStorageService {
public:
    Engine::Task<> DeleteAsync(std::string key) override;

protected:
    using Values = std::map<std::string, Engine::Any>;

    Engine::Task<> StoreAsync(std::string key, Engine::Any value) override;
    Engine::Task<Engine::Any> FetchAsync(std::string key, Engine::Any defaultValue) override;

    Values _values;
};

}
