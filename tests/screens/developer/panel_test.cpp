/*
 * Opens the developer panel in a whole running game, works it by finger and checks what becomes of
 * the player's record, the settings and the scene. SetUp reaches the hub and opens the panel, so
 * each test begins with the panel in front and a player of its own. Taps go through Game.Finger,
 * time is moved on through Game.World, and results are read from Game.Me() or the services. A
 * change needs some frames before it can be seen, which is why nearly each tap is followed by a
 * short wait.
 */
#include <gmock/gmock.h>

#include "engine/ui/value_controls.h"
#include "framework/params_service.h"
#include "framework/settings_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/box_result.h"
#include "model/car.h"
#include "model/params.h"
#include "model/pilot.h"
#include "model/player.h"
#include "screens/race/scene/core_behaviour.h"
#include "services/developer/developer_service.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Tavren::Models;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class DeveloperPanel : public testing::Test {
protected:
    GameRun Game{GameRun::ThirtyDays()};

    void SetUp() override {
        Game.ReachScene("Main");
        OpenPanel();
    }
    void OpenPanel() {
        Game.Finger.Tap("_settingsButton");
        Game.World.Seconds(0.5);
        for (int i = 0; i < 13; ++i)
            Game.Finger.Tap("_headerButton");
        Game.World.Seconds(0.3);
    }
    // Sets the text of the row's field directly, then taps the button that lies under the same
    // row. The number is passed as text so that a test can also hand in what is no number.
    void Give(const std::string& what, const std::string& number) {
        Game.Finger.Find(what).Find<Engine::TextField>()->SetText(number);
        Game.Finger.Tap(what + "/_button");
        Game.World.Frames(2);
    }
    // Asks for the record anew at each call, so a count taken after a change comes from the
    // changed record.
    int Owned(CollectableType type) { return Game.Me()->Collectables.Safe(type); }
    Engine::Dropdown& DropdownOf(const char* name) { return *Game.Finger.Find(name).Get<Engine::Dropdown>(); }
};

TEST_F(DeveloperPanel, GivesAndTakesWholeNumbers) {
    SavePicture(Game.World.World(), "developer_buttons");
    const int coins = Owned(CollectableType::Soft);
    Give("_soft", "-50");
    EXPECT_EQ(Owned(CollectableType::Soft), coins - 50);
    // An empty text, a word, a fraction and a number with a tail: "1.5" must not count as 1, nor
    // "5 coins" as 5.
    for (const char* nothing : {"", "ten", "1.5", "5 coins"})
        Give("_soft", nothing);
    EXPECT_EQ(Owned(CollectableType::Soft), coins - 50);
    // Takes the whole first amount from what is left: (coins - 50) - coins = -50. A balance may go
    // below zero here.
    Give("_soft", std::to_string(-coins));
    EXPECT_EQ(Owned(CollectableType::Soft), -50);
    // If gems are held already, the sum has to stop at the largest int and not wrap round to a
    // negative number.
    Give("_hard", "2147483647");
    EXPECT_EQ(Owned(CollectableType::Hard), 2147483647);

    // Counted from the highest cups so far, so that even a player who holds none now gets past the
    // old mark and moves it.
    const int cups = Game.Me()->MaxCups + 100;
    Give("_cups", std::to_string(cups));
    EXPECT_EQ(Game.Me()->MaxCups, Owned(CollectableType::Cups));
    EXPECT_GE(Game.Me()->MaxCups, cups);
    const float skill = Game.Me()->Pilot->OffRoad;
    Give("_offRoad", "5");
    EXPECT_EQ(Game.Me()->Pilot->OffRoad, skill + 5.0f);
    Give("_cards", "2147483647");
    for (const Shared<Car>& car : Game.Me()->Cars)
        EXPECT_EQ(car->Count, 2147483647);
}

