/*
 * Tests the dice screens and the dice service on the game's real data, but in the small world of
 * HubWidgets instead of a whole game. There the user service can be told to fail, which shows what
 * a throw costs when it isn't saved. The other tests look at a move as a single change of the
 * record, at the cells of the rewards, and at the dice as bodies in the physics. The fixture adds
 * an event, an opener for the board and a short way to the player's amounts.
 */
#include <gmock/gmock.h>

#include "data_rules/game_data.h"
#include "engine/physics/physics.h"
#include "model/box_result.h"
#include "model/event.h"
#include "screens/dice/dice_game_overlay.h"
#include "screens/dice/dice_pit_stop_overlay.h"
#include "screens/dice/dice_rewards_overlay.h"
#include "screens/dice/dice_roll_layout_view.h"
#include "services/dice/dice_service.h"
#include "support/cells.h"
#include "support/hub_widgets.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;

namespace {

struct DiceScreens : HubWidgets {
    void SetUp() override {
        // The real data go in first, so that they are in place while the base class sets itself
        // up.
        Params.Params = Tavren::Data::ReadGameData("assets/params").Params;
        HubWidgets::SetUp();
    }
    Shared<EventSocket> Event() {
        return Share(EventSocket{.Id = "ride",
                                 .TemplateId = "luckyRide",
                                 .VisualType = VisualType::Dice,
                                 .CreatedAt = Engine::Clock::Now()});
    }
    Engine::Ref<DiceGameOverlay> Open() {
        return World->Until(Ui->OpenOverlayAsync<DiceGameOverlay>(Share(DiceGameContext{})));
    }
    int Held(CollectableType type) { return PlayerRecord()->Collectables.Safe(type); }
};

TEST_F(DiceScreens, WithoutAnEventTheBoardCloses) {
    const auto board = Open();
    World->Seconds(0.2);
    // The reference is false once its overlay is gone, so the board has closed without a tap.
    EXPECT_FALSE(board);
}

TEST_F(DiceScreens, AThrowThatCouldNotBeSavedCostsNothingAndLetsThePlayerTryAgain) {
    Save(Properties::Builder(PlayerRecord())
             .EventsSocket(Event())
             .DiceInfoOverlayShown(true)
             .Collectables({{CollectableType::SimpleDice, 9}}));
    const auto board = Open();
    Player finger(*World);
    User.IsBroken = true;
    // Announced before the tap, so that the message is awaited and doesn't count as a failure.
    World->ExpectError("The disk is full.");
    finger.Tap(board->SpinButton());
    World->Seconds(1);
    EXPECT_EQ(Held(CollectableType::SimpleDice), 9);
    User.IsBroken = false;
    // Two quick taps are one throw.
    finger.Tap(board->SpinButton());
    // The second tap comes with no wait in between. Only one die may go, 9 - 1 = 8, and one throw
    // be counted.
    finger.Tap(board->SpinButton());
    World->Seconds(1);
    EXPECT_EQ(Held(CollectableType::SimpleDice), 8);
    EXPECT_EQ(PlayerRecord()->DiceIndex->RollCount, 1);
}

TEST_F(DiceScreens, AMoveIsSavedInOneChange) {
    Save(Properties::Builder(PlayerRecord())
             .DiceIndex(Share(DiceIndex{.DiceSocketId = "ride", .CurrentPathIndex = 31}))
             .Collectables({{CollectableType::MagicDice, 1}, {CollectableType::Flags, 60}}));
    int changes = -1;  // the present record comes at once
    User.UpdateListener().Subscribe([&changes] { ++changes; });
    auto& service = Services.Container.Get<Tavren::Services::IDiceService>();
    EXPECT_TRUE(World->Until(service.MoveAsync(DiceType::Magic, 1, "ride")));
    // The count goes from -1 to 0 on subscribing and to 1 with the move. Die, flags, box and board
    // thus arrive together, and no half of a move can be stored.
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Held(CollectableType::Flags), 65);
    EXPECT_EQ(Held(CollectableType::MagicDice), 0);
    // From 60 flags to 65 a box is earned. It is only noted as owed here, since no screen is there
    // to open it.
    EXPECT_EQ(PlayerRecord()->OwedBoxes.at(0)->Id, "eventBox");
    EXPECT_EQ(PlayerRecord()->DiceSeedIndex, 1);
    // The only magic die is spent, so the move is refused, and a refusal saves nothing.
    EXPECT_FALSE(World->Until(service.MoveAsync(DiceType::Magic, 1, "ride")));
    EXPECT_EQ(changes, 1);
}

// One cell for each kind, which stays where it has come.
TEST_F(DiceScreens, RewardsComeOneAfterAnother) {
    List<DiceReward> rewards;
    // Six rewards of five kinds: the two of Soft share a cell.
    for (const CollectableType type : {CollectableType::Soft, CollectableType::Keys, CollectableType::Soft,
                                       CollectableType::Hard, CollectableType::Tickets, CollectableType::MagicDice})
        rewards.push_back(DiceReward::Builder().Collectable(Collectable{type, 2}).Build());
    // The base class has to be named, because the Open of this fixture hides the one with a type.
    ExpectCellsStand(*World, [&] { HubWidgets::Open<DiceRewardsOverlay>(Share(DiceRewardsContext{rewards})); });
    EXPECT_EQ(Engine::FindEverywhere<DiceRewardCellView>().size(), 5u);
    SavePicture(World->World(), "dice_rewards");
}

// What is thrown is what lies on top.
TEST_F(DiceScreens, TheDieShowsItsNumber) {
    SceneObject& die = Show("<Object template='dice/PhysicalDie'/>");
    for (int number = 1; number <= 6; ++number)
        for (int way = 0; way < 4; ++way) {
            // Each number can lie in four ways, turned about the upright axis or not, so 24
            // positions are tried.
            die.SetLocalAngles(DiceRollLayoutView::EndAngles(number, way));
            const SceneObject* face = die.Child("face" + std::to_string(number));
            // Measured from the middle of the die, so it doesn't matter where the die itself
            // stands.
            EXPECT_GT(face->Position().Y - die.Position().Y, 0.49f) << number << " " << way;
        }
}

TEST_F(DiceScreens, DiceThatNeverRestCountAsTheyLie) {
    const auto pitStop = World->Until(Ui->OpenOverlayAsync<DicePitStopOverlay>());
    auto& table = *pitStop->Object().Find<DicePitStopRollLayoutView>();
    const Engine::Vector3 gravity = Engine::Physics::Gravity();
    // Without gravity the dice float and can't come to rest, so only the time limit ends the
    // throw. Gravity is shared by the whole engine; it is kept above and put back below.
    Engine::Physics::SetGravity({});
    const double start = Engine::Time::Game();
    World->Until(table.RollDices());
    // Taken in game time, which is what the limit is measured in here, and not by the number of
    // frames.
    EXPECT_NEAR(Engine::Time::Game() - start, DicePitStopView::LongestThrow, 0.2);
    Engine::Physics::SetGravity(gravity);
    // Nor does a throw that is given up leave the game too fast.
    const Engine::Task<std::pair<int, int>> throwing = table.RollDices();
    World->Frames(3);
    World->Until(pitStop->CloseAsync());
    World->Frames(2);
    // Closing the screen after three frames must end the waiting task as canceled, and the game
    // must be back at its normal speed.
    EXPECT_EQ(throwing.Status(), Engine::TaskStatus::Canceled);
    EXPECT_EQ(Engine::Time::Scale(), 1.0f);
}

}
