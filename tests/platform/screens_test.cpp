#include <gmock/gmock.h>

#include "engine/core/file.h"
#include "engine/core/worker.h"
#include "engine/input/input.h"
#include "platform/analytics_client.h"
#include "platform/device_preferences.h"
#include "platform/local_publisher_sdk.h"
#include "platform/local_purchases.h"
#include "platform/runtime_tools.h"
#include "support/picture.h"
#include "support/player.h"

using namespace Engine;
using namespace Platform;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

std::string Content(TestWorld& world, const char* file) {
    const std::filesystem::path path = world.PersistentData() / file;
    // A missing file reads as empty, so a check on its text fails with a plain mismatch instead of
    // an exception.
    return std::filesystem::exists(path) ? ReadFile(path) : "";
}

// The order of the members matters: Player and Sdk are built from World and destroyed before it,
// and Ended outlives the Sdk whose callbacks write to it.
struct PublisherTest : testing::Test {
    std::vector<std::string> Ended;
    TestWorld World{{.HasPicture = true}};
    Player Player{World};
    LocalPublisherSdk Sdk{World.PersistentData() / "publisher.jsonl"};

    PublisherTest() {
        Sdk.Initialize("", false);
        // Initialize doesn't finish at once, and the tests rely on an Sdk that is ready.
        World.RunUntil([this] { return Sdk.IsInitialized(); });
    }
    void ShowRewarded() {
        Sdk.ShowRewarded(
            "ad_rewarded_dice", [this] { Ended.push_back("earned"); },
            [this] {
                Ended.push_back("closed");
                // The screen below shows at once whether there is another one.
                EXPECT_TRUE(Sdk.IsRewardedReady("ad_rewarded_dice"));
            });
    }
};

TEST_F(PublisherTest, WhoIsInNoTestGroupCountsAsDefault) {
    EXPECT_EQ(Sdk.Values().AbTestGroup, "default");
}

TEST_F(PublisherTest, RewardsOnlyWhoeverWatchesToTheEnd) {
    ShowRewarded();
    EXPECT_FALSE(Sdk.IsRewardedReady("ad_rewarded_dice"));
    World.Seconds(2);
    SavePicture(World.World(), "advertisement");
    Player.Tap("_closeButton");
    SavePicture(World.World(), "advertisement_left");
    // The seconds spent on the question don't count as watched: there is no reward after these
    // ten, but there is after five more of the advertisement.
    World.Seconds(10);  // it waits for the answer
    Player.Tap("_stayButton");
    EXPECT_THAT(Ended, IsEmpty());
    World.Seconds(5);
    SavePicture(World.World(), "advertisement_watched");
    EXPECT_THAT(Ended, ElementsAre("earned"));  // whoever ends the game now has it
    Player.Tap("_closeButton");
    // Closing after the end asks nothing more, and the reward was given before the close was
    // reported.
    EXPECT_THAT(Ended, ElementsAre("earned", "closed"));

    ShowRewarded();
    World.Frames(2);
    // Escape brings up the same question as the close button. Leaving then reports a close without
    // a reward.
    Player.Press(Key::Escape);
    Player.Tap("_leaveButton");
    World.Frames(2);
    EXPECT_THAT(Ended, ElementsAre("earned", "closed", "closed"));
    EXPECT_TRUE(Sdk.IsRewardedReady("ad_rewarded_dice"));
}

TEST_F(PublisherTest, ShowsInterstitialsWhileTheGameHearsNobody) {
    // The game's input is off and its time stands still, as during a pause. The advertisement has
    // to run and take taps all the same.
    Input::SetSwitchedOn(false);
    Time::SetScale(0.0f);
    Sdk.ShowInterstitial("ad", [this] { Ended.push_back("closed"); });
    World.Seconds(1);
    // The button can't be tapped after one second but can after four.
    EXPECT_ANY_THROW(Player.Tap("_closeButton"));
    World.Seconds(3);
    Player.Tap("_closeButton");
    EXPECT_THAT(Ended, ElementsAre("closed"));
    // The comma lets frames pass before the look at the input. It must still be off, as it was
    // before the advertisement.
    EXPECT_TRUE((World.Frames(), !Input::IsLive()));

    // Premium takes away the interstitials but leaves the rewarded advertisements, which the
    // player chooses to watch.
    Sdk.SetPremium(true);
    EXPECT_FALSE(Sdk.IsInterstitialReady("ad"));
    EXPECT_TRUE(Sdk.IsRewardedReady("ad"));
}

