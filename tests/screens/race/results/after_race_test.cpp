/*
 * Tests the screens shown around a race: matchmaking, the result table, the win, loss and event
 * reward overlays, and the hints. The fixture registers fakes and rule-based services, simulates
 * one race and then builds a world with the boot templates, so each test starts from a finished
 * Result. Tests reshape that Result, mostly through Place, open an overlay with it, let world time
 * pass and tap by object name. They then check the texts found in the scene, or the Ways list,
 * which gathers where the reward overlays say the player wants to go next.
 */
#include "support/after_race.h"

#include <gmock/gmock.h>

#include "base/tavren_ui_service.h"
#include "common/shared_assets_service.h"
#include "data_rules/game_data.h"
#include "model/screens.h"
#include "screens/race/matchmaking/matchmaking_overlay.h"
#include "screens/race/results/race_hints_overlay.h"
#include "screens/race/results/race_result_overlay.h"
#include "screens/race/results/race_rewards_event_overlay.h"
#include "screens/race/results/race_rewards_lose_overlay.h"
#include "screens/race/results/race_rewards_win_overlay.h"
#include "services/events/events_service.h"
#include "services/garage/nop_pilot_service.h"
#include "services/progress/local_activity_service.h"
#include "services/progress/local_virtual_time_service.h"
#include "support/cells.h"
#include "support/picture.h"
#include "support/race_world.h"
#include "support/silent_services.h"
#include "support/test_cars.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;
using namespace Tavren::Ui;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// An events service held in memory. Lookups walk Entries from the front, so with equal ids the
// first added entry wins, and tests may swap an entry's Socket directly to change its state.
struct TestEvents final : RaceEvents {
    struct Entry {
        Shared<EventSocket> Socket;
        Shared<Event> Template;
        Shared<EventReward> Reward;
        // Handed to the screens as BaseMetaScore of the one chain that FindChainAsync returns.
        int FirstScore = 0;
    };
    std::vector<Entry> Entries;

    // The same id goes to the template and the socket. Both are needed: FindLastReward matches by
    // TemplateId, while FindAsync and FindChainAsync match by socket Id.
    void Add(const char* id, VisualType type, EventReward reward = {}, int firstScore = 0) {
        Event event;
        event.TemplateId = id;
        event.VisualType = type;
        event.LocalizationPrefix = "event.daily";
        Entries.push_back(
            {EventSocket::Builder().Id(id).VisualType(type).Build(), Share(event), Share(reward), firstScore});
    }
    // Completed sockets are left out unless asked for; the loss test relies on this when it marks
    // its event as completed.
    Ready<List<EventSocket>> ListActiveAsync(bool includeComplete) override {
        List<EventSocket> sockets;
        for (const Entry& entry : Entries)
            if (includeComplete || !entry.Socket->Completed) sockets.push_back(entry.Socket);
        return sockets;
    }
    // Matches by Id and not by pointer, so a test may put a freshly built socket with the same id
    // into a race result and still have its template found. An unknown id gives an empty pointer.
    Ready<Shared<Event>> FindAsync(SocketPtr socket) override {
        for (const Entry& entry : Entries)
            if (entry.Socket->Id == socket->Id) return entry.Template;
        return Shared<Event>();
    }
    Shared<EventReward> FindLastReward(const Event& event) override {
        for (const Entry& entry : Entries)
            if (entry.Template->TemplateId == event.TemplateId) return entry.Reward;
        return nullptr;
    }
    // The list has one chain for a known socket and is empty for an unknown one.
    Ready<List<Chain>> FindChainAsync(SocketPtr socket) override {
        for (const Entry& entry : Entries)
            if (entry.Socket->Id == socket->Id) return List<Chain>{Share(Chain{.BaseMetaScore = entry.FirstScore})};
        return List<Chain>();
    }
};

