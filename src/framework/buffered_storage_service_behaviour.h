#pragma once

#include <map>

#include "framework/buffered_storage_service.h"
#include "framework/single_instance.h"
#include "framework/storage_service.h"

namespace Tavren::Services {

// Everything that the game keeps between runs, in memory. It reaches the disk as one document when the application
// pauses or quits, and before the race loads.
class BufferedStorageService final : public Engine::Behaviour,
                                     public Lumo::IStorageService,
                                     public IBufferedStorageService,
                                     public Lumo::SingleInstance<BufferedStorageService> {
public:
    static constexpr const char* ContentKey = "lumo.storage.buffered";
    // The last document that couldn't be read whole. What was readable in it goes on.
    static constexpr const char* DamagedKey = "lumo.storage.buffered.damaged";

    Engine::Task<> DeleteAsync(std::string key) override;
    void Persist() override;
    void Inflate() override;

protected:
    Engine::Task<> StoreAsync(std::string key, Engine::Any value) override;
    Engine::Task<Engine::Any> FetchAsync(std::string key, Engine::Any defaultValue,
                                         const Engine::ValueType& type) override;

private:
    using Values = std::map<std::string, Engine::Any>;

    void OnWake() override;
    void OnPause(bool isPaused) override;
    void OnQuit() override { Persist(); }

    Values _values;
};

}
