/*
 * Declares a storage that is a map and ends with its object.
 */
#pragma once

#include <map>

#include "framework/storage_service.h"

namespace Lumo {

// Keeps values in memory, and no longer than that.
class EphemeralStorageService : public IStorageService {
public:
    Engine::Ready<> DeleteAsync(std::string key) override;

protected:
    using Values = std::map<std::string, Engine::Any>;

    Engine::Ready<> StoreAsync(std::string key, Engine::Any value) override;
    Engine::Ready<Engine::Any> FetchAsync(std::string key, Engine::Any defaultValue) override;

    // One value for each key; storing under the same key again replaces it.
    Values _values;
};

}