TEST_F(DeveloperPanel, UnlocksEveryCarAndKeepsItsSwitches) {
    Game.Finger.Tap("_unlockCarsButton");
    Game.World.Frames(2);
    const Shared<ParamsWrapper> params = ParamsOf(Game.Get<Lumo::IParamsService>());
    EXPECT_EQ(Game.Me()->Cars.size(), CarExtensions::LowestLevels(params->Cars->Levels).size());

    for (const char* toggle : {"_adsToggle", "_raceInfoToggle", "_performanceToggle", "_consoleToggle"})
        Game.Finger.Tap(toggle);
    // Only the purchase setting may follow. Ads are read below to show that they keep their
    // default.
    DropdownOf("_purchaseDropdown").SetIndex(2);
    Game.World.Seconds(0.6);
    SavePicture(Game.World.World(), "developer_switched");
    auto& developer = Game.Get<Tavren::Services::IDeveloperService>();
    EXPECT_FALSE(developer.AdsEnabled());
    EXPECT_TRUE(developer.RaceInfoEnabled());
    EXPECT_EQ(Game.Get<Lumo::ISettingsService>().Purchase(), Lumo::PurchaseType::Failure);
    EXPECT_EQ(Game.Get<Lumo::ISettingsService>().Ads(), Lumo::AdsType::Default);

    // Back out, and in once more.
    Game.Finger.Tap("_developBackButton");
    // The settings have to go, too, because OpenPanel starts with the button that opens them.
    Game.Finger.Tap("_closeButton");
    Game.World.Frames(2);
    OpenPanel();
    EXPECT_FALSE(Game.Finger.Find("_adsToggle").Get<Engine::Toggle>()->IsOn());
    EXPECT_EQ(DropdownOf("_purchaseDropdown").Index(), 2);
}

TEST_F(DeveloperPanel, ShowsHowARaceEndsAndStartsIt) {
    // Two buttons are called _raceButton, one in the list and one on the race page, so the path
    // names the parent as well.
    Game.Finger.Tap("_developButtons/_raceButton");
    Game.World.Seconds(0.3);
    SavePicture(Game.World.World(), "developer_race");
    Engine::Dropdown& tracks = DropdownOf("_tracksDropdown");
    tracks.SetIndex(1);
    Game.World.Frames(2);
    EXPECT_THAT(Game.Finger.Find("_detailsText").Get<Engine::Text>()->Content(), HasSubstr(tracks.Options().at(1)));
    Game.Finger.Tap("_developRace/_raceButton");
    Game.ReachScene("Core");
}

TEST_F(DeveloperPanel, OpensBoxesAndFillsFreeSlots) {
    // Neither slot has a box, but the first has a streak index, and that is enough for it not to
    // count as free.
    Game.World.Until(Game.Get<Lumo::IUserService>().UpdateAsync(
        Properties::Builder(Game.Me())
            .BoxSockets({Share(BoxSocket{.Id = "socket0", .StreakIndex = 1}), Share(BoxSocket{.Id = "socket1"})})
            .Build()));
    // Over a race that stands still, nothing may close the screen that lets it go on.
    Engine::Time::SetScale(0.0f);
    Game.Finger.Tap("_boxesButton");
    Game.World.Seconds(0.3);
    // WhyNot names what keeps a button from being tapped and is empty when nothing does.
    EXPECT_NE(Game.Finger.WhyNot("_openButton"), "");
    Game.Finger.Tap("_developBackButton");
    Game.Finger.Tap("_developButtons/_raceButton");
    Game.World.Seconds(0.3);
    EXPECT_NE(Game.Finger.WhyNot("_developRace/_raceButton"), "");
    Game.Finger.Tap("_developBackButton");
    // The scale belongs to the engine and not to this game, so it is put back before anything else
    // has to move.
    Engine::Time::SetScale(1.0f);

    Game.Finger.Tap("_boxesButton");
    Game.World.Seconds(0.3);
    SavePicture(Game.World.World(), "developer_boxes");
    Game.Finger.Tap("_addToSocketButton");
    Game.World.Frames(2);
    const Shared<Properties> filled = Game.Me();
    EXPECT_FALSE(filled->BoxSockets[0]->Box);
    EXPECT_TRUE(filled->BoxSockets[1]->Box);
    Game.Finger.Tap("_addToSocketButton");
    Game.World.Frames(2);
    EXPECT_EQ(Game.Me()->BoxSockets, filled->BoxSockets);

    // One that is only looked at.
    Game.Finger.Tap("_persistToggle");
    Game.Finger.Tap("_openButton");
    Game.World.Seconds(2.0);
    SavePicture(Game.World.World(), "developer_box_opening");
    auto& screens = Game.Get<Lumo::IUiService>();
    // Ends the test if no box has opened. Otherwise the loop would be skipped and the check for no
    // overlays would pass.
    ASSERT_EQ(screens.Overlays().size(), 1u);
    // Forty taps at most, so a screen that stays open fails the check below instead of holding the
    // test for good.
    for (int i = 0; i < 40 && !screens.Overlays().empty(); ++i) {
        Game.Finger.Tap(Engine::Vector2{560.0f, 300.0f});
        Game.World.Seconds(1.0);
    }
    EXPECT_THAT(screens.Overlays(), IsEmpty());
    EXPECT_EQ(Game.Me()->Cars, filled->Cars);
    EXPECT_EQ(Game.Me()->Collectables.Safe(CollectableType::Soft), filled->Collectables.Safe(CollectableType::Soft));
}

}
