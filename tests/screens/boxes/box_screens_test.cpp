/*
 * Walks through the screens around boxes: opening one, its contents and odds, the limit notice and
 * the row of slots where boxes wait. Each test takes on a prepared player, changes the data
 * through services or saves, lets time pass, and then taps and reads the screens by object name.
 * Most steps also save a picture. Since the screens follow animations and timers, the waits
 * between taps are part of each test, and polling is used where the number of steps depends on the
 * box.
 */
#include <gmock/gmock.h>

#include "engine/core/format.h"
#include "framework/bootstrap_service.h"
#include "model/activity.h"
#include "model/box_result.h"
#include "model/pilot.h"
#include "model/race.h"
#include "screens/boxes/box_limit_reached_overlay.h"
#include "screens/boxes/box_socket_info_overlay.h"
#include "screens/boxes/box_sockets_list_view.h"
#include "screens/parts/box_info_overlay.h"
#include "screens/parts/box_loot_rates_overlay.h"
#include "screens/rewards/pilot_upgrade_result_overlay.h"
#include "services/analytics/local_virtual_ads_service.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/progress/activity_service.h"
#include "services/progress/virtual_time_service.h"
#include "support/cells.h"
#include "support/garage_world.h"
#include "support/picture.h"
#include "support/store_world.h"

namespace Tavren::Services {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

// The game keeps a pointer to the ads, so they're declared before it and destroyed after it.
struct BoxScreens : testing::Test {
    StoreAds Ads;
    GarageWorld Game;

    BoxScreens() {
        Game.Ads = &Ads;
        // Registered in the constructor, before a test asks the container for any service.
        Game.Services.Container.Single<IVirtualAdsService, LocalVirtualAdsService>();
    }

    Shared<Box> Find(const char* boxId) { return Game.Get<IBoxesService>().FindAsync(boxId).Result(); }
    void Picture(const std::string& name) { SavePicture(Game.World.World(), "box_" + name); }
    // An empty reason means the tap would work. A missing object throws, which counts as a plain
    // no here, so loops can ask for buttons that haven't appeared yet.
    bool CanTap(const char* name) {
        try {
            return Game.Finger.WhyNot(name).empty();
        } catch (const Engine::Error&) {
            return false;  // it isn't there
        }
    }
    std::string TextOf(const char* name) { return Game.Finger.Find(name).Get<Engine::Text>()->Content(); }
};

}

// What is heard and seen from the fall of a box to the last tap, with the game's own boxes.
TEST_F(BoxScreens, ShowABoxFromItsFallToItsBonus) {
    Game.Become("month");
    int pilotScreens = 0;
    // Subscribed once for all boxes; only the counter is set back for each box. Subscribing inside
    // the loop would count every screen several times.
    Game.Get<Lumo::IUiService>().OpenListener().Subscribe([&](const auto& overlay) {
        pilotScreens += dynamic_cast<Ui::PilotUpgradeResultOverlay*>(overlay.Pointer()) != nullptr;
    });
    for (const char* boxId : {"tutorialBox", "silverBox", "epicBox", "legendaryBox", "surfaceLegendaryBox"}) {
        SCOPED_TRACE(boxId);
        const std::string name = boxId;
        // Cleared for each box, or the sounds of an earlier one would satisfy the check at the
        // end.
        Game.Audio.Played.clear();
        // Has to be taken before the box is applied, because applying it may already improve the
        // pilot. The screens opened later only show a result that is settled.
        const Shared<Pilot> before = Game.Me()->Pilot;
        pilotScreens = 0;
        std::string left;  // to be taken out of the box
        const Shared<BoxResult> result = Game.Get<IBoxesService>().ApplyAsync(Find(boxId), {.SeedIndex = 5}).Result();
        // The task is kept, since its end is the sign that the last screen has gone.
        const Engine::Task<> opening = Game.Get<IBoxesUiService>().OpenAsync(
            BoxResultContext::Builder().Result(result).Build(), Lumo::OpenType::Stack);
        Game.World.Seconds(0.3);
        Picture(name + "_0_falls");
        Game.World.Seconds(1.6);
        Picture(name + "_1_waits");
        Game.Finger.Tap("_actionButton");
        Game.World.Seconds(0.48);
        Picture(name + "_2_opens");
        Game.World.Seconds(0.4);
        Picture(name + "_2_open");
        Game.World.Seconds(1.4);
        // Boxes hold different numbers of items, so the loop taps whatever can be tapped until the
        // bonus can be closed. The limit of 30 steps stops a stuck screen from hanging the test.
        for (int step = 0; !CanTap("_bonusLayout/_closeButton") && step < 30; ++step) {
            Picture(Engine::Format("{0}_3_{1}", name, step));
            // Overwritten at each step while the counter is on screen, so what remains is the last
            // number shown. It must be 1, which means the count ran down fully.
            if (Engine::FindByName("_stepsLeftText")) left = TextOf("_stepsLeftText");
            if (CanTap("item1"))
                Game.Finger.Tap("item1");
            else if (CanTap("_actionButton"))
                Game.Finger.Tap("_actionButton");
            Game.World.Seconds(2.5);
            // A box without a bonus ends here, as its closing button would never appear.
            if (opening.IsFinished() || Game.Get<Lumo::IUiService>().Overlays().empty()) break;
        }
        if (CanTap("_bonusLayout/_closeButton")) {
            Picture(name + "_4_bonus");
            Game.Finger.Tap("_bonusLayout/_closeButton");
        }
        // The condition also acts: each time it's asked, it taps the action button if it can. This
        // clears screens that follow the bonus, such as the pilot's upgrade, until the opening is
        // finished.
        Game.World.RunUntil([&] {
            if (CanTap("_actionButton")) Game.Finger.Tap("_actionButton");
            return opening.IsFinished();
        });
        EXPECT_THAT(Game.Audio.Played, testing::IsSupersetOf({"BoxAppear 1.00", "BoxIdle 1.00", "BoxOpen 1.00"}));
        EXPECT_TRUE(Game.Get<Lumo::IUiService>().Overlays().empty());
        EXPECT_EQ(left, "1");
        // The upgrade screen must come exactly once if the pilot's surfaces changed, and not at
        // all if they didn't. The tiny tolerance keeps rounding from counting as a change.
        EXPECT_EQ(pilotScreens, PilotExtensions::EqualsSurfaces(*before, *Game.Me()->Pilot, 1e-10) ? 0 : 1);
    }
}