TEST_F(PublisherTest, WritesNothingMoreOnceConsentIsWithdrawn) {
    FileAnalyticsClient client(World.PersistentData() / "events.jsonl");
    client.Initialize("", "");
    // Sends the same word to both writers, so one withdrawal of consent can be checked in both
    // files.
    const auto tell = [&](const char* when) {
        Sdk.Track("TrackEvent", {when});
        client.LogEvent(when, {});
    };
    tell("before");
    EXPECT_EQ(Sdk.ConsentStatus(), 0);
    Sdk.RevokeConsent();
    World.Frames(2);
    SavePicture(World.World(), "consent");
    // The answer has to be given before "meanwhile" is sent: RevokeConsent puts up a screen that
    // asks first.
    Player.Tap("_acceptButton");
    tell("meanwhile");
    Sdk.GrantConsent();
    tell("after");
    for (const char* file : {"publisher.jsonl", "events.jsonl"})
        EXPECT_THAT(Content(World, file), AllOf(HasSubstr("before"), Not(HasSubstr("meanwhile")), HasSubstr("after")));
}

TEST_F(PublisherTest, TakesARating) {
    EXPECT_TRUE(Sdk.ShowRatePopup(0));
    World.Frames(2);
    // Before a star is chosen, WhyNot names a reason why the button can't be tapped.
    EXPECT_THAT(Player.WhyNot("_sendButton"), Not(IsEmpty()));
    Player.Tap("star4");
    SavePicture(World.World(), "rate");
    Player.Tap("_sendButton");
    EXPECT_THAT(Content(World, "publisher.jsonl"), HasSubstr(R"("kind":"RateApp","arguments":[4])"));
    EXPECT_FALSE(FindByName("_sendButton"));
}

// Hears the shop, as the game does.
struct Buyer final : IPurchaseListener {
    std::vector<std::string> Heard;
    // Must be set before a product is delivered, because the delivery confirms through it.
    LocalPurchases* Shop = nullptr;
    // When false, a delivered purchase stays unconfirmed, and the shop has to deliver it again
    // after a restart.
    bool Confirms = true;

    void OnPurchasesReady() override { Heard.push_back("ready"); }
    void OnPurchasesFailed(ShopFailure reason, const std::string&) override { Heard.push_back(EnumText(reason)); }
    void OnPurchaseDelivered(const PlatformProduct& product) override {
        Heard.push_back(product.Id + " " + product.PriceText);
        if (Confirms) Shop->Confirm(product.TransactionId);
    }
    void OnPurchaseFailed(const PlatformProduct& product, PurchaseFailure reason, const std::string&) override {
        Heard.push_back(product.Id + " " + EnumText(reason));
    }
};

TEST(Purchases, AreDeliveredUntilTheyAreConfirmed) {
    std::unique_ptr<LocalPurchases> shop;  // outlives the world, as in the game
    Buyer buyer;
    TestWorld world({.HasPicture = true});
    Player player(world);
    // Starts the game's shop anew: the object is replaced, but what the old one stored stays in
    // the world's folder. The listener must hear nothing during Initialize itself, so the check
    // comes before any frame has passed.
    const auto start = [&] {
        shop = std::make_unique<LocalPurchases>(ReadPriceList("assets/settings/prices.json"));
        buyer.Shop = shop.get();
        buyer.Heard.clear();
        shop->Initialize(buyer, {{"gems4"}, {"noAds1", false}, {"ghost"}});
        EXPECT_THAT(buyer.Heard, IsEmpty());
        world.Frames(2);
    };
    // Buys and answers the question, or passes null where no question is expected. Buy must not
    // call the listener before it returns.
    const auto buy = [&](const char* product, const char* answer) {
        buyer.Heard.clear();
        shop->Buy(product);
        EXPECT_THAT(buyer.Heard, IsEmpty());
        world.Seconds(0.25);  // no part of a double tap on the last question
        if (answer) player.Tap(answer);
        world.Frames(2);
    };
    start();
    EXPECT_THAT(buyer.Heard, ElementsAre("ready"));
    EXPECT_EQ(shop->Products()[0].PriceText, "$19.99");
    // A product that the price list doesn't know keeps its place in the list and is marked as not
    // available.
    EXPECT_FALSE(shop->Products()[2].IsAvailable);

    buy("gems4", "_cancelButton");
    EXPECT_THAT(buyer.Heard, ElementsAre("gems4 Canceled"));
    buy("ghost", nullptr);
    EXPECT_THAT(buyer.Heard, ElementsAre("ghost UnknownProduct"));

    buyer.Confirms = false;
    // The question is left open, so the purchase after it is refused. Accepting then still pays
    // for the gems, not for noAds1.
    shop->Buy("gems4");
    world.Frames(2);
    SavePicture(world.World(), "purchase");
    buy("noAds1", nullptr);
    EXPECT_THAT(buyer.Heard, ElementsAre("noAds1 AlreadyRunning"));
    player.Tap("_acceptButton");
    world.Frames(2);
    start();
    // The gems were paid for but not confirmed, so the new shop delivers them without being asked.
    EXPECT_THAT(buyer.Heard, ElementsAre("ready", "gems4 $19.99"));
    // Nobody pays twice for what hasn't arrived.
    buyer.Confirms = true;
    // No question comes up: the purchase already paid for is delivered again. It is confirmed this
    // time, so the next start brings nothing but "ready".
    buy("gems4", nullptr);
    EXPECT_THAT(buyer.Heard, ElementsAre("gems4 $19.99"));
    start();
    EXPECT_THAT(buyer.Heard, ElementsAre("ready"));

    // A payment that can't be written down is none, and stays none.
    const std::filesystem::path file = world.PersistentData() / "preferences.json",
                                aside = world.PersistentData() / "x";
    std::filesystem::rename(file, aside);
    // A folder that isn't empty takes the place of the preferences, so no file can be moved there
    // and saving fails.
    std::filesystem::create_directories(file / "in the way");
    buy("gems4", "_acceptButton");
    EXPECT_THAT(buyer.Heard, ElementsAre("gems4 Other"));
    std::filesystem::remove_all(file);
    std::filesystem::rename(aside, file);
    // With the file back, the question is asked again. Had the failed payment been remembered, the
    // gems would be delivered without one.
    buy("gems4", "_cancelButton");
    EXPECT_THAT(buyer.Heard, ElementsAre("gems4 Canceled"));

    buy("noAds1", "_acceptButton");
    // Once bought, noAds1 stays owned even after it is confirmed, while gems4 can be bought again.
    buy("noAds1", nullptr);
    EXPECT_THAT(buyer.Heard, ElementsAre("noAds1 AlreadyOwned"));
    shop->Buy("gems4");  // and the game ends with the question on the screen
    world.Frames(2);
}

