#include <gmock/gmock.h>

#include "common/tabs_service.h"
#include "engine/core/file.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/scroll_view.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/daily.h"
#include "model/offers.h"
#include "screens/store/shop_apply_overlays.h"
#include "screens/store/shop_behaviour.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Tavren::Models;
using namespace Tavren::Ui;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// In the shop of the whole game.
class Shop : public testing::Test {
protected:
    GameRun Game{GameRun::ThirtyDays()};

    void SetUp() override { Game.ReachScene("Main"); }
    void Enter(TabOptions options = {}) {
        options.Type = TabType::Shop;
        Game.World.Until(Game.Get<Tavren::Services::ITabsService>().SelectAsync(options));
        Game.World.Seconds(1.0);
    }
    void Save(const Properties::Builder& player) {
        Game.World.Until(Game.Get<Lumo::IUserService>().UpdateAsync(player.Build()));
    }
    void Own(CompositeCollectable collectables) {
        Save(Properties::Builder(Game.Me()).Collectables(std::move(collectables)));
    }
    int Held(CollectableType type) { return Game.Me()->Collectables.Safe(type); }
    Engine::SceneObject& Page() { return Game.Finger.Find("shopPage"); }
    ShopSectionCell& Cell(std::string_view productId) {
        for (ShopSectionCell* cell : Page().FindAll<ShopSectionCell>())
            if (cell->Product()->ProductId == productId) return *cell;
        throw Engine::InvalidOperationException("The shop doesn't show " + std::string(productId) + ".");
    }
    std::vector<std::string> Sections() {
        std::vector<std::string> names;
        for (ShopTabView* tab : Page().FindAll<ShopTabView>())
            names.push_back(Engine::EnumText(tab->Type()));
        return names;
    }
    std::string SelectedTab() {
        for (ShopTabView* tab : Page().FindAll<ShopTabView>())
            if (tab->Selected()) return Engine::EnumText(tab->Type());
        return "";
    }
    std::vector<std::string> Screens() { return Game.Screens(); }
    // Null: it isn't shown there.
    static const Engine::SceneObject* Find(const Engine::SceneObject& where, std::string_view name) {
        for (const Engine::SceneObject* child : where.Children()) {
            if (!child->ActiveSelf()) continue;
            if (child->Name() == name) return child;
            if (const Engine::SceneObject* found = Find(*child, name)) return found;
        }
        return nullptr;
    }
    void Hammer(const char* name) {
        const Engine::Vector2 point = Engine::Screen::PositionOf(Game.Finger.Find(name));
        for (int tap = 0; tap < 8; ++tap) {
            Game.Finger.Down(point);
            Game.Finger.Up();
        }
    }
    void Shoot(const std::string& name) { SavePicture(Game.World.World(), name); }
};

TEST_F(Shop, ShowsAllThatThereIs) {
    Game.World.MoveClock(Engine::Duration::FromHours(24));  // offers begin
    Save(Properties::Builder(Game.Me())
             .EventsSocket(Game.Event("luckyRide", {"simpledice:2"}).Build())
             .OffersIndex(
                 Share(OffersIndex{.Dynamics = {Share(DynamicCar{"snowcat", Engine::DateTime::Of(2027, 1, 1)})}})));
    Enter();
    EXPECT_THAT(Sections(),
                ElementsAre("Offer", "Ads", "Daily", "Hard", "Soft", "Boxes", "Tickets", "Nitro", "Dice", "Keys"));
    auto& scroll = *Game.Finger.Find("_contentScroll").Get<Engine::ScrollView>();
    const float end = scroll.Content().Size().Y - scroll.Viewport().Size().Y;
    int page = 0;
    for (float offset = 0.0f; page < 12; offset += 1500.0f) {
        scroll.SetOffset({0.0f, std::min(offset, end)});
        Game.World.Seconds(0.3);
        Shoot("shop_" + std::to_string(page++));
        if (offset >= end) break;
    }
    EXPECT_EQ(SelectedTab(), "Dice");  // the last one whose beginning can be scrolled up
}

