#pragma once

#include <gtest/gtest.h>

#include "base/nop_services.h"
#include "services/developer/developer_service.h"
#include "services/store/nop_store_service.h"
#include "services/store/offers_service.h"
#include "services/store/store_apply_service.h"
#include "support/player.h"
#include "support/test_context.h"

// What the screens after a race need beside the race itself, for tests of them.

// Advertisements as the test wants them. A rewarded one runs until the test says how it ended.
struct AfterRaceAds final : Lumo::NopAdsService {
    std::vector<std::string> Offered;  // that can be shown
    std::vector<std::string> Shown;
    std::optional<Engine::Completion<bool>> Rewarded;
    bool IsBroken = false;

    bool Available(const Lumo::IAdPlacement& placement) override {
        return std::ranges::count(Offered, placement.Name()) > 0;
    }
    Engine::Task<> InterstitialAsync(Lumo::AdPlacementPtr placement) override {
        Shown.push_back(placement->Name());
        if (IsBroken) throw Engine::InvalidOperationException("The advertisement is gone.");
        return {};
    }
    Engine::Task<bool> RewardedAsync(Lumo::AdPlacementPtr placement) override {
        Shown.push_back(placement->Name());
        return Rewarded.emplace().Task();
    }
    Engine::Ready<bool> ImplicitEnabledAsync() override { return true; }
};

struct AfterRaceOffer final : Engine::Behaviour, Tavren::Services::IOffersView {
    Engine::Subject<ProductPtr> Purchased;
    Engine::Subject<ProductPtr> Expired;

    Engine::SceneObject& Object() const override { return Behaviour::Object(); }
    ProductPtr Product() const override { return nullptr; }
    Engine::Stream<ProductPtr>& PurchaseListener() override { return Purchased; }
    Engine::Stream<ProductPtr>& ExpireListener() override { return Expired; }
    Engine::Task<> RenderAsync(ProductPtr, Tavren::Models::DisplayType) override { return {}; }
};

struct AfterRaceOffers final : Tavren::Services::IOffersService {
    std::vector<bool> Unlocks;                         // whether each was forced
    std::optional<Tavren::Models::DisplayType> Place;  // where there is one

    Engine::Task<std::vector<Engine::Ref<Tavren::Services::IOffersView>>> RenderAsync(
        Engine::Ref<Engine::SceneObject> parent, Tavren::Models::DisplayType type) override {
        std::vector<Engine::Ref<Tavren::Services::IOffersView>> views;
        if (type == Place) views.emplace_back(Engine::SceneObject::Create("offer", &*parent)->Add<AfterRaceOffer>());
        return views;
    }
    Engine::Task<> PresentAsync(Tavren::Models::DisplayType, std::function<void(ProductPtr)>) override { return {}; }
    Engine::Task<Engine::Ref<Tavren::Services::IOffersView>> FetchDynamicAsync(
        Tavren::Models::Shared<Tavren::Models::Car>) override {
        return Engine::Ref<Tavren::Services::IOffersView>();
    }
    Engine::Ready<std::string> TitleAsync(Tavren::Models::OfferType) override { return std::string(); }
    Engine::Ready<std::string> NotesAsync(Tavren::Models::OfferType) override { return std::string(); }
    Engine::Ready<> UnlockEntryOffersAsync(bool tryForceUnlock) override {
        Unlocks.push_back(tryForceUnlock);
        return {};
    }
    Engine::Task<> UpdateDynamicsAsync(Tavren::Models::Shared<Tavren::Models::Car>) override { return {}; }
};

// Closed.
struct AfterRaceStore final : Lumo::NopStoreService, Tavren::Services::IStoreApplyService {
    bool Available() const override { return false; }
    Engine::Task<bool> ApplyAsync(Lumo::ProductPtr) override { return true; }
};

struct AfterRaceDeveloper final : Tavren::Services::IDeveloperService {
    bool HasRaceInfo = false;
    bool AdsEnabled() const override { return true; }
    void SetAdsEnabled(bool) override {}
    bool RaceInfoEnabled() const override { return HasRaceInfo; }
    void SetRaceInfoEnabled(bool isEnabled) override { HasRaceInfo = isEnabled; }
};

struct AfterRace {
    explicit AfterRace(TestServices& services) {
        services.Add<Lumo::IAdsService>(Ads);
        services.Add<Tavren::Services::IOffersService>(Offers);
        services.Add<Tavren::Services::IDeveloperService>(Developer);
        services.Add<Lumo::IStoreService>(Store);
        services.Add<Tavren::Services::IStoreApplyService>(Store);
    }
    AfterRaceAds Ads;
    AfterRaceOffers Offers;
    AfterRaceDeveloper Developer;
    AfterRaceStore Store;
};

// Somebody who taps on, whatever a race ends with, until that is so.
inline void TapOn(TestWorld& world, const std::function<bool()>& until, double atMostSeconds = 120.0) {
    Player player(world);
    const Player::Target edge(Engine::Vector2{24.0f, 1218.0f});  // beside everything
    for (double seconds = 0.0; !until(); seconds += 0.2) {
        ASSERT_LT(seconds, atMostSeconds) << "Nothing leads on.";
        world.Seconds(0.2);
        if (!until() && player.WhyNot(edge).empty()) player.Tap(edge);
    }
}
