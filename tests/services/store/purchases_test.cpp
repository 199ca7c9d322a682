/*
 * Plays purchases through a simulated game, device shop and disk, and checks that what was paid
 * for arrives once, even if the game ends or can't save halfway. A test starts a purchase without
 * waiting for it, and Play then runs the frames and accepts the shop's question. EndGame(true)
 * saves and EndGame(false) doesn't, so a following StartGame shows what survived. The same world
 * lives on through such restarts, and amounts carry over from one to the next.
 */
#include <fcntl.h>
#include <gmock/gmock.h>

#include "engine/core/format.h"
#include "engine/ui/control.h"
#include "framework/settings_service.h"
#include "model/car.h"
#include "model/pilot.h"
#include "model/store.h"
#include "platform/system_dialog.h"
#include "services/store/host_purchasing_store_service.h"
#include "services/store/store_providers.h"
#include "support/store_world.h"

namespace Tavren::Services {
namespace {

using enum CollectableType;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

struct Purchases : testing::Test {
    StoreWorld Game;

    // Lets the game go on; the player says yes to whatever the device's shop asks. Gives whether anything was paid.
    bool Play(int frames) {
        bool hasPaid = false;
        for (; frames > 0; --frames) {
            // The answer comes before the frame, so that the same pass already acts on it. With
            // Play(1), a true result therefore marks the very frame in which the player paid.
            if (Game.IsAsked()) {
                Game.Finger.Find("_acceptButton").Get<Engine::Button>()->Click();
                hasPaid = true;
            }
            Game.World.Frames();
        }
        return hasPaid;
    }
    bool Buy(const char* productId) {
        // Waiting for the purchase here would hang, since it can't finish until Play answers the
        // question. The result is about real money: a purchase for gems gives false even when it
        // succeeds.
        Engine::Start(Game.BuyAsync(productId));
        return Play(30);
    }
    int CardsOf(const char* carId) {
        for (const Shared<Car>& car : Game.Player()->Cars)
            if (car->Id == carId) return car->Count;
        return 0;
    }
    // The disk takes nothing while there is a folder in the file's place. The two change places in one step, since the
    // game may save at any moment.
    void BreakDisk(bool isBroken) {
        const std::filesystem::path file = Game.World.PersistentData() / "preferences.json";
        const std::filesystem::path aside = Game.World.PersistentData() / "aside.json";
        // A folder with something in it can't be cleared away by a plain remove, as an empty one
        // could.
        if (isBroken) std::filesystem::create_directories(aside / "full");
        // The exchange needs both paths to exist, so the game must have saved at least once before
        // the disk is broken. The last save waits under the other name, and the same call brings
        // it back unchanged.
        ASSERT_EQ(::renameat2(AT_FDCWD, file.c_str(), AT_FDCWD, aside.c_str(), RENAME_EXCHANGE), 0);
        if (!isBroken) std::filesystem::remove_all(aside);
    }
};

TEST_F(Purchases, GiveWhatWasPaid) {
    Game.StartGame();
    EXPECT_TRUE(Buy("triple1"));
    // The player starts with 100 gems, and the pack adds 300. The second purchase below brings
    // 700.
    EXPECT_EQ(Game.Held(Hard), 400);
    EXPECT_EQ(Game.Held(Keys), 3);
    EXPECT_EQ(Game.Held(SimpleDice), 5);
    EXPECT_EQ(CardsOf("lynx"), 2);
    EXPECT_THAT(Game.Player()->NewCars, ElementsAre("lynx"));
    ASSERT_THAT(Game.Player()->Purchases, SizeIs(1));
    EXPECT_TRUE(Game.Player()->Purchases[0]->Receipt);
    EXPECT_THAT(Game.Analytics.Events, Contains(StartsWith("dm_Purchase_purchaseComplete")));
    EXPECT_TRUE(Buy("triple1"));
    EXPECT_EQ(Game.Held(Hard), 700);
    EXPECT_EQ(CardsOf("lynx"), 4);

    EXPECT_FALSE(Buy("boxEpic"));
    // The box costs 90 of the 700 gems, so the device's shop asks nothing. Its 3 keys join the 6
    // from the two packs.
    EXPECT_EQ(Game.Held(Hard), 610);
    EXPECT_EQ(Game.Held(Keys), 9);
    EXPECT_TRUE(Buy("noAds1"));
    EXPECT_FALSE(Game.Ads.IsOn);
    EXPECT_THAT(Game.Failures, IsEmpty());
}

TEST_F(Purchases, CanBeHeldUpToSeeWhatASlowPlatformDoes) {
    Game.StartGame();
    const Options options(Engine::Duration::FromSeconds(2.0));
    HostPurchasingStoreService store(Game.Get<IProductsProvider>(), Game.Get<IStorageProvider>(),
                                     Game.Get<IFilterBaseProvider>(), options, Game.Get<Lumo::ISettingsService>(),
                                     Game.Logger, Game.Get<Platform::IPurchasePlatform>());
    // This store is built by hand from the game's own services so that its delay can be 2 seconds.
    // It must not be ready after 1.5 seconds, but must be after 2.5.
    Engine::Start(store.InitializeAsync());
    Game.World.Seconds(1.5);
    EXPECT_FALSE(store.Initialized());
    Game.World.Seconds(1.0);
    EXPECT_TRUE(store.Initialized());
    Game.EndGame(true);
}

// Whatever the product, whenever the game is put aside, and whenever it ends: what was paid arrives once, and what
// wasn't paid doesn't.
TEST_F(Purchases, ArriveExactlyOnceWhereverTheGameEnds) {
    // The number is the frame before which the game is saved, and -1 means that it never is. If
    // both numbers are 3, frames 0 to 2 run and EndGame does the saving; if the end is at 4,
    // Persist saves before frame 3, and what that frame does is lost unless the game saves by
    // itself.
    for (const int savedAt : {-1, 3, 5, 8, 11}) {
        for (int endsAt = std::max(savedAt, 0); endsAt <= 17; ++endsAt) {
            SCOPED_TRACE(Engine::Format("saved at {0}, ended at {1}", savedAt, endsAt));
            Game.StartGame();
            // Earlier rounds leave their goods in the save, so only the differences can be
            // compared.
            const int gems = Game.Held(Hard), keys = Game.Held(Keys), dice = Game.Held(SimpleDice);
            const int cards = CardsOf("lynx");
            Engine::Start(Game.BuyAsync("triple1"));
            int times = 0;
            for (int frame = 0; frame < endsAt; ++frame) {
                if (frame == savedAt) Game.Get<IBufferedStorageService>().Persist();
                times += Play(1);
            }
            Game.EndGame(savedAt == endsAt);

            Game.StartGame();
            // What is still owed has to arrive without a second payment. "times" is the number of
            // accepted questions, so nothing may come if the game ended before the player agreed.
            EXPECT_FALSE(Play(5));
            EXPECT_EQ(Game.Held(Hard) - gems, 300 * times);
            EXPECT_EQ(Game.Held(Keys) - keys, 3 * times);
            EXPECT_EQ(Game.Held(SimpleDice) - dice, 5 * times);
            EXPECT_EQ(CardsOf("lynx") - cards, 2 * times);
            Game.EndGame(true);
            // Further rounds would build on a record that is already wrong.
            if (HasFailure()) return;
        }
    }
}

TEST_F(Purchases, ForGemsCostThemOnlyWithTheGoods) {
    for (int endsAt = 0; endsAt <= 8; ++endsAt) {
        for (const bool isSaved : {false, true}) {
            SCOPED_TRACE(Engine::Format("ended at {0}", endsAt));
            Game.StartGame();
            Game.Save(Properties::Builder(Game.Player()).Collectables({{Hard, 100}, {Keys, 0}}));
            // This puts 100 gems and no keys on the disk, so that an end without saving falls back
            // to a known state.
            Game.Get<IBufferedStorageService>().Persist();
            Engine::Start(Game.BuyAsync("boxEpic"));
            Play(endsAt);
            Game.EndGame(isSaved);
            Game.StartGame();
            Play(3);
            // Either outcome is right, depending on the frame of the end, but not a mixture:
            // untouched gems with no keys, or gems spent with all 3 keys.
            EXPECT_EQ(Game.Held(Keys), Game.Held(Hard) == 100 ? 0 : 3);
            EXPECT_EQ(std::ranges::count_if(Game.Player()->Purchases, &Purchase::IsOwed), 0);
            Game.EndGame(true);
        }
    }
}

TEST_F(Purchases, GiveOneBoxForTwoQuickTaps) {
    Game.StartGame();
    Engine::Start(Game.BuyAsync("boxEpic"));
    Engine::Start(Game.BuyAsync("boxEpic"));
    Play(10);
    EXPECT_EQ(Game.Held(Hard), 10);
    EXPECT_EQ(Game.Held(Keys), 3);
    EXPECT_THAT(Game.Player()->Purchases, SizeIs(1));
}

TEST_F(Purchases, InOldSavesStillHoldTheirBoxes) {
    Game.StartGame();
    Game.Save(Properties::Builder(Game.Player())
                  .Purchases({Share(Purchase{.ProductId = "triple1", .Boxes = {"keysBox", "diceBox"}})}));
    Game.EndGame(true);
    // The first start opens the two boxes found in the old purchase. The second must find them
    // gone, or the keys would grow to 6.
    for (int start = 0; start < 2; ++start) {
        Game.StartGame();
        Play(15);
        EXPECT_EQ(Game.Held(Keys), 3);
        EXPECT_EQ(Game.Held(SimpleDice), 5);
        Game.EndGame(true);
    }
}

TEST_F(Purchases, WaitUntilTheDiskTakesThem) {
    Game.StartGame();
    Engine::Start(Game.BuyAsync("gems1"));
    // Ends with the frame in which the player agrees, so the disk breaks after the payment but
    // before the delivery is through.
    while (!Play(1)) {
    }
    BreakDisk(true);
    Play(5);
    // The 80 gems are added to the 100 in memory, although they can't be saved yet.
    EXPECT_EQ(Game.Held(Hard), 180);
    // The same once more, while the shop still holds the first.
    Engine::Start(Game.BuyAsync("gems1"));
    Play(5);
    EXPECT_EQ(Game.Held(Hard), 180);
    BreakDisk(false);
    Game.EndGame(false);

    Game.StartGame();
    Play(5);
    // The unsaved gems were lost with the last run, which leaves the 100 on the disk. The shop,
    // never told of a delivery, hands over the 80 again. Only then does a new purchase count, and
    // brings 260.
    EXPECT_EQ(Game.Held(Hard), 180);
    EXPECT_TRUE(Buy("gems1"));
    EXPECT_EQ(Game.Held(Hard), 260);
}

TEST_F(Purchases, FollowThePlayerToANewRecord) {
    Game.StartGame();
    Engine::Start(Game.BuyAsync("triple1"));
    while (!Play(1)) {
    }
    Game.EndGame(false);
    Device::SetDocument("");

    Game.StartGame(true);
    Play(5);
    // The delivery has to wait while the record is still empty. The write that follows sets the
    // gems to 20 outright and would wipe out anything given earlier; given after it, the 300 make
    // 320.
    EXPECT_EQ(Game.Held(Hard), 0);
    // The first start gives every new player the same, whatever was there.
    Game.Save(Properties::Builder(Game.Player())
                  .Pilot(Share(Pilot{}))
                  .Cars({Car::Builder().Id("fox").Count(1).Build()})
                  .Collectables({{Hard, 20}}));
    Play(5);
    EXPECT_EQ(Game.Held(Hard), 320);
    EXPECT_EQ(Game.Held(Keys), 3);
}

TEST_F(Purchases, OfCarsThatWereOnOfferGiveOneOfTheSameGrade) {
    Game.StartGame();
    Engine::Start(Game.BuyAsync("legendaryCar1"));
    while (!Play(1)) {
    }
    Game.EndGame(false);
    Game.StartGame();
    Play(5);
    // A delivery at the next start and an ordinary purchase give the same: 3 cards, then 3 more.
    EXPECT_EQ(CardsOf("dragon"), 3);
    Buy("legendaryCar1");
    EXPECT_EQ(CardsOf("dragon"), 6);
}

TEST_F(Purchases, AreForgottenInTimeButNeverWhileTheShopMayDeliverThemAgain) {
    Game.StartGame();
    Buy("coinsFree");
    Buy("noAds1");
    Engine::Start(Game.BuyAsync("gems1"));
    while (!Play(1)) {
    }
    BreakDisk(true);
    Play(5);
    BreakDisk(false);
    EXPECT_EQ(Game.Held(Hard), 180);
    Game.EndGame(true);  // saved, but the shop hasn't heard that the gems arrived
    Game.World.MoveClock(Engine::Duration::FromDays(8));

    const auto history = [this] {
        std::vector<std::string> ids;
        for (const Shared<Purchase>& purchase : Game.Player()->Purchases)
            ids.push_back(purchase->ProductId);
        return ids;
    };
    Game.StartGame();
    BreakDisk(true);
    Play(5);
    // After 8 days the free coins are forgotten, but not the lasting removal of advertisements.
    // The gems stay as well: with the disk broken again the shop still holds them, and the entry
    // is what keeps the 80 from being given twice.
    EXPECT_THAT(history(), ElementsAre("noAds1", "gems1"));
    EXPECT_EQ(Game.Held(Hard), 180);
    BreakDisk(false);
    Game.EndGame(true);

    Game.StartGame();
    Play(5);
    // With a working disk the shop could be told, so the entry for the gems is no longer needed.
    EXPECT_THAT(history(), ElementsAre("noAds1"));
    EXPECT_EQ(Game.Held(Hard), 180);
}

TEST_F(Purchases, ForAdvertisementsCountOnlyWhenTheyAreWatched) {
    Game.StartGame();
    const auto isListed = [&] {
        return !Game.World.Until(Game.Get<Lumo::IStoreService>().ListAsync(std::vector<std::string>{"soft"})).empty();
    };
    Game.Ads.IsWatched = false;
    Buy("coinsFree");
    Game.Ads.IsAvailable = false;
    Buy("coinsFree");
    // An advertisement that is broken off isn't reported as a failure; one that can't be shown is.
    // Neither leaves a purchase behind, so the offer stays listed.
    EXPECT_THAT(Game.Failures, ElementsAre("ad_rewarded_shop is not currently available."));
    EXPECT_THAT(Game.Player()->Purchases, IsEmpty());
    EXPECT_TRUE(isListed());
    EXPECT_EQ(Game.Held(Soft), 1000);
    Game.Ads.IsAvailable = Game.Ads.IsWatched = true;
    Buy("coinsFree");
    EXPECT_EQ(Game.Held(Soft), 1200);
    EXPECT_FALSE(isListed());
    // The broken-off one and the watched one; the unavailable one was never shown.
    EXPECT_THAT(Game.Ads.Shown, SizeIs(2));
}

// The clock is put right while the advertisement runs, which mends the date of its purchase.
TEST_F(Purchases, ForAdvertisementsCountWhateverTheClockDoes) {
    Game.StartGame();
    Engine::Start(Game.BuyAsync("coinsFree"));
    Game.World.RunUntil([this] { return !Game.Player()->Purchases.empty(); });
    Purchase mended = *Game.Player()->Purchases[0];
    // The date changes while the purchase is still open. Its end must find the entry all the same,
    // settle it and keep the new date, instead of adding a second entry.
    mended.PurchasedAt = mended.PurchasedAt - Engine::Duration::FromDays(1);
    Game.Save(Properties::Builder(Game.Player()).Purchases({Share(mended)}));
    Play(5);
    EXPECT_EQ(Game.Held(Soft), 1200);
    ASSERT_THAT(Game.Player()->Purchases, SizeIs(1));
    EXPECT_FALSE(Game.Player()->Purchases[0]->IsOwed);
    EXPECT_EQ(Game.Player()->Purchases[0]->PurchasedAt, mended.PurchasedAt);
}

TEST_F(Purchases, AreMadeOneAtATimeAndOnlyGivenToWhoPays) {
    Game.StartGame();
    Engine::Start(Game.BuyAsync("triple1"));
    Game.World.Frames(2);
    Engine::Start(Game.BuyAsync("gems1"));
    Engine::Start(Game.BuyAsync("boxEpic"));
    Engine::Start(Game.BuyAsync("triple1"));  // a second tap
    // No frame has passed since the three calls, so the refusals are immediate. There are two for
    // three calls: the second tap on the same product is ignored without a message, and 400 gems
    // later show that it was paid once.
    EXPECT_THAT(Game.Failures, ElementsAre("other purchase in progress", "other purchase in progress"));
    Play(30);
    EXPECT_EQ(Game.Held(Hard), 400);
    EXPECT_EQ(Game.Held(Keys), 3);

    // The player changes their mind.
    Game.Failures.clear();
    Engine::Start(Game.BuyAsync("gems1"));
    Game.World.RunUntil([this] { return Game.IsAsked(); });
    // A notice lies above the question, and is all that hears the key.
    Platform::SystemDialog::Open({.Title = "By the way"});
    Game.World.Frames(2);
    // This press closes the notice and leaves the question open. The second one declines the
    // purchase.
    Game.Finger.Press(Engine::Key::Escape);
    Game.World.Frames(2);
    EXPECT_TRUE(Game.IsAsked());
    Game.Finger.Press(Engine::Key::Escape);
    Play(5);
    EXPECT_THAT(Game.Failures, ElementsAre("unknown reason"));
    Game.Get<Lumo::ISettingsService>().SetPurchase(Lumo::PurchaseType::Failure);
    Buy("boxEpic");
    EXPECT_EQ(Game.Failures.back(), "forced");
    // The forced failure comes before the price is taken.
    EXPECT_EQ(Game.Held(Hard), 400);
    EXPECT_THAT(Game.Analytics.Events, Contains(HasSubstr(R"("reason":"forced")")));
}

}
}
