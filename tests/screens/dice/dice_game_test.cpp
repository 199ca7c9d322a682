/*
 * Plays the dice event in a whole game and holds the player's record against what the screens
 * show. SetUp puts a player with known flags into the hub; OpenAt sets the pilot on a cell, Choose
 * throws a number of the test's choice, and Reach waits for the screen that follows. A throw is
 * booked early while its show runs on, so several tests close the game or leave the board halfway
 * and expect the same belongings. Where the outcome hangs on free dice, the shared random numbers
 * are seeded first.
 */
#include <gmock/gmock.h>

#include "common/tabs_service.h"
#include "engine/core/json.h"
#include "engine/core/random.h"
#include "framework/user_service.h"
#include "screens/boxes/box_result_overlay.h"
#include "screens/dice/dice_cells.h"
#include "screens/dice/dice_game_overlay.h"
#include "screens/dice/dice_pilot_view.h"
#include "screens/dice/dice_pit_stop_overlay.h"
#include "screens/dice/dice_rewards_overlay.h"
#include "services/dice/dice_service.h"
#include "services/dice/dice_track.h"
#include "support/after_race.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Tavren::Models;
using namespace Tavren::Ui;

namespace {

// Puts all that a throw may change into one text, so that a single comparison finds a loss as well
// as a second payment, and a failure prints both sides in a readable form. The player must have a
// dice index.
std::string Belongings(GameRun& game) {
    const Properties& player = *game.Me();
    return Engine::ToJson(player.Collectables) + ", board " + std::to_string(player.DiceSeedIndex) + ", cell " +
           std::to_string(player.DiceIndex->CurrentPathIndex) + ", throw " +
           std::to_string(player.DiceIndex->RollCount);
}

// The board in the hub of a player of thirty days, whose dice event begins now. He has 48 flags.
struct DiceGame : testing::Test {
    // Optional, so that a test can end one run and begin another from the data which the first has
    // left.
    std::optional<GameRun> Game;