TEST_F(Shop, OpensAtWhatIsMissing) {
    Enter({.CollectableType = CollectableType::Nitro});
    EXPECT_EQ(SelectedTab(), "Nitro");
    EXPECT_EQ(Game.Finger.WhyNot(Cell("nitro1")), "");
    Enter({.CollectableType = CollectableType::Keys});
    EXPECT_EQ(SelectedTab(), "Keys");  // the last one can't be scrolled up
    Enter({.CollectableType = CollectableType::Soft, .FocusToShopBoxes = true});
    EXPECT_EQ(SelectedTab(), "Boxes");
    // Cards of cars come from boxes.
    Game.Finger.Tap("garageTab");
    Game.World.Seconds(0.5);
    Enter({.FocusToShopBoxes = true});
    EXPECT_EQ(SelectedTab(), "Boxes");
    EXPECT_EQ(Game.Finger.WhyNot(Cell("boxEpic")), "");
}

TEST_F(Shop, StaysWhereThePlayerBuys) {
    Enter({.CollectableType = CollectableType::Hard});
    auto& scroll = *Game.Finger.Find("_contentScroll").Get<Engine::ScrollView>();
    scroll.SetOffset({0.0f, scroll.Offset().Y + 400.0f});  // the section's beginning is far above
    Game.World.Seconds(0.5);
    Game.Finger.Tap(Cell("gems4"));
    Game.World.Seconds(1.0);
    const int held = Held(CollectableType::Hard);
    Game.Finger.Tap("_acceptButton");
    Game.World.Seconds(3.0);
    EXPECT_GT(Held(CollectableType::Hard), held);
    EXPECT_EQ(SelectedTab(), "Hard");
}

TEST_F(Shop, OffersItsAdvertisementsOncePerVisit) {
    const auto offers = [&] {
        Game.World.World().Pause(true);
        Game.World.World().Pause(false);
        const std::string told = Engine::ReadFile(Game.World.PersistentData() / "analytics/publisher.jsonl");
        int count = 0;
        for (std::size_t at = 0; (at = told.find("TrackRewardedOffer", at)) != std::string::npos; ++at)
            ++count;
        return count;
    };
    const int before = offers();
    Enter();
    const int first = offers() - before;
    EXPECT_GT(first, 0);
    Game.Finger.Tap("garageTab");
    Game.World.Seconds(0.5);
    Enter();
    EXPECT_EQ(offers() - before, 2 * first);
}

TEST_F(Shop, SellsOneBoxForItsPriceHoweverFastThePlayerTaps) {
    Own({{CollectableType::Hard, 180}});
    Enter({.CollectableType = CollectableType::Soft, .FocusToShopBoxes = true});
    Game.Finger.Tap(Cell("boxEpic"));
    Game.World.Seconds(0.5);
    Shoot("shop_apply_box");
    ASSERT_THAT(Screens(), ElementsAre("ShopApplyBoxOverlay"));
    Hammer("_applyButton");
    Game.World.Seconds(1.0);
    EXPECT_EQ(std::ranges::count(Game.Me()->Purchases, "boxEpic", &Purchase::ProductId), 1);
    EXPECT_GE(Held(CollectableType::Hard), 90);
    EXPECT_THAT(Screens(), ElementsAre("BoxResultOverlay"));
}

TEST_F(Shop, LeadsToWhatIsMissing) {
    Own({{CollectableType::Hard, 89}, {CollectableType::Soft, 5}});
    Enter({.CollectableType = CollectableType::Soft, .FocusToShopBoxes = true});
    Game.Finger.Tap(Cell("boxEpic"));
    Game.World.Seconds(0.5);
    Shoot("shop_apply_box_short");
    Game.Finger.Tap("_applyButton");
    Game.World.Seconds(0.7);
    EXPECT_THAT(Screens(), ElementsAre("ShopTripleOfferOverlay"));
    Game.Finger.Tap("_closeButton");
    Game.World.Seconds(0.5);

    Game.Finger.Tap(Cell("boxDaily"));
    Game.World.Seconds(0.5);
    Game.Finger.Tap("_applyButton");
    Game.World.Seconds(1.0);
    EXPECT_THAT(Screens(), IsEmpty());
    EXPECT_EQ(SelectedTab(), "Soft");
    EXPECT_EQ(Held(CollectableType::Hard), 89);
}

TEST_F(Shop, ConfirmsPacksBeforeTheyArePaid) {
    Own({{CollectableType::Hard, 40}});
    Enter({.CollectableType = CollectableType::Soft});
    Game.Finger.Tap(Cell("coins1"));
    Game.World.Seconds(0.5);
    Shoot("shop_apply_coins");
    Hammer("_applyButton");
    Game.World.Seconds(3.0);
    EXPECT_EQ(Held(CollectableType::Hard), 0);
    EXPECT_EQ(Held(CollectableType::Soft), 1000);
    EXPECT_THAT(Screens(), IsEmpty());
}

