/*
 * Sends player records from object to document text and back, and checks what survives, what is
 * filled in and what is refused. Stored and Load carry that round trip. Whole records are compared
 * as text and not member by member, which makes the filled player the measure: a member it leaves
 * unset could be lost without a failure. Where the exact input matters, the tests build a small
 * player or write the document by hand. They share no state and can run in any order.
 */
#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "engine/core/random.h"
#include "model/event.h"
#include "model/hunt.h"
#include "model/store.h"
#include "support/filled_player.h"

namespace Tavren::Models {
namespace {

using Engine::JsonProfile;

// Load has to use the same profile as this, because the tests compare texts written before and
// after a load.
std::string Stored(const Shared<Properties>& player) {
    return Engine::ToJson(player, JsonProfile::Document);
}
Shared<Properties> Load(std::string_view text) {
    return Engine::FromJson<Shared<Properties>>(text, JsonProfile::Document);
}

// The second comparison also sends the loaded record through the builder, so a stored member that
// the builder fails to copy shows up as a difference in the text.
TEST(PlayerRecord, EveryStoredMemberSurvives) {
    const std::string text = Stored(FilledPlayer());
    const Shared<Properties> loaded = Load(text);
    EXPECT_EQ(Stored(loaded), text);
    EXPECT_EQ(Stored(Properties::Builder(loaded).Build()), text);

    // What is derived from texts is there again.
    EXPECT_EQ(loaded->BoxSockets.at(0)->Box->Collectables.at(0).Min, 1);
    EXPECT_EQ(loaded->EventsSockets.at(0)->DynamicChain->at(0)->Reward->Collectable->Type, CollectableType::Hard);
    // The cast succeeds only if loading brought back the derived class and not just some object
    // with the common interface.
    EXPECT_TRUE(dynamic_cast<const UnlockableBox*>(loaded->Unlockables.at(3).get()));
}

// Players' devices hold these names.
TEST(PlayerRecord, StoredNamesStayAsTheyAre) {
    std::string names;
    // The expected names aren't in alphabetical order, so a moved member fails here just as a
    // renamed one does. Spelling counts to the letter, capitals included: raceIndex and
    // raceIndex.v2 are two separate members, and so are purchases and purchases.v2.
    const auto members = Engine::FromJson<Engine::Any>(Stored(FilledPlayer()));
    for (const auto& [name, value] : members.AsMap())
        names += name + " ";
    EXPECT_EQ(names,
              "$type collectables unlockables activities cars purchases.v2 adsIndices boxSockets eventsSockets "
              "eventsIndices eventsCounter newCars boxRewards raceIndex.v2 rateIndex pendingBoxIndex owedBoxes "
              "coveredBoxes diceIndex "
              "dailyIndex offersIndex RouletteIndex HuntIndex pilot selectedCarId boxSeedIndex diceSeedIndex "
              "tutorialStep maxCups lastUseNitro boxSerialNumber PilotUpgradeCount WinStreakCount nitroSelected "
              "eventsUnlocked entryOffersUnlocked fortuneWheelViewed pilotNameChanged amplitudeEnabled "
              "diceInfoOverlayDisabled sessionStartAt lastTicketsRefreshAt lastDiceRefreshAt huntSockets "
              "openedHuntBoxes purchases raceIndices raceIndex huntCompleted lastHuntsRefreshAt NextSpinAvailableAt "
              "rouletteSpinCount ");
}

TEST(PlayerRecord, UnsetDiffersFromZeroAndFalse) {
    const Shared<EventSocket> withoutGroup = EventSocket::Builder().Id("a").Build();
    const Shared<EventSocket> emptyGroup = EventSocket::Builder().Id("b").ActiveGroup("").Build();
    const Shared<Properties> player =
        Properties::Builder()
            .AmplitudeEnabled(false)
            .BoxSockets({BoxSocket::Builder().Seed(0).Build(), BoxSocket::Builder().Build()})
            .EventsSockets({withoutGroup, emptyGroup})
            .Collectables({{CollectableType::Soft, 0}})
            .Build();
    const Shared<Properties> loaded = Load(Stored(player));
    EXPECT_EQ(loaded->AmplitudeEnabled, false);
    // An empty optional isn't equal to 0, so this holds only if the zero itself was stored.
    EXPECT_EQ(loaded->BoxSockets.at(0)->Seed, 0);
    EXPECT_EQ(loaded->BoxSockets.at(1)->Seed, std::nullopt);
    EXPECT_EQ(loaded->EventsSockets.at(0)->ActiveGroup, std::nullopt);
    EXPECT_EQ(loaded->EventsSockets.at(1)->ActiveGroup, "");
    // An amount of zero keeps its entry in the bag.
    EXPECT_EQ(loaded->Collectables.Collectables().size(), 1);
    EXPECT_EQ(Load("{}")->AmplitudeEnabled, std::nullopt);
}

TEST(PlayerRecord, WhatIsMissingIsNew) {
    // Taken before the load, so that a time filled in while loading can't be earlier than this.
    const Engine::DateTime before = Engine::Clock::Now();
    // HuntIndex is there but has no refresh time, so defaults have to reach into nested records
    // too. The plain raceIndex goes to LegacyRaceIndex and leaves RaceIndex null.
    const Shared<Properties> old = Load(R"({"raceIndex":7,"HuntIndex":{"idolsCount":2}})");
    EXPECT_EQ(old->LegacyRaceIndex, 7);
    EXPECT_FALSE(old->RaceIndex);
    EXPECT_FALSE(old->Pilot);
    EXPECT_GE(old->LastDiceRefreshAt, before);
    EXPECT_GE(old->HuntIndex->RefreshAt, before);
    // Unlike the refresh times above, this one becomes the earliest possible time when it is
    // missing, not the present.
    EXPECT_EQ(old->LegacyNextSpinAvailableAt, Engine::DateTime::Min());
}

TEST(PlayerRecord, FlagsOfOneRunAreCarriedButNeverStored) {
    const Shared<Properties> warned =
        Properties::Builder().MetaScoreWarningDisabled(true).BoxLimitNoticeDisabled(true).Build();
    // A copy made by the builder keeps the flag; the trip through text is what resets it to false.
    EXPECT_TRUE(Properties::Builder(warned).MaxCups(5).Build()->MetaScoreWarningDisabled);
    EXPECT_FALSE(Load(Stored(warned))->MetaScoreWarningDisabled);
    EXPECT_FALSE(Load(Stored(warned))->BoxLimitNoticeDisabled);
}

TEST(PlayerRecord, OneCarForEachId) {
    const auto car = [](const char* id, int level) { return Car::Builder().Id(id).Level(level).Build(); };
    // A list of cars is taken as it is, duplicates included. A single Car then replaces whatever
    // has its id or is appended: fox1 owl1 fox2 becomes fox7 owl1 fox7, and elk3 goes to the end.
    // NewCar ignores an id that is already there, while both purchases of gems are kept.
    const Shared<Properties> player = Properties::Builder()
                                          .Cars({car("fox", 1), car("owl", 1), car("fox", 2)})
                                          .Car(car("fox", 7))
                                          .Car(car("elk", 3))
                                          .NewCar("elk")
                                          .NewCar("elk")
                                          .Purchase(Share(Lumo::Purchase{.ProductId = "gems"}))
                                          .Purchase(Share(Lumo::Purchase{.ProductId = "gems"}))
                                          .Build();
    std::string cars;
    for (const Shared<Car>& one : player->Cars)
        cars += one->Id + std::to_string(one->Level) + " ";
    EXPECT_EQ(cars, "fox7 owl1 fox7 elk3 ");
    EXPECT_EQ(player->NewCars, std::vector<std::string>{"elk"});
    EXPECT_EQ(player->Purchases.size(), 2);
}

TEST(PlayerRecord, BrokenDocumentsSayWhereAndWhy) {
    // The second text is how the error message must begin: the path to the bad value, in some
    // cases followed by the reason. 3000000000 is more than a signed 32-bit number can hold, which
    // ends at 2147483647. For gold:5 the path stops at the box, not at its collectables.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"cars":[{"level":"five"}]})", "cars[0].level"},
        {R"({"cars":{}})", "cars: {} is not a list"},
        {R"({"maxCups":3000000000})", "maxCups"},
        {R"({"collectables":{"collectables":{"Gold":{"amount":5}}}})", "collectables.collectables.Gold"},
        {R"({"unlockables":[{"researchId":"r1"}]})", "unlockables[0]: an object without a type tag"},
        {R"({"unlockables":[{"$type":"System.Process, System"}]})", "unlockables[0]"},
        {R"({"unlockables":[{"$type":"Tavren.Models.Engine.Car, Tavren.Models"}]})", "unlockables[0]: a Car"},
        {R"({"boxSockets":[{"box":{"collectables":"gold:5"}}]})", "boxSockets[0].box: 'gold'"},
        {R"({"eventsSockets":[{"dynamicChain":[{"indexedId":"cup"}]}]})", "eventsSockets[0].dynamicChain[0]: 'cup'"},
        {R"({"sessionStartAt":"yesterday"})", "sessionStartAt"},
        {R"({"maxCups":5)", "The text is not JSON"},
    };
    for (const auto& [text, place] : cases) {
        try {
            Load(text);
            // Without this, a document that loads without complaint would pass as if it had been
            // refused.
            ADD_FAILURE() << text << " was read";
        } catch (const Engine::FormatException& error) {
            EXPECT_TRUE(error.Message().starts_with(place)) << error.Message();
        }
    }
}

// A disk may do anything to a document. It is then a player or an error, and a player can be stored again.
TEST(PlayerRecord, NoDamageIsMoreThanAnError) {
    const std::string whole = Stored(FilledPlayer());
    // The fixed seed repeats the same damage in each run, so a failure can be reproduced.
    Engine::Random random(7);
    int players = 0;
    for (int i = 0; i < 400; ++i) {
        std::string text = whole;
        const std::size_t at = std::size_t(random.Below(int(text.size())));
        // One text in four is cut short, one in four loses a run of characters, and the other two
        // get a single character replaced, mostly by JSON punctuation. The erased run may reach
        // past the end, where erase simply stops.
        if (i % 4 == 0)
            text.resize(at);
        else if (i % 4 == 1)
            text.erase(at, std::size_t(random.Below(200)));
        else
            text[at] = R"(0-"{}[],:x)"[random.Below(10)];
        try {
            // A player counts only when both loading and storing succeed. Anything thrown that
            // isn't an Engine::Error escapes the catch and fails the test.
            Stored(Load(text));
            ++players;
        } catch (const Engine::Error&) {
        }
    }
    // Both outcomes have to occur often. Otherwise a loader that refuses everything, or damage
    // that never hurts, would pass.
    EXPECT_GT(players, 50);
    EXPECT_LT(players, 350);
}

}
}
