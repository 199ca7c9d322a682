#pragma once

#include "framework/storage_service.h"

namespace Platform {
class Preferences;
}

namespace Lumo {

// Keeps each value as an entry of its own among the device's. They reach the disk when somebody saves those.
class SharedPrefsStorageService final : public IStorageService {
public:
    explicit SharedPrefsStorageService(Platform::Preferences& preferences) : _preferences(preferences) {}
    Engine::Ready<> DeleteAsync(std::string key) override;

protected:
    Engine::Ready<> StoreAsync(std::string key, Engine::Any value) override;
    Engine::Ready<Engine::Any> FetchAsync(std::string key, Engine::Any defaultValue) override;

private:
    Platform::Preferences& _preferences;
};

}