// The screens around a race, over a race that has been worked out by the game's rules.
class AfterRaceTest : public testing::Test {
protected:
    AfterRaceTest() {
        Services.Add<Lumo::IUserService>(Rules.User);
        Services.Add<Lumo::IParamsService>(Rules.Params);
        Services.Add<Lumo::IAnalyticsService>(Rules.Analytics);
        Services.Add<Lumo::ILocalizationService>(Texts);
        Services.Add<Lumo::IAudioService>(Audio);
        Services.Add<Lumo::IHapticService>(Haptic);
        Services.Add<IAudioTrackService>(Audio);
        Services.Add<ICarService>(Rules.Cars);
        Services.Add<ICarAssetsService>(Cars);
        Services.Add<IPilotService>(Pilots);
        Services.Add<IBoxesService>(Rules.Boxes);
        Services.Add<ITracksService>(Rules.Tracks);
        Services.Add<IEventsService>(Events);
        Services.Add<IProgressService>(Rules.Progress);
        Services.Add<IVirtualTimeService>(Time);
        Services.Container.Single<IActivityService, LocalActivityService>();
        // These two are passed as functions, so Instance() is not called on these lines, where the
        // world and the boot templates do not exist yet.
        Services.Container.Factory<IAssetsService>([] { return SharedAssetsService::Instance(); });
        Services.Container.Factory<Lumo::IUiService>([] { return TavrenUiService::Instance(); });
        Cars.AreReal = true;
        Rules.Progress.UnlockedRivals = {"courier", "moto", "roadster", "badger", "tractor", "mitten", "sleigh"};
        // With a base index of 5, matchmaking is expected to announce "Race 6", while the table
        // after the race says "Race 5".
        Rules.User.Set(Properties::Builder().RaceIndex(Share(RaceIndex{.Base = 5})).Build());
        const Shared<RaceBase> base = Rules.Base(0, 40.0f, "pepper");
        // The garage must have the same car selected as the one the simulated race is run with.
        Rules.Cars.Selected = base->Car;
        Result = Rules.Simulate(base);

        // The world comes after the registrations and the simulation, and the boot templates are
        // copied into it before any test opens an overlay. Finger needs the world, so it is made
        // last.
        World.emplace(TestWorldOptions{.HasPicture = true});
        Copy(Templates::Load("boot/Assets"));
        Copy(Templates::Load("boot/Overlays"));
        Finger.emplace(*World);
    }
    // Ends the world while the other members still exist. Left to the usual reverse order, Ways
    // would go first, though listeners of overlays still open write to it.
    ~AfterRaceTest() override { World.reset(); }

    // The player in that place, the others around him; with more of them when it takes more.
    void Place(int place, int count = 6) {
        // Takes the player out of the current order and keeps the rivals in theirs, so Place can
        // be called again on its own outcome, as the event test does in its loop.
        List<RaceSubject> subjects;
        Shared<RaceSubject> player;
        for (const Shared<RaceSubject>& subject : Result->Subjects)
            (subject->Type == RaceSubjectType::Player ? player = subject : subjects.emplace_back(subject));
        // Fills up with copies of the rival five from the end, under new ids. With five rivals and
        // a count of 8, the copies are "more5" of rival 0 and "more6" of rival 1. This needs at
        // least five rivals to begin with, and a smaller count does not shorten the list.
        while (int(subjects.size()) < count - 1)
            subjects.push_back(RaceSubject::Builder(subjects[subjects.size() - 5])
                                   .Id("more" + std::to_string(subjects.size()))
                                   .Build());
        // Place counts from 1 and may be at most one more than the number of rivals. Place 3 puts
        // the player at index 2.
        subjects.insert(subjects.begin() + place - 1, player);
        // Each ResultPlace is written anew from the list order, since the simulated places no
        // longer fit after the move.
        for (std::size_t i = 0; i < subjects.size(); ++i)
            subjects[i] = RaceSubject::Builder(subjects[i]).ResultPlace(int(i) + 1).Build();
        // The rewards are worked out again for the new place, so that they agree with the order of
        // the subjects.
        Result = RaceResult::Builder(Result)
                     .Subjects(subjects)
                     .Rewards(RaceExtensions::ResultCollectables(*Result->Race, place, true))
                     .Build();
    }
    // Here place is an index from 0, unlike in Place, and it also picks the subject: Report(4, 90)
    // is the fifth car. Tests that want a car in another row change Place on the returned value.
    CarRenderResultContext Report(int place, float seconds) const {
        const Shared<RaceSubject> subject = Result->Subjects.at(std::size_t(place));
        return {subject->Type == RaceSubjectType::Player, place, seconds, subject};
    }
    template <class TOverlay>
    Ref<TOverlay> Open(const Shared<typename TOverlay::Args>& args) {
        // Runs the world until the overlay has opened, so callers get it ready for taps and text
        // checks.
        return World->Until(TavrenUiService::Instance()->OpenOverlayAsync<TOverlay>(args));
    }
    template <class TOverlay>
    Ref<TOverlay> OpenReward() {
        const Ref<TOverlay> overlay = Open<TOverlay>(Share(RaceRewardsContext{Result}));
        // Each report adds one entry, so a comparison of the whole list also catches an overlay
        // that reports twice.
        overlay->ContinueListener().Subscribe([this](RaceContinue way) {
            Ways.push_back(std::string(EnumText(way.Tab)) + (way.AdWatched ? " with a bonus" : ""));
        });
        return overlay;
    }
    // Static, so that the conditions given to RunUntil can call it from lambdas without a capture.
    // It looks through the whole scene, so an earlier overlay must be closed before the texts of
    // the next one are counted.
    static std::vector<std::string> TextsOf(const char* name) {
        std::vector<std::string> texts;
        for (const Text* text : FindEverywhere<Text>())
            if (text->Object().Name() == name) texts.push_back(text->Content());
        return texts;
    }
    void Shoot(const char* name) { SavePicture(World->World(), name); }

