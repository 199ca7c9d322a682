/*
 * Checks that a payment survives when the game stops right behind it. The fixture starts a whole
 * game and opens the shop or an offer; PayAndEnd then makes the last tap, waits for the first sign
 * of payment, copies the game's folder and starts a second game from the copy. What has changed in
 * the bag is compared with the expected sums. The second game takes the place of the first, so the
 * next purchase in a test begins with the bag that the one before left behind.
 */
#include <gmock/gmock.h>

#include "common/tabs_service.h"
#include "engine/core/file.h"
#include "engine/ui/scroll_view.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/daily.h"
#include "model/offers.h"
#include "model/unit_ref.h"
#include "screens/buying/not_enough_soft_overlay.h"
#include "screens/buying/shop_keys_offer_overlay.h"
#include "screens/buying/shop_nitro_purchase_overlay.h"
#include "screens/buying/shop_section_cell.h"
#include "screens/buying/shop_triple_offer_overlay.h"
#include "screens/store/shop_daily_section_view.h"
#include "support/game_run.h"
#include "support/temporary_folder.h"

using namespace Tavren::Models;
using namespace Tavren::Ui;

namespace {

using enum CollectableType;
using Change = std::map<CollectableType, int>;

// Pays on the screens of the whole game, and ends it right behind the payment.
struct GameEnd : testing::Test {
    // Declared before Game and so destroyed after it: the folder outlasts the game that was
    // started from it.
    Testing::TemporaryFolder Kept;
    std::optional<GameRun> Game;

