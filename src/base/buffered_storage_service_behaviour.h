#pragma once

#include "base/buffered_storage_service.h"
#include "framework/ephemeral_storage_service.h"
#include "framework/single_instance.h"

namespace Tavren::Services {

// Everything that the game keeps between runs, in memory. It reaches the disk as one document before a scene opens,
// a second after a change, and when the player turns to something else or quits.
class BufferedStorageService final : public Engine::Behaviour,
                                     public Lumo::EphemeralStorageService,
                                     public IBufferedStorageService,
                                     public Lumo::SingleInstance<BufferedStorageService> {
public:
    static constexpr const char* ContentKey = "lumo.storage.buffered";
    // The first document that couldn't be read whole.
    static constexpr const char* DamagedKey = "lumo.storage.buffered.damaged";

    static constexpr double WriteDelay = 1.0;  // seconds after a change

    bool Persist() override;
    void Inflate() override;
    Engine::Ready<> DeleteAsync(std::string key) override;

protected:
    Engine::Ready<> StoreAsync(std::string key, Engine::Any value) override;

private:
    void OnWake() override;
    void OnPause(bool isPaused) override;
    void OnFocus(bool hasFocus) override;
    void OnQuit() override { Persist(); }
    void WriteLater();
    Engine::Task<> WriteAsync();
    Engine::Task<> TellAsync(std::string title, std::string message);

    int _writes = 0;
    bool _isWriteDue = false;
    bool _hasToldOfDisk = false;
};

}