    // The order of these members matters: Others takes Services, Cars takes the parameters of
    // Rules, and Time takes Texts, so each must be declared after what it uses.
    TestServices Services;
    AfterRace Others{Services};
    RaceWorld Rules{Tavren::Data::ReadGameData("assets/params").Params};
    TestCars Cars{*Rules.Params.Params};
    NopPilotService Pilots{Pilot::Builder().Name("Me").Plain(40).Build()};
    TestEvents Events;
    TestAudio Audio;
    TestHaptic Haptic;
    GameTexts Texts;
    LocalVirtualTimeService Time{Texts};
    Shared<RaceResult> Result;
    // Optional because it can be made only in the constructor's body, after the services are
    // registered. The same goes for Finger.
    std::optional<TestWorld> World;
    std::optional<::Player> Finger;
    std::vector<std::string> Ways;
};

TEST_F(AfterRaceTest, RivalsJoinOneAfterAnother) {
    Place(3, 8);
    const Ref<MatchmakingOverlay> overlay =
        Open<MatchmakingOverlay>(Share(MatchmakingContext{Result, Result->Race->Track}));
    EXPECT_THAT(TextsOf("_titleText"), ElementsAre("Race 6"));
    // The player counts as the first of the eight; the others join while the world runs.
    EXPECT_THAT(TextsOf("_playersNumberText"), ElementsAre("1/8"));
    EXPECT_THAT(TextsOf("_trackNameText"), ElementsAre("Green Valley"));
    EXPECT_THAT(TextsOf("_teamTitleText"), ElementsAre("Me"));
    World->RunUntil([] { return TextsOf("_playersNumberText") == std::vector<std::string>{"6/8"}; });
    World->Seconds(0.3);
    Shoot("matchmaking");
    World->RunUntil([] { return TextsOf("_playersNumberText") == std::vector<std::string>{"8/8"}; });
    World->Seconds(0.3);
    Shoot("matchmaking_long");
    // Nothing is tapped here: the overlay has to close by itself once everyone has joined.
    World->Until(overlay->ClosedAsync());
}