TEST_F(BoxScreens, ListAllThatWasInABox) {
    Game.Become("month");
    const Shared<BoxResult> result =
        Game.Get<IBoxesService>().ApplyAsync(Find("legendaryBox"), {.SeedIndex = 5}).Result();
    // Started without keeping the task, because this test stops at the bonus and doesn't wait for
    // the end.
    Engine::Start(Game.Get<IBoxesUiService>().OpenAsync(BoxResultContext::Builder().Result(result).Build(),
                                                        Lumo::OpenType::Stack));
    Game.World.Seconds(2);
    Game.Finger.Tap("_skipButton");
    // The way to the bonus is handed over as a function, so that the helper decides when it runs.
    // Both names are tried in each round, since an item and a button may come up in turn.
    ExpectCellsStand(Game.World, [&] {
        Game.World.RunUntil([&] {
            for (const char* next : {"item1", "_actionButton"})
                if (CanTap(next)) Game.Finger.Tap(next);
            return CanTap("_bonusLayout/_closeButton");
        });
        Game.World.Seconds(1);
    });
}

TEST_F(BoxScreens, TellWhatABoxMayHold) {
    Game.Become("month");
    for (const char* boxId : {"legendaryBox", "surfaceEpicBox", "dailyBox"}) {
        const auto overlay = Game.Open<Ui::BoxInfoOverlay>(*Find(boxId));
        Picture(std::string("info_") + boxId);
        // A row with an amount of zero would tell the player of something the box can't give, so
        // no text may read "x0".
        for (const Engine::Text* text : overlay->Object().FindAll<Engine::Text>())
            EXPECT_NE(text->Content(), "x0") << text->Object().Name();
        // Closed before the next box is opened, so that pictures and name searches meet one
        // overlay at a time.
        Game.World.Until(overlay->CloseAsync());
    }
    const auto rates = Game.Open<Ui::BoxLootRatesOverlay>(BoxLootRatesContext{Find("silverBox")});
    Picture("rates");
    EXPECT_THAT(TextOf("_descriptionText"), HasSubstr("75%</color></b>  up to 9 cards of a known common car,"));
    EXPECT_THAT(TextOf("_descriptionText"), testing::Not(HasSubstr("up to 14")));    // that is the bonus
    EXPECT_THAT(TextOf("_descriptionText"), testing::Not(HasSubstr("new common")));  // the league has no more
    Game.World.Until(rates->CloseAsync());
    Game.Open<Ui::BoxLimitReachedOverlay>(UnitRef());
    Picture("limit");
    // Nothing is tapped here: showing the notice is enough to have it switched off for the future.
    EXPECT_TRUE(Game.Me()->BoxLimitNoticeDisabled);
}

