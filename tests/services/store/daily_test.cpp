/*
 * Runs the daily deals in a simulated game and checks what they offer, when they are renewed and
 * what a purchase changes. The fixture puts its own table of deals into the game's parameters; the
 * tests then set the player's record with Save, let the service draw six deals, and read the
 * rewards or apply them. Drawn deals stay in the player's DailyIndex, so a test that needs a new
 * draw within the day has to clear that first.
 */
#include <gmock/gmock.h>

#include "engine/core/json.h"
#include "model/daily.h"
#include "model/find_by.h"
#include "services/boxes/boxes_service.h"
#include "services/store/daily_service.h"
#include "support/store_world.h"

namespace Tavren::Services {
namespace {

using enum CollectableType;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

// One deal in each list: coins, a box, cards of owned and of new cars; the last depends on the player's cups.
const char* const Deals = R"({
    "socket1": [{"value": "soft:100", "priceType": "none", "dropWeight": 1}],
    "socket2": [{"value": "box:keysBox", "priceType": "hard", "priceValue": 30, "dropWeight": 1}],
    "socket3": [{"value": "common:10", "priceType": "soft", "priceValue": 200, "dropWeight": 1}],
    "socket4": [{"value": "+common:4", "priceType": "soft", "priceValue": 300, "dropWeight": 1}],
    "socket5": [{"value": "+legendary:1", "priceType": "hard", "priceValue": 500, "dropWeight": 1}],
    "socket6": [{"value": "keys:1", "dropWeight": 1, "maxRequiredCups": 99},
                {"value": "keys:2", "dropWeight": 1, "minRequiredCups": 100, "maxRequiredCups": 200},
                {"value": "nonsense:1", "dropWeight": 100, "minRequiredCups": 300},
                {"value": "common:3", "dropWeight": 1000000, "minRequiredCups": 500},
                {"value": "keys:3", "dropWeight": 1, "minRequiredCups": 201}]})";

struct Daily : testing::Test {
    StoreWorld Game;

    // The table is in place before StartGame, so that the game starts with it. What the start
    // reports is dropped, because DealsAreBoughtOnce compares the complete list of events.
    Daily() {
        Game.Params = ParamsWrapper::Builder(Game.Params).Daily(Share(Engine::FromJson<DailyWrapper>(Deals))).Build();
        Game.StartGame();
        Game.Analytics.Events.clear();
    }
    IDailyService& Service() { return Game.Get<IDailyService>(); }
    // Listing is also what draws the deals when there are none yet or a day has passed, so this
    // can change the player's record.
    List<DailySocket> Deal() { return Game.World.Until(Service().ListAsync()); }
    Shared<Car> CarOf(const std::string& id) { return FindBy(Game.Player()->Cars, &Car::Id, id); }
};

TEST_F(Daily, DealsStayForADayAndFollowTheGarage) {
    EXPECT_THROW(Service().NextRefreshAt(), Engine::InvalidOperationException);
    const List<DailySocket> deals = Deal();
    ASSERT_THAT(deals, SizeIs(6));
    EXPECT_EQ(Service().NextRefreshAt(), Game.Player()->DailyIndex->UpdatedAt + Engine::Duration::FromDays(1));
    const CarRewardResult& owned = *deals[2]->Reward->CarReward;
    EXPECT_EQ(owned.Car->Id, "fox");
    EXPECT_TRUE(owned.Exists);
    // The deal's 10 cards on top of the 1 fox card in hand, though nothing is bought yet.
    EXPECT_EQ(owned.UpdatedCount, 11);
    const CarRewardResult& fresh = *deals[3]->Reward->CarReward;
    EXPECT_EQ(fresh.Car->Id, "badger");  // the other one that the league unlocks
    EXPECT_FALSE(fresh.Exists);

    // Won elsewhere meanwhile.
    Game.Save(Properties::Builder(Game.Player()).Car(Car::Builder().Id("badger").Level(1).Count(7).Build()));
    // The deals are still those of the first draw, but the reward is worked out again from the
    // cars of the moment: 7 badger cards and the deal's 4 make 11.
    const CarRewardResult won = *Deal()[3]->Reward->CarReward;
    EXPECT_TRUE(won.Exists);
    EXPECT_EQ(won.UpdatedCount, 11);

    const Engine::DateTime updatedAt = Game.Player()->DailyIndex->UpdatedAt;
    Game.World.MoveClock(Engine::Duration::FromHours(23.9));
    Deal();
    EXPECT_EQ(Game.Player()->DailyIndex->UpdatedAt, updatedAt);
    Game.World.MoveClock(Engine::Duration::FromHours(0.2));
    Deal();
    EXPECT_GT(Game.Player()->DailyIndex->UpdatedAt, updatedAt);
}