TEST_F(AfterRaceTest, TheTableFillsAsCarsArrive) {
    Place(3);
    Result = RaceResult::Builder(Result)
                 .Subjects([this] {
                     List<RaceSubject> subjects = Result->Subjects;
                     // Index 0 is a rival, as the player is third. The name holds markup and a
                     // placeholder, and the table must show both as plain characters.
                     subjects[0] =
                         RaceSubject::Builder(subjects[0]).Pilot(Pilot::Builder().Name("<b>Bo{0}</b>").Build()).Build();
                     return subjects;
                 }())
                 .Build();
    Subject<CarRenderResultContext> finishes;
    List<CarRenderResultContext> arrived;
    // Three cars are in before the table opens. 83.456 seconds is one minute and 23.456, hence
    // "01:23:456", and each following car is a second later.
    for (int i = 0; i < 3; ++i)
        arrived.push_back(Share(Report(i, 83.456f + float(i))));
    const Ref<RaceResultOverlay> table = Open<RaceResultOverlay>(Share(RaceResultContext{Result, &finishes, arrived}));
    World->Seconds(3);
    EXPECT_THAT(TextsOf("_titleText"), ElementsAre("Race 5"));
    EXPECT_THAT(TextsOf("_timeText"), ElementsAre("01:23:456", "01:24:456", "01:25:456"));
    EXPECT_EQ(TextsOf("_teamTitleText").at(0), "<b>Bo{0}</b>");
    Shoot("race_table_waiting");
    // The fifth one comes in before the fourth place is known: the row waits for its own.
    CarRenderResultContext late = Report(4, 90);
    late.Place = 3;
    finishes.Emit(late);
    World->Seconds(1);
    EXPECT_EQ(TextsOf("_teamTitleText").at(3), late.RaceSubject->Pilot->Name);
    // A time of zero stands for a car without a finish time. After this report and the next there
    // are five times, three from the start plus 90 and 91; the sixth appears once the same car is
    // reported with 95.
    finishes.Emit(Report(5, 0));
    late = Report(3, 91);
    late.Place = 4;
    finishes.Emit(late);
    World->Seconds(2);
    EXPECT_EQ(TextsOf("_timeText").size(), 5u);
    finishes.Emit(Report(5, 95));
    EXPECT_EQ(TextsOf("_timeText").size(), 6u);
    Shoot("race_table");
    Finger->Tap("_actionButton");
    World->Until(table->ClosedAsync());
}

TEST_F(AfterRaceTest, APlayerBehindTheTableHasARowOfHisOwn) {
    Place(7, 8);
    Others.Developer.HasRaceInfo = true;
    Subject<CarRenderResultContext> finishes;
    List<CarRenderResultContext> arrived;
    // The player, at index 6, has no time yet, so the table is still waiting when it is tapped.
    for (int i = 0; i < 8; ++i)
        arrived.push_back(Share(Report(i, i == 6 ? 0.0f : 80.0f + float(i))));
    const Ref<RaceResultOverlay> table = Open<RaceResultOverlay>(Share(RaceResultContext{Result, &finishes, arrived}));
    World->Seconds(5);
    // There are six rows for eight cars. The last one goes to the player with his real place, 7,
    // instead of to the sixth car.
    EXPECT_THAT(TextsOf("_placeText"), ElementsAre("1", "2", "3", "4", "5", "7"));
    Shoot("race_table_last");
    // A tap ends the wait for cars at any time.
    Finger->Tap("_actionButton");
    World->Until(table->ClosedAsync());
}

TEST_F(AfterRaceTest, TheTableOfAnEventShowsWhoHasPassed) {
    Events.Add("cup", VisualType::Epic);
    const struct {
        int Place;
        int CurrentIndex;  // has moved on with a passed race
        std::optional<int> RequiredPlace;
        std::string Title;
        int Passed;
    } cases[] = {{4, 1, 3, "Race 2", 3}, {2, 2, 3, "Race 2", 3}, {6, 1, std::nullopt, "Race 1", 6}};
    for (const auto& [place, currentIndex, requiredPlace, title, passed] : cases) {
        Place(place);
        const auto socket = EventSocket::Builder().Id("cup").CurrentIndex(currentIndex).Build();
        Result = RaceResult::Builder(Result)
                     .Chain(Share(Chain{.RequiredPlace = requiredPlace}))
                     .EventResult(Share(EventResult{.Socket = socket}))
                     .Build();
        Subject<CarRenderResultContext> finishes;
        List<CarRenderResultContext> arrived;
        for (int i = 0; i < 6; ++i)
            arrived.push_back(Share(Report(i, 80)));
        const Ref<RaceResultOverlay> table =
            Open<RaceResultOverlay>(Share(RaceResultContext{Result, &finishes, arrived}));
        World->Seconds(4);
        EXPECT_THAT(TextsOf("_subTitleText"), ElementsAre(title));
        EXPECT_THAT(TextsOf("_cupsText"), IsEmpty());
        int shown = 0;
        // Counts the marks by object name over the whole scene, which is why each table is closed
        // at the end of its turn.
        for (const Image* mark : FindEverywhere<Image>())
            shown += mark->Object().Name() == "_eventWinLayout";
        EXPECT_EQ(shown, passed);
        Shoot("race_table_event");
        World->Until(table->CloseAsync());
    }
}

