/*
 * Plays the hunt through its overlays in a whole game: tapping a tile pays a key, then come the
 * idol's choice, the rewards and the next step. The fixture's helpers write the player's record
 * directly to set the scene, and the tests then tap as a player would. Several tests keep what the
 * game stores at some moment and begin a new game from it, to show that a box is neither lost nor
 * paid twice.
 */
#include <gmock/gmock.h>

#include "common/tabs_service.h"
#include "engine/core/json.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/event.h"
#include "model/params.h"
#include "model/pilot.h"
#include "model/player.h"
#include "screens/boxes/box_result_overlay.h"
#include "screens/buying/shop_keys_offer_overlay.h"
#include "screens/buying/shop_section_cell.h"
#include "screens/dice/dice_game_overlay.h"
#include "screens/hunts/hunt_choice_overlay.h"
#include "screens/hunts/hunt_idol_overlay.h"
#include "screens/hunts/hunt_info_overlay.h"
#include "screens/hunts/hunt_rewards_overlay.h"
#include "screens/parts/reward_cells.h"
#include "support/cells.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Tavren::Models;
using namespace Tavren::Ui;

namespace {

// All that a box can give.
std::string Belongings(GameRun& game) {
    // The seed index goes up by one with each box, so two boxes that happen to give the same still
    // leave different texts. Keys are part of the collectables, so a key taken twice shows up too.
    const Properties& player = *game.Me();
    return Engine::ToJson(player.Collectables) + Engine::ToJson(player.Cars) + Engine::ToJson(player.Pilot) +
           std::to_string(player.BoxSeedIndex);
}

// The hunt of a player of thirty days, who has come to its last step.
struct HuntScreens : testing::Test {
    std::optional<GameRun> Game;

