#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <set>

#include "engine/core/log.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/collectable.h"
#include "support/game_run.h"

// A walk through the whole game with a player's own data. Wherever it stops, it looks for what nobody may ever see (a
// text that is empty or has no room, a key in place of a text, the question mark in place of a picture, a button behind
// a screen that can be tapped) and leaves two pictures, tall and wide, in build/pictures/tour. A line that the game
// logs as an error fails it, too.
//
//   Tour tour(GameRun::ThirtyDays());
//   tour.Open<SettingsOverlay>();
//   tour.Tap("_deleteAccountButton");
//   tour.See("DeleteAccountOverlay");
class Tour {
public:
    // Begins in the hub, or wherever the game takes a new player.
    explicit Tour(GameRun::Options options, std::string_view scene = "Main");
    ~Tour();

    GameRun Game;

    // Opens it over what is open, waits until it has come to rest, and looks at it.
    template <class TOverlay>
    Engine::Ref<TOverlay> Open(std::shared_ptr<const typename TOverlay::Args> args, double seconds = 1.0) {
        const Engine::Ref<TOverlay> overlay = Wait(Ui().OpenOverlayAsync<TOverlay>(std::move(args)));
        Game.World.Seconds(seconds);
        See(std::string(Engine::ShortTypeName(typeid(TOverlay))));
        return overlay;
    }
    template <class TOverlay>
    Engine::Ref<TOverlay> Open(double seconds = 1.0) {
        return Open<TOverlay>(std::make_shared<const typename TOverlay::Args>(), seconds);
    }
    void Tap(const Player::Target& target, double seconds = 1.0);
    // The topmost one by its own button, as the player would.
    void CloseAll();
    // Looks at what is there now. Names the pictures; the screen itself must be open when it is named after one.
    void See(const std::string& name);
    bool HasSeen(const std::string& name) const { return _seen.contains(name); }

    template <class T>
    T Wait(const Engine::Task<T>& task) {
        return Game.World.Until(task);
    }
    void Wait(const Engine::Task<>& task) { Game.World.Until(task); }
    template <class I>
    I& Get() {
        return Game.Get<I>();
    }
    Lumo::IUiService& Ui() { return Get<Lumo::IUiService>(); }
    Tavren::Models::Properties::Builder Me() { return Tavren::Models::Properties::Builder(Game.Me()); }
    void Save(const Tavren::Models::Properties::Builder& player);

private:
    void LookForFaults(const std::string& where);

    std::set<std::string> _seen;
    std::set<std::string> _faults;  // each is told once
    std::function<void()> _endLog;
};