TEST_F(AfterRaceTest, AWinPaysItsBonusOnce) {
    Place(1);
    Others.Ads.Offered = {"ad_rewarded_double_soft", "ad_interstitial_after_race"};
    Rules.Boxes.Sockets = {BoxSocket::Builder().Id("socket0").StreakIndex(2).Build()};
    ExpectCellsStand(*World, [this] { OpenReward<RaceRewardsWinOverlay>(); });
    World->Seconds(0.5);
    Shoot("reward_win");
    // Both at once, and again.
    Finger->Tap("_adButton");
    Finger->Tap(Vector2{100, 1218});
    // The first advertisement ends without a reward. The overlay must stay open and report
    // nothing, though the screen was tapped meanwhile, so the player can try again.
    Others.Ads.Rewarded->Succeed(false);
    World->Seconds(1);
    EXPECT_THAT(Ways, IsEmpty());
    Finger->Tap("_adButton");
    Finger->Tap(Vector2{100, 1218});
    Others.Ads.Rewarded->Succeed(true);
    World->Seconds(2);
    // Two taps and a watched advertisement make a single report. The interstitial, though offered,
    // is not shown after a rewarded one.
    EXPECT_THAT(Ways, ElementsAre("Hub with a bonus"));
    EXPECT_THAT(Others.Ads.Shown, ElementsAre("ad_rewarded_double_soft", "ad_rewarded_double_soft"));
    EXPECT_THAT(TavrenUiService::Instance()->Overlays(), IsEmpty());
}

TEST_F(AfterRaceTest, NothingKeepsAPlayerFromGoingHome) {
    Place(2);
    Others.Ads.Offered = {"ad_interstitial_after_race"};
    Others.Ads.IsBroken = true;
    Cars.AreMissing = true;
    // Errors are announced before the overlay opens, as the broken advertisement and the missing
    // cars are meant to cause them on the way.
    World->ExpectError("The advertisement is gone");
    World->ExpectError("");
    OpenReward<RaceRewardsWinOverlay>();
    Finger->Tap("_actionButton");
    World->Seconds(2);
    // The way home is still reported, without a bonus.
    EXPECT_THAT(Ways, ElementsAre("Hub"));
    EXPECT_THAT(Others.Offers.Unlocks, ElementsAre(true));
}

TEST_F(AfterRaceTest, ALossSaysWhatWouldHaveHelped) {
    Place(5);
    // Nobody shows a better car, and the pilot is good enough: both may help.
    List<RaceSubject> subjects = Result->Subjects;
    for (Shared<RaceSubject>& subject : subjects)
        subject = RaceSubject::Builder(subject).DisplayLevel(1).Build();
    Result = RaceResult::Builder(Result).Subjects(subjects).Build();
    // Used again for each situation below, so every tap starts from a newly opened overlay and
    // picks up the events and offers set just before.
    const auto render = [&] {
        OpenReward<RaceRewardsLoseOverlay>();
        World->Seconds(0.3);
    };
    ExpectCellsStand(*World, render);
    Shoot("reward_lose");
    // Rewards with an amount of zero get no cell.
    EXPECT_EQ(std::ssize(FindEverywhere<CollectableRewardCellBehaviour>()),
              std::ranges::count_if(Result->Rewards, [](const Collectable& one) { return one.Amount != 0; }));
    EXPECT_THAT(TextsOf("_titleText"), ElementsAre("Train your pilot", "Get a faster car", "or"));
    Finger->Tap("_pilotLayout");
    World->Seconds(1);
    // With no event to show, the tap leads straight on, without hints in between.
    EXPECT_THAT(Ways, ElementsAre("Pilot"));

    // With an event that helps, it is shown first.
    Events.Add("dice", VisualType::Dice);
    render();
    Finger->Tap("_pilotLayout");
    World->Seconds(0.5);
    Shoot("race_hints");
    // Closing the hints is what lets the choice through: the second "Pilot" is reported after this
    // tap.
    Finger->Tap("_closeButton");
    World->Seconds(1);
    EXPECT_THAT(Ways, ElementsAre("Pilot", "Pilot"));

    // What is won already helps nobody.
    Events.Entries[0].Socket = EventSocket::Builder(Events.Entries[0].Socket).Completed(true).Build();
    render();
    Finger->Tap("_pilotLayout");
    World->Seconds(1);
    EXPECT_THAT(Ways, ElementsAre("Pilot", "Pilot", "Pilot"));
    Ways.clear();
    // The dice event is active again but gives neither a car nor a box, so it does not count as
    // help for the car. The steps below therefore reach the offer first and then, without an
    // offer, the garage.
    Events.Entries[0].Socket = EventSocket::Builder(Events.Entries[0].Socket).Completed(false).Build();

    // Without one, offers may help; else the way leads straight to the garage.
    Others.Offers.Place = DisplayType::Hints;
    render();
    Finger->Tap("_carLayout");
    World->Seconds(0.5);
    EXPECT_TRUE(FindByName("_offerLayout"));
    Finger->Tap("_closeButton");
    World->Seconds(1);
    Others.Offers.Place.reset();
    render();
    Finger->Tap("_carLayout");
    World->Seconds(1);
    EXPECT_THAT(Ways, ElementsAre("Garage", "Garage"));
}

