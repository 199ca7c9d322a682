#pragma once

#include "framework/buffered_storage_service.h"
#include "framework/ephemeral_storage_service.h"
#include "framework/single_instance.h"

namespace Tavren::Services {

// Everything that the game keeps between runs, in memory. It reaches the disk as one document when the player turns to
// something else or quits, and before the race loads.
class BufferedStorageService final : public Engine::Behaviour,
                                     public Lumo::EphemeralStorageService,
                                     public IBufferedStorageService,
                                     public Lumo::SingleInstance<BufferedStorageService> {
public:
    static constexpr const char* ContentKey = "lumo.storage.buffered";
    // The last document that couldn't be read whole. What was readable in it goes on.
    static constexpr const char* DamagedKey = "lumo.storage.buffered.damaged";

    bool Persist() override;
    void Inflate() override;

private:
    void OnWake() override;
    void OnPause(bool isPaused) override;
    void OnFocus(bool hasFocus) override;
    void OnQuit() override { Persist(); }
};

}
