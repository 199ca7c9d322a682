/*
 * Checks two services that pass badge counts and currency changes on to views in the scene. Fake
 * views write what they are told as short strings into one shared list, and the tests compare that
 * list in order. Both tests first call their service with no view in the scene, where the call
 * must leave no trace in the list, and then open a view and expect the same service to find it.
 * The player's state is changed through the world's saved record, not through the views.
 */
#include <gmock/gmock.h>

#include "common/lazy_behaviour_collectables_service.h"
#include "engine/core/format.h"
#include "engine/scene/template.h"
#include "engine/ui/control.h"
#include "framework/user_service.h"
#include "model/box_result.h"
#include "model/daily.h"
#include "robot_player/robot_world.h"
#include "screens/hub/lazy_behaviour_tabs_service.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/activity_service.h"
#include "services/store/daily_service.h"
#include "support/silent_services.h"
#include "support/test_params.h"

using namespace Tavren::Models;
using namespace Tavren::Services;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {
// Entries stay in call order and ElementsAre compares the whole list, so an extra or repeated call
// fails a test just as a missing one does. It is global because the views are built from markup
// and get no reference to the test.
std::vector<std::string> shown;  // what the bars were told
}

// The bool that ends each badge call has no name here and is not written down, so these tests say
// nothing about it.
struct TestTabs final : Engine::Behaviour, ITabsView {
    TabType Current = TabType::Hub;
    TabType CurrentTab() const override { return Current; }
    Engine::Task<> ShowAsync() override { return {}; }
    Engine::Task<> HideAsync() override { return {}; }
    Engine::Task<> SelectAsync(TabOptions options) override {
        Current = options.Type;
        return {};
    }
    void UpdatePilotBadge(int count, bool) override { shown.push_back(Engine::Format("pilot {0}", count)); }
    // The count is written even when it is zero, so new cars with nothing to count give "garage 0
    // new".
    void UpdateGarageBadge(int count, bool hasNewCars, bool) override {
        shown.push_back(Engine::Format("garage {0}{1}", count, hasNewCars ? " new" : ""));
    }
    void UpdateEventsBadge(int count, bool) override { shown.push_back(Engine::Format("events {0}", count)); }
    void UpdateHubBadge(int count, bool) override { shown.push_back(Engine::Format("hub {0}", count)); }
    void UpdateShopBadge(bool hasNews, int count, bool) override {
        shown.push_back(Engine::Format("shop {0}{1}", count, hasNews ? " new" : ""));
    }
    Engine::Ref<Engine::Button> FindPlayButton() override { return nullptr; }
    Engine::Ref<Engine::Button> FindTabButton(TabType) override { return nullptr; }
};
BEHAVIOUR(TestTabs)

struct TestCurrencies final : Engine::Behaviour, ICollectablesView {
    // Zero amounts are skipped, or the currencies a player has none of would fill the list.
    void UpdateAmount(CollectableType type, int amount) override {
        if (amount != 0) shown.push_back(Engine::Format("{0} {1}", type, amount));
    }
    // The placeholders are swapped, so the amount comes before the type: Soft and 5 give "+5
    // Soft".
    void Append(CollectableType type, int amount) override {
        shown.push_back(Engine::Format("+{1} {0}", type, amount));
    }
    void Subtract(CollectableType type, int amount) override {
        shown.push_back(Engine::Format("-{1} {0}", type, amount));
    }
    Engine::Task<> SubtractAsync(CollectableType type, Engine::Vector3) override {
        shown.push_back(Engine::Format("{0} flies", type));
        return {};
    }
};
BEHAVIOUR(TestCurrencies)

namespace {

struct TestDeals final : IDailyService {
    bool AreNew = true;
    Engine::DateTime NextRefreshAt() const override { return {}; }
    bool HasNews() const override { return AreNew; }
    // Stays empty, so the count in "shop 1" further down can't come from here; it comes from the
    // DailyIndex saved in the player's record.
    Engine::Ready<List<DailySocket>> ListAsync() override { return List<DailySocket>(); }
    void Reserve(Shared<DailySocket>) override {}
    Engine::Task<> ApplyAsync(Shared<DailySocket>) override { return {}; }
};

struct HubBars : testing::Test {
    Tavren::Robot::RobotWorld World{TestParams()};