TEST(Purchases, GoOnWhenTheAccountIsDamaged) {
    LocalPurchases shop(ReadPriceList("assets/settings/prices.json"));  // outlives the world, as in the game
    Buyer buyer;
    buyer.Shop = &shop;
    TestWorld world({.HasPicture = true});
    Player player(world);
    Preferences& preferences = DevicePreferences();
    // Replaces the shop's stored account with JSON that breaks off in the middle of a name.
    const auto damage = [&] { preferences.SetText("platform.purchases", R"({"paid":{"gems)"); };
    const auto buy = [&] {
        shop.Buy("gems4");
        world.Seconds(0.25);
        player.Tap("_acceptButton");
        world.Frames(2);
    };
    damage();
    shop.Initialize(buyer, {{"gems4"}});
    world.Frames(2);
    // Leaves the payment unconfirmed, so there is something to deliver after the second damage.
    buyer.Confirms = false;
    buy();
    EXPECT_THAT(buyer.Heard, ElementsAre("ready", "gems4 $19.99"));

    // What was paid before the last start is still delivered.
    Start(preferences.KeepAsGoodAsync());
    // The good copy has to be complete while the account is still sound. The damage comes after
    // it, so the payment can be found there.
    Workers::Drain();
    damage();
    buyer.Heard.clear();
    // The same shop is initialized again, which stands for a new start and makes it read the
    // account anew.
    shop.Initialize(buyer, {{"gems4"}});
    world.Frames(2);
    EXPECT_THAT(buyer.Heard, ElementsAre("ready", "gems4 $19.99"));
}

TEST(RuntimeTools, AreSwitchedFromCode) {
    TestWorld world({.HasPicture = true});
    Player player(world);
    // Neither tool is there until its template is copied into the world, so the pointers below may
    // be used only after that.
    EXPECT_FALSE(LogConsole::Find());
    Copy(Templates::Load("platform/RuntimeTools"));
    LogConsole& console = *LogConsole::Find();
    PerformanceMonitor& monitor = *PerformanceMonitor::Find();
    EXPECT_FALSE(console.IsPopupEnabled());
    EXPECT_FALSE(monitor.IsOn());
    // Both tools start switched off. The console is switched on before the messages are logged,
    // and they are looked for in its window below.
    console.SetPopupEnabled(true);
    monitor.SetOn(true);
    Log::Warning("[Road]: It is slippery.");
    Log::Error("[Road]: It has gone.");
    world.Seconds(1);
    SavePicture(world.World(), "tools");
    player.Tap("_popupButton");
    world.Frames(2);
    SavePicture(world.World(), "tools_log");
    // The window is filled over the frames after the tap, so the text is read once those have
    // passed.
    EXPECT_THAT(player.Find("_content").Get<Text>()->Content(), HasSubstr("It is slippery."));
    player.Tap("_closeButton");
    console.SetPopupEnabled(false);
    EXPECT_FALSE(console.IsPopupEnabled());
}

}