    void SetUp() override {
        Game.emplace(GameRun::ThirtyDays());
        Game->ReachScene("Main");
        // The event takes the id that the dice index already names, so the pilot's place belongs
        // to it. Flags grow by 48 less those held: with 30 held, 18 are added. The info screen is
        // marked as shown, else it would lie over the board.
        Save(Properties::Builder(Game->Me())
                 .EventsSocket(
                     Game->Event("luckyRide", {"simpledice:2"}).Id(Game->Me()->DiceIndex->DiceSocketId).Build())
                 .Collectables(Game->Me()
                                   ->Collectables.Increase(CollectableType::MagicDice, 4)
                                   .Increase(CollectableType::Flags, 48 - Held(CollectableType::Flags)))
                 .DiceInfoOverlayShown(true));
    }
    void Save(const Properties::Builder& player) {
        Game->World.Until(Game->Get<Lumo::IUserService>().UpdateAsync(player.Build()));
        Game->World.Seconds(0.2);
    }
    int Held(CollectableType type) { return Game->Me()->Collectables.Safe(type); }
    void Shoot(const char* name) { SavePicture(Game->World.World(), name); }
    void Open() {
        Game->Finger.Tap("_innerButton");
        Game->World.Seconds(0.5);
    }
    void OpenAt(int cell) {
        // The cell is written while the board is still closed, so the board finds the pilot there
        // when it opens. The rest of the dice index stays, apart from the flags value, which is
        // fixed at 4.
        Save(Properties::Builder(Game->Me())
                 .DiceIndex(
                     DiceIndex::Builder(Game->Me()->DiceIndex).CurrentPathIndex(cell).TotalFlagsTileValue(4).Build()));
        Open();
    }
    // Spends a magic die, whose number is picked by a button such as "one". No time passes after
    // the last tap, so that the caller decides how far into the move to look.
    void Choose(const char* number) {
        Game->Finger.Tap("_magicDiceButton");
        Game->World.Seconds(0.3);
        Game->Finger.Tap(number);
    }
    template <class TOverlay>
    void Reach() {
        // Waits for an overlay of that type, wherever it is, and then a second more for it to
        // settle before it is tapped.
        Game->World.RunUntil([] { return !Engine::FindEverywhere<TOverlay>().empty(); });
        Game->World.Seconds(1);
    }
};

TEST_F(DiceGame, ALapIsPaidOnceWhereverTheGameIsClosed) {
    OpenAt(31);
    Shoot("dice_board");
    const auto cells = Engine::FindEverywhere<DiceCellBase>();
    // The pilot must stand on the cell from the record as soon as the board is open, without
    // travelling there.
    const auto stop = std::ranges::find(cells, 31, &DiceCellBase::CellIndex);
    EXPECT_EQ(Engine::FindEverywhere<DicePilotView>().at(0)->Object().Position(), (*stop)->Position());
    const int keys = Held(CollectableType::Keys);
    std::vector<std::string> kept;
    Choose("one");
    Game->World.Seconds(0.1);
    // A tenth of a second into the move the record must already hold everything the throw wins.
    // The later checks compare with this text.
    const std::string won = Belongings(*Game);
    // Leave hands out what would be stored if the game closed now, while this run goes on. So one
    // throw gives two moments to start again from, about 0.1 and 1.3 seconds after the choice.
    kept.push_back(Game->Leave());
    Game->World.Seconds(0.5);
    Shoot("dice_wave");
    Game->World.Seconds(0.7);
    Shoot("dice_flags");
    kept.push_back(Game->Leave());
    Reach<DiceRewardsOverlay>();
    Shoot("dice_rewards");
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(2);
    // Watching the rewards to the end must add nothing: they only show what was booked before. The
    // lap brings 5 flags, 48 + 5 = 53, and 3 keys.
    EXPECT_EQ(Belongings(*Game), won);
    EXPECT_EQ(Held(CollectableType::Flags), 53);
    EXPECT_EQ(Held(CollectableType::Keys), keys + 3);
    for (const std::string& stored : kept) {
        GameRun::Options options = GameRun::ThirtyDays();
        options.Stored = stored;
        // The old run ends before the next one starts from the stored text. Neither copy may have
        // lost the prize or pay it again.
        Game.reset();
        Game.emplace(std::move(options));
        Game->ReachScene("Main");
        EXPECT_EQ(Belongings(*Game), won);
    }
}

// The events page calls to what is new, and each race ends there until the player has looked.
TEST_F(DiceGame, IsNotNewAnyMoreOnceItWasOpenedFromTheHub) {
    // Looks the event up at each call, since opening the board changes the record and an earlier
    // socket would still say it is new. SetUp has made sure that there is a match.
    const auto event = [this] {
        return *std::ranges::find(Game->Me()->EventsSockets, Game->Me()->DiceIndex->DiceSocketId,
                                  [](const auto& socket) { return socket->Id; });
    };
    Save(Properties::Builder(Game->Me()).EventsSocket(EventSocket::Builder(event()).Viewed(false).Build()));
    Open();
    EXPECT_TRUE(event()->Viewed);
}

// Two cells ahead a car waits, which takes the pilot over all that lies on its lane.
TEST_F(DiceGame, SaysOnlyWhatTheNextThrowCanWin) {
    const std::vector<int>& lane = DiceTrack::Instance().Cells[20].SubPath;
    const auto said = [] {
        // A cell counts only while its text can be seen. The amount itself must be filled in even
        // where it is faded out.
        std::vector<int> cells;
        for (const auto& cell : Engine::FindEverywhere<DiceCellCollectable>()) {
            const auto& amount = *cell->Object().Child("_root")->Child("_rewardText")->Get<Engine::Text>();
            EXPECT_NE(amount.Content(), "");
            if (amount.Alpha() > 0.0f) cells.push_back(cell->CellIndex);
        }
        return cells;
    };
    const auto expected = [&lane](std::vector<int> cells) {
        // The last cell of the lane is left out; the others join the cells of the main way, in
        // whatever order.
        cells.insert(cells.end(), lane.begin(), lane.end() - 1);
        return testing::UnorderedElementsAreArray(cells);
    };
    OpenAt(18);
    // From 18 a die reaches 19 to 24. Cell 20 is missing from the list because the car waits
    // there, and the car brings its lane into reach.
    EXPECT_THAT(said(), expected({19, 21, 22, 23, 24}));
    Choose("one");
    Reach<DiceRewardsOverlay>();
    // One cell on, at 19, the reach is 20 to 25. So 19 falls silent, 25 speaks up, and the lane
    // stays, as the car is still ahead.
    EXPECT_THAT(said(), expected({21, 22, 23, 24, 25}));
}

TEST_F(DiceGame, GoesOnAlongTheSidePathAfterItWasClosed) {
    OpenAt(0);
    Choose("one");
    Game->World.Seconds(0.7);
    Shoot("dice_direction");
    Game->World.Seconds(1);
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(0.5);
    Open();
    Choose("three");
    Game->World.Seconds(1.6);
    Shoot("dice_side_path");
    // Straight on, 0 + 1 + 3 would give 4. An index of 3 with an active path of 8 cells shows that
    // the throw was counted along the side path.
    EXPECT_EQ(Game->Me()->DiceIndex->CurrentPathIndex, 3);
    EXPECT_EQ(Game->Me()->DiceIndex->ActiveSubPath->size(), 8u);
}

TEST_F(DiceGame, GoesOnBehindAPitStop) {
    Engine::SharedRandom::Seed(2);
    // Up to twelve stops take a magic die each and the throw at the end one more, 13 in all. The 4
    // from SetUp wouldn't do.
    Save(Properties::Builder(Game->Me())
             .Collectables(Game->Me()->Collectables.Increase(CollectableType::MagicDice, 20)));
    int won = 0;
    for (int stop = 0; stop < 12 && won == 0; ++stop) {
        OpenAt(9);
        Choose("one");
        Reach<DicePitStopOverlay>();
        // Counted when the pit stop is already open, so that the difference is what the stop
        // itself has paid.
        const int before = Held(CollectableType::SimpleDice);
        while (!Engine::FindEverywhere<DicePitStopOverlay>().empty()) {
            // The button can't be tapped at every moment, so it is asked first. The loop ends when
            // the last throw has closed the screen.
            if (Game->Finger.WhyNot("_actionButton").empty()) Game->Finger.Tap("_actionButton");
            Game->World.Seconds(0.2);
        }
        won = Held(CollectableType::SimpleDice) - before;
        // The rewards screen follows only on a win. After a stop without one, this wait would be
        // in vain.
        if (won > 0) {
            Reach<DiceRewardsOverlay>();
            Game->Finger.Tap("_closeButton");
        }
        Game->World.Seconds(2);
        Game->Finger.Tap("_closeButton");
        Game->World.Seconds(0.5);
    }
    EXPECT_GT(won, 0);
    Open();
    Choose("two");
    Game->World.Seconds(2);
    // Cell 9 and one step led to the pit stop at 10, and two more make 12: the pilot goes on from
    // the stop.
    EXPECT_EQ(Game->Me()->DiceIndex->CurrentPathIndex, 12);
}

TEST_F(DiceGame, KeepsTheThrowsThatAreLeftInAPitStop) {
    OpenAt(9);
    Choose("one");
    Reach<DicePitStopOverlay>();
    const int throws = Game->Me()->DiceIndex->PitStopRolls;
    // With none left, the comparison after the restart would prove nothing.
    EXPECT_GT(throws, 0);
    GameRun::Options later = GameRun::ThirtyDays();
    later.Stored = Game->Leave();
    Game.reset();
    Game.emplace(std::move(later));
    Game->ReachScene("Main");
    Game->World.Seconds(1);
    Open();
    // No die is thrown here: opening the board has to lead back into the pit stop by itself.
    Reach<DicePitStopOverlay>();
    EXPECT_EQ(Game->Me()->DiceIndex->PitStopRolls, throws);
    while (!Engine::FindEverywhere<DicePitStopOverlay>().empty()) {
        if (Game->Finger.WhyNot("_actionButton").empty()) Game->Finger.Tap("_actionButton");
        Game->World.Seconds(0.2);
    }
    EXPECT_EQ(Game->Me()->DiceIndex->PitStopRolls, 0);
}

TEST_F(DiceGame, AMoveThatIsLeftForTheShopIsPaid) {
    OpenAt(3);
    const int before = Held(CollectableType::SimpleDice);
    const int rolls = Game->Me()->DiceIndex->RollCount;
    Choose("one");
    Game->World.Seconds(1.2);
    Shoot("dice_car");
    const std::string won = Belongings(*Game);
    // Another tab takes the board away in the middle of the move. What was won is in the record by
    // then and must neither shrink nor grow.
    Game->World.Until(Game->Get<Tavren::Services::ITabsService>().SelectAsync({.Type = TabType::Shop}));
    Game->World.Seconds(3);
    EXPECT_TRUE(Engine::FindEverywhere<DiceGameOverlay>().empty());
    EXPECT_EQ(Belongings(*Game), won);
    // The same in the middle of a throw.
    Game->Finger.Tap("hubTab");
    Game->World.Seconds(1);
    Open();
    Game->Finger.Tap("_actionButton");
    Game->World.Seconds(0.3);
    Shoot("dice_throw");
    Game->World.Until(Game->Get<Tavren::Services::ITabsService>().SelectAsync({.Type = TabType::Shop}));
    Game->World.Seconds(3);
    // The first throw took a magic die and only the second a simple one, but both count as throws:
    // one die less, two throws more.
    EXPECT_EQ(Held(CollectableType::SimpleDice), before - 1);
    EXPECT_EQ(Game->Me()->DiceIndex->RollCount, rolls + 2);
}

TEST_F(DiceGame, ABoxThatFlagsBringIsOpenedOnce) {
    // Brings the flags from 48 to 60. The 5 flags of the lap then carry them past the mark for a
    // box.
    Save(Properties::Builder(Game->Me())
             .Collectables(Game->Me()->Collectables.Increase(CollectableType::Flags, 60 - 48)));
    const int boxes = Game->Me()->BoxSerialNumber;
    OpenAt(31);
    Choose("one");
    Reach<BoxResultOverlay>();
    Shoot("dice_box");
    // When the box is shown it is no longer owed, and the serial number has moved by one. A
    // restart from here would find nothing left to open.
    EXPECT_TRUE(Game->Me()->OwedBoxes.empty());
    EXPECT_EQ(Game->Me()->BoxSerialNumber, boxes + 1);
}

TEST_F(DiceGame, WithoutDiceThePlayerIsToldWhereTheyAre) {
    // Takes both kinds of dice away and sets the last refresh to now, so that no new ones are due
    // during the test. The info screen counts as unseen and comes first.
    Save(Properties::Builder(Game->Me())
             .DiceInfoOverlayShown(false)
             .LastDiceRefreshAt(Engine::Clock::Now())
             .Collectables(Game->Me()->Collectables.Decrease(
                 {{CollectableType::SimpleDice, 99}, {CollectableType::MagicDice, 99}})));
    Open();
    Game->World.Seconds(0.5);
    Shoot("dice_info");
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(0.5);
    Game->Finger.Tap("_magicDiceButton");
    Game->World.Seconds(0.5);
    Shoot("dice_no_magic");
    EXPECT_NE(Game->Finger.WhyNot("three"), "");
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(0.5);
    Game->Finger.Tap("_actionButton");
    Game->World.Seconds(0.5);
    Shoot("dice_none");
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(0.5);
    Game->Finger.Tap("_fieldTransform/_button");
    Game->World.Seconds(0.1);
    Shoot("dice_hint");
}

TEST_F(DiceGame, ADoubleInThePitStopWinsTwiceItsFace) {
    Engine::SharedRandom::Seed(4);
    auto& screens = Game->Get<Lumo::IUiService>();
    int won = 0, face = 0;
    for (int stop = 0; stop < 12 && won == 0; ++stop) {
        const int before = Held(CollectableType::SimpleDice);
        const auto pitStop = Game->World.Until(screens.OpenOverlayAsync<DicePitStopOverlay>());
        // Runs at the moment the win is told, while the dice still lie as they fell. The top face
        // is the highest of the six, and one die is enough, as a double shows the same on both.
        pitStop->RewardListener().Subscribe([&](const List<DiceReward>& rewards) {
            won = rewards.at(0)->Collectable->Amount;
            float top = -1e6f;
            for (int number = 1; number <= 6; ++number) {
                const float height =
                    Engine::FindByName("_dice1View")->Child("face" + std::to_string(number))->Position().Y;
                // Has to come before the line that raises top, or no face would ever be higher.
                if (height > top) face = number;
                top = std::max(top, height);
            }
        });
        Game->World.Seconds(0.3);
        if (stop == 0) Shoot("dice_pit_stop");
        // The reference turns false when the overlay is gone, which ends a stop without a win.
        while (pitStop) {
            if (Game->Finger.WhyNot("_actionButton").empty()) Game->Finger.Tap("_actionButton");
            Game->World.Seconds(0.2);
            if (won > 0) break;
        }
        EXPECT_EQ(Held(CollectableType::SimpleDice), before + won);  // before the screen has closed
    }
    EXPECT_GT(face, 0);
    // A double three, for example, has face 3 and pays 6.
    EXPECT_EQ(won, 2 * face);
    Shoot("dice_double");
    EXPECT_EQ(Engine::Time::Scale(), 1.0f);
}

}