    void SetUp() override { Begin(GameRun::ThirtyDays()); }
    void Begin(GameRun::Options options) {
        // The old game goes before the next one is built. Whoever wants to go on from its state
        // must have taken it with Leave() before calling Begin.
        Game.reset();
        Game.emplace(std::move(options));
        Game->ReachScene("Main");
    }
    void Save(const Properties::Builder& player) {
        Game->World.Until(Game->Get<Lumo::IUserService>().UpdateAsync(player.Build()));
    }
    void GiveKeys(int keys) {
        // Takes away whatever keys there are before adding, so the player ends up with exactly
        // this number. After GiveKeys(3) one opened box leaves 2.
        CompositeCollectable held = Game->Me()->Collectables.Decrease({{CollectableType::Keys, 999}});
        Save(Properties::Builder(Game->Me()).Collectables(held.Increase(CollectableType::Keys, keys)));
    }
    void Open() {
        Game->World.Until(Game->Get<Lumo::IUiService>().OpenOverlayAsync<HuntIdolOverlay>());
        Game->World.Seconds(0.5);
    }
    // A new step, as if so many had been won.
    void Step(int won) {
        // The finished flag makes the next Open() begin a fresh step, and the count of idols
        // decides which: 0 to 3 give the four step types in order. Step() alone therefore doesn't
        // change the tiles yet.
        Save(Properties::Builder(Game->Me())
                 .HuntIndex(HuntIndex::Builder(Hunt()).IdolsCount(won).StepCompleted(true).Build()));
    }
    Shared<HuntIndex> Hunt() { return Game->Me()->HuntIndex; }
    int Keys() { return Game->Me()->Collectables.Safe(CollectableType::Keys); }
    // The tile of a box that holds the idol, or doesn't.
    std::string Tile(bool isIdol) {
        // Opened sockets are passed over, so the answer changes as the hunt goes on; ask again
        // before each tap. The fourth socket gives "s3". The text is empty if no closed box fits.
        for (std::size_t i = 0; i < Hunt()->Sockets.size(); ++i) {
            const HuntSocket& socket = *Hunt()->Sockets[i];
            if ((socket.Result->Box->Id == Hunt()->IdolBoxKey) == isIdol &&
                !HuntExtensions::IsOpened(*Hunt(), socket.Id))
                return "s" + std::to_string(i);
        }
        return "";
    }
    void Shoot(const std::string& name) { SavePicture(Game->World.World(), name); }
    template <class TOverlay>
    void Reach() {
        // Waits for the overlay to exist and then one second more, so that it can be tapped or
        // pictured. The type can't be deduced and has to be named at the call.
        Game->World.RunUntil([] { return !Engine::FindEverywhere<TOverlay>().empty(); });
        Game->World.Seconds(1);
    }
};

TEST_F(HuntScreens, EverySceneryHasItsBoxes) {
    for (int won = 0; won < 4; ++won) {
        Step(won);
        Open();
        Shoot("hunt_step_" + std::to_string(won));
        // The step's type has the same number as the idols won so far.
        EXPECT_EQ(int(Hunt()->Type), won);
        Game->Finger.Tap("_closeButton");
        Game->World.Seconds(0.5);
    }
    // The hunter's own box, above them.
    Open();
    Game->Finger.Tap("_boxButton");
    Game->World.Seconds(0.5);
    EXPECT_EQ(Game->Screens().back(), "BoxInfoOverlay");
}

// The keys, the box and the idol's step are settled once, wherever the game ends.
TEST_F(HuntScreens, ABoxIsPaidOnceWhereverTheGameEnds) {
    GiveKeys(3);
    Step(0);
    Open();
    const std::string before = Belongings(*Game);
    // The box with the idol is tapped, as it is the one that leads to a choice and completes the
    // step. The key is gone at once, before anything has been shown.
    Game->Finger.Tap(Tile(true));
    EXPECT_EQ(Keys(), 2);
    // Leave() hands back what would be stored now, and this game plays on. Four such moments are
    // kept: right after the tap, during the shaking, at the choice, and with the rewards open.
    std::vector<std::string> kept{Game->Leave()};
    Game->World.Seconds(0.4);
    Shoot("hunt_shakes");
    kept.push_back(Game->Leave());
    Game->World.Seconds(1.1);
    Shoot("hunt_bursts");
    Reach<HuntChoiceOverlay>();
    Shoot("hunt_choice");
    kept.push_back(Game->Leave());
    Game->Finger.Tap("item0");
    // The wait for the rewards is handed over as a callback, so the cells can be watched while the
    // overlay appears.
    ExpectCellsStand(Game->World, [this] { Reach<HuntRewardsOverlay>(); });
    Game->World.Seconds(1);
    Shoot("hunt_rewards");
    // Skill of the box, and what was chosen.
    EXPECT_EQ(Engine::FindEverywhere<PilotMetaScoreRewardCellBehaviour>().size(), 2u);
    // Taken while the rewards are still open. Closing them must add nothing, and each game begun
    // from a kept state must reach the same.
    const std::string won = Belongings(*Game);
    EXPECT_NE(won, before);
    // The step is finished but not yet replaced; the next type appears only after the rewards are
    // closed.
    EXPECT_TRUE(Hunt()->StepCompleted);
    kept.push_back(Game->Leave());
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(1);
    EXPECT_EQ(Belongings(*Game), won);
    EXPECT_EQ(Hunt()->Type, HuntStepType::Sand);
    Shoot("hunt_next_step");

    // All four were kept before the rewards were closed, so each new game must find the step
    // finished and not the next one begun. That holds even for the states stored before the choice
    // was made.
    for (const std::string& stored : kept) {
        GameRun::Options options = GameRun::ThirtyDays();
        options.Stored = stored;
        Begin(std::move(options));
        Game->World.Seconds(1);
        EXPECT_EQ(Belongings(*Game), won);
        EXPECT_TRUE(Hunt()->StepCompleted);
    }
}

TEST_F(HuntScreens, WithoutKeysTheyAreOffered) {
    // This replaces the whole collection, so no keys are left and there are gems enough to buy
    // some by accident.
    Save(Properties::Builder(Game->Me()).Collectables({{CollectableType::Hard, 1000}}));
    Open();
    const Shared<HuntIndex> before = Hunt();
    Game->Finger.Tap(Tile(false));
    Reach<ShopKeysOfferOverlay>();
    EXPECT_EQ(Hunt(), before);
    Game->World.Seconds(0.5);
    // The place of the offer's cell is remembered while it can be seen, so that it can be tapped
    // blindly the next time.
    const Engine::Vector2 price = Engine::Screen::PositionOf(Engine::FindEverywhere<ShopSectionCell>().at(0)->Object());
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(0.5);

    // The second tap comes before the offer can be read.
    const int gems = Game->Me()->Collectables.Safe(CollectableType::Hard);
    Game->Finger.Tap(Tile(false));
    // No time is given between these taps and the one on the tile. An impatient player who goes on
    // tapping must not buy keys with his gems.
    for (int tap = 0; tap < 4; ++tap)
        Game->Finger.Tap(price);
    Game->World.Seconds(1);
    EXPECT_EQ(Game->Me()->Collectables.Safe(CollectableType::Hard), gems);
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(0.5);
    Game->Finger.Tap("_infoButton");
    Game->World.Seconds(0.5);
    Shoot("hunt_info");
}

// Whoever looks for keys there comes back to the hunt, or gets to the shop.
TEST_F(HuntScreens, TheWayToTheDiceBoardAndOnToTheShop) {
    const List<Chain> races{Chain::Create(
        {.IndexedId = "dice:0", .RewardValue = "simpledice:2", .TrackId = "greenValleyDay", .RivalsCount = 5})};
    // The record is copied, changed and saved whole; the game's own one is not touched.
    Properties player = *Game->Me();
    player.DiceInfoOverlayDisabled = true;
    player.EventsSockets = {EventSocket::Builder()
                                .Id("dice")
                                .TemplateId("luckyRide")
                                .VisualType(VisualType::Dice)
                                .Viewed(true)
                                .CreatedAt(Engine::Clock::Now())
                                .DynamicChain(races)
                                .Build()};
    Save(Properties::Builder(Share(player)));
    Open();
    // The order matters: the first button leads back to the hunt, from where the info can be
    // opened again. The shop button closes everything, so it has to come last.
    for (const char* button : {"_closeButton", "_shopButton"}) {
        Game->Finger.Tap("_infoButton");
        Game->World.Seconds(0.5);
        Shoot("hunt_info_dice");
        Game->Finger.Tap("_diceGameButtonView");
        Reach<DiceGameOverlay>();
        // The hunt, its info and the dice board lie on one another.
        EXPECT_EQ(Game->Get<Lumo::IUiService>().Overlays().size(), 3u);
        Game->Finger.Tap(button);
        Game->World.Seconds(1);
        const bool isInShop = Game->Get<Tavren::Services::ITabsService>().CurrentTab() == TabType::Shop;
        EXPECT_EQ(isInShop, std::string_view(button) == "_shopButton");
        EXPECT_EQ(Game->Get<Lumo::IUiService>().Overlays().size(), isInShop ? 0u : 1u);
    }
}

// The step's time runs out while the box shakes: the next one begins when its rewards have been seen.
TEST_F(HuntScreens, ABoxThatIsTappedInTheLastSecondIsWon) {
    GiveKeys(1);
    Step(0);
    Open();
    const int duration = ParamsOf(Game->Get<Lumo::IParamsService>())->Hunts->Settings->EventDuration;
    // Puts the beginning back so far that half a second of the step is left: enough for the tap,
    // but not for the shaking and the rewards.
    const Engine::DateTime begin = Engine::Clock::Now() - Engine::Duration::FromSeconds(duration - 0.5);
    Save(Properties::Builder(Game->Me()).HuntIndex(HuntIndex::Builder(Hunt()).RefreshAt(begin).Build()));
    const Shared<HuntIndex> old = Hunt();
    const int paid = Game->Me()->BoxSeedIndex;
    Game->Finger.Tap(Tile(false));
    Reach<HuntRewardsOverlay>();
    EXPECT_EQ(Hunt()->RefreshAt, old->RefreshAt);
    // Exactly one box was paid, although the step ended before it had opened.
    EXPECT_EQ(Game->Me()->BoxSeedIndex, paid + 1);
    Game->World.Seconds(1);
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(0.5);
    EXPECT_GT(Hunt()->RefreshAt, old->RefreshAt);
    EXPECT_EQ(Hunt()->IdolsCount, 0);
    EXPECT_TRUE(Hunt()->OpenedBoxKeys.empty());
}

// The computer sleeps meanwhile: the game's own time stands still.
TEST_F(HuntScreens, ABoxOfAStepThatIsOverCostsNoKey) {
    GiveKeys(1);
    Step(0);
    Open();
    const Engine::DateTime begin = Hunt()->RefreshAt;
    const int duration = ParamsOf(Game->Get<Lumo::IParamsService>())->Hunts->Settings->EventDuration;
    // Only the clock jumps and no frame runs, so the overlay still shows the old tiles when the
    // next tap comes.
    Game->World.MoveClock(Engine::Duration::FromSeconds(duration + 1));
    Game->Finger.Tap(Tile(false));
    Game->World.Seconds(0.3);
    EXPECT_EQ(Keys(), 1);
    const Engine::DateTime next = Hunt()->RefreshAt;
    EXPECT_GT(next, begin);
    // The second step runs out without a tap. The open overlay has to notice by itself and begin
    // another.
    Game->World.MoveClock(Engine::Duration::FromSeconds(duration + 1));
    Game->World.Seconds(1.5);
    EXPECT_GT(Hunt()->RefreshAt, next);
}

TEST_F(HuntScreens, TheLastIdolOpensTheHuntersBoxOnce) {
    GiveKeys(1);
    // With three idols won this is the fourth step, the last one, and its idol completes the hunt.
    Step(3);
    Open();
    Game->Finger.Tap(Tile(true));
    Reach<HuntChoiceOverlay>();
    Game->Finger.Tap("item1");
    Reach<HuntRewardsOverlay>();
    Game->World.Seconds(1);
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(1);
    Shoot("hunt_won");
    EXPECT_TRUE(Hunt()->Completed);
    const int paid = Game->Me()->BoxSeedIndex;
    // Both clicks go straight to the button with no frame between them, so the second can't be
    // stopped by an overlay lying above. Only one result may open.
    Game->Finger.Find("_specialBoxButton").Get<Engine::Button>()->Click();
    Game->Finger.Find("_specialBoxButton").Get<Engine::Button>()->Click();
    const std::string kept = Game->Leave();
    Game->World.Seconds(3);
    Shoot("hunt_special_box");
    EXPECT_EQ(Engine::FindEverywhere<BoxResultOverlay>().size(), 1u);

    GameRun::Options options = GameRun::ThirtyDays();
    options.Stored = kept;
    Begin(std::move(options));
    Game->World.Seconds(2);
    // The state was kept before the box was shown. The new game must give it out once, owe nothing
    // more and begin a new hunt.
    EXPECT_EQ(Game->Me()->BoxSeedIndex, paid + 1);
    EXPECT_TRUE(Game->Me()->OwedBoxes.empty());
    EXPECT_FALSE(Hunt()->Completed);
}

// The other kind of hunt: every box counts, and the panel tells what is left.
TEST_F(HuntScreens, AHuntForKeysIsWonWithItsLastBox) {
    const Shared<HuntSettings> settings = ParamsOf(Game->Get<Lumo::IParamsService>())->Hunts->Settings;
    // The kind of hunt is read from the game's params, so it is changed in place before the step
    // begins and the overlay opens.
    const_cast<HuntSettings&>(*settings).Type = HuntType::Keys;
    GiveKeys(settings->KeysTargetCount);
    Step(0);
    Game->World.Until(Game->Get<Lumo::IUiService>().OpenOverlayAsync<HuntOverlay>());
    Game->World.Seconds(0.5);
    Shoot("hunt_keys");
    // One key for each box, and the hunt must still be unfinished before every tap. With a target
    // of n it may only be completed by the n-th box.
    for (int i = 0; i < settings->KeysTargetCount; ++i) {
        EXPECT_FALSE(Hunt()->Completed);
        Game->Finger.Tap("s" + std::to_string(i));
        Reach<HuntRewardsOverlay>();
        Game->World.Seconds(0.5);
        Game->Finger.Tap("_closeButton");
        Game->World.Seconds(0.5);
        if (i == 2) Shoot("hunt_keys_3");
    }
    EXPECT_TRUE(Hunt()->Completed);
    EXPECT_TRUE(Game->Finger.Find("_specialBoxButton").IsActive());
}

}
