/*
 * Runs whole races through the race service inside a test world and checks what comes out: who
 * drives, at which place, under which name and for which prize. Most tests follow one path, in
 * which a race base and options go into a simulation and come back as a result whose subjects
 * stand in order of finish. Two tests pass such a result on, to be priced again or saved to the
 * player. The player kept in the world is part of the input, so a test that needs a certain one
 * sets him before it simulates.
 */
#include <gtest/gtest.h>

#include <regex>
#include <set>

#include "engine/core/json.h"
#include "engine/core/text.h"
#include "model/event.h"
#include "services/race/meta_pool.h"
#include "support/race_check.h"
#include "support/test_world.h"

namespace Tavren::Services {
namespace {

// Everything but the ids that are made anew for each car.
std::string WithoutIds(const RaceResult& result) {
    // The pattern knows only lowercase hexadecimal in groups of 8, 4, 4, 4 and 12. An id written
    // otherwise would stay in the text and make equal races look different.
    return std::regex_replace(Engine::ToJson(result),
                              std::regex("[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}"), "id");
}

Shared<EventContext> EventWith(Chain chain) {
    return Share(EventContext{.Socket = EventSocket::Builder().Id("event").Build(), .Chain = Share(std::move(chain))});
}

TEST(RaceService, NumberOfCarsAndGridPlace) {
    RaceWorld world;
    const auto event = [&world](int rivalsCount) {
        RaceBase raceBase = *world.Base();
        Chain chain;
        chain.Id = "cup";
        chain.RivalsCount = rivalsCount;
        chain.BaseMetaScore = 40;
        chain.RequiredCarLevel = 1;
        chain.GradientFactor = 1.0f;
        chain.MinMetaScoreDeviation = -60;
        chain.MaxMetaScoreDeviation = 60;
        raceBase.EventContext = EventWith(std::move(chain));
        return Share(std::move(raceBase));
    };
    struct Case {
        Shared<RaceBase> Base;
        RaceOptions Options;
        int Cars;
        int StartPlace;
        bool Duel;
    };
    // Cars counts the player too. Without options he starts last of 6; a start place of 9 is
    // brought down to 6 and one of 0 up to 1. A duel cuts the 3 rivals asked for to 1. An event's
    // own number beats the option: event(1) with 3 asked for still gives 2 cars, and that makes a
    // duel unless the option says no.
    const Case cases[] = {
        {world.Base(), {}, 6, 6, false},
        {world.Base(), {.OptionalPlayerStartPlace = 9}, 6, 6, false},
        {world.Base(), {.OptionalPlayerStartPlace = 0}, 6, 1, false},
        {world.Base(), {.OptionalRivalsCount = 0}, 1, 1, false},
        {world.Base(), {.OptionalRivalsCount = 3, .OptionalDuel = true}, 2, 2, true},
        {event(1), {.OptionalRivalsCount = 3}, 2, 2, true},
        {event(1), {.OptionalDuel = false}, 2, 2, false},
        {event(4), {}, 5, 5, false},
    };
    for (const Case& test : cases) {
        const Shared<RaceResult> result = world.Simulate(test.Base, test.Options);
        // RaceProblem takes the number of rivals, hence one less than the cars, and an empty text
        // means that it found nothing wrong.
        EXPECT_EQ(RaceProblem(*result, test.Cars - 1), "");
        EXPECT_EQ(result->Race->PlayerStartPlace, test.StartPlace);
        EXPECT_EQ(result->Race->Duel, test.Duel);
    }
    EXPECT_THROW(world.Simulate(world.Base(), {.OptionalRivalsCount = -2}), Engine::ArgumentException);
}

TEST(RaceService, TheSamePlayerGetsTheSameRace) {
    RaceWorld world;
    int legendaryWinners = 0;
    std::string previous;
    for (int counter = 0; counter < 29; ++counter) {
        // Enough cups for a legendary winner, whose choice must hold, too.
        world.User.Set(Properties::Builder()
                           .RaceIndex(Share(RaceIndex{.Base = counter, .Tracks = {{"amberCanyonDay", 4}}}))
                           .Collectables({{CollectableType::Cups, 5000}})
                           .Build());
        const Shared<RaceBase> raceBase = world.Base(counter, 5.0f);
        const Shared<RaceResult> first = world.Simulate(raceBase);
        // One base is simulated three times in all. A choice that drew on something left over from
        // the race before, rather than on the player and the base, would show up here.
        EXPECT_EQ(WithoutIds(*world.Simulate(raceBase)), WithoutIds(*first));
        EXPECT_EQ(WithoutIds(*world.Simulate(raceBase)), WithoutIds(*first));
        EXPECT_EQ(first->Race->RaceIndex, counter);
        // The 4 stored under amberCanyonDay shows only for counter 0; the later ones must start
        // from 0.
        EXPECT_EQ(first->Race->TrackRaceIndex, counter == 0 ? 4 : 0);
        const std::string& winner = first->Subjects[0]->Car->Id;
        if (winner == "dragon" || winner == "kraken") ++legendaryWinners;

        // The arguments are the same in each round and only the player set above changes, so the
        // new rivals must come from him. The first comparison is with an empty text and holds by
        // itself; after that each race is compared with the one just before it.
        const std::string rivals = WithoutIds(*world.Simulate(world.Base()));
        EXPECT_NE(rivals, previous) << "the next race has the same rivals";
        previous = rivals;
    }
    // Guards the test itself: without a single win by dragon or kraken, the repeats above would
    // say nothing about the choice of a legendary winner.
    EXPECT_GT(legendaryWinners, 0);
}

TEST(RaceService, APoolCanWantABetterPlace) {
    const ParamsWrapper& params = *TestParams();
    for (const int wanted : {1, 2, 3, 5}) {
        RacesWrapper races = *params.Races;
        // The world gets a single pool, a copy of the first one with another target place, so no
        // other pool can hide the effect.
        races.Pools = {TrackPool::Builder(races.Pools[0]).TargetPlace(wanted).Build()};
        RaceWorld world(ParamsWrapper::Builder(params).Races(Share(std::move(races))).Build());
        for (float skill = 0.0f; skill < 40.0f; skill += 0.37f) {
            const Shared<RaceResult> result = world.Simulate(world.Base(0, skill));
            const int place = RaceResultExtensions::AsPlayerPlace(*result);
            // A better place than the wanted one is fine, a worse one is not. The scenario kept in
            // the race must tell the same place as the result.
            EXPECT_LE(place, wanted) << skill;
            EXPECT_EQ(RaceExtensions::AsResultPosition(*result->Race->Scenario), place) << skill;
            // Only a race that would have ended worse is moved to the player.
            if (result->Race->Pool->RequiredBaseMetaScore == 40) continue;
            // From here on the pool was moved, and its score is four times the skill, rounded: a
            // skill of 12.21 would give 48.84 and so 49. A score of 40 is taken for the unmoved
            // pool, so a race moved to exactly 40, as from a skill of 9.99, would be passed over
            // too.
            EXPECT_EQ(place, wanted) << skill;
            EXPECT_EQ(result->Race->Pool->RequiredBaseMetaScore, Engine::RoundHalfAway(skill * 4.0f));
        }
    }
}

TEST(RaceService, EveryStrategyGivesTheAskedNumberOfRivals) {
    RaceWorld world;
    for (int strategy = 0; strategy <= 6; ++strategy) {
        for (const int count : {0, 1, 2, 4, 5, 7, 12, 29}) {
            const RaceOptions options{.OptionalRivalsCount = count, .PoolStrategy = PoolStrategy(strategy)};
            const Shared<RaceBase> raceBase = world.Base(4, 27.0f, "fox", 2);
            // This strategy throws when asked for more than its eight cars, so 12 and 29 must
            // fail. The catch is written out because the message has to name the number as well;
            // an exception of another type would escape it and fail the test.
            if (PoolStrategy(strategy) == PoolStrategy::AllSandwichCars && count > 8) {
                try {
                    world.Simulate(raceBase, options);
                    ADD_FAILURE() << "there are only eight cars";
                } catch (const Engine::InvalidOperationException& error) {
                    EXPECT_NE(error.Message().find("needs " + std::to_string(count)), std::string::npos);
                }
                continue;
            }
            EXPECT_EQ(RaceProblem(*world.Simulate(raceBase, options), count), "") << strategy << " with " << count;
        }
        // 29 rivals, 30 cars with the player, are the most under each strategy; one more is
        // refused as a bad argument, just like the unknown strategy 9 below.
        EXPECT_THROW(world.Simulate(world.Base(), {.OptionalRivalsCount = 30, .PoolStrategy = PoolStrategy(strategy)}),
                     Engine::ArgumentException);
    }
    EXPECT_THROW(world.Simulate(world.Base(), {.PoolStrategy = PoolStrategy(9)}), Engine::ArgumentException);
}

TEST(RaceService, WithoutCarsForRivalsTheFirstCarStandsIn) {
    RaceWorld world;
    // With no rivals unlocked, BestCar2 falls back on the fox for all six cars, while LegacyWide
    // has no such way out and throws. The pool of all cars is built from the parameters alone, so
    // the emptied list does not matter to it.
    world.Progress.UnlockedRivals.clear();
    const Shared<RaceResult> result = world.Simulate(world.Base(), {.PoolStrategy = PoolStrategy::BestCar2});
    EXPECT_EQ(RaceProblem(*result, 5), "");
    for (const Shared<RaceSubject>& subject : result->Subjects)
        EXPECT_EQ(subject->Car->Id, "fox");
    EXPECT_THROW(world.Simulate(world.Base(), {.PoolStrategy = PoolStrategy::LegacyWide}),
                 Engine::InvalidOperationException);
    EXPECT_EQ(AllCarsMetaPool(TestParams()).Generate().size(), 11u);
}

TEST(RaceService, NobodyHasTheNameOfAnother) {
    RaceWorld world;
    RaceBase raceBase = *world.Base();
    const RaceOptions options{.OptionalRivalsCount = 29, .PoolStrategy = PoolStrategy::FullRandom};
    const Shared<RaceResult> first = world.Simulate(Share(raceBase), options);
    // The player calls himself like each of them in turn.
    for (const Shared<RaceSubject>& driver : first->Subjects) {
        // Upper case for the player and lower case in the set make the check blind to case: a
        // rival with his name in other letters would leave 29 names instead of 30. Only the name
        // changes from round to round, so the same rivals' names are likely to come up again and
        // clash.
        raceBase.Pilot = Pilot::Builder(raceBase.Pilot).Name(Engine::ToUpper(driver->Pilot->Name)).Build();
        const Shared<RaceResult> result = world.Simulate(Share(raceBase), options);
        std::set<std::string> names;
        for (const Shared<RaceSubject>& subject : result->Subjects)
            names.insert(Engine::ToLower(subject->Pilot->Name));
        EXPECT_EQ(names.size(), 30u) << driver->Pilot->Name;
    }
}

TEST(RaceService, SandboxRivalsStayAsTheyAre) {
    RaceWorld world;
    // Handed in out of order, with b fourth and a first. The player aims at 2, so the result must
    // read a, player, b; the free third place does not call for another rival.
    const List<RaceSubject> rivals{RaceSubject::Builder().Id("b").Type(RaceSubjectType::Rival).ResultPlace(4).Build(),
                                   RaceSubject::Builder().Id("a").Type(RaceSubjectType::Rival).ResultPlace(1).Build()};
    const Shared<RaceResult> result = world.Simulate(world.Base(), {.OptionalTargetPlace = 2, .SandboxRivals = rivals});
    ASSERT_EQ(result->Subjects.size(), 3u);
    EXPECT_EQ(result->Subjects[0], rivals[1]);
    EXPECT_EQ(result->Subjects[2], rivals[0]);
    EXPECT_EQ(RaceResultExtensions::AsPlayerPlace(*result), 2);
}

TEST(RaceService, ShownNumbers) {
    RaceWorld world;
    world.User.Set(Properties::Builder().Collectables({{CollectableType::Cups, 100}}).Build());
    // 12.625 times four is exactly 50.5, which a float holds without error, so the check below
    // really tests how a half is rounded. The shown score goes to the even 50, whereas the score
    // of a moved pool rounds halves away from zero.
    const Shared<RaceResult> result = world.Simulate(world.Base(0, 12.625f), {.OptionalTargetPlace = 3});
    std::vector<int> cups;
    for (const Shared<RaceSubject>& subject : result->Subjects)
        cups.push_back(subject->DisplayCups);
    // The player is third and shows his own 100. Rivals ahead of him show more and those behind
    // less, but not strictly by place: the winner has 102 and the second 104.
    EXPECT_EQ(cups, (std::vector{102, 104, 100, 92, 90, 88}));
    EXPECT_EQ(result->Subjects[2]->DisplayMetaScore, 50);  // 50.5 goes to the even neighbour
    for (const Shared<RaceSubject>& subject : result->Subjects)
        EXPECT_GE(subject->DisplayMetaScore, 4);
}

TEST(RaceService, AnotherFinishIsPricedAgain) {
    RaceWorld world;
    world.User.Set(Properties::Builder().WinStreakCount(5).Build());
    const Shared<RaceResult> planned = world.Simulate(world.Base(0, 12.0f));
    // The same subjects in reverse must come back in just this order. The place given below
    // decides the prize, not where the player stands in the list.
    List<RaceSubject> finished(planned->Subjects.rbegin(), planned->Subjects.rend());
    const Shared<RaceResult> shown =
        world.Races.AdjustAsync(planned, {.Subjects = finished, .PlaceOverride = 1, .HasNitro = true}).Result();
    EXPECT_EQ(shown->Subjects, finished);
    EXPECT_EQ(shown->Rewards.Safe(CollectableType::Cups), 50);  // 25 with the streak's factor of 2
    EXPECT_TRUE(shown->Nitro);
    EXPECT_EQ(shown->Race, planned->Race);
}

TEST(RaceService, SavingPaysAndCounts) {
    TestWorld frames({.HasPicture = false});
    RaceWorld world;
    // Each case starts from a streak of 2 and a LastUseNitro of 5. First and third place lengthen
    // the streak and fourth ends it, but at 100 cups the same fourth place leaves it at 2. Nitro
    // sets its counter to 0, otherwise it goes on to 6. A loss stops at zero, as for sixth place
    // with 5 cups.
    struct Case {
        int Place;
        int Cups;
        bool Nitro;
        int CupsAfter;
        int StreakAfter;
        int NitroAfter;
    };
    // Streaks count from 300 cups on.
    for (const Case& test :
         {Case{1, 400, false, 438, 3, 6}, Case{3, 300, true, 312, 3, 0}, Case{4, 400, false, 400, 0, 6},
          Case{4, 100, false, 100, 2, 6}, Case{6, 5, false, 0, 2, 6}}) {
        // The race index is left out here, so each case begins without one and expects a base of 1
        // again.
        world.User.Set(Properties::Builder()
                           .Collectables({{CollectableType::Soft, 10}, {CollectableType::Cups, test.Cups}})
                           .WinStreakCount(2)
                           .LastUseNitro(5)
                           .Cars({Car::Builder().Id("owl").Build(), Car::Builder().Id("fox").Level(9).Count(7).Build()})
                           .Build());
        // The recorders live as long as the world, so without this the counts below would add up
        // from case to case.
        world.Analytics.Events.clear();
        world.Boxes.UpdatesCount = 0;
        const Shared<RaceResult> planned =
            world.Simulate(world.Base(), {.OptionalTargetPlace = test.Place, .HasNitro = test.Nitro});
        // Saving runs as a task over frames, which must be driven until it ends before the player
        // is read.
        frames.Until(world.Races.PersistAsync(planned));

        const Shared<Properties> player = world.User.Player();
        EXPECT_EQ(player->Collectables.Safe(CollectableType::Cups), test.CupsAfter);
        EXPECT_EQ(player->WinStreakCount, test.StreakAfter);
        EXPECT_EQ(player->LastUseNitro, test.NitroAfter);
        EXPECT_EQ(Engine::ToJson(*player->RaceIndex),
                  R"({"base":1,"events":0,"tracks":[{"trackId":"amberCanyonDay","raceIndex":1}]})");
        ASSERT_EQ(player->Cars.size(), 2u);
        EXPECT_EQ(player->Cars[1]->Level, 9);  // whatever it raced at
        EXPECT_EQ(player->Cars[1]->Count, 7);  // cards that came during the race
        EXPECT_EQ(world.Boxes.UpdatesCount, 1);
        ASSERT_EQ(world.Analytics.Events.size(), 3u);
        // The cups are reported first in each case, even where fourth place leaves them as they
        // were.
        EXPECT_NE(world.Analytics.Events[0].find(R"("resourceType":"Cups","sourceType":"RaceReward")"),
                  std::string::npos);
    }
    // A result with a race but no subjects has nobody to pay. The two frames let the task run, and
    // its error comes out only when the result is asked for.
    const Engine::Task<> broken =
        world.Races.PersistAsync(Share(RaceResult{.Race = world.Simulate(world.Base())->Race}));
    frames.Frames(2);
    EXPECT_THROW(broken.Result(), Engine::InvalidOperationException);
}

TEST(RaceService, ManyRaces) {
    RaceWorld world;
    world.Progress.UnlockedRivals.push_back("dragon");
    const RaceStatistics statistics = SimulateRaces(world, 600);
    // Places count from 1 and serve as the index. An even spread of 600 races would be 100 for
    // each, so more than 10 asks only that no place is out of reach.
    for (int place = 1; place <= 6; ++place)
        EXPECT_GT(statistics.PlayerPlaces[std::size_t(place)], 10) << place;
    // The two extremes over all the races are checked, so a single race outside the bounds is
    // enough to fail.
    EXPECT_GT(statistics.SmallestLead, 0.2f);
    EXPECT_LT(statistics.LargestLead, 4.0f);
}

}
}