TEST_F(Shop, ReportsNoFaultWhenThePlayerChangesTheirMind) {
    Enter({.CollectableType = CollectableType::Hard});
    Game.Finger.Tap(Cell("gems1"));
    Game.World.RunUntil([] { return Engine::FindByName("_cancelButton") != nullptr; });
    Game.Finger.Tap("_cancelButton");
    Game.World.Seconds(2.0);
    EXPECT_THAT(Screens(), IsEmpty());
    EXPECT_FALSE(std::filesystem::exists(Game.World.PersistentData() / "crashes" / "errors.jsonl"));
}

TEST_F(Shop, GivesCoinsOnlyForAnAdvertisementThatIsWatchedToItsEnd) {
    Own({{CollectableType::Soft, 10}});
    Enter({.CollectableType = CollectableType::Soft});
    Game.Finger.Tap(Cell("coinsFree"));
    Game.World.Seconds(1.0);
    Game.Finger.Tap("_closeButton");
    Game.World.Seconds(0.5);
    Game.Finger.Tap("_leaveButton");
    Game.World.Seconds(1.0);
    EXPECT_EQ(Held(CollectableType::Soft), 10);

    Game.Finger.Tap(Cell("coinsFree"));
    Game.World.Seconds(40.0);
    Game.Finger.Tap("_closeButton");
    Game.World.Seconds(3.0);
    EXPECT_EQ(Held(CollectableType::Soft), 210);
    Shoot("shop_locked");
    EXPECT_EQ(SelectedTab(), "Soft");
    Game.Finger.Tap(Cell("coinsFree"));
    Game.World.Seconds(1.0);
    EXPECT_EQ(Held(CollectableType::Soft), 210);

    // It can be had again when its lock has run out.
    Game.World.MoveClock(Engine::Duration::FromHours(4));
    Game.World.Seconds(2.5);
    Game.Finger.Tap(Cell("coinsFree"));
    Game.World.Seconds(1.0);
    EXPECT_TRUE(Engine::FindByName("_timePanel"));
}

TEST_F(Shop, GivesTheFirstDealOnceHoweverFastThePlayerTaps) {
    Enter();
    const CompositeCollectable before = Game.Me()->Collectables;
    DailyDefaultCell& gift = *Page().FindAll<DailyDefaultCell>()[0];
    const Shared<DailySocket> deal = Game.Me()->DailyIndex->Sockets[0];
    Game.Finger.Find("_contentScroll").Get<Engine::ScrollView>()->SetOffset({0.0f, 900.0f});
    Game.World.Seconds(0.3);
    gift.Object().SetName("gift");
    Hammer("gift");
    Game.World.Seconds(3.0);
    const Collectable gain = *deal->Reward->Collectable;
    EXPECT_EQ(Held(gain.Type), before.Safe(gain.Type) + gain.Amount);
    EXPECT_TRUE(Game.Me()->DailyIndex->Sockets[0]->Acquired);
    EXPECT_FALSE(Page().FindAll<DailyDefaultCell>()[0]->ActionButton().Interactable());
    Shoot("shop_deals");
}

TEST_F(Shop, SaysWhatADealGivesAndCosts) {
    Own({{CollectableType::Hard, 5000}});
    Enter();
    DailyIndex today = *Game.Me()->DailyIndex;
    today.Sockets[5] =
        DailySocket::Builder(today.Sockets[5]).Reward(DailyPoolValue::TryParseReward("box:eventBox")).Build();
    Save(Properties::Builder(Game.Me()).DailyIndex(Share(today)));
    Enter();
    const auto deals = Page().FindAll<DailyDefaultCell>();
    ASSERT_EQ(deals.size(), 6u);
    for (std::size_t i = 0; i < deals.size(); ++i) {
        const DailySocket& deal = *today.Sockets[i];
        const auto has = [&](const char* name) { return Find(deals[i]->Object(), name) != nullptr; };
        EXPECT_EQ(has("_costSoftLayout"), deal.PriceType == PriceType::Soft) << i;
        EXPECT_EQ(has("_costHardLayout"), deal.PriceType == PriceType::Hard) << i;
        EXPECT_EQ(has("_costAdsLayout"), deal.PriceType == PriceType::Reward) << i;
        if (const Shared<CarRewardResult>& cards = deal.Reward->CarReward)
            EXPECT_EQ(Find(deals[i]->Object(), "_carAmountText")->Get<Engine::Text>()->Content(),
                      "x" + std::to_string(cards->UpdatedCount - cards->PreviousCount));
    }
    Game.Finger.Find("_contentScroll").Get<Engine::ScrollView>()->SetOffset({0.0f, 900.0f});
    Game.World.Seconds(0.3);
    Game.Finger.Tap(deals[5]->Object());
    Game.World.Seconds(0.5);
    EXPECT_THAT(Screens(), ElementsAre("ShopApplyBoxOverlay"));
}

