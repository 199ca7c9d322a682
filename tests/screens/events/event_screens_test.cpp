/*
 * Takes a player through the events page in a whole game: new events, paid retries, won and lost
 * races, prizes that wait over a restart, and events whose time runs out. A test starts with Open
 * or OpenWithCup, writes the events it needs into the record with Save, and then opens the page or
 * returns from a made-up race with ComeBack. The page follows the record, so sockets and cards are
 * looked up by template rather than kept. Restarts carry the data from Leave into a second Open.
 */
#include <gmock/gmock.h>

#include <set>

#include "base/scene_loaders.h"
#include "common/tabs_service.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/event.h"
#include "model/find_by.h"
#include "model/hub.h"
#include "model/params.h"
#include "model/player.h"
#include "model/race.h"
#include "model/screens.h"
#include "screens/events/event_info_overlay.h"
#include "screens/events/events_behaviour.h"
#include "screens/race/results/race_hints_overlay.h"
#include "screens/race/results/race_rewards_event_overlay.h"
#include "services/events/events_service.h"
#include "services/progress/virtual_time_service.h"
#include "support/after_race.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;
using testing::IsEmpty;
namespace Ui = Tavren::Ui;

namespace {

using SocketPtr = Shared<EventSocket>;

// There is no SetUp: each test opens the game itself, as some do so twice, with stored data or a
// later clock.
class EventScreens : public testing::Test {
protected:
    std::optional<GameRun> Game;

    void Open(GameRun::Options options = GameRun::ThirtyDays()) {
        Game.emplace(std::move(options));
        Game->ReachScene("Main");
    }
    // Starts from the record as it is now, so a Save changes only the fields named in the test.
    Properties::Builder Me() { return Properties::Builder(Game->Me()); }
    void Save(const Properties::Builder& player) {
        Game->World.Until(Game->Get<Lumo::IUserService>().UpdateAsync(player.Build()));
    }
    void OpenPage() {
        Game->World.Until(Game->Get<ITabsService>().SelectAsync({.Type = TabType::Events}));
        Game->World.Seconds(1.0);
    }
    // Gives the socket of the present record. After a save it has to be asked for again, as a
    // pointer held from before shows the old state.
    SocketPtr SocketOf(std::string_view templateId) {
        return FindBy(Game->Me()->EventsSockets, &EventSocket::TemplateId, templateId);
    }
    // Null: it isn't on the page.
    Ui::EventItemView* CardOf(std::string_view templateId) {
        // Found by template, so a test puts each template on the page only once.
        for (Ui::EventItemView* card : Page().EventViews())
            if (card->Socket()->TemplateId == templateId) return card;
        return nullptr;
    }
    Ui::EventsBehaviour& Page() { return *FindByName("eventsPage")->Get<Ui::EventsBehaviour>(); }
    int Held(CollectableType type) { return Game->Me()->Collectables.Safe(type); }
    void WaitFor(const std::string& screen) {
        // The screen's name appears before the screen is ready, hence the further 0.6 seconds.
        Game->World.RunUntil([&] { return std::ranges::count(Screens(), screen) > 0; });
        Game->World.Seconds(0.6);
    }
    std::vector<std::string> Screens() { return Game->Screens(); }
    // Goes down the tree and skips a hidden child together with all below it. The screen itself
    // isn't counted. A shown child of that name with one more inside gives 1 + 1 = 2.
    static int CountShown(const SceneObject& screen, std::string_view name) {
        int count = 0;
        for (const SceneObject* child : screen.Children())
            if (child->ActiveSelf()) count += (child->Name() == name) + CountShown(*child, name);
        return count;
    }
    void Shoot(const std::string& name) { SavePicture(Game->World.World(), name); }

    // Into the hub, from a race of that event.
    void ComeBack(EventResult result) {
        // The result needs a race with some track; which one makes no difference here, so the
        // first will do.
        const auto tracks = ParamsOf(Game->Get<Lumo::IParamsService>())->Races->Tracks;
        // Loads the hub with the result in its context, as if a race had just ended, so that
        // nobody has to drive.
        Game->World.Until(Game->Get<Lumo::IScenesService>().OpenAsync<MainLoader>(
            Share(MainContext{.TabType = TabType::Events,
                              .RaceResult = RaceResult::Builder()
                                                .Race(Share(Race{.Track = tracks.front()}))
                                                .EventResult(Share(std::move(result)))
                                                .Build()})));
        Game->World.Seconds(2.0);
    }