    // The list outlives the fixture, while the world is built anew for each test.
    void SetUp() override { shown.clear(); }
    void Open(const char* bar) { Engine::Copy(Engine::Templates::Parse(bar).get()); }
};

TEST_F(HubBars, TabsTellWhatWaitsForThePlayer) {
    // The service takes this as an interface and so works on this very object. That is why setting
    // AreNew later changes what the next refresh tells.
    TestDeals deals;
    LazyBehaviourTabsService tabs(World.Get<IPilotService>(), World.Get<ICarService>(), World.Get<IActivityService>(),
                                  World.Get<Lumo::IUserService>(), World.Get<IEventsService>(),
                                  World.Get<IBoxesService>(), deals);
    int requests = 0;
    tabs.TabChangedListener().Subscribe([&] { ++requests; });
    // In a race there is no bar, and nothing breaks.
    World.Wait(tabs.SelectAsync({.Type = TabType::Shop}));
    World.Wait(tabs.RefreshHubBadgeAsync(true));
    // A selection without a view is not remembered by the service: the tab stays None, even after
    // Shop was asked for.
    EXPECT_EQ(tabs.CurrentTab(), TabType::None);
    EXPECT_THAT(shown, IsEmpty());

    Open(R"(<TestTabs tag="Tabs"/>)");
    World.Wait(tabs.SelectAsync({.Type = TabType::Garage}));
    EXPECT_EQ(tabs.CurrentTab(), TabType::Garage);
    // Listeners hear of both selections, Shop without a bar and Garage with one.
    EXPECT_EQ(requests, 2);

    auto& boxes = World.Get<IBoxesService>();
    // The two boxes differ in their opening time, so that one can be ready while the other is not.
    const auto box = [](int seconds) { return Box::Create("silver", BoxType::Silver, seconds, "soft:1:1", ""); };
    World.Save(Properties::Builder(World.Player())
                   .NewCar("otter")
                   .BoxSockets({BoxSocket::Builder().Id("socket0").Box(box(60)).Build(),
                                BoxSocket::Builder().Id("socket1").Box(box(600)).Build()}));
    for (int slot = 0; slot < 2; ++slot)
        World.Wait(boxes.StartOpenAsync(World.Player()->BoxSockets[std::size_t(slot)]));
    // 120 seconds are enough for the box of 60 but not for the one of 600, which gives "hub 1".
    World.Pass(Engine::Duration::FromMinutes(2));
    for (auto refresh : {&ITabsService::RefreshPilotBadgeAsync, &ITabsService::RefreshGarageBadgeAsync,
                         &ITabsService::RefreshEventBadgeAsync, &ITabsService::RefreshHubBadgeAsync})
        World.Wait((static_cast<ITabsService&>(tabs).*refresh)(true));
    EXPECT_THAT(shown, ElementsAre("pilot 0", "garage 0 new", "events 0", "hub 1"));

    // Drops the four badge lines, so that the next comparison sees the shop alone.
    shown.clear();
    World.Wait(tabs.RefreshShopNewBadgeAsync(true));
    deals.AreNew = false;
    const auto deal = [](PriceType price, bool isAcquired) {
        return DailySocket::Builder().PriceType(price).Acquired(isAcquired).Build();
    };
    // Of the three deals one counts: it has no price and is not acquired yet. The second is
    // already acquired and the third costs Soft, so the result is "shop 1".
    World.Save(Properties::Builder(World.Player())
                   .DailyIndex(Share(DailyIndex{.Sockets = {deal(PriceType::None, false), deal(PriceType::None, true),
                                                            deal(PriceType::Soft, false)}})));
    World.Wait(tabs.RefreshShopNewBadgeAsync(true));
    EXPECT_THAT(shown, ElementsAre("shop 0 new", "shop 1"));
}

TEST_F(HubBars, CurrenciesFollowThePlayer) {
    TestAudio audio;
    LazyBehaviourCollectablesService currencies(World.Get<Lumo::IUserService>(), audio);
    World.Wait(currencies.SubtractAsync({{CollectableType::Soft, 5}}));
    EXPECT_THAT(shown, IsEmpty());
    EXPECT_THAT(audio.Played, IsEmpty());

    Open(R"(<TestCurrencies tag="Collectables"/>)");
    World.Save(
        Properties::Builder(World.Player())
            .Collectables({{CollectableType::Soft, 70}, {CollectableType::Cups, 9}, {CollectableType::Keys, 1}}));
    // Cups were set to 9 and the view would have written them, so their absence shows that the
    // service keeps them from the bar.
    EXPECT_THAT(shown, ElementsAre("Soft 70", "Keys 1"));
    shown.clear();
    // The zero for Hard must be dropped on the way, or "+0 Hard" would be listed.
    World.Wait(currencies.AppendAsync({{CollectableType::Soft, 5}, {CollectableType::Hard, 0}}));
    World.Wait(currencies.SubtractAsync({{CollectableType::Hard, 2}}));
    // Giving a position picks the flying form, so "Keys flies" is written in place of "-1 Keys".
    World.Wait(currencies.SubtractAsync({{CollectableType::Keys, 1}}, Engine::Vector3()));
    EXPECT_THAT(shown, ElementsAre("+5 Soft", "-2 Hard", "Keys flies"));
    EXPECT_THAT(audio.Played, testing::SizeIs(2));
}

}
