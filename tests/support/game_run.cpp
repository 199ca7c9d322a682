#include "support/game_run.h"

#include "engine/core/file.h"
#include "engine/core/json.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "platform/build_settings.h"
#include "platform/preferences.h"

using namespace Engine;

GameRun::GameRun(Options options)
    : World({.Assets = std::move(options.Assets), .HasPicture = options.HasPicture, .UtcStart = options.UtcStart}) {
    if (!options.Folder.empty())
        std::filesystem::copy(options.Folder, World.PersistentData(), std::filesystem::copy_options::recursive);
    if (!options.Stored.empty())
        ReplaceFile(World.PersistentData() / "preferences.json",
                    R"({"lumo.storage.buffered":)" + ToJson(options.Stored) + "}");
    World.Until(Scenes::LoadAsync("Root").Finished());
}

GameRun::Services::~Services() {
    Lumo::UnsafeContextContainer::Instance().Dispose();
    Platform::SetSettings({});
}

GameRun::Options GameRun::ThirtyDays() {
    return {.Stored = ReadFile("tests/support/thirty_days.json"), .UtcStart = DateTime::Of(2026, 4, 1, 8, 0, 0)};
}

void GameRun::ReachScene(std::string_view name) {
    World.RunUntil([&] { return Scenes::Active()->Name() == name && !FindByName("_parentLayout"); }, 90.0);
}

Tavren::Models::Shared<Tavren::Models::Properties> GameRun::Me() {
    return Get<Lumo::IUserService>().Latest()->Properties<Tavren::Models::Properties>();
}

std::string GameRun::Leave() {
    World.World().Pause(true);
    World.World().Pause(false);
    return Platform::Preferences(World.PersistentData() / "preferences.json").GetText("lumo.storage.buffered");
}

std::vector<std::string> GameRun::Screens() {
    std::vector<std::string> names;
    for (const auto& overlay : Get<Lumo::IUiService>().Overlays()) {
        const auto& screen = *overlay;
        names.push_back(ShortTypeName(typeid(screen)));
    }
    return names;
}
