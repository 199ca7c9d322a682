#pragma once

#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/container.h"
#include "framework/unsafe_context_container.h"
#include "model/event.h"
#include "model/properties.h"
#include "support/player.h"
#include "support/temporary_folder.h"
#include "support/test_world.h"

// The whole game, as a player starts it.
//
//   GameRun game({.Stored = GameRun::ThirtyDays()});
//   game.ReachScene("Main");
//   game.Finger.Tap("garageTab");
class GameRun {
public:
    struct Options {
        std::filesystem::path Assets = "assets";
        // Before the game reads them.
        std::function<void(nlohmann::json& params)> ChangeParams;
        std::string Stored;            // what an earlier run has kept
        std::filesystem::path Folder;  // the player's of an earlier run, which is copied
        Engine::DateTime UtcStart = Engine::DateTime::Of(2026, 3, 2, 12, 0, 0);
        bool HasPicture = true;
        double FrameSeconds = 1.0 / 60.0;
    };

    GameRun() : GameRun(Options()) {}
    explicit GameRun(Options options);

    // Somebody who has played for thirty days and comes back now.
    static Options ThirtyDays();

    // Until the loading screen is gone.
    void ReachScene(std::string_view name);
    template <class I>
    I& Get() {
        return Lumo::UnsafeContextContainer::Instance().Container().Get<I>();
    }
    Tavren::Models::Shared<Tavren::Models::Properties> Me();
    // An event that has begun now, as it may be given to the player; its races pay this: "soft:200", "box:epicBox".
    Tavren::Models::EventSocket::Builder Event(const std::string& templateId, const std::vector<std::string>& rewards,
                                               const std::string& trackId = "greenValleyDay");
    // What a later start finds when the player turns to another window now, and the game ends there.
    std::string Leave();
    // The classes of the screens that are open, the lowest first.
    std::vector<std::string> Screens();

private:
    std::optional<Testing::TemporaryFolder> _assets;
    std::filesystem::path AssetsOf(const Options& options);

    // Goes after the world.
    struct Services {
        ~Services();
    } _services;

public:
    TestWorld World;
    ::Player Finger{World};
};