TEST_F(Shop, GivesTheCardsOfADeal) {
    Own({{CollectableType::Soft, 5000}});
    Enter();
    Enter();                          // again, as with the plus of a currency
    EXPECT_EQ(SelectedTab(), "Ads");  // there are no offers today
    SavePicture(Game.World.World(), "shop_wide", 1600, 900);
    Game.Finger.Find("_contentScroll").Get<Engine::ScrollView>()->SetOffset({0.0f, 900.0f});
    Game.World.Seconds(0.3);
    Game.Finger.Tap("_hintButton");
    Game.World.Seconds(0.3);
    Shoot("shop_hint");
    const Shared<DailySocket> deal = Game.Me()->DailyIndex->Sockets[2];
    const CarRewardResult& cards = *deal->Reward->CarReward;
    Game.Finger.Tap(Page().FindAll<DailyDefaultCell>()[2]->Object());
    Game.World.Seconds(0.5);
    EXPECT_FALSE(Engine::FindByName("_hintView"));
    Hammer("_applyButton");
    Game.World.Seconds(2.0);
    EXPECT_THAT(Screens(), ElementsAre("CarRewardOverlay"));
    Shoot("shop_cards");
    EXPECT_EQ(Held(CollectableType::Soft), 5000 - deal->PriceValue);
    for (const Shared<Car>& car : Game.Me()->Cars)
        if (car->Id == cards.Car->Id) EXPECT_EQ(car->Count, cards.UpdatedCount);
}

TEST_F(Shop, LeadsToCoinsForADeal) {
    Own({});
    Enter();
    DailyDefaultCell& cards = *Page().FindAll<DailyDefaultCell>()[2];
    Game.Finger.Find("_contentScroll").Get<Engine::ScrollView>()->SetOffset({0.0f, 900.0f});
    Game.World.Seconds(0.3);
    Game.Finger.Tap(cards.Object());
    Game.World.Seconds(0.5);
    Game.Finger.Tap("_applyButton");
    Game.World.Seconds(1.0);
    EXPECT_THAT(Screens(), IsEmpty());
    EXPECT_EQ(SelectedTab(), "Soft");
    EXPECT_FALSE(Game.Me()->DailyIndex->Sockets[2]->Acquired);
}

TEST_F(Shop, LeavesOutOnlyWhatCannotBeShown) {
    Enter();
    const Shared<Product> good = Cell("boxEpic").Product();
    Product broken = *good;
    broken.Contents = {{"box", "nonsense"}};
    const auto section = Engine::Copy<ShopSectionView>(Engine::Templates::Load("store/Section"), &Page());
    Game.World.Until(section->RenderAsync(TagType::Boxes, {Share(std::move(broken)), good}, "Boxes"));
    Game.World.Frames(1);
    EXPECT_FALSE(section->Empty());
    EXPECT_EQ(section->Object().FindAll<ShopSectionCell>().size(), 1u);
}

