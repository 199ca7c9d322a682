/*
 * Starts the game in a test world over prepared files and lets a test look into it while it runs.
 * Assets, stored data and clock are all settled before the Root scene loads, so the game meets
 * them as it would at a normal start. After that a test goes to a scene, reads the player or the
 * open screens through the global service container, and can take out what the game has stored to
 * begin another run with it.
 */
#include "support/game_run.h"

#include <nlohmann/json.hpp>

#include "engine/core/file.h"
#include "engine/core/json.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/params.h"
#include "model/player.h"
#include "platform/build_settings.h"
#include "platform/preferences.h"
#include "services/progress/virtual_time_service.h"

using namespace Engine;
using namespace Tavren::Models;

// AssetsOf fills _assets while World is being initialised, so _assets has to stay declared before
// World in the class.
GameRun::GameRun(Options options)
    : World({.Assets = AssetsOf(options),
             .HasPicture = options.HasPicture,
             .FrameSeconds = options.FrameSeconds,
             .UtcStart = options.UtcStart}) {
    if (!options.Folder.empty())
        std::filesystem::copy(options.Folder, World.PersistentData(), std::filesystem::copy_options::recursive);
    // Written after the folder is copied, so Stored wins over a preferences.json that came with
    // Folder. The kept text is itself wrapped as one JSON string under the key that Leave reads.
    if (!options.Stored.empty())
        ReplaceFile(World.PersistentData() / "preferences.json",
                    R"({"lumo.storage.buffered":)" + ToJson(options.Stored) + "}");
    World.Until(Scenes::LoadAsync("Root").Finished());
}

// Without ChangeParams the real folder is used. Otherwise a temporary one links to everything but
// settings, which is copied so that the changes stay out of the real assets. The link targets are
// absolute because a relative one would be resolved from the temporary folder.
std::filesystem::path GameRun::AssetsOf(const Options& options) {
    if (!options.ChangeParams) return options.Assets;
    const std::filesystem::path& folder = _assets.emplace().Path;
    for (const auto& entry : std::filesystem::directory_iterator(options.Assets))
        if (entry.path().filename() != "settings")
            std::filesystem::create_symlink(absolute(entry.path()), folder / entry.path().filename());
    std::filesystem::copy(options.Assets / "settings", folder / "settings", std::filesystem::copy_options::recursive);
    // ChangeParams runs once for each document, so twice in all.
    for (const char* document : {"settings/params-master.json", "settings/params-develop.json"}) {
        nlohmann::json params = nlohmann::json::parse(ReadFile(folder / document));
        options.ChangeParams(params);
        ReplaceFile(folder / document, params.dump());
    }
    return folder;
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

Shared<Properties> GameRun::Me() {
    return Get<Lumo::IUserService>().Latest()->Properties<Properties>();
}

EventSocket::Builder GameRun::Event(const std::string& templateId, const std::vector<std::string>& rewards,
                                    const std::string& trackId) {
    List<Chain> races;
    // The id takes the size before the push: two rewards for "x" become races "x:0" and "x:1".
    for (const std::string& reward : rewards)
        races.push_back(Chain::Create({.IndexedId = templateId + ":" + std::to_string(races.size()),
                                       .RewardValue = reward,
                                       .TrackId = trackId,
                                       .BaseMetaScore = 320,
                                       .RequiredCarLevel = 3,
                                       .GradientFactor = 1.5f,
                                       .MinMetaScoreDeviation = -160,
                                       .MaxMetaScoreDeviation = 180,
                                       .RequiredPlace = 3,
                                       .RivalsCount = 5}));
    const auto& events = ParamsOf(Get<Lumo::IParamsService>())->Events->Events;
    const auto event = std::ranges::find(events, templateId, [](const auto& one) { return one->TemplateId; });
    return EventSocket::Builder()
        .Id("a-" + templateId)
        .TemplateId(templateId)
        .VisualType((*event)->VisualType)
        .Viewed(true)
        .CreatedAt(Get<Tavren::Services::IVirtualTimeService>().Current())
        .SerialNumber(1)
        .DynamicChain(races);
}

// Reads the file and not the game's memory, so the result holds just what reached the disk. It
// fits Options::Stored of a next run.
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
