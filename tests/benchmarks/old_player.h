#pragma once

#include "common/tabs_service.h"
#include "model/hub.h"
#include "support/game_run.h"

// Milliseconds of work, whatever else the machine does: of this thread, and of the helpers too.
struct Work {
    double Main = 0.0;
    double All = 0.0;

    static Work Done();
    Work operator-(const Work& other) const { return {Main - other.Main, All - other.All}; }
};

// The whole game of somebody who has played for sixty days. What is drawn to has half the usual size. Run it with
// GALLIUM_NOOP=1 in the environment, so that the figures are those of the game's own work.
struct OldPlayer {
private:
    struct Picture {
        Picture();
        ~Picture();
    } _picture;

public:
    GameRun Game;

    OldPlayer();
    void ReachTheHub();
    void Select(Tavren::Models::TabType tab) {
        Engine::Start(Game.Get<Tavren::Services::ITabsService>().SelectAsync({.Type = tab}));
    }
    // Seconds that a player waits until then: each frame lasts as long as its work, or as long as the screen shows it.
    double Wait(const std::function<bool()>& until);
};