TEST_F(Shop, SellsNoDealOfYesterday) {
    Own({{CollectableType::Hard, 5000}, {CollectableType::Soft, 5000}});
    Enter({.CollectableType = CollectableType::None});
    const auto deals = Page().FindAll<DailyDefaultCell>();
    ASSERT_EQ(deals.size(), 6u);
    Game.Finger.Find("_contentScroll").Get<Engine::ScrollView>()->SnapTo(*deals[0]->Object().Parent()->Parent());
    Game.World.Seconds(0.3);
    Game.Finger.Tap(deals[2]->Object());
    Game.World.Seconds(0.5);
    Shoot("shop_apply_car");
    ASSERT_THAT(Screens(), ElementsAre("ShopApplyCarOverlay"));

    const Shared<DailyIndex> before = Game.Me()->DailyIndex;
    Game.World.MoveClock(Engine::Duration::FromDays(1));
    Game.World.Seconds(2.5);
    EXPECT_GT(Game.Me()->DailyIndex->UpdatedAt, before->UpdatedAt);
    Shoot("shop_apply_over");
    std::vector<std::string> titles;
    for (const Engine::Text* text : Engine::FindEverywhere<Engine::Text>())
        if (text->Object().Name() == "_titleText") titles.push_back(text->Content());
    EXPECT_THAT(titles, testing::Contains("This deal is over"));
    EXPECT_NE(Game.Finger.WhyNot("_applyButton"), "");
    Game.Finger.Tap("_closeButton");
    EXPECT_EQ(Held(CollectableType::Soft), 5000);
    for (const Shared<DailySocket>& deal : Game.Me()->DailyIndex->Sockets)
        EXPECT_FALSE(deal->Acquired);

    // The first one is free. The shelf hasn't looked at the clock yet.
    const Engine::Handle<DailyDefaultCell> gift(*Page().FindAll<DailyDefaultCell>()[0]);
    Game.Finger.Find("_contentScroll").Get<Engine::ScrollView>()->Center(gift->Object());
    Game.World.Seconds(0.7);
    Game.World.MoveClock(Engine::Duration::FromDays(1));
    Game.Finger.Tap(gift->Object());
    EXPECT_FALSE(gift);
    EXPECT_FALSE(Game.Me()->DailyIndex->Sockets[0]->Acquired);
}

// A lock runs out, and the shop is filled anew below the deal's screen.
TEST_F(Shop, SellsADealThatIsBeingLookedAt) {
    const Engine::DateTime unlocksIn3Seconds =
        Engine::Clock::Now() - Engine::Duration::FromHours(4) + Engine::Duration::FromSeconds(3);
    Save(Properties::Builder(Game.Me()).Purchases(
        {Share(Purchase{.ProductId = "coinsFree", .PurchasedAt = unlocksIn3Seconds})}));
    Enter();
    Game.Finger.Find("_contentScroll").Get<Engine::ScrollView>()->SetOffset({0.0f, 900.0f});
    Game.World.Seconds(0.3);
    const int before = Held(CollectableType::Soft);
    DailyDefaultCell* cell = Page().FindAll<DailyDefaultCell>()[2];
    const Engine::Handle<DailyDefaultCell> shown(*cell);
    Game.Finger.Tap(cell->Object());
    Game.World.Seconds(4.0);
    EXPECT_FALSE(shown);
    Game.Finger.Tap("_applyButton");
    Game.World.Seconds(1.0);
    EXPECT_TRUE(Game.Me()->DailyIndex->Sockets[2]->Acquired);
    EXPECT_EQ(Held(CollectableType::Soft), before - Game.Me()->DailyIndex->Sockets[2]->PriceValue);
}

// The second deal of a day costs an advertisement.
TEST_F(Shop, AnAdvertisementMayRunOverTheEndOfTheDay) {
    Enter();
    DailyIndex today = *Game.Me()->DailyIndex;
    today.Sockets[1] =
        DailySocket::Builder(today.Sockets[1]).Reward(DailyPoolValue::TryParseReward("soft:300")).Build();
    Save(Properties::Builder(Game.Me()).DailyIndex(Share(today)));
    Enter();
    Game.Finger.Find("_contentScroll").Get<Engine::ScrollView>()->SetOffset({0.0f, 900.0f});
    Game.World.Seconds(0.3);
    const Engine::DateTime day = Game.Me()->DailyIndex->UpdatedAt;
    const int before = Held(CollectableType::Soft);
    Game.Finger.Tap(Page().FindAll<DailyDefaultCell>()[1]->Object());
    Game.World.Seconds(5.0);
    Game.World.MoveClock(Engine::Duration::FromDays(1));
    Game.World.Seconds(40.0);
    EXPECT_GT(Game.Me()->DailyIndex->UpdatedAt, day);
    Game.Finger.Tap("_closeButton");
    Game.World.Seconds(3.0);
    EXPECT_EQ(Held(CollectableType::Soft), before + 300);
    for (const Shared<DailySocket>& deal : Game.Me()->DailyIndex->Sockets)
        EXPECT_FALSE(deal->Acquired);
    // The shop was filled anew while no other advertisement could be had; there is one again.
    Game.Finger.Find("_contentScroll").Get<Engine::ScrollView>()->SetOffset({0.0f, 3100.0f});
    Game.World.Seconds(0.3);
    Game.Finger.Tap(Cell("coinsFree"));
    Game.World.Seconds(1.0);
    EXPECT_TRUE(Engine::FindByName("_timePanel"));
}

}
