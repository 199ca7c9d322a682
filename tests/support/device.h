#pragma once

#include "base/buffered_storage_service_behaviour.h"
#include "platform/device_preferences.h"
#include "support/test_world.h"

// A device with the game's store on it, as the boot scene has it.
struct Device {
    using Storage = Tavren::Services::BufferedStorageService;

    explicit Device(TestWorldOptions options = {}) : World(std::move(options)) {}

    TestWorld World;
    Engine::Ref<Storage> Store = MakeStore();

    // The program ends without another word, and starts again.
    void Restart() {
        Store->Object().Destroy();
        World.Frames();
        Platform::ReopenDevicePreferences();
        Store = MakeStore();
    }

    // What is stored on the disk.
    static std::string Document() { return Platform::DevicePreferences().GetText(Storage::ContentKey); }
    static void SetDocument(std::string text) {
        Platform::DevicePreferences().SetText(Storage::ContentKey, std::move(text));
        Platform::DevicePreferences().Save();
    }

    static Engine::Ref<Storage> MakeStore() { return Engine::SceneObject::Create("Storage")->Add<Storage>(); }
};
