/*
 * Serves the storage calls from a map, with results that are ready on return.
 */
#include "framework/ephemeral_storage_service.h"

namespace Lumo {

Engine::Ready<> EphemeralStorageService::StoreAsync(std::string key, Engine::Any value) {
    _values[std::move(key)] = std::move(value);
    return {};
}

Engine::Ready<Engine::Any> EphemeralStorageService::FetchAsync(std::string key, Engine::Any defaultValue) {
    const auto found = _values.find(key);
    // A missing key gives the default back without storing it. A found value is copied and stays
    // in the map.
    return found == _values.end() ? std::move(defaultValue) : found->second;
}

Engine::Ready<> EphemeralStorageService::DeleteAsync(std::string key) {
    _values.erase(key);
    return {};
}

}