    // As somebody with four of six races behind them.
    void OpenWithCup() {
        Open();
        // An index of 4 means that the fifth race is next and that the box at the end is still two
        // races away.
        Save(Me().EventsSockets({Game->Event("rainCheck", {"soft:350", "simpledumbbell:20", "hard:5", "keys:2",
                                                           "soft:350", "box:surfaceEpicBox"})
                                     .CurrentIndex(4)
                                     .Build()}));
    }
};

TEST_F(EventScreens, ANewEventIntroducesItselfAndLeadsToItsRace) {
    OpenWithCup();
    EventSocket::Builder event(SocketOf("rainCheck"));
    // Marks the event as not looked at and clears its entry value, so that no payment stands
    // between the card and the race.
    Save(Me().EventsSocket(event.Viewed(false).EntryValue({}).Build()));
    OpenPage();
    const int coins = Held(CollectableType::Soft);
    Game->Finger.Tap(*CardOf("rainCheck"));
    // The short waits catch the unlocking and then the flying coins for the pictures, before the
    // overlay comes up.
    Game->World.Seconds(0.15);
    Shoot("event_unlock");
    Game->World.Seconds(0.5);
    Shoot("event_coins");
    WaitFor("EventNewOverlay");
    Shoot("event_new");
    SavePicture(Game->World.World(), "event_new_wide", 1600, 900);
    // The first look at an event pays 150 coins, before the introduction is answered.
    EXPECT_EQ(Held(CollectableType::Soft) - coins, 150);
    Game->Finger.Tap("_actionButton");
    WaitFor("RacePreviewOverlay");
    Shoot("event_preview");
}

TEST_F(EventScreens, WhatThePlayerKnowsIsNotSaidAgain) {
    OpenWithCup();
    EventSocket::Builder event(SocketOf("rainCheck"));
    // With a serial number of 2 the event has been here before. The coins are still paid, but no
    // introduction may open.
    Save(Me().EventsSocket(event.Viewed(false).SerialNumber(2).EntryValue({}).Build()));
    OpenPage();
    const int coins = Held(CollectableType::Soft);
    Game->Finger.Tap(*CardOf("rainCheck"));
    Game->World.Seconds(2);
    EXPECT_THAT(Screens(), IsEmpty());
    EXPECT_EQ(Held(CollectableType::Soft) - coins, 150);

    // The card is no longer new, so the second tap goes straight to the race.
    Game->Finger.Tap(*CardOf("rainCheck"));
    WaitFor("RacePreviewOverlay");
    // Confirming the special rules is remembered: at the next visit the view must not be there at
    // all.
    Game->Finger.Tap("_specialRulesView/_actionButton");
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(1);
    Game->Finger.Tap(*CardOf("rainCheck"));
    WaitFor("RacePreviewOverlay");
    EXPECT_FALSE(FindByName("_specialRulesView"));
}

// All the way: nobody loses the last box by closing the game before it is opened.
TEST_F(EventScreens, ANewEventIsSeenAtOnceWhereverItLies) {
    Open();
    List<EventSocket> sockets;
    // Seven events are more than the page shows at once, and the one that matters is put last.
    for (const char* id : {"dailySprint", "wheelRun", "luckyRide", "muddyBoots", "coldFeet", "rainCheck", "rareBreed"})
        sockets.push_back(Game->Event(id, {"soft:350", "box:surfaceEpicBox"}).Build());
    // Only this one is made new, so the page has one card to bring into view.
    sockets.back() = EventSocket::Builder(sockets.back()).Viewed(false).Build();
    Save(Me().EventsSockets(sockets));
    OpenPage();
    const SceneObject& card = CardOf("rareBreed")->Object();
    // Nothing was swiped, so the page must have scrolled by itself. The middle of the card
    // decides, and its edges may be cut off.
    EXPECT_TRUE(FindByName("_eventLayout")->WorldRect().Contains(card.WorldRect().Center()));
    Shoot("event_far_down");
}

TEST_F(EventScreens, ARacedEventIsSeenAgain) {
    Open();
    List<EventSocket> sockets;
    for (const char* id : {"dailySprint", "wheelRun", "luckyRide", "muddyBoots", "smallFry"})
        sockets.push_back(Game->Event(id, {"soft:350", "box:surfaceEpicBox"}).Build());
    // An entry value of 8 gems is what a lost race leaves behind: the card then offers another try
    // for that price.
    const SocketPtr lost =
        Game->Event("rareBreed", {"soft:350", "hard:4"}).EntryValue(Collectable{CollectableType::Hard, 8}).Build();
    sockets.push_back(lost);
    Save(Me().EventsSockets(sockets).EventsIndices({}));
    // A result without a reward stands for a lost race.
    ComeBack({.Socket = lost});
    Shoot("event_raced");
    // An empty answer means that the button can be tapped now, so its card must already be in
    // view.
    EXPECT_EQ(Game->Finger.WhyNot("_retryButton"), "");
}

// The tab opens a few cups earlier.
TEST_F(EventScreens, ThePageSaysWhenTheFirstEventComes) {
    Open();
    // The player is left with 190 cups and nothing else. With 20 to go, the first event comes at
    // 210.
    Save(Me().Collectables({{CollectableType::Cups, 190}}).EventsSockets({}).EventsIndices({}));
    OpenPage();
    Shoot("event_first");
    EXPECT_EQ(Game->Finger.Find("_firstEventText").Get<Text>()->Content(), "No events yet.\nCups to go: 20");
}

// The game ended between the finish line and the wheel, and the event's time is over, too.
TEST_F(EventScreens, AWonSpinWaitsOnItsCard) {
    Open();
    Save(Me().EventsSockets({Game->Event("wheelRun", {"soft:350"}).Build()}));
    const SocketPtr event = SocketOf("wheelRun");
    const Shared<EventContext> race = Share(EventContext{event, event->DynamicChain->front()});
    // The order of the subjects is the order at the finish: the rival first, the player second.
    // The wheel must show the content for second place later on.
    List<RaceSubject> subjects(2, RaceSubject::Builder().Type(RaceSubjectType::Rival).Build());
    subjects[1] = RaceSubject::Builder().Type(RaceSubjectType::Player).Build();
    // Completes the race through the service alone, so no wheel has opened when the game is left.
    Game->World.Until(Game->Get<IEventsService>().CompleteNextAsync(
        race, RaceResult::Builder().Chain(race->Chain).Subjects(subjects).Build(), true));
    GameRun::Options later = GameRun::ThirtyDays();
    later.Stored = Game->Leave();
    // Thirteen hours on, the event has run out, yet the spin that was won must still be there.
    later.UtcStart = later.UtcStart + Duration::FromHours(13);
    Game.reset();

    Open(later);
    OpenPage();
    Shoot("event_won_spin");
    Game->Finger.Tap(*Game->Finger.Find("_infoButton").Get<Button>());
    WaitFor("EventInfoOverlay");
    Shoot("event_info_won_spin");
    // The info has to be closed first, as it lies over the card.
    Game->Finger.Press(Key::Escape);
    Game->World.Seconds(0.5);
    Game->Finger.Tap(*CardOf("wheelRun"));
    WaitFor("FortuneWheelOverlay");
    EXPECT_TRUE(FindByName("_secondPlaceContent"));
    // Seeing the wheel isn't enough: the event stays open until the spin is made.
    EXPECT_FALSE(SocketOf("wheelRun")->Completed);
    Game->Finger.Tap("_spinButton");
    // Checked straight after the tap, with no wait. The spin has to be in the record before the
    // wheel comes to rest, or closing the game now would lose it.
    EXPECT_TRUE(SocketOf("wheelRun")->Completed);
    EXPECT_EQ(SocketOf("wheelRun")->WonPlace, 0);
}

TEST_F(EventScreens, TheLastRacePaysItsBox) {
    OpenWithCup();
    // Copies the list and then its last step, since the record shares both and they aren't to be
    // changed in place.
    List<Chain> races = *SocketOf("rainCheck")->DynamicChain;
    Chain last = *races.back();
    last.RequiredPlace = {};  // however slowly nobody drives
    races.back() = Share(last);
    // Makes the last race the next one and free to enter. The warning is switched off so that it
    // doesn't come between the preview and the race.
    Save(Me().MetaScoreWarningDisabled(true).EventsSocket(EventSocket::Builder(SocketOf("rainCheck"))
                                                              .CurrentIndex(last.Index)
                                                              .EntryValue({})
                                                              .DynamicChain(races)
                                                              .Build()));
    OpenPage();
    Game->Finger.Tap(*CardOf("rainCheck"));
    WaitFor("RacePreviewOverlay");
    Game->Finger.Tap("_buttonEventLayout");
    Game->World.RunUntil([] { return Scenes::Active()->Name() == "Core"; });
    // Taps on through the end of the race until the box is owed. At that moment the event must be
    // completed, too, though no reward has been shown yet.
    TapOn(Game->World, [&] { return !Game->Me()->OwedBoxes.empty(); });
    EXPECT_TRUE(SocketOf("rainCheck")->Completed);
    EXPECT_EQ(Game->Me()->OwedBoxes[0]->Id, "surfaceEpicBox");
    TapOn(Game->World, [&] { return std::ranges::count(Screens(), "RaceRewardsEventOverlay") > 0; });
    Game->World.Seconds(2.0);
    Shoot("event_race_won");

    // Taken before the box is opened, so that the next run can be held against it.
    const int opened = Game->Me()->BoxSerialNumber;
    GameRun::Options later = GameRun::ThirtyDays();
    // The game is left with the rewards on the screen and the box still closed.
    later.Stored = Game->Leave();
    Game.reset();
    Open(std::move(later));
    // Nobody taps here: the new run has to open the owed box by itself, and only once, which the
    // serial number shows.
    Game->World.RunUntil([&] { return Game->Me()->OwedBoxes.empty(); });
    Game->World.Seconds(2.0);
    Shoot("event_box_later");
    EXPECT_EQ(Game->Me()->BoxSerialNumber, opened + 1);
    EXPECT_TRUE(SocketOf("rainCheck")->Completed);
}

// Unless the event has ended during its race.
TEST_F(EventScreens, AWonRaceLeadsToTheNextOne) {
    OpenWithCup();
    const SocketPtr event = SocketOf("rainCheck");
    for (const bool isOver : {false, true}) {
        const DateTime now = Game->Get<IVirtualTimeService>().Current();
        // A start two days back puts the event past its end, while a start at this moment leaves
        // it running. Apart from that, both rounds are the same.
        const SocketPtr raced = EventSocket::Builder(event)
                                    .CreatedAt(isOver ? now - Duration::FromDays(2) : now)
                                    .CurrentIndex(1)
                                    .EntryValue({})
                                    .Build();
        Save(Me().EventsSockets({raced}).EventsIndices({}));
        const EventReward coins{.Type = EventRewardType::Collectable,
                                .Collectable = Collectable{CollectableType::Soft, 200}};
        // The reward makes this a won race.
        ComeBack({.Socket = raced, .Reward = Share(coins)});
        Shoot(isOver ? "event_over" : "event_next");
        EXPECT_EQ(Game->Get<ITabsService>().CurrentTab(), TabType::Events);
        // While the event runs, the preview of the next race opens unasked. Once it is over,
        // neither preview nor card may be there.
        EXPECT_EQ(std::ranges::count(Screens(), "RacePreviewOverlay"), isOver ? 0 : 1);
        EXPECT_EQ(CardOf("rainCheck") != nullptr, !isOver);
        // Takes the preview away, so that the second round counts only its own screens.
        Game->World.Until(Game->Get<Lumo::IUiService>().CloseAsync());
    }
}

// Whatever state its card is in.
TEST_F(EventScreens, AHintLeadsToItsEvent) {
    OpenWithCup();
    EventSocket::Builder event(SocketOf("rainCheck"));
    // Three states of one event, each with the button its card shows: a lost race to be paid for,
    // a race that can be driven, and an event not yet looked at.
    for (const auto& [socket, button] :
         {std::pair(event.EntryValue(Collectable{CollectableType::Hard, 8}).Build(), "_retryButton"),
          {event.EntryValue({}).Build(), "_dataView"},
          {event.Viewed(false).Build(), "_newView"}}) {
        Save(Me().EventsSockets({socket}));
        const auto hints = Game->World.Until(Game->Get<Lumo::IUiService>().OpenOverlayAsync<Ui::RaceHintsOverlay>(
            Share(RaceHintsContext{.Type = RaceHintType::Box})));
        std::string chosen;
        // Subscribed before the tap, as the choice is told once, when it is made.
        hints->EventClickListener().Subscribe([&](const auto& context) { chosen = context->Socket->Id; });
        Game->World.Seconds(0.5);
        Game->Finger.Tap(button);
        Game->World.Seconds(1.0);
        EXPECT_EQ(chosen, socket->Id) << button;
        // The choice also has to close the hints.
        EXPECT_THAT(Screens(), IsEmpty());
    }
}

// With a tap, not with five; and not while gems are missing.
TEST_F(EventScreens, ALostRaceIsPaidForOnce) {
    OpenWithCup();
    const int price = 8;
    Save(Me().EventsSocket(
        EventSocket::Builder(SocketOf("rainCheck")).EntryValue(Collectable{CollectableType::Hard, price}).Build()));
    OpenPage();
    const auto setGems = [&](int count) {
        // Adds the difference, which may be below zero: with 10 held and 7 wanted it is -3.
        Save(Me().Collectables(
            Game->Me()->Collectables.Increase(CollectableType::Hard, count - Held(CollectableType::Hard))));
    };
    // Card and button are both tapped below, so the page is moved until neither is covered or cut
    // off.
    while (!Game->Finger.WhyNot(*CardOf("rainCheck")).empty() || !Game->Finger.WhyNot("_retryButton").empty())
        Game->Finger.Swipe("eventsPage/_eventLayout/_scroll", {0, 300});
    // One gem short, 7 of 8. The card must not open the race while the price is due, and the
    // button must say what is missing.
    setGems(price - 1);
    Game->Finger.Tap(*CardOf("rainCheck"));
    Game->World.Seconds(0.5);
    EXPECT_THAT(Screens(), IsEmpty());
    Game->Finger.Tap("_retryButton");
    WaitFor("NotEnoughHardOverlay");
    for (const auto& overlay : Game->Get<Lumo::IUiService>().Overlays())
        Game->World.Until(overlay->CloseAsync());

    // Enough for three payments, so that paying twice would show: 24 - 8 = 16 must be left after
    // five taps.
    setGems(3 * price);
    // The place is kept and tapped without asking for the button, which is gone once the payment
    // is made.
    const Vector2 button = Screen::PositionOf(Game->Finger.Find("_retryButton"));
    for (int tap = 0; tap < 5; ++tap) {
        Game->Finger.Down(button);
        Game->Finger.Up();
    }
    Game->World.Seconds(2.0);
    EXPECT_EQ(Held(CollectableType::Hard), 2 * price);
    EXPECT_FALSE(CardOf("rainCheck")->Socket()->EntryValue);
    EXPECT_FALSE(FindByName("_retryButton"));
    // The taps that came too late must not have opened anything either.
    EXPECT_THAT(Screens(), IsEmpty());
    Shoot("events_paid");
}

TEST_F(EventScreens, AnEventLeavesWhenItsTimeIsUp) {
    Open();
    // The event lasts four days, 345600 seconds. Begun 345598 seconds ago, it has two left, and
    // the three seconds below run past its end with the page open.
    const auto twoSecondsLeft = Game->Get<IVirtualTimeService>().Current() - Duration::FromSeconds(4 * 86400 - 2);
    Save(Me().EventsSockets({Game->Event("luckyRide", {"simpledice:2"}).CreatedAt(twoSecondsLeft).Build()})
             .EventsIndices({}));
    OpenPage();
    EXPECT_TRUE(CardOf("luckyRide"));
    Game->World.Seconds(3.0);
    EXPECT_FALSE(CardOf("luckyRide"));
    int waiting = 0;
    // The card gives way to a locked one that tells when the event returns. Exactly one may say
    // so.
    for (const Ui::EventItemLockView* card : Page().Object().FindAll<Ui::EventItemLockView>())
        for (const Text* text : card->Object().FindAll<Text>())
            waiting += text->Content() == "Back in";
    EXPECT_EQ(waiting, 1);
    Shoot("events_back_in");
}

TEST_F(EventScreens, SayWhatAnEventIsAbout) {
    OpenWithCup();
    // The text expected for the event's time, the number of rewards listed, and how many of them
    // are ticked off, which is the current index. The wheel lists 13 although its chain has a
    // single reward.
    const struct {
        SocketPtr Event;
        std::string Kind;
        int Rewards;
        int Done;
    } cases[] = {
        {SocketOf("rainCheck"), "Ends in", 6, 4},
        {Game->Event("lonelyRoad", {"soft:200", "moto:3", "revenant:4"}).CurrentIndex(1).Build(), "Always open", 3, 1},
        {Game->Event("wheelRun", {"soft:150"}).Build(), "Ends in", 13, 0}};
    for (const auto& [event, kind, rewards, done] : cases) {
        const auto info =
            Game->World.Until(Game->Get<Lumo::IUiService>().OpenOverlayAsync<Ui::EventInfoOverlay>(event));
        Game->World.Seconds(0.5);
        Shoot("event_info_" + event->TemplateId);
        EXPECT_EQ(Game->Finger.Find("_typeText").Get<Text>()->Content(), kind);
        // The lonely road isn't asked for this rule. The first letter is left out, so that it may
        // be large or small.
        if (event->TemplateId != "lonelyRoad")
            EXPECT_THAT(Game->Finger.Find("_rulesContentText").Get<Text>()->Content(),
                        testing::HasSubstr("inish 3rd or better"));
        EXPECT_EQ(info->Object().FindAll<Ui::EventChainInfoView>().size(), std::size_t(rewards));
        EXPECT_EQ(CountShown(info->Object(), "_completeObject"), done);
        // An event that is always open has no clock. Elsewhere an hour is skipped, and a little
        // over a second is given for the text to follow.
        if (const SceneObject* clock = FindByName("_timerText")) {
            const std::string before = clock->Get<Text>()->Content();
            Game->World.MoveClock(Duration::FromHours(1));
            Game->World.Seconds(1.1);
            EXPECT_NE(clock->Get<Text>()->Content(), before);
        }
        Game->World.Until(info->CloseAsync());
    }
}

// The step that was raced is the one before the next when it was passed, else the next one itself.
TEST_F(EventScreens, ARaceShowsHowFarTheEventIs) {
    Open();
    const SocketPtr event =
        Game->Event("rainCheck", {"soft:200", "simpledumbbell:15", "hard:4", "moto:3", "soft:900", "box:epicBox"})
            .CurrentIndex(3)
            .Build();
    for (const bool isWon : {true, false}) {
        // Null means that the race was lost; an empty reward is enough for a win.
        const Shared<EventReward> reward = isWon ? Share(EventReward{}) : nullptr;
        const auto screen = Game->World.Until(
            Game->Get<Lumo::IUiService>().OpenOverlayAsync<Ui::RaceRewardsEventOverlay>(Share(RaceRewardsContext{
                Share(RaceResult{.EventResult = Share(EventResult{.Socket = event, .Reward = reward})})})));
        Game->World.Seconds(2.0);
        Shoot(isWon ? "event_won" : "event_lost");
        // With the index at 3, three steps are done in both cases. After a loss the fourth is
        // marked as failed as well.
        EXPECT_EQ(CountShown(screen->Object(), "_successObject"), 3);
        EXPECT_EQ(CountShown(screen->Object(), "_failObject"), isWon ? 0 : 1);
        // A drag only moves the row of rewards and must leave the screen open. A plain tap at the
        // same place closes it.
        Game->Finger.DragBy("_eventProgressReward", {-300, 0});
        EXPECT_THAT(Screens(), testing::Contains("RaceRewardsEventOverlay"));
        Game->Finger.Tap("_eventProgressReward");
        Game->World.Until(screen->ClosedAsync());
    }
}

TEST_F(EventScreens, EveryKindHasALookOfItsOwn) {
    Open();
    const std::vector<std::string> races = {"soft:200", "simpledumbbell:15", "hard:4", "keys:1", "box:epicBox"};
    // Nine events of nine templates, in different states: untouched, halfway, completed, and lost
    // with a price of 20 gems.
    Save(Me().EventsSockets({Game->Event("dailySprint", races).Build(), Game->Event("wheelRun", {"soft:150"}).Build(),
                             Game->Event("luckyRide", {"simpledice:2"}).Build(),
                             Game->Event("muddyBoots", races).CurrentIndex(2).Build(),
                             Game->Event("rainCheck", {"soft:200", "hard:4", "moto:3"}).Build(),
                             Game->Event("grandTour", races).CurrentIndex(5).Completed(true).Build(),
                             Game->Event("crownRun", races).EntryValue(Collectable{CollectableType::Hard, 20}).Build(),
                             Game->Event("coldFeet", {"soft:200", "soft:2500"}).Build(),
                             Game->Event("lonelyRoad", {"soft:200", "hard:150"}).Build()}));
    OpenPage();
    std::set<std::string> grounds;
    // The set keeps each picture's name once, so nine names mean that no two cards share a
    // background.
    for (const Ui::EventItemView* card : Page().EventViews())
        for (const Image* image : card->Object().FindAll<Image>())
            if (image->Object().Name() == "_bgImage") grounds.insert(image->Sprite()->Name());
    EXPECT_EQ(grounds.size(), 9u);
    // The page is longer than the screen, so it is dragged on after each picture.
    for (const char* name : {"events_0", "events_1", "events_2", "events_3"}) {
        Shoot(name);
        Game->Finger.DragBy("_eventLayout", {0.0f, 1500.0f}, 1.0);
        Game->World.Seconds(0.5);
    }
}

}