TEST_F(BoxScreens, ShowTheSlotsAsTheyAre) {
    Game.Become("month");
    Game.Save(Properties::Builder(Game.Me())
                  .Collectables({{CollectableType::Hard, 10}})
                  .RaceIndex(Share(RaceIndex{.Base = 20})));
    // A null id makes an empty slot. The streak matters for such a slot, as its tip tells how many
    // races remain.
    const auto slot = [&](int index, const char* boxId, int streak = 0) {
        return BoxSocket::Builder()
            .Id("socket" + std::to_string(index))
            .Box(boxId ? Find(boxId) : nullptr)
            .StreakIndex(streak)
            .Build();
    };
    // Replaces all slots at once, which also drops any opening under way. The row isn't told
    // directly; it gets half a second to pick up the saved player.
    const auto show = [&](List<BoxSocket> slots, const char* name) {
        Game.Save(Properties::Builder(Game.Me()).BoxSockets(std::move(slots)));
        Game.World.Seconds(0.5);
        Picture(name);
    };
    // Must be done before the row is shown and a box is started. The cast is to a reference, so a
    // service that lacks the bootstrap interface fails with an exception and not silently.
    Game.World.Until(dynamic_cast<Lumo::IBootstrapService&>(Game.Get<IActivityService>()).InitializeAsync());
    auto& row = Game.Show<Ui::BoxSocketsListView>("boxes/BoxSocketsList");
    show({slot(0, nullptr), slot(1, nullptr), slot(2, nullptr, 2), slot(3, nullptr)}, "slots_empty");
    EXPECT_FALSE(CanTap("slot0"));
    Game.Finger.Tap("slot2/_openStepsTipButton");
    Game.World.Seconds(0.3);
    Picture("slots_tip");
    EXPECT_EQ(TextOf("_boxSocketTip/_text"), "Races until the next box: 1");
    // A tap on an empty place has to close the tip, and the search below throws once the tip is
    // gone.
    Game.Finger.Tap(Engine::Vector2{500, 300});
    EXPECT_ANY_THROW(Game.Finger.Find("_boxSocketTip"));

    show({slot(0, "tutorialBox"), slot(1, "woodenBox"), slot(2, "epicBox"), slot(3, nullptr)}, "slots_waiting");
    Game.Finger.Tap("slot1");
    Game.World.Seconds(0.5);
    Picture("slot_start");
    EXPECT_EQ(TextOf("_durationText"), "15m ");
    Game.Finger.Tap("_startButton");
    Game.World.Seconds(0.5);
    Picture("slots_running");
    EXPECT_TRUE(Game.Me()->BoxSockets[1]->Activity);
    // Compares the objects themselves, so the view must hold the newly saved slot and not the one
    // from before the start.
    EXPECT_EQ(row.GetView(*Game.Me()->BoxSockets[1])->BoxSocket(), Game.Me()->BoxSockets[1]);
    EXPECT_THAT(Game.Analytics.Events, Contains(HasSubstr("dm_Meta_boxStartOpen")));
    // With one box being opened, the others that wait are marked as locked.
    EXPECT_TRUE(Game.Finger.Find("slot2/_lockedText").IsActive());

    Game.Finger.Tap("slot2");
    Game.World.Seconds(0.5);
    Picture("slot_busy");
    // The screen of a second box still opens, but it offers no start while the first is running.
    EXPECT_FALSE(CanTap("_startButton"));
    Game.Finger.Tap("_closeButton");
    Game.World.Seconds(0.3);
    Game.Finger.Tap("slot1");
    Game.World.Seconds(0.5);
    Picture("slot_running");
    // A reference into the open screen, valid only while that screen stays open, so the saves
    // below must not close it.
    const Engine::Text& price = *Game.Finger.Find("_activityView/_hardValueText").Get<Engine::Text>();
    // First one coin short, then exactly enough: at a price of 5 the player gets 4 and then 5.
    // Only the second may show the price in white. The price is read anew each round, as it may
    // change while time runs.
    for (const int missing : {1, 0}) {
        Game.Save(Properties::Builder(Game.Me()).Collectables(
            {{CollectableType::Hard, std::stoi(price.Content()) - missing}}));
        Game.World.Seconds(1.1);
        EXPECT_EQ(price.Color() == Engine::Color::White(), missing == 0);
    }
    // It runs out while its screen is open.
    Game.World.MoveClock(Engine::Duration::FromMinutes(20));
    // Twenty minutes are more than the fifteen the box needs. The two seconds then let the open
    // screen notice it and offer the box.
    Game.World.Seconds(2);
    Picture("slot_ready");
    EXPECT_TRUE(CanTap("_openButton"));
    Game.Finger.Tap("_closeButton");

    // Another one runs out while the crew is still busy with it.
    show({slot(0, "woodenBox"), slot(1, "silverBox"), slot(2, nullptr), slot(3, nullptr)}, "slots_two");
    // The first box is started. The second finds the crew busy, so its start button can't be
    // tapped and its screen stays open for the checks that follow.
    for (const char* opened : {"slot0", "slot1"}) {
        Game.Finger.Tap(opened);
        Game.World.Seconds(0.5);
        if (CanTap("_startButton")) Game.Finger.Tap("_startButton");
        Game.World.Seconds(0.5);
    }
    EXPECT_FALSE(CanTap("_startButton"));
    Game.World.MoveClock(Engine::Duration::FromMinutes(20));
    Game.World.Seconds(2);
    // The same screen, never closed, must offer the start by itself once the first box is done.
    EXPECT_TRUE(CanTap("_startButton"));
}

}