TEST_F(AfterRaceTest, AnEventEndsWithItsOwnScreen) {
    Place(1);
    Result = RaceResult::Builder(Result)
                 .Rewards({})
                 .EventResult(Share(
                     EventResult{.Socket = EventSocket::Builder().Id("cup").Build(), .Reward = Share(EventReward{})}))
                 .Build();
    OpenReward<RaceRewardsEventOverlay>();
    World->Seconds(0.6);
    Shoot("reward_event");
    Finger->Tap("_actionButton");
    World->Seconds(2);
    EXPECT_THAT(Ways, ElementsAre("Events"));
}

TEST_F(AfterRaceTest, HintsChooseTheEventThatHelpsMost) {
    const EventReward box{.BoxId = "silver"};
    const EventReward car{.CarId = "moto"};
    // Gives the id of the first event card, or an empty text when there is no card or it has no
    // socket. The overlay is closed again so that each call chooses afresh from the current
    // Entries.
    const auto chosen = [&](RaceHintType type) -> std::string {
        const Ref<RaceHintsOverlay> overlay = Open<RaceHintsOverlay>(Share(RaceHintsContext{.Type = type}));
        const auto cards = overlay->Object().FindAll<EventItemView>();
        const std::string id = cards.empty() || !cards[0]->Socket() ? "" : cards[0]->Socket()->Id;
        World->Until(overlay->CloseAsync());
        return id;
    };
    EXPECT_EQ(chosen(RaceHintType::Pilot), "");
    const Ref<RaceHintsOverlay> weak =
        Open<RaceHintsOverlay>(Share(RaceHintsContext{RaceHintType::Pilot, 80, 140, true}));
    World->Seconds(0.3);
    EXPECT_THAT(TextsOf("_enoughMetascoreValueText"), ElementsAre(testing::EndsWith("140")));
    Shoot("race_hints_weak");
    World->Until(weak->CloseAsync());
    Events.Add("daily", VisualType::Daily, car);
    // A daily event does not count as help towards a car even when a car is its reward, yet it
    // does for a box.
    EXPECT_EQ(chosen(RaceHintType::Car), "");
    EXPECT_EQ(chosen(RaceHintType::Box), "daily");
    Events.Add("epic with a box", VisualType::Epic, box, 120);
    Events.Add("epic with a car", VisualType::Epic, car, 80);
    Events.Add("dice", VisualType::Dice);
    // The epic event with a car and a score of 80 goes before the one with a box and 120, for the
    // box hint as well, where it also displaces the daily one. The pilot hint takes the dice
    // instead.
    EXPECT_EQ(chosen(RaceHintType::Car), "epic with a car");
    EXPECT_EQ(chosen(RaceHintType::Box), "epic with a car");
    EXPECT_EQ(chosen(RaceHintType::Pilot), "dice");
    Events.Add("legendary with a box", VisualType::Legendary, box, 200);
    // A legendary event goes before the epic ones, even though it gives a box and not a car and
    // has the highest score, 200.
    EXPECT_EQ(chosen(RaceHintType::Car), "legendary with a box");
}

}