TEST_F(Daily, DealsDependOnTheHighestCups) {
    // The bounds include their own values: 99 cups still give 1 key, 100 and 200 both give 2, and
    // 201 gives 3. Clearing DailyIndex forces the new draw.
    for (const auto& [cups, keys] : {std::pair{0, 1}, {99, 1}, {100, 2}, {200, 2}, {201, 3}}) {
        Game.Save(Properties::Builder(Game.Player()).MaxCups(cups).DailyIndex(nullptr));
        EXPECT_EQ(Deal()[5]->Reward->Collectable->Amount, keys) << cups;
    }
}

TEST_F(Daily, DealsSellNoCarTwice) {
    // At 500 cups three entries compete for the last socket. The "nonsense" one has to be passed
    // over, and "common:3" could only be more cards of the fox, which the third socket sells
    // already. So the keys win with a weight of 1 against 1000000.
    Game.Save(Properties::Builder(Game.Player()).MaxCups(500));
    const List<DailySocket> deals = Deal();
    EXPECT_EQ(deals[2]->Reward->CarReward->Car->Id, "fox");
    EXPECT_EQ(deals[5]->Reward->Collectable->Amount, 3);
}

TEST_F(Daily, DealsSellNoCardsForACarAtItsTopLevel) {
    int top = 0;
    for (const Shared<CarLevel>& row : Game.Params->Cars->Levels)
        if (row->Id == "fox") top = std::max(top, row->Level);
    const auto carOf = [this](int foxLevel, int badgerLevel) {
        Game.Save(Properties::Builder(Game.Player())
                      .Cars({Car::Builder().Id("fox").Level(foxLevel).Build(),
                             Car::Builder().Id("badger").Level(badgerLevel).Build()})
                      .DailyIndex(nullptr));
        return Deal()[2]->Reward->CarReward->Car->Id;
    };
    // The draw is random, so a wrong car might not show in a single try.
    for (int roll = 0; roll < 10; ++roll) {
        EXPECT_EQ(carOf(top, 1), "badger");
        EXPECT_EQ(carOf(1, top), "fox");
    }
}

TEST_F(Daily, DealsAreBoughtOnce) {
    const List<DailySocket> deals = Deal();
    // The coins go from 1000 to 1100 with this free deal, to 900 with the fox's cards for 200, and
    // to 600 with the badger's for 300.
    Game.World.Until(Service().ApplyAsync(deals[0]));
    EXPECT_EQ(Game.Held(Soft), 1100);
    Game.World.Until(Service().ApplyAsync(deals[2]));
    EXPECT_EQ(Game.Held(Soft), 900);
    EXPECT_EQ(CarOf("fox")->Count, 11);
    EXPECT_THAT(Game.Player()->NewCars, IsEmpty());
    Game.World.Until(Service().ApplyAsync(deals[3]));
    EXPECT_EQ(CarOf("badger")->Count, 4);
    EXPECT_EQ(CarOf("badger")->Color, ColorType::Blue);
    EXPECT_THAT(Game.Player()->NewCars, ElementsAre("badger"));
    EXPECT_THAT(Game.Analytics.Events,
                ElementsAre(StartsWith("dm_Meta_resourceReceived"), StartsWith("dm_Meta_resourceSpent"),
                            StartsWith("dm_Meta_newCarReceived"), StartsWith("dm_Meta_resourceSpent")));
    // A second tap on the same.
    EXPECT_THROW(Game.World.Until(Service().ApplyAsync(deals[0])), Engine::InvalidOperationException);
    EXPECT_EQ(Game.Held(Soft), 600);
    EXPECT_TRUE(Deal()[0]->Acquired);
    EXPECT_FALSE(Deal()[1]->Acquired);
}

TEST_F(Daily, BoxesAreNotLostBeforeTheyAreOpened) {
    // The game is saved and ended right after the purchase. The save has to carry the box over,
    // and the next start has to open it: 3 keys, and nothing left pending.
    Game.World.Until(Service().ApplyAsync(Deal()[1]));
    EXPECT_EQ(Game.Held(Hard), 70);
    Game.EndGame(true);
    Game.StartGame();
    Game.World.Frames(5);
    EXPECT_EQ(Game.Held(Keys), 3);
    EXPECT_FALSE(Game.Get<IBoxesService>().HasPendingAsync().Result());
}

}
}
