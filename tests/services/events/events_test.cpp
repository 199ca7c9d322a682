/*
 * Checks the life of events: how refreshes start, end and restart them, how their races are
 * generated, paid and retried, and how tickets refill. The fixture runs the events service in a
 * RobotWorld with a small set of templates, and the tests change the saved player or let time pass
 * before calling it. Starting and removing events happens in RefreshEventsAsync, so a test has to
 * call it after changing cups or time. Sockets are snapshots: several tests keep an old one on
 * purpose and hand it in again, to show that the player's saved state decides what is paid.
 */
#include <gmock/gmock.h>

#include "engine/core/json.h"
#include "model/box_result.h"
#include "model/event.h"
#include "model/find_by.h"
#include "model/race.h"
#include "robot_player/robot_world.h"
#include "services/events/events_service.h"
#include "support/test_params.h"

using namespace Tavren::Models;
using Engine::Duration;
using Tavren::Robot::RobotWorld;
using Tavren::Services::IEventsService;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

// A cup of two races that never comes back, a league night that does, and templates that can't start.
Shared<ParamsWrapper> EventParams() {
    // "cup" needs 50 cups, and "wheel" needs the custom value "spin". "broken" and "empty" point
    // to a pool and a chain that aren't defined, and "misspelled" asks for a number of cups that
    // is no number. For "night", excluding copperMineDay leaves coralCoastDay as its only track,
    // and its last race pays a box where the others pay 10 soft.
    return ParamsWrapper::Builder(TestParams())
        .Boxes(
            Share(Engine::FromJson<BoxesWrapper>(R"({"boxes": [{"id": "silver", "collectables": "soft:100:100"}]})")))
        .Events(Share(Engine::FromJson<EventsWrapper>(R"({
            "events": [
                {"templateId": "cup", "chainId": "cup", "viewSoftValue": 40, "retryHardValue": 5, "triggers": [
                    {"type": "cups_value", "value": "50"}, {"type": "active_count", "value": "1"},
                    {"type": "active_group", "value": "cups"}]},
                {"templateId": "broken", "poolId": "missing", "triggers": [
                    {"type": "active_count", "value": "1"}, {"type": "active_group", "value": "broken"}]},
                {"templateId": "night", "poolId": "night", "durationSeconds": 3600, "triggers": [
                    {"type": "active_count", "value": "1"}, {"type": "active_group", "value": "nights"},
                    {"type": "recurring_hours", "value": "2"}]},
                {"templateId": "wheel", "visualType": "fortune_wheel", "poolId": "night", "triggers": [
                    {"type": "custom_value", "value": "spin"}, {"type": "active_count", "value": "1"},
                    {"type": "active_group", "value": "wheels"}]},
                {"templateId": "misspelled", "chainId": "cup", "triggers": [
                    {"type": "cups_value", "value": "many"}, {"type": "active_count", "value": "1"}]},
                {"templateId": "empty", "chainId": "missing", "triggers": [
                    {"type": "custom_value", "value": "nothing"}, {"type": "active_count", "value": "1"}]}],
            "chains": [
                {"indexedId": "cup:0", "rewardValue": "soft:500", "trackId": "amberCanyonDay", "requiredPlace": 3,
                 "rivalsCount": 5},
                {"indexedId": "cup:1", "rewardValue": "badger:4", "trackId": "amberCanyonDay", "rivalsCount": 1}],
            "pools": [
                {"id": "night", "chainLength": {"min": 3, "max": 3}, "rivalsCount": {"min": 5, "max": 5},
                 "rewardsValues": ["soft:10"], "lastReward": "box:silver",
                 "includeTracks": ["coralCoastDay", "copperMineDay"], "excludeTracks": ["copperMineDay"],
                 "baseScaleFactors": {"min": 0, "max": 0, "step": 4}, "carLevelFactors": {"min": -1, "max": 0, "step": 1}}]
            })")))
        .Build();
}

// The player came in at this place; 0: not at all.
Shared<RaceResult> Finish(int place) {
    RaceResult result;
    // The subjects are listed in finishing order. Place 0 matches no i, so all six become rivals
    // and the player is missing from the result.
    for (int i = 1; i <= 6; ++i)
        result.Subjects.push_back(
            Share(RaceSubject{.Type = i == place ? RaceSubjectType::Player : RaceSubjectType::Rival}));
    return Share(std::move(result));
}

class EventsTest : public testing::Test {
protected:
    RobotWorld World{EventParams()};
    // Taken from World, which therefore has to be declared first.
    IEventsService& Events = World.Get<IEventsService>();

    void Set(CollectableType type, int amount) {
        // Increase takes a difference, not a target: going from 7 to 5 passes -2.
        World.Save(Properties::Builder(World.Player())
                       .Collectables(World.Player()->Collectables.Increase(type, amount - Amount(type))));
    }
    void SetCups(int cups) { Set(CollectableType::Cups, cups); }
    int Amount(CollectableType type) { return World.Player()->Collectables.Safe(type); }
    std::vector<std::string> Active() {
        std::vector<std::string> ids;
        for (const auto& socket : World.Wait(Events.ListActiveAsync(true)))
            ids.push_back(socket->TemplateId);
        return ids;
    }
    IEventsService::SocketPtr Find(std::string_view templateId) {
        // Each call asks the service again and so returns the current state of the event. A socket
        // kept from an earlier call doesn't follow later changes.
        return FindBy(World.Wait(Events.ListActiveAsync(true)), &EventSocket::TemplateId, templateId);
    }
    // Takes the socket as an argument instead of looking it up, so that a test can race an
    // outdated or expired copy. The step is looked up for that same copy.
    Shared<EventResult> Race(IEventsService::SocketPtr socket, int place) {
        const auto step = World.Wait(Events.FindStepAsync(socket, false));
        return World.Wait(Events.CompleteNextAsync(Share(EventContext{socket, step}), Finish(place), true));
    }
};

TEST_F(EventsTest, ComeGoAndReturn) {
    SetCups(0);
    World.Wait(Events.RefreshEventsAsync());
    EXPECT_THAT(Active(), ElementsAre("night"));
    SetCups(50);
    World.Wait(Events.RefreshEventsAsync());
    EXPECT_THAT(Active(), ElementsAre("night", "cup"));
    // A refresh with nothing changed must not start a running event a second time; the serial
    // number would show it.
    World.Wait(Events.RefreshEventsAsync());
    EXPECT_THAT(Active(), ElementsAre("night", "cup"));
    EXPECT_EQ(Find("night")->SerialNumber, 1);

    // It lasts an hour, and comes back two hours after its end.
    World.Pass(Duration::FromMinutes(61));
    World.Wait(Events.RefreshEventsAsync());
    EXPECT_THAT(Active(), ElementsAre("cup"));
    std::vector<std::string> locked;
    for (const Shared<EventLock>& lock : World.Wait(Events.ListLockedAsync()))
        locked.push_back(lock->Event->TemplateId);
    // "broken" is locked although its count and group triggers would let it start, because its
    // pool is missing. The order of locks isn't part of the rule.
    EXPECT_THAT(locked, UnorderedElementsAre("broken", "night"));
    // 61 + 119 = 180 minutes is exactly one hour of event and two of waiting. Had the wait been
    // counted from the refresh at minute 61, the event would still be locked now.
    World.Pass(Duration::FromMinutes(119));
    World.Wait(Events.RefreshEventsAsync());
    EXPECT_THAT(Active(), ElementsAre("cup", "night"));
    EXPECT_EQ(Find("night")->SerialNumber, 2);
}

TEST_F(EventsTest, GenerateTheirRaces) {
    World.Wait(Events.RefreshEventsAsync());
    const List<Chain> races = World.Wait(Events.FindChainAsync(Find("night")));
    ASSERT_EQ(races.size(), 3u);
    std::vector<std::string> rewards;
    for (const Shared<Chain>& race : races) {
        rewards.push_back(race->RewardValue);
        EXPECT_EQ(race->TrackId, "coralCoastDay");
        EXPECT_EQ(race->RivalsCount, 5);
        // The scale starts at 0 and grows by 4 with each race: 40, 44, 48.
        EXPECT_EQ(race->BaseMetaScore, 40 + 4 * race->Index);
        // The level factor starts at -1 and grows by 1, so a car of level 1 gives 0, 1, 2. Nothing
        // goes below level 1, which makes it 1, 1, 2.
        EXPECT_EQ(race->RequiredCarLevel, 1 + std::max(0, race->Index - 1));
    }
    EXPECT_THAT(rewards, ElementsAre("soft:10", "soft:10", "box:silver"));
}

// Nobody has a car above its highest level: such a race couldn't begin.
TEST_F(EventsTest, CanBeRacedWithTheBestCar) {
    const Shared<Car> car = World.Player()->Cars.front();
    const int highest = CarExtensions::Max(World.Params().Cars->Levels, car->Id);
    World.Save(Properties::Builder(World.Player()).Cars({Car::Builder(car).Level(highest).Build()}));
    World.Wait(Events.RefreshEventsAsync());
    std::vector<int> levels;
    for (const Shared<Chain>& race : World.Wait(Events.FindChainAsync(Find("night"))))
        levels.push_back(race->RequiredCarLevel);
    // The same factors give highest - 1, highest and highest + 1, and the last is held down to the
    // highest level.
    EXPECT_THAT(levels, ElementsAre(highest - 1, highest, highest));
}

TEST_F(EventsTest, PayEachRaceOnceAndLetFailedOnesBeRetried) {
    SetCups(50);
    World.Wait(Events.RefreshEventsAsync());
    const int soft = Amount(CollectableType::Soft);

    // The greeting is paid once, whichever copy of the event is shown again.
    const auto unseen = Find("cup");
    // The copy in unseen still says that it wasn't viewed, so the second call can pay nothing only
    // by looking at the saved event.
    EXPECT_EQ(World.Wait(Events.ViewEventAsync(unseen)).second.Amount, 40);
    EXPECT_EQ(World.Wait(Events.ViewEventAsync(unseen)).second.Amount, 0);
    EXPECT_EQ(Amount(CollectableType::Soft), soft + 40);

    // Place 4 just misses the required 3, and 0 is a race without a finish. Both leave the chain
    // at its first race and ask 5 hard for another try. The loop can run twice because the retry
    // at its end clears that price.
    for (const int place : {4, 0}) {
        EXPECT_FALSE(Race(Find("cup"), place)->Reward) << place;
        EXPECT_EQ(Find("cup")->CurrentIndex, 0);
        EXPECT_EQ(Find("cup")->EntryValue, (Collectable{CollectableType::Hard, 5}));
        const auto failed = Find("cup");
        // With 4 of the 5 needed the retry is refused: the price stays and the 4 are kept.
        Set(CollectableType::Hard, 4);
        EXPECT_TRUE(World.Wait(Events.RetryEventAsync(failed))->EntryValue);  // one is missing
        EXPECT_EQ(Amount(CollectableType::Hard), 4);
        Set(CollectableType::Hard, 10);
        EXPECT_FALSE(World.Wait(Events.RetryEventAsync(failed))->EntryValue);
        EXPECT_FALSE(World.Wait(Events.RetryEventAsync(failed))->EntryValue);  // a second tap is free
        EXPECT_EQ(Amount(CollectableType::Hard), 5);
    }
    // Third place is just enough. The first race pays 500 soft on top of the 40 for the greeting,
    // and a second race remains.
    EXPECT_FALSE(Race(Find("cup"), 3)->Complete);
    EXPECT_EQ(Amount(CollectableType::Soft), soft + 540);

    // The second race sets no required place, so even the last of six wins it.
    EXPECT_TRUE(Race(Find("cup"), 6)->Complete);
    const Shared<Properties> player = World.Player();
    ASSERT_EQ(player->Cars.size(), 2u);
    EXPECT_EQ(player->Cars[1]->Id, "badger");
    EXPECT_EQ(player->Cars[1]->Count, 4);
    // Four races were run, but the two failed ones don't count.
    EXPECT_EQ(player->RaceIndex->Events, 2);
    // The cup has no recurring_hours trigger, so this refresh starts it again at once.
    World.Wait(Events.RefreshEventsAsync());
    EXPECT_EQ(Find("cup")->SerialNumber, 2);  // nothing says that it has to wait
}

// The game may end before the box is opened; and nobody is paid twice for one race.
TEST_F(EventsTest, OweTheBoxOfTheirLastRace) {
    World.Wait(Events.RefreshEventsAsync());
    // Two wins lead to the third and last race, the one that pays the box.
    Race(Find("night"), 1);
    Race(Find("night"), 1);
    const auto before = Find("night");
    const int soft = Amount(CollectableType::Soft);
    EXPECT_TRUE(Race(before, 1)->BoxResult);
    // The same old copy is raced again, once won and once lost. Neither may give a second box,
    // since the saved event has already moved past that race.
    EXPECT_FALSE(Race(before, 1)->BoxResult);
    EXPECT_FALSE(Race(before, 6)->Reward);
    EXPECT_TRUE(Find("night")->Completed);
    ASSERT_EQ(World.Player()->OwedBoxes.size(), 1u);
    EXPECT_EQ(World.Player()->OwedBoxes[0]->Id, "silver");
    EXPECT_EQ(World.Player()->OwedBoxes[0]->SourceType, BoxSourceType::Event);
    // The silver box holds 100 soft. They must not arrive while the box is only owed.
    EXPECT_EQ(Amount(CollectableType::Soft), soft);
}

TEST_F(EventsTest, PayARaceThatOutlastsThemAndNothingElse) {
    World.Wait(Events.RefreshEventsAsync());
    // An entry price is put on the copy so that a retry would have something to clear.
    const auto over = EventSocket::Builder(Find("night")).EntryValue(Collectable{CollectableType::Hard, 1}).Build();
    const auto stored = Engine::ToJson(World.Player()->Collectables);
    World.Pass(Duration::FromMinutes(61));
    // The expired event is tried twice: while it is still in the player's record, and after a
    // refresh has removed it. Both times it can't be viewed or retried, and the player's
    // collectables stay as they were.
    for (const bool hasLeft : {false, true}) {
        if (hasLeft) World.Wait(Events.RefreshEventsAsync());
        EXPECT_FALSE(World.Wait(Events.ViewEventAsync(over)).first->Viewed);
        EXPECT_TRUE(World.Wait(Events.RetryEventAsync(over))->EntryValue);
        EXPECT_EQ(Engine::ToJson(World.Player()->Collectables), stored);
    }
    const int soft = Amount(CollectableType::Soft);
    // A race finished after the end still pays its 10 soft, but that doesn't bring the event back.
    EXPECT_TRUE(Race(over, 1)->Reward);
    EXPECT_EQ(Amount(CollectableType::Soft), soft + 10);
    EXPECT_THAT(Active(), IsEmpty());

    // It is remembered once, with its latest end.
    World.Save(Properties::Builder(World.Player()).EventsSocket(over));
    World.Wait(Events.RefreshEventsAsync());
    EXPECT_EQ(World.Player()->EventsIndices.size(), 1u);
}

TEST_F(EventsTest, AFortuneWheelIsOverWhenItIsLost) {
    // The wheel's custom_value trigger only matches when the refresh is given the same word.
    World.Wait(Events.RefreshEventsAsync("spin"));
    ASSERT_TRUE(Find("wheel"));
    EXPECT_FALSE(Race(Find("wheel"), 1)->Reward);  // the wheel itself pays
    // A missed finish ends the wheel at once, although its pool makes chains of three races.
    EXPECT_TRUE(Race(Find("wheel"), 0)->Complete);
    EXPECT_TRUE(Find("wheel")->Completed);
}

TEST_F(EventsTest, NoneIsHeldWithoutRaces) {
    // One socket has an empty chain, the other names a template and a chain that don't exist. The
    // refresh has to drop both, and "night" then starts afresh under a new id. The word "nothing"
    // also meets the trigger of "empty", which still can't start without its chain.
    World.Save(Properties::Builder(World.Player())
                   .EventsSocket(EventSocket::Builder().Id("1").TemplateId("night").DynamicChain(List<Chain>()).Build())
                   .EventsSocket(EventSocket::Builder().Id("2").TemplateId("gone").StaticChainId("gone").Build()));
    World.Wait(Events.RefreshEventsAsync("nothing"));
    EXPECT_THAT(Active(), ElementsAre("night"));
    EXPECT_NE(Find("night")->Id, "1");
}

TEST_F(EventsTest, TicketsComeBackWithTime) {
    // One ticket comes back per hour, up to 5. Half an hour gives none and leaves half an hour to
    // wait; 100 hours fill an empty purse to 5 and no further; 7 held above the limit are kept. A
    // refill time 5 hours ahead neither gives nor takes tickets.
    const struct {
        int Held;
        double Hours;
        int Expected;
        double HoursLeft;
    } cases[] = {{5, 10.0, 5, 0.0},  {3, 0.5, 3, 0.5}, {3, 1.0, 4, 1.0},
                 {0, 100.0, 5, 1.0}, {7, 3.0, 7, 0.0}, {2, -5.0, 2, 1.0}};
    for (const auto& [held, hours, expected, hoursLeft] : cases) {
        World.Save(Properties::Builder(World.Player())
                       .Collectables({{CollectableType::Tickets, held}})
                       .LastTicketsRefreshAt(Engine::Clock::Now() - Duration::FromHours(hours)));
        World.Wait(Events.RefreshTicketsAsync());
        EXPECT_EQ(Amount(CollectableType::Tickets), expected) << held << " after " << hours;
        // A full purse has nothing to wait for, so it is skipped. For the time in the future the
        // wide tolerance accepts a wait counted from now, 1 hour, as well as one counted from the
        // stored time, 5 + 1 = 6 hours.
        if (expected < 5)
            EXPECT_NEAR(World.Wait(Events.NextTicketAfterAsync()).TotalHours(), hoursLeft, hours < 0 ? 6.0 : 0.01);
    }
    // Spending the first of a full purse starts the clock.
    World.Save(Properties::Builder(World.Player())
                   .Collectables({{CollectableType::Tickets, 5}})
                   .LastTicketsRefreshAt(Engine::Clock::Now() - Duration::FromHours(100)));
    World.Wait(Events.SpendTicketAsync());
    // If spending had kept the old time, its 100 hours would give the ticket straight back and the
    // count would be 5.
    World.Wait(Events.RefreshTicketsAsync());
    EXPECT_EQ(Amount(CollectableType::Tickets), 4);
}

}
