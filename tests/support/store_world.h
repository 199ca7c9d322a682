#pragma once

#include "base/nop_services.h"
#include "engine/core/container.h"
#include "framework/store_service.h"
#include "support/device.h"
#include "support/player.h"
#include "support/test_services.h"

// One phone, on which the game is started and ended, with the store's services as the game registers them. Screens are
// replaced by the time that they take.
namespace Tavren::Services {

using namespace Models;

struct StoreAds final : Lumo::NopAdsService {
    bool IsAvailable = true;
    bool IsWatched = true;
    bool IsOn = true;
    std::vector<std::string> Shown;

    bool Available(const Lumo::IAdPlacement&) override { return IsAvailable; }
    Engine::Task<bool> RewardedAsync(Lumo::AdPlacementPtr placement) override;
    Engine::Ready<> ImplicitEnableAsync(bool isEnabled) override {
        IsOn = isEnabled;
        return {};
    }
    Engine::Ready<bool> ImplicitEnabledAsync() override { return IsOn; }
};

class StoreWorld {
public:
    StoreWorld();
    ~StoreWorld();

    // With the hub on the screen, and a player who has a pilot, a car, 100 gems and 1000 coins.
    void StartGame(bool isNewPlayer = false);
    // The player leaves it, which saves; or the battery is empty.
    void EndGame(bool isSaved);

    template <class I>
    I& Get() {
        return _container->Get<I>();
    }
    Shared<Properties> Player();
    void Save(const Properties::Builder& player);
    int Held(CollectableType type) { return Player()->Collectables.Safe(type); }
    Shared<Product> Find(const std::string& productId);
    // As every screen does it: pay, then grant. What goes wrong is kept.
    Engine::Task<> BuyAsync(std::string productId);
    bool IsAsked() const;  // by the device's shop, whether the player will pay

    Shared<ParamsWrapper> Params;
    StoreAds Ads;
    TestAnalytics Analytics;
    TestLogger Logger;
    std::vector<std::string> Failures;

private:
    std::unique_ptr<Engine::Container> _container;  // outlives the world, as in the game

public:
    TestWorld World;
    ::Player Finger{World};

private:
    Engine::Ref<BufferedStorageService> _storage;
};

}
