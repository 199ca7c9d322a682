#include <gmock/gmock.h>

#include "engine/core/json.h"
#include "model/activity.h"
#include "model/box_result.h"
#include "model/progress.h"
#include "model/race.h"
#include "robot_player/robot_world.h"
#include "services/boxes/boxes_service.h"
#include "support/test_params.h"

using namespace Tavren::Models;
using namespace Tavren::Services;
using Engine::Duration;

namespace {

Shared<ParamsWrapper> BoxParams() {
    return ParamsWrapper::Builder(TestParams())
        .Boxes(Share(Engine::FromJson<BoxesWrapper>(R"({
            "boxes": [{"id": "silver", "type": "silver", "openTimeSeconds": 3600, "collectables": "soft:100:200, hard:0:0",
                       "stepsPool": "cards, cards, skill, bonus"},
                      {"id": "wooden", "type": "wooden", "openTimeSeconds": 60, "collectables": "soft:5:5"},
                      {"id": "mixed", "collectables": "soft:5:5, soft:0:0", "stepsPool": "two, skill, three, four, either"},
                      {"id": "cars", "stepsPool": "chosen"}],
            "pools": [{"id": "cards", "values": "common:2:4:1"}, {"id": "skill", "values": "icy:3:3:1"},
                      {"id": "bonus", "isReward": true, "values": "rainy:9:9:1"},
                      {"id": "two", "values": "fox:2:2:1"}, {"id": "three", "values": "fox:3:3:1"},
                      {"id": "four", "isReward": true, "values": "fox:4:4:1"},
                      {"id": "either", "values": "surface:7:7:1:choice"},
                      {"id": "chosen", "values": "common:6:6:1:choice"}],
            "dynamics": [{"boxId": "silver", "count": 2}, {"boxId": "forgotten", "count": 3}],
            "statics": [{"boxId": "wooden", "raceIndex": 1}, {"boxId": "null", "raceIndex": 2}],
            "converts": [{"convertType": "common", "hardValue": 2, "nonExistentHardValue": 10},
                         {"convertType": "rare", "hardValue": 6}]})")))
        .Build();
}

struct BoxesTest : testing::Test {
    Tavren::Robot::RobotWorld World{BoxParams()};
    IBoxesService& Boxes = World.Get<IBoxesService>();

    Shared<BoxResult> Roll(const char* id, int seed) {
        return World.Wait(Boxes.ApplyAsync(World.Wait(Boxes.FindAsync(id)), {.SeedIndex = seed}));
    }
    // Everything that the player has, and nothing else.
    std::string Holdings() {
        const Shared<Properties> player = World.Player();
        return Engine::ToJson(player->Collectables) + Engine::ToJson(player->Cars) + Engine::ToJson(*player->Pilot);
    }
    void Own(const std::map<std::string, int>& levels) {
        List<Car> cars;
        for (const auto& [id, level] : levels)
            cars.push_back(Car::Builder().Id(id).Level(level).SkinId("default").Count(1).Build());
        World.Save(Properties::Builder(World.Player()).Cars(cars));
    }
    void FinishRace(int number) {
        World.Save(Properties::Builder(World.Player()).RaceIndex(Share(RaceIndex{.Base = number})));
        World.Wait(Boxes.UpdateSocketsAsync());
    }
    int FilledSlots() {
        return int(std::ranges::count_if(World.Player()->BoxSockets, [](const auto& slot) { return !slot->Empty(); }));
    }
};

TEST_F(BoxesTest, TheSameSeedGivesTheSameBox) {
    const auto describe = [](const BoxResult& result) {
        std::string text = Engine::ToJson(result.Collectables);
        for (const auto& step : result.Steps)
            text += Engine::ToJson(step->Reward);
        return text;
    };
    std::set<std::string> different;
    for (int seed = 0; seed < 20; ++seed) {
        const std::string text = describe(*Roll("silver", seed));
        EXPECT_EQ(text, describe(*Roll("silver", seed)));
        different.insert(text);
    }
    EXPECT_GT(different.size(), 10u);
}

TEST_F(BoxesTest, TheBonusIsForACarThatCanGainALevel) {
    const auto bonus = [&] {
        const Shared<BoxResult> box = Roll("mixed", 1);
        // What isn't for sale stays as it was rolled.
        EXPECT_EQ(box->Steps[0]->Reward->Surface->Value, 3);
        EXPECT_EQ(box->Steps[1]->Reward->Car->Car->Id, "fox");
        if (box->Steps.size() == 3) return std::string("none");
        const CarRewardResult& car = *box->Steps[2]->Reward->Car;
        return car.Car->Id + ":" + std::to_string(car.UpdatedCount - car.PreviousCount);
    };
    Own({{"fox", 12}, {"badger", 1}});
    EXPECT_EQ(bonus(), "fox:4");
    Own({{"fox", 13}, {"badger", 1}, {"heron", 1}});
    EXPECT_EQ(bonus(), "badger:4");
    Own({{"fox", 13}, {"badger", 13}, {"heron", 1}});
    EXPECT_EQ(bonus(), "heron:1");  // a rarer one gets less
    Own({{"fox", 13}, {"badger", 13}});
    EXPECT_EQ(bonus(), "none");
}

// Each car once, and none at its top level as long as there is another.
TEST_F(BoxesTest, AChoiceIsBetweenCarsThatCanGainALevel) {
    const auto choices = [&] {
        std::set<std::string> cards;
        const Shared<BoxResult> box = Roll("cars", 1);
        for (const Shared<BoxRewardResult>& one : box->Steps.at(0)->Choices)
            cards.insert(one->Car->Car->Id + ":" + std::to_string(one->Car->UpdatedCount - one->Car->PreviousCount));
        return cards;
    };
    Own({{"fox", 12}, {"badger", 1}, {"heron", 1}});
    EXPECT_THAT(choices(), testing::ElementsAre("badger:6", "fox:6"));
    Own({{"fox", 13}, {"badger", 1}, {"heron", 1}});
    EXPECT_THAT(choices(), testing::ElementsAre("badger:6", "heron:2"));  // a rarer one gets less
    Own({{"fox", 13}, {"badger", 13}});
    EXPECT_THAT(choices(), testing::ElementsAre("badger:6", "fox:6"));
}

TEST_F(BoxesTest, PayWhatTheyShowAndTheBonusOnlyWhenItIsEarned) {
    const Shared<BoxResult> result = Roll("silver", 7);
    int cards = 0;
    for (const auto& step : result->Steps)
        if (step->Reward->Car) cards += step->Reward->Car->UpdatedCount - step->Reward->Car->PreviousCount;
    EXPECT_GE(cards, 4);
    for (const bool isEarned : {false, true}) {
        const Shared<Properties> before = World.Player();
        World.Wait(Boxes.PersistAsync(result, isEarned));
        const Shared<Properties> after = World.Player();
        EXPECT_EQ(after->Collectables.Safe(CollectableType::Soft) - before->Collectables.Safe(CollectableType::Soft),
                  result->Collectables.Safe(CollectableType::Soft));
        EXPECT_EQ(after->Pilot->Icy - before->Pilot->Icy, 3);
        EXPECT_EQ(after->Pilot->Rainy - before->Pilot->Rainy, isEarned ? 9 : 0);
        const auto count = [](const Properties& player) {
            int sum = 0;
            for (const Shared<Car>& car : player.Cars)
                sum += car->Count;
            return sum;
        };
        EXPECT_EQ(count(*after) - count(*before), cards);
    }
}

TEST_F(BoxesTest, CardsOfOneCarComeTogetherAndAChoicePaysWhatWasChosen) {
    const League league = [] {
        League generous;
        generous.SoftFactor = 1.5f;
        generous.CardsFactor = 2.0f;
        return generous;
    }();
    const Shared<Box> box = World.Wait(Boxes.FindAsync("mixed"));
    const Shared<BoxResult> result = World.Wait(Boxes.ApplyAsync(box, {.League = Share(league)}));
    EXPECT_EQ(result->Collectables.Safe(CollectableType::Soft), 7);
    ASSERT_EQ(result->Steps.size(), 4u);
    EXPECT_EQ(result->Steps[0]->Reward->Surface->Value, 3);
    const auto cards = [&](std::size_t step) {
        const CarRewardResult& car = *result->Steps[step]->Reward->Car;
        return car.UpdatedCount - car.PreviousCount;
    };
    EXPECT_EQ(cards(1), 10);
    EXPECT_EQ(cards(2), 8);  // the bonus stays apart

    const Shared<BoxRewardStepResult>& choice = result->Steps[3];
    ASSERT_EQ(choice->Choices.size(), 2u);
    EXPECT_FALSE(choice->Reward);
    EXPECT_NE(choice->Choices[0]->Type, choice->Choices[1]->Type);
    const auto skillGain = [&](const Shared<BoxResult>& paid) {
        const float before = PilotExtensions::BaseMetaScore(*World.Player()->Pilot);
        World.Wait(Boxes.PersistAsync(paid, false));
        return 4.0f * (PilotExtensions::BaseMetaScore(*World.Player()->Pilot) - before);
    };
    EXPECT_EQ(skillGain(result), 3.0f);
    const Shared<BoxRewardStepResult> chosen = World.Wait(Boxes.ChoiceAsync(choice, 1));
    EXPECT_EQ(chosen->Reward, choice->Choices[1]);
    EXPECT_EQ(skillGain(World.Wait(Boxes.ApplyChoiceAsync(result, chosen))), 10.0f);
}

TEST_F(BoxesTest, RacesFillSlotsAndTimersOpenThem) {
    FinishRace(1);  // has a box of its own
    EXPECT_EQ(FilledSlots(), 1);
    FinishRace(2);  // gives none
    for (const int race : {3, 4, 5}) {
        EXPECT_EQ(FilledSlots(), 1) << race;
        FinishRace(race);
    }
    ASSERT_EQ(FilledSlots(), 2);  // boxes that nobody knows any more are passed over
    // The other one of the deck is still to come.
    EXPECT_EQ(std::ranges::count(World.Player()->BoxRewards, "silver"), 1);

    const auto slot = [&](std::size_t index) { return World.Player()->BoxSockets[index]; };
    ASSERT_EQ(slot(1)->Box->Id, "silver");
    const Shared<BoxSocket> tapped = slot(1);
    World.Wait(Boxes.StartOpenAsync(tapped));
    World.Wait(Boxes.StartOpenAsync(tapped));
    EXPECT_EQ(World.Player()->Activities.size(), 1u);
    World.Wait(Boxes.AccelerateOpenAsync(slot(1)));
    EXPECT_NEAR((slot(1)->Activity->EndsAt - Engine::Clock::Now()).TotalMinutes(), 30, 0.1);
    World.Pass(Duration::FromMinutes(31));
    EXPECT_TRUE(World.Wait(Boxes.CompleteOpenAsync(slot(1))));
    EXPECT_TRUE(slot(1)->Empty());
    EXPECT_THAT(World.Player()->Activities, testing::IsEmpty());
}

// Also where a race has a box of its own, or none.
TEST_F(BoxesTest, SaysHowManyRacesBringTheNextBox) {
    const auto racesLeft = [&](int race) {
        World.Save(Properties::Builder(World.Player()).RaceIndex(Share(RaceIndex{.Base = race})));
        return World.Wait(Boxes.RacesUntilBoxAsync());
    };
    for (int race = 0; FilledSlots() < 4; ++race) {
        const int left = racesLeft(race);
        const int filled = FilledSlots();
        FinishRace(race);
        EXPECT_EQ(FilledSlots() > filled, left == 1) << race;
        if (left > 1) EXPECT_EQ(racesLeft(race + 1), left - 1) << race;
    }
}

TEST_F(BoxesTest, AnOutdatedCopyOfASlotChangesNothing) {
    FinishRace(1);
    const Shared<BoxSocket> old = World.Player()->BoxSockets[0];
    const auto changeAll = [&] {
        const Shared<Properties> before = World.Player();
        const std::string slots = Engine::ToJson(before->BoxSockets);
        World.Wait(Boxes.ViewAsync(old));
        World.Wait(Boxes.StartOpenAsync(old));
        EXPECT_FALSE(World.Wait(Boxes.CompleteOpenAsync(old)));
        const Shared<IActivity> timer = World.Wait(Boxes.AccelerateOpenAsync(
            BoxSocket::Builder(old).Activity(std::make_shared<Activity<BoxOpenRequest>>()).Build()));
        EXPECT_FALSE(timer);
        EXPECT_EQ(Engine::ToJson(World.Player()->BoxSockets), slots);
        EXPECT_EQ(World.Player()->Activities.size(), before->Activities.size());
    };
    EXPECT_TRUE(World.Wait(Boxes.CompleteOpenAsync(old)));
    changeAll();  // would bring the box back
    FinishRace(1);
    ASSERT_TRUE(World.Player()->BoxSockets[0]->Box);
    changeAll();  // would take the next one away
}

// The game may end at any moment between the opening of a box and the end of its result screen.
TEST_F(BoxesTest, AnInterruptedBoxIsPaidExactlyOnce) {
    FinishRace(1);
    const std::string socketId = World.Player()->BoxSockets[0]->Id;
    for (int i = 0; i < 2; ++i)  // when it was paid for, and when its screen came
        World.Wait(Boxes.SetPendingAsync("wooden", BoxSourceType::Socket, socketId));
    const int soft = World.Player()->Collectables.Safe(CollectableType::Soft);
    ASSERT_TRUE(World.Wait(Boxes.HasPendingAsync()));
    World.Wait(Boxes.PersistPendingAsync());
    EXPECT_EQ(World.Player()->Collectables.Safe(CollectableType::Soft), soft + 5);
    EXPECT_TRUE(World.Player()->BoxSockets[0]->Empty());
    const std::string holdings = Holdings();
    EXPECT_FALSE(World.Wait(Boxes.HasPendingAsync()));
    EXPECT_THROW(World.Wait(Boxes.PersistPendingAsync()), Engine::InvalidOperationException);
    EXPECT_EQ(Holdings(), holdings);
}

// From a race to the box's contents, with the game closed and opened again before any one of the steps.
TEST(Boxes, ABoxIsPaidOnceThroughItsWholeLife) {
    using Tavren::Robot::RobotWorld;
    constexpr int StepsCount = 7;
    constexpr int PaidFrom = 5;
    for (int closedBefore = 0; closedBefore <= StepsCount; ++closedBefore) {
        std::optional<RobotWorld> world(std::in_place, BoxParams());
        const int soft = world->Player()->Collectables.Safe(CollectableType::Soft);
        Shared<BoxResult> result;
        Shared<BoxSocket> opened;
        for (int step = 0; step < StepsCount; ++step) {
            if (step == closedBefore) {
                const std::string stored = Engine::ToJson(world->Player(), Engine::JsonProfile::Document);
                const Engine::DateTime later = world->Now() + Duration::FromMinutes(5);
                world.reset();
                world.emplace(BoxParams(), Engine::FromJson<Shared<Properties>>(stored, Engine::JsonProfile::Document),
                              later);
                // As the hub does when it opens.
                auto& boxes = world->Get<IBoxesService>();
                if (world->Wait(boxes.HasPendingAsync())) world->Wait(boxes.PersistPendingAsync());
                if (step >= PaidFrom) break;
            }
            auto& boxes = world->Get<IBoxesService>();
            const Shared<BoxSocket> slot = world->Player()->BoxSockets[0];
            switch (step) {
                case 0:
                    world->Save(Properties::Builder(world->Player()).RaceIndex(Share(RaceIndex{.Base = 1})));
                    break;
                case 1:
                    world->Wait(boxes.UpdateSocketsAsync());
                    break;
                case 2:
                    world->Wait(boxes.StartOpenAsync(slot));
                    break;
                case 3:
                    world->Pass(Duration::FromMinutes(2));
                    break;
                case 4:
                    opened = slot;
                    result = world->Wait(boxes.ApplyAsync(slot->Box));
                    world->Wait(boxes.SetPendingAsync(slot->Box->Id, BoxSourceType::Socket, slot->Id));
                    break;
                case PaidFrom:
                    world->Wait(boxes.PersistAsync(result, false));
                    world->Wait(boxes.ResetPendingAsync(opened->Box->Id, BoxSourceType::Socket, opened->Id));
                    break;
                default:  // behind the last screen
                    world->Wait(boxes.CompleteOpenAsync(opened));
                    break;
            }
        }
        EXPECT_EQ(world->Player()->Collectables.Safe(CollectableType::Soft), soft + 5)
            << "closed before step " << closedBefore;
        EXPECT_TRUE(world->Player()->BoxSockets[0]->Empty()) << "closed before step " << closedBefore;
        EXPECT_THAT(world->Player()->Activities, testing::IsEmpty());
    }
}

// Whichever of them ends first.
TEST_F(BoxesTest, AnOpeningTakesOutItsOwnBox) {
    World.Wait(Boxes.SetPendingAsync("below", BoxSourceType::Store, ""));
    World.Wait(Boxes.SetPendingAsync("above", BoxSourceType::Event, ""));
    World.Wait(Boxes.ResetPendingAsync("below", BoxSourceType::Store, ""));
    EXPECT_THAT(World.Player()->CoveredBoxes, testing::IsEmpty());
    ASSERT_TRUE(World.Player()->PendingBoxIndex);
    EXPECT_EQ(World.Player()->PendingBoxIndex->Id, "above");
    World.Wait(Boxes.ResetPendingAsync("above", BoxSourceType::Event, ""));
    EXPECT_FALSE(World.Player()->PendingBoxIndex);
}

TEST_F(BoxesTest, RewardsHaveAPrice) {
    const auto price = [&](const char* carId) {
        const auto car = Share(CarRewardResult{Car::Builder().Id(carId).Level(1).Build(), false, 0, 3});
        return World.Wait(Boxes.AsCollectableAsync(Share(BoxRewardResult{.Type = BoxRewardType::Car, .Car = car})))
            .Amount;
    };
    EXPECT_EQ(price("fox"), 6);
    EXPECT_EQ(price("badger"), 30);
}

}