    void SetUp() override {
        Start(GameRun::ThirtyDays());
        Save(Properties::Builder(Game->Me()).Collectables({{Hard, 1000}, {Soft, 1000}}));
    }
    void Start(GameRun::Options options) {
        Game.reset();
        Game.emplace(std::move(options));
        Game->ReachScene("Main");
    }
    void Save(const Properties::Builder& player) {
        Game->World.Until(Game->Get<Lumo::IUserService>().UpdateAsync(player.Build()));
    }
    void Tap(const char* name) {
        Game->Finger.Tap(name);
        Game->World.Seconds(0.5);
    }
    template <class TOverlay>
    void Open(std::shared_ptr<const typename TOverlay::Args> args) {
        Game->World.Until(Game->Get<Lumo::IUiService>().OpenOverlayAsync<TOverlay>(args));
        Game->World.Seconds(0.4);
    }
    void EnterShop() {
        Game->World.Until(Game->Get<Tavren::Services::ITabsService>().SelectAsync({.Type = TabType::Shop}));
        Game->World.Seconds(1.0);
    }
    // SnapTo gets the direct child of the scroll content, so the loop climbs from the cell until
    // its parent is that content. The cell has to lie inside it, as nothing else ends the climb.
    void TapInShop(Engine::SceneObject& cell) {
        auto& scroll = *Game->Finger.Find("_contentScroll").Get<Engine::ScrollView>();
        Engine::SceneObject* section = &cell;
        while (section->Parent() != &scroll.Content())
            section = section->Parent();
        scroll.SnapTo(*section);
        Game->World.Seconds(0.3);
        Game->Finger.Tap(cell);
        Game->World.Seconds(0.5);
    }
    void TapProduct(std::string_view productId) {
        EnterShop();
        for (ShopSectionCell* cell : Game->Finger.Find("shopPage").FindAll<ShopSectionCell>())
            if (cell->Product()->ProductId == productId) return TapInShop(cell->Object());
        FAIL() << productId;
    }
    int CardsOf(std::string_view carId) {
        const List<Car> cars = Game->Me()->Cars;
        const auto car = std::ranges::find(cars, carId, &Car::Id);
        return car == cars.end() ? 0 : (*car)->Count;
    }
    // Makes an entry for these four types whatever the amount, which lets PayAndEnd look up
    // before.at(type) without a miss.
    Change Bag() {
        Change bag;
        for (const CollectableType type : {Soft, Hard, Nitro, Keys})
            bag[type] = Game->Me()->Collectables.Safe(type);
        return bag;
    }
    // The last tap pays, or time does. Gives what has changed in the player's bag once the game is started again.
    Change PayAndEnd(const char* lastTap) {
        const Change before = Bag();
        // Reads the file afresh on each call, so a difference from unpaid means that it was
        // written since. With a null lastTap the file doesn't count, and a change in the bag is
        // what ends the wait early.
        const auto account = [this] { return Engine::ReadFile(Game->World.PersistentData() / "preferences.json"); };
        const std::string unpaid = account();
        if (lastTap) Game->Finger.Tap(lastTap);
        // Either the device's shop has been paid, or the player's record says so.
        Game->World.RunUntil([&] { return (lastTap && account() != unpaid) || Bag() != before; }, 10.0);
        Game->World.World().Pause(true);
        Game->World.World().Pause(false);
        // The folder may still hold the copy from the payment before, and a recursive copy without
        // an overwrite option fails on files that exist.
        std::filesystem::remove_all(Kept.Path);
        std::filesystem::copy(Game->World.PersistentData(), Kept.Path, std::filesystem::copy_options::recursive);

        // The time is read before Start drops the old game, so the new one carries on from that
        // moment.
        Start({.Folder = Kept.Path, .UtcStart = Engine::Clock::UtcNow()});
        Game->World.Seconds(2.0);
        for (const Shared<Purchase>& purchase : Game->Me()->Purchases)
            EXPECT_FALSE(purchase->IsOwed) << purchase->ProductId;
        // Types that stayed the same are left out, so an exact match also proves that none of the
        // other three moved: 1000 gems and 1000 coins that become 1080 and 1000 give {Hard: 80}.
        Change change;
        for (const auto& [type, amount] : Bag())
            if (amount != before.at(type)) change[type] = amount - before.at(type);
        return change;
    }
};

TEST_F(GameEnd, LosesNothingThatWasPaidInTheShop) {
    TapProduct("gems1");
    EXPECT_EQ(PayAndEnd("_acceptButton"), (Change{{Hard, 80}}));
    TapProduct("coins1");
    EXPECT_EQ(PayAndEnd("_applyButton"), (Change{{Soft, 1000}, {Hard, -40}}));
    TapProduct("coinsFree");
    EXPECT_EQ(PayAndEnd(nullptr), (Change{{Soft, 200}}));  // the advertisement says "earned", and is still open

    EnterShop();
    // Read before paying, since PayAndEnd puts another game in place of this one. deal keeps the
    // socket alive, and with it the cards reference.
    const Shared<DailySocket> deal = Game->Me()->DailyIndex->Sockets[2];
    const CarRewardResult& cards = *deal->Reward->CarReward;
    TapInShop(Game->Finger.Find("shopPage").FindAll<DailyDefaultCell>()[2]->Object());
    EXPECT_EQ(PayAndEnd("_applyButton"), (Change{{Soft, -deal->PriceValue}}));
    EXPECT_EQ(CardsOf(cards.Car->Id), cards.UpdatedCount);
    EXPECT_TRUE(Game->Me()->DailyIndex->Sockets[2]->Acquired);

    // The index must end exactly one higher: the box was opened, and not a second time after the
    // restart.
    const int opened = Game->Me()->BoxSeedIndex;
    TapProduct("boxSkill");
    EXPECT_EQ(PayAndEnd("_applyButton"), (Change{{Hard, -55}}));
    EXPECT_EQ(Game->Me()->BoxSeedIndex, opened + 1);
}

TEST_F(GameEnd, LosesNothingThatWasPaidForAnOffer) {
    Open<ShopTripleOfferOverlay>(Share(NotEnoughContext{50}));
    Tap("left");
    EXPECT_EQ(PayAndEnd("_acceptButton"), (Change{{Hard, 80}}));
    Open<ShopKeysOfferOverlay>(Share(NotEnoughContext{1}));
    EXPECT_EQ(PayAndEnd("cell0"), (Change{{Keys, 3}, {Hard, -100}}));
    Open<ShopNitroPurchaseOverlay>(Share(UnitRef()));
    Tap("_purchaseButton");
    EXPECT_EQ(PayAndEnd("_acceptButton"), (Change{{Nitro, 15}}));
    Open<NotEnoughSoftOverlay>(Share(NotEnoughContext{250}));
    EXPECT_EQ(PayAndEnd("_buyButton"), (Change{{Soft, 250}, {Hard, -10}}));

    // The player is given a car offer directly, then goes to the garage and back so that the hub
    // is shown anew with it.
    Save(Properties::Builder(Game->Me())
             .OffersIndex(
                 Share(OffersIndex{.Dynamics = {Share(DynamicCar{"snowcat", Engine::DateTime::Of(2027, 1, 1)})}})));
    Tap("garageTab");
    Tap("hubTab");
    Game->World.Seconds(0.7);
    Tap("_leftOffersParent/_carImage");
    Tap("_actionButton");
    EXPECT_EQ(PayAndEnd("_acceptButton"), (Change{{Soft, 3000}}));
    EXPECT_EQ(CardsOf("snowcat"), 6);
}

}
