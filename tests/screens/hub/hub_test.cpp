/*
 * Drives a whole running game through its hub and checks which tab, overlays and scene objects
 * come of it. Open starts a game and goes to the scene Main, and the other helpers need that game,
 * so it has to come first. A test then sets the player up with Save, and either taps through the
 * hub or calls ComeBack, which loads the hub anew with the result of a race. Animations and
 * services work in game time, so a test lets the world run between an action and a check that
 * depends on them.
 */
#include <gmock/gmock.h>

#include "base/audio_track_service.h"
#include "base/scene_loaders.h"
#include "common/tabs_service.h"
#include "engine/stage/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "framework/audio_service.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/box.h"
#include "model/box_result.h"
#include "model/car.h"
#include "model/event.h"
#include "model/hub.h"
#include "model/params.h"
#include "model/pilot.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/race.h"
#include "model/roulette.h"
#include "model/tutorial.h"
#include "model/values.h"
#include "race_engine/car/car_object_behaviour.h"
#include "race_engine/car/car_variant_script.h"
#include "screens/boxes/box_socket_info_overlay.h"
#include "screens/garage/car_level_up_overlay.h"
#include "screens/hub/collectable_view.h"
#include "screens/hub/main_behaviour.h"
#include "screens/race/matchmaking/matchmaking_overlay.h"
#include "screens/race/scene/core_behaviour.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/tracks/tracks_service.h"
#include "support/game_run.h"
#include "support/picture.h"
#include "support/temporary_folder.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// GoogleTest builds a new fixture for each test, so a game and its player are not carried from one
// test to the next.
class Hub : public testing::Test {
protected:
    // Empty until Open fills it, so that a test can prepare its options first. The helpers
    // dereference it without a check.
    std::optional<GameRun> Game;

    // In the hub, as somebody who has played for thirty days and races whatever he is warned of.
    void Open(GameRun::Options options = GameRun::ThirtyDays()) {
        Game.emplace(std::move(options));
        Game->ReachScene("Main");
        // This has to follow ReachScene, because Me reads the player out of the running game.
        Save(Me().MetaScoreWarningDisabled(true));
    }
    // Starts from the player as he is at this moment, so a Save changes the named fields and keeps
    // the rest. Take a new builder for each Save: an old one would write back values that the game
    // has changed since.
    Properties::Builder Me() { return Properties::Builder(Game->Me()); }
    void Save(const Properties::Builder& player) {
        // Runs the world until the update is through, so the next line of a test already meets the
        // new player.
        Game->World.Until(Game->Get<Lumo::IUserService>().UpdateAsync(player.Build()));
    }
    int Held(CollectableType type) { return Game->Me()->Collectables.Safe(type); }
    TabType Tab() { return Game->Get<ITabsService>().CurrentTab(); }
    std::vector<std::string> Screens() { return Game->Screens(); }
    // Is content with one or more overlays of that name, so it doesn't notice a second one. Tests
    // that care compare Screens() afterwards. The extra half second lets the overlay settle before
    // it is tapped.
    void WaitFor(const std::string& screen) {
        Game->World.RunUntil([&] { return std::ranges::count(Screens(), screen) > 0; });
        Game->World.Seconds(0.5);
    }
    // As fast as a finger can, whatever comes to lie under it.
    void Hammer(const char* name, int times) {
        // Looked up once, before the first tap: the later taps go to the same point even if the
        // button has been covered or removed by then.
        const Vector2 point = Screen::PositionOf(Game->Finger.Find(name));
        for (int tap = 0; tap < times; ++tap) {
            Game->Finger.Down(point);
            Game->Finger.Up();
        }
    }
    // Into the hub, from a race on that track.
    void ComeBack(RaceResult::Builder result, const std::string& trackId = "greenValleyDay") {
        // The track id has to be among the tracks of the params, as the iterator found below is
        // dereferenced as it is.
        const List<Track>& tracks = ParamsOf(Game->Get<Lumo::IParamsService>())->Races->Tracks;
        const auto track = std::ranges::find(tracks, trackId, [](const auto& one) { return one->TrackId(); });
        // The builder came by value, so the race is added to this copy and a test passes just what
        // matters to it.
        result.Race(Share(Race{.Track = *track}));
        // Garage is what the context asks for. A test that finds another tab afterwards has seen
        // the hub choose it because of the result or the player's state.
        Game->World.Until(Game->Get<Lumo::IScenesService>().OpenAsync<MainLoader>(
            Share(MainContext{.TabType = TabType::Garage, .RaceResult = result.Build()})));
        Game->World.Seconds(0.5);
    }
    // Fills the places from the first down to the player's and leaves nobody behind him:
    // PlayerAt(3) gives a rival at 1, a rival at 2 and the player at 3.
    static List<RaceSubject> PlayerAt(int place) {
        List<RaceSubject> subjects;
        for (int one = 1; one <= place; ++one)
            subjects.push_back(RaceSubject::Builder()
                                   .Type(one == place ? RaceSubjectType::Player : RaceSubjectType::Rival)
                                   .ResultPlace(one)
                                   .Build());
        return subjects;
    }
    // Writes a picture for people to look at; no test compares it with anything.
    void Shoot(const std::string& name) { SavePicture(Game->World.World(), name); }
};

// Notes where the parts are after 0.4 seconds and looks again 1.5 seconds later. Whatever is still
// sliding in at the first look has moved by the second and fails.
TEST_F(Hub, StandsStillAsSoonAsItIsSeen) {
    Open();
    Game->World.Seconds(0.4);
    Shoot("hub");
    SavePicture(Game->World.World(), "hub_wide", 1600, 900);

    // Keyed by the object, so one that carries several graphics is compared once.
    std::map<SceneObject*, Rect> places;
    for (const char* part :
         {"tabs", "currencies", "progress", "_settingsButton", "_metascoreView", "_boxSocketsListView"})
        for (Graphic* graphic : Game->Finger.Find(part).FindAll<Graphic>())
            places[&graphic->Object()] = graphic->Object().WorldRect();
    const auto cars = FindEverywhere<Tumble::CarObjectBehaviour>();
    ASSERT_EQ(cars.size(), 1u);
    const Vector3 carPlace = cars[0]->Object().Position();
    // Without this a wrong part name or an empty page would leave the loop below little or nothing
    // to compare, and the test would pass.
    EXPECT_GT(places.size(), 60u);
    Game->World.Seconds(1.5);
    for (const auto& [object, place] : places) {
        const Rect now = object->WorldRect();
        EXPECT_TRUE(object->IsActive()) << object->Name();
        // Compares centres alone, with half a unit to spare; a change of size around the same
        // centre goes unnoticed.
        EXPECT_NEAR((now.Center() - place.Center()).Length(), 0.0f, 0.5f) << object->Name();
    }
    EXPECT_NEAR((cars[0]->Object().Position() - carPlace).Length(), 0.0f, 0.01f);
}

// The hub's own tab comes last, because the game starts there and a tap on it at the beginning
// would change nothing.
TEST_F(Hub, ShowsThePageOfEachTab) {
    Open();
    for (const auto& [tab, type, page] : {std::tuple("pilotTab", TabType::Pilot, "pilotPage"),
                                          {"shopTab", TabType::Shop, "shopPage"},
                                          {"garageTab", TabType::Garage, "garagePage"},
                                          {"eventsTab", TabType::Events, "eventsPage"},
                                          {"hubTab", TabType::Hub, "hubPage"}}) {
        Game->Finger.Tap(tab);
        // The current tab changes within the tap itself. The page is checked a second later, when
        // the former one has had time to go.
        EXPECT_EQ(Tab(), type);
        Game->World.Seconds(1);
        Shoot(std::string("hub_") + page);
        // The research page is in this list though no tab above leads to it, which proves that it
        // is absent from each of them.
        for (const char* other : {"pilotPage", "shopPage", "garagePage", "eventsPage", "researchPage", "hubPage"})
            EXPECT_EQ(FindByName(other) != nullptr, std::string_view(other) == page) << other;
    }
    // The road has no tab, and hides them all.
    Game->Finger.Tap("progress");
    Game->World.Seconds(1);
    EXPECT_EQ(Tab(), TabType::Research);
    Shoot("hub_researchPage");
}

// The whole way, each button tapped twenty times: one race, for one ticket and one nitro.
TEST_F(Hub, OpensOneRaceHoweverOftenItIsAskedFor) {
    Open();
    // Counted as they open, because the line-up is gone again once the race has loaded and
    // Screens() could no longer tell how many there were.
    int lineUps = 0;
    Game->Get<Lumo::IUiService>().OpenListener().Subscribe([&](const Lumo::IUiService::OverlayRef& overlay) {
        if (dynamic_cast<Tavren::Ui::MatchmakingOverlay*>(&*overlay)) ++lineUps;
    });
    Hammer("_playButton", 20);
    WaitFor("RacePreviewOverlay");
    // Twenty taps have left a single preview; WaitFor alone would also accept several.
    EXPECT_EQ(Screens().size(), 1u);
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(0.5);

    // A won race of an event leads to the next one.
    Save(Me().Collectables({{CollectableType::Tickets, 3}, {CollectableType::Nitro, 3}}).NitroSelected(true));
    // The event has two rewards and stands at index 1, so there is still a race to lead on to.
    const auto cup = Game->Event("rainCheck", {"soft:200", "soft:300"}).CurrentIndex(1).Build();
    Save(Me().EventsSocket(cup));
    const auto won = Share(EventResult{.Socket = cup});
    ComeBack(RaceResult::Builder().EventResult(won));
    WaitFor("RacePreviewOverlay");
    EXPECT_EQ(Tab(), TabType::Events);
    Shoot("hub_next_race");

    Hammer("_buttonEventLayout", 20);
    Game->ReachScene("Core");
    EXPECT_EQ(lineUps, 1);
    // Both began at 3, so 2 means that the twenty taps were paid for once.
    EXPECT_EQ(Held(CollectableType::Tickets), 2);
    EXPECT_EQ(Held(CollectableType::Nitro), 2);
    EXPECT_EQ(FindEverywhere<Tavren::Scenes::CoreBehaviour>().size(), 1u);
    EXPECT_THAT(Screens(), IsEmpty());
}

// Deals, offers and events end while their pages sleep.
TEST_F(Hub, GoesOnOverMidnight) {
    Open();
    const DateTime now = Clock::Now();
    // Built from nothing instead of from the player's own index, so the spins and skips he held
    // are not carried over to the checks at the end.
    Save(Me().RouletteIndex(RouletteIndex::Builder().LastFreeSpinRefreshAt(now).LastSkipTimerRefreshAt(now).Build()));
    // Each round walks through the tabs and stops on another one, so the day changes once with the
    // pilot's page in front, once with the hub's and once with the shop's, while the others sleep.
    for (const char* last : {"pilotTab", "hubTab", "shopTab"}) {
        for (const char* tab : {"shopTab", "garageTab", "eventsTab", "hubTab", "pilotTab", last}) {
            Game->Finger.Tap(tab);
            Game->World.Seconds(0.6);
        }
        Game->World.MoveClock(Duration::FromDays(1));
        Game->World.Seconds(12);  // events are refreshed every ten
    }
    // The last round stopped on the shop, and a new day must not move the player elsewhere.
    EXPECT_EQ(Tab(), TabType::Shop);
    EXPECT_FALSE(Game->Finger.Find("shopPage").FindAll<Text>().empty());
    EXPECT_GT(Game->Me()->RouletteIndex->FreeSpinCount, 0);
    EXPECT_GT(Game->Me()->RouletteIndex->SkipTimerCount, 0);
}

// They belong to no stop of the research road.
TEST_F(Hub, RacesOnTheRoadsThatOnlyEventsUse) {
    Open();
    const auto socket = Game->Event("rainCheck", {"soft:200", "soft:300"}, "eventTrack1").Build();
    Save(Me().EventsSocket(socket).Collectables({{CollectableType::Tickets, 3}}));
    ComeBack(RaceResult::Builder().EventResult(Share(EventResult{.Socket = socket})));
    WaitFor("RacePreviewOverlay");
    Game->Finger.Tap("_buttonEventLayout");
    Game->ReachScene("Core");
    // The test never steers, so reaching the result shows that the track can be driven from start
    // to finish.
    Game->World.RunUntil([&] { return std::ranges::count(Screens(), "RaceResultOverlay") > 0; }, 120.0);
}

// A race gives no box now, and the player is told so once.
TEST_F(Hub, SaysOnceThatThereIsNoRoomForBoxes) {
    Open();
    // Works on a copy of the list and fills just the empty slots; a slot that already has a box
    // keeps it as it is.
    List<BoxSocket> slots = Game->Me()->BoxSockets;
    for (Shared<BoxSocket>& slot : slots)
        if (!slot->Box)
            slot = BoxSocket::Builder(slot)
                       .Box(ParamsOf(Game->Get<Lumo::IParamsService>())->Boxes->Boxes.front())
                       .Viewed(true)
                       .Build();
    Save(Me().BoxSockets(slots));
    Hammer("_playButton", 5);
    WaitFor("BoxLimitReachedOverlay");
    EXPECT_THAT(Screens(), ElementsAre("BoxLimitReachedOverlay"));
    Shoot("hub_no_room_for_boxes");
    Game->Finger.Tap("_actionButton");
    WaitFor("RacePreviewOverlay");
    EXPECT_THAT(Screens(), ElementsAre("RacePreviewOverlay"));
    Game->Finger.Tap("_closeButton");
    Game->World.Seconds(0.5);
    // Nothing taps a warning away this time, so the preview has to follow from the play button
    // directly.
    Game->Finger.Tap("_playButton");
    WaitFor("RacePreviewOverlay");
}

// The race is missing on the disk.
TEST_F(Hub, ShowsWhatThePlayerOwnsOfAPrice) {
    Open();
    // Lists the currencies whose views are lifted to the overlay order, which is how the hub keeps
    // them visible above an overlay that names a price.
    const auto raised = [] {
        std::vector<CollectableType> types;
        for (const Tavren::Ui::CollectableView* view : FindEverywhere<Tavren::Ui::CollectableView>())
            if (view->Object().Find<Canvas>()->Order() == Tavren::Ui::CollectableView::OverlayOrder)
                types.push_back(view->Type());
        return types;
    };
    auto& ui = Game->Get<Lumo::IUiService>();
    // Built for the overlay's context alone and not saved; the player's own slots stay as they
    // are.
    const auto slot = BoxSocket::Builder(Game->Me()->BoxSockets.front())
                          .Box(ParamsOf(Game->Get<Lumo::IParamsService>())->Boxes->Boxes.front())
                          .Build();
    const auto box =
        Game->World.Until(ui.OpenOverlayAsync<Tavren::Ui::BoxSocketInfoOverlay>(Share(BoxSocketInfoContext{slot})));
    EXPECT_THAT(raised(), ElementsAre(CollectableType::Hard));
    Game->World.Until(ui.CloseAsync(box));

    const auto levelUp = Share(CarLevelUpContext{.Car = Game->Me()->Cars.front()});
    const auto alone = Game->World.Until(ui.OpenOverlayAsync<Tavren::Ui::CarLevelUpOverlay>(levelUp));
    EXPECT_THAT(raised(), ElementsAre(CollectableType::Soft));
    Game->World.Until(ui.CloseAsync(alone));
    // Closing has to put the view back to its usual order, or it would stay above whatever opens
    // next.
    EXPECT_THAT(raised(), IsEmpty());

    Game->World.Seconds(0.5);
    Game->Finger.Tap("_playButton");
    WaitFor("RacePreviewOverlay");
    // Now the overlay lies on top of another one. Its currency must still be listed exactly once.
    Game->World.Until(ui.OpenOverlayAsync<Tavren::Ui::CarLevelUpOverlay>(levelUp));
    EXPECT_THAT(raised(), ElementsAre(CollectableType::Soft));
}

// Takes the template of the scene Core out of a copy of the assets, so the way into a race works
// up to the line-up and fails there. The player has to land in a hub that still works.
TEST_F(Hub, GoesOnWhenARaceCannotOpen) {
    ::Testing::TemporaryFolder assets;
    std::filesystem::copy("assets", assets.Path, std::filesystem::copy_options::recursive);
    std::filesystem::remove(assets.Path / "templates/scenes/Core.xml");
    GameRun::Options options = GameRun::ThirtyDays();
    options.Assets = assets.Path;
    Open(std::move(options));
    // Loaded here to have the clip at hand, as the audio service is asked about a clip and not
    // about a track type.
    const auto hubMusic =
        Game->World.Until(Game->Get<IAudioTrackService>().LoadClipAsync(AudioTrackType::MainAmbiance2));
    // The second round shows that the first failure has left nothing behind that blocks another
    // start.
    for (int attempt = 0; attempt < 2; ++attempt) {
        // Has to be announced before the tap, and again in each round, since the failing load
        // reports an error.
        Game->World.ExpectError("Core");
        Game->Finger.Tap("_playButton");
        WaitFor("RacePreviewOverlay");
        Game->Finger.Tap("_buttonRaceLayout");
        WaitFor("MatchmakingOverlay");
        Game->World.RunUntil([&] { return Screens().empty(); });
        Game->ReachScene("Main");
        Game->World.Frames(2);
        EXPECT_TRUE(Game->Get<Lumo::IAudioService>().Active(hubMusic));
    }
    // A hub that came back but no longer took taps would be found out here.
    Game->Finger.Tap("_settingsButton");
    Game->World.Frames(2);
    EXPECT_THAT(Screens(), ElementsAre("SettingsOverlay"));
}

// A hint goes with the next tap; what is won opens the tab.
TEST_F(Hub, SaysHowManyCupsALockedTabTakes) {
    Open();
    const BaseValuesWrapper& values = *ParamsOf(Game->Get<Lumo::IParamsService>())->Values->Default;
    // The limits come from the params, so the test holds when they are balanced anew.
    const std::tuple<const char*, TabType, const char*, int> tabs[] = {
        {"shopTab", TabType::Shop, "_shopBubbleHintView", values.ShopUnlockCupsCount},
        {"garageTab", TabType::Garage, "_garageBubbleHintView", values.GarageUnlockCupsCount},
        {"eventsTab", TabType::Events, "_eventBubbleHintView", values.EventsUnlockCupsCount}};
    const Lumo::AudioClipPtr tap =
        Game->World.Until(Game->Get<IAudioTrackService>().LoadClipAsync(AudioTrackType::Tap1));
    Save(Me().TutorialStep(int(TutorialStep::TapToHuntBox)));  // later all tabs are open
    for (const auto& [tab, type, bubble, cups] : tabs) {
        // The two numbers differ on purpose. With a limit of 100, MaxCups is 99 and keeps the tab
        // locked, while the player holds 93, so the hint must say 7; counted from MaxCups it would
        // say 1. The new car gives the garage a badge to hide.
        Save(Me().MaxCups(cups - 1).Collectables({{CollectableType::Cups, cups - 7}}).NewCars({"pepper"}));
        if (type == TabType::Garage) EXPECT_FALSE(FindByName("garageTab")->Child("_newLayout")->IsActive());
        if (type == TabType::Events) EXPECT_FALSE(FindByName("eventsTab")->Child("_badgeLayout")->IsActive());
        Game->World.Seconds(0.5);
        Game->Finger.Tap(tab);
        EXPECT_EQ(Tab(), TabType::Hub);
        EXPECT_FALSE(Game->Get<Lumo::IAudioService>().Active(tap));
        ASSERT_TRUE(FindByName(bubble)) << bubble;
        // The space before the digit keeps a number such as 17 from passing.
        EXPECT_THAT(FindByName(bubble)->Find<Text>()->Content(), HasSubstr(" 7"));
        Game->World.Seconds(1);
        Shoot(std::string("hub_locked_") + tab);
        Game->Finger.Tap(Vector2{560, 1160});
        EXPECT_FALSE(FindByName(bubble)) << bubble;

        // Exactly the limit is enough to open the tab, and the badges hidden above must appear
        // with it.
        Save(Me().MaxCups(cups).Collectables({{CollectableType::Cups, cups}}));
        if (type == TabType::Garage) EXPECT_TRUE(FindByName("garageTab")->Child("_newLayout")->IsActive());
        if (type == TabType::Events) EXPECT_TRUE(FindByName("eventsTab")->Child("_badgeLayout")->IsActive());
        Game->Finger.Tap(tab);
        EXPECT_EQ(Tab(), type);
        EXPECT_TRUE(Game->Get<Lumo::IAudioService>().Active(tap));
        // The next round expects its locked tab to leave the player in the hub, so he has to be
        // there first.
        Game->Finger.Tap("hubTab");
    }
}

// An update may rename a car, or end its levels earlier.
TEST_F(Hub, LeadsIntoARaceWithoutACarThatIsGone) {
    Open();
    Save(Me().Car(Car::Builder().Id("ghost").Level(3).Count(5).Build())
             .Car(Car::Builder().Id("pepper").Level(99).Build())
             .NewCars({"ghost"})
             .SelectedCarId("ghost"));
    // Loads the hub again, as a start after an update would, so that the loader itself meets the
    // unknown car and the impossible level.
    Game->World.Until(Game->Get<Lumo::IScenesService>().OpenAsync<MainLoader>());
    Game->World.Seconds(1);
    // Goes through the pages before racing, because each may show the cars in its own way.
    for (const char* page : {"shopTab", "pilotTab", "garageTab", "eventsTab", "hubTab"}) {
        Game->Finger.Tap(page);
        Game->World.Seconds(0.5);
    }
    Game->Finger.Tap("_playButton");
    WaitFor("RacePreviewOverlay");
    Game->Finger.Tap("_actionButton");
    WaitFor("MatchmakingOverlay");
}

// Until the roulette has been spun once, the pilot's tab leads there.
TEST_F(Hub, SendsBeginnersToTheRoulette) {
    Open();
    Save(Me().TutorialStep(int(TutorialStep::GoToPilotLock)));
    Game->Finger.Tap("pilotTab");
    WaitFor("RouletteOverlay");
    // The overlay came instead of the page, so the tab must not have changed underneath.
    EXPECT_EQ(Tab(), TabType::Hub);
    Game->World.Until(Game->Get<Lumo::IUiService>().CloseAsync());
    Game->World.Frames(2);
    // With the tutorial at this step the same tap opens the page as usual.
    Save(Me().TutorialStep(int(TutorialStep::TapToSpinLock)));
    Game->Finger.Tap("pilotTab");
    EXPECT_EQ(Tab(), TabType::Pilot);
}

TEST_F(Hub, LeadsFromThePilotAndTheCarToTheirPages) {
    Open();
    const auto tap = [this](const char* what) {
        Game->Finger.Tap("hubTab");
        Game->World.Frames(2);
        // The pilot and the car stand in the 3D scene, so their place is projected through the
        // main camera to get the point for the finger.
        const Vector3 point = Camera::Main()->WorldToScreen(FindByName(what)->Position());
        Game->Finger.Tap(Vector2{point.X, point.Y});
        return Tab();
    };
    EXPECT_EQ(tap("_pilotCollider"), TabType::Pilot);
    EXPECT_EQ(tap("_carCollider"), TabType::Garage);
    // A dragging finger means nothing, and a control in front of them keeps its taps.
    Game->Finger.Tap("hubTab");
    const Vector3 car = Camera::Main()->WorldToScreen(FindByName("_carCollider")->Position());
    // The finger goes down on the car and travels 120 before it lifts, which must not count as a
    // tap.
    Game->Finger.DragBy(Vector2{car.X, car.Y}, {0, 120});
    EXPECT_EQ(Tab(), TabType::Hub);
    Game->Finger.Tap("_settingsButton");
    Game->World.Seconds(0.5);
    // The same point that led to the garage now lies under the settings.
    Game->Finger.Tap(Vector2{car.X, car.Y});
    EXPECT_EQ(Tab(), TabType::Hub);
}

// A box may hold a workout.
TEST_F(Hub, ShowsHowGoodThePilotIsNow) {
    Open();
    // The values are 1000, 0, 0 and 3, so the view must end in 1003. One that left out the rainy
    // part would end in 1000.
    Save(Me().Pilot(Pilot::Builder(Game->Me()->Pilot).Plain(1000).OffRoad(0).Icy(0).Rainy(3).Build()));
    std::vector<std::string> shown;
    for (const Text* text : Game->Finger.Find("_metascoreView").FindAll<Text>())
        shown.push_back(text->Content());
    EXPECT_THAT(shown, testing::Contains(testing::EndsWith("1003")));
}

TEST_F(Hub, ExchangesTheCarOnce) {
    Open();
    auto& cars = Game->Get<ICarService>();
    const SceneObject& root = *FindByName("_carRoot");
    const List<Car> owned = Game->World.Until(cars.ListAsync(false));
    // Three frames apart, each choice falls into the exchange begun by the one before it.
    for (const Shared<Car>& car : owned) {  // faster than they can drive
        Game->World.Until(cars.SelectAsync(car->Id));
        Game->World.Frames(3);
    }
    Game->World.Seconds(1.5);
    // One child means that no car chosen on the way was left standing. It is an ASSERT because the
    // next line reads that child.
    ASSERT_EQ(root.Children().size(), 1u);
    EXPECT_EQ(root.Children()[0]->Get<Tumble::CarVariantScript>()->BaseId.Get(), owned.back()->Id);
    EXPECT_NEAR(root.LocalPosition().X, 0.5f, 0.01f);
}

TEST_F(Hub, FollowsTheCupsOfARaceAlongTheRoad) {
    Open();
    // The cups of the last rank: beyond them the road has nothing further to show.
    const int end = ParamsOf(Game->Get<Lumo::IParamsService>())->Progress->Ranks.back()->Cups;
    struct Case {
        int Won;
        TutorialStep Step;
        int Cups;
        TabType Shown;
    };
    // Cups won or lost lead to the road, and a race without any leaves the garage that ComeBack
    // asked for. An unfinished tutorial keeps the player in the hub, and past the end of the road
    // 12 more cups change nothing.
    for (const Case& one : {Case{12, TutorialStep::Complete, 2600, TabType::Research},
                            {-5, TutorialStep::Complete, 2600, TabType::Research},
                            {0, TutorialStep::Complete, 2600, TabType::Garage},
                            {12, TutorialStep::GoToPilotLock, 2600, TabType::Hub},
                            {12, TutorialStep::Complete, end + 500, TabType::Garage}}) {
        SCOPED_TRACE(one.Cups + one.Won);
        Save(Me().TutorialStep(int(one.Step))
                 .RouletteIndex(Share(RouletteIndex()))  // no workout yet
                 .MaxCups(one.Cups)
                 .Collectables({{CollectableType::Cups, one.Cups}}));
        // Something left to research would be a reason of its own to show the road, so all of it
        // is collected first and the count is checked.
        if (one.Cups > end) {
            auto& road = Game->Get<IProgressService>();
            for (const Shared<Rank>& rank : Game->World.Until(road.ListRanksAsync(false)))
                for (const Shared<Research>& research : rank->Researches)
                    Game->World.Until(road.ResearchAsync(research->Id));
            ASSERT_EQ(Game->World.Until(road.CountAvailableUnlockablesAsync()), 0);
        }
        ComeBack(RaceResult::Builder().Subjects(PlayerAt(2)).Rewards({{CollectableType::Cups, one.Won}}));
        EXPECT_EQ(Tab(), one.Shown);
    }
}

// Who closes the game behind the finish finds the road's gifts and tabs at the next start.
TEST_F(Hub, CatchesUpWithCupsThatTheRoadHasNotShown) {
    Open();
    // Saves 110 cups against a MaxCups of 90, so 20 are still unseen, and loads the hub without a
    // race result. Each call sets this up afresh, so the second case doesn't profit from the
    // first.
    const auto comeBack = [&](TutorialStep step) {
        Save(Me().TutorialStep(int(step))
                 .RouletteIndex(Share(RouletteIndex()))
                 .MaxCups(90)
                 .Collectables({{CollectableType::Cups, 110}}));
        Game->World.Until(Game->Get<Lumo::IScenesService>().OpenAsync<MainLoader>());
        Game->World.Seconds(0.5);
    };
    comeBack(TutorialStep::CoreNitro);
    EXPECT_EQ(Tab(), TabType::Hub);
    // In this step of the tutorial the cups are caught up without showing the road.
    EXPECT_EQ(Game->Me()->MaxCups, 110);  // the shop is open
    comeBack(TutorialStep::GoToRace);
    EXPECT_EQ(Tab(), TabType::Research);
    // The road closes by itself here; no tap leads back to the hub.
    Game->World.RunUntil([&] { return Tab() == TabType::Hub; });
    EXPECT_EQ(Game->Me()->MaxCups, 110);
}

// Whatever the hub wants to know from the player waits until he has seen what his race has brought.
TEST_F(Hub, AsksForANameBehindTheRoad) {
    Open();
    Save(Me().PilotNameChanged(false).TutorialStep(int(TutorialStep::Complete)));
    ComeBack(RaceResult::Builder().Subjects(PlayerAt(2)).Rewards({{CollectableType::Cups, 12}}));
    EXPECT_EQ(Tab(), TabType::Research);
    // Half a second after the race the road is in front, and the question must not cover it yet.
    EXPECT_THAT(Screens(), IsEmpty());
    WaitFor("ChangeNameOverlay");
    EXPECT_EQ(Tab(), TabType::Garage);
    // Set although no name has been typed: having been asked is enough not to be asked again.
    EXPECT_TRUE(Game->Me()->PilotNameChanged);

    Save(Me().PilotNameChanged(false));
    // No cups this time, so there is no road to wait for and the question comes at once.
    ComeBack(RaceResult::Builder().Subjects(PlayerAt(2)));
    EXPECT_EQ(Tab(), TabType::Garage);
    EXPECT_THAT(Screens(), ElementsAre("ChangeNameOverlay"));
}

TEST_F(Hub, AsksNobodyForANameWhoHasGivenOne) {
    Open();
    // Puts the player back among those who would be asked. Changing the name through the settings
    // has to take him out again.
    Save(Me().PilotNameChanged(false));
    Game->Finger.Tap("_settingsButton");
    WaitFor("SettingsOverlay");
    Game->Finger.Tap("_changeNameButton");
    WaitFor("ChangeNameOverlay");
    Game->Finger.Type("Ann");
    Game->Finger.Tap("_saveButton");
    Game->World.Seconds(0.5);
    EXPECT_EQ(Game->Me()->Pilot->Name, "Ann");
    Game->Finger.Press(Key::Escape);
    ComeBack(RaceResult::Builder().Subjects(PlayerAt(2)));
    EXPECT_THAT(Screens(), IsEmpty());
}

TEST_F(Hub, AsksForStarsAfterARaceThatWentWell) {
    Open();
    const int races = ParamsOf(Game->Get<Lumo::IParamsService>())->Values->Default->RateUsRaceIndex;
    // Puts the race count exactly at the value from the params, so that the place alone decides
    // below.
    Save(Me().RaceIndex(Share(RaceIndex{.Base = races})).RateIndex(nullptr));
    // Fourth is not good enough and third is. The fourth place comes first, which also shows that
    // a race without the question doesn't use it up.
    ComeBack(RaceResult::Builder().Subjects(PlayerAt(4)));
    EXPECT_THAT(Screens(), IsEmpty());
    ComeBack(RaceResult::Builder().Subjects(PlayerAt(3)));
    EXPECT_THAT(Screens(), ElementsAre("RateUsOverlay"));
}

TEST_F(Hub, IntroducesTheEventsAfterALostRace) {
    Open();
    // Clears the events the player already has, so that a socket found later must come from the
    // races below.
    Save(Me().TutorialStep(int(TutorialStep::GoToPilotLock))
             .MaxCups(190)
             .Collectables({{CollectableType::Cups, 190}})
             .EventsSockets({})
             .EventsIndices({}));
    const auto find = [this] { return Game->World.Until(Game->Get<IEventsService>().FindTutorialSocketAsync()); };
    const std::string track(TutorialTrackId);
    // Won on the tutorial track, then lost on another, then lost on the tutorial track: only the
    // last brings the event. It has to stay last, since the other two expect to find none.
    ComeBack(RaceResult::Builder().Subjects(PlayerAt(1)), track);
    EXPECT_FALSE(find());
    ComeBack(RaceResult::Builder().Subjects(PlayerAt(2)));
    EXPECT_FALSE(find());
    ComeBack(RaceResult::Builder().Subjects(PlayerAt(2)), track);
    EXPECT_TRUE(find());
}

TEST_F(Hub, ShowsWhatAnEventHasPaid) {
    Open();
    // Its next race costs something, and isn't begun without being asked.
    const auto cup = Game->Event("rainCheck", {"soft:200", "soft:300"})
                         .CurrentIndex(1)
                         .EntryValue(Collectable{CollectableType::Hard, 8})
                         .Build();
    Save(Me().EventsSocket(cup));
    const auto comeBackWith = [&](EventReward reward) {
        ComeBack(RaceResult::Builder().EventResult(Share(EventResult{.Socket = cup, .Reward = Share(reward)})));
    };
    const Shared<Car> old = Game->Me()->Cars.front();
    Save(Me().Car(Car::Builder(old).Level(4).Count(9).Build()));
    comeBackWith({.Type = EventRewardType::Car, .CarId = old->Id, .Count = 3});
    EXPECT_THAT(Screens(), ElementsAre("CarRewardOverlay"));
    // The reward is shown over the hub; the events page follows when it is closed.
    EXPECT_EQ(Tab(), TabType::Hub);
    Game->World.Until(Game->Get<Lumo::IUiService>().CloseAsync());
    EXPECT_EQ(Tab(), TabType::Events);
    EXPECT_THAT(Screens(), IsEmpty());

    // Level 1 with a count of 3, just what the event has paid, is greeted as a new car, unlike
    // level 4 with a count of 9 above.
    Save(Me().Car(Car::Builder(old).Level(1).Count(3).Build()));
    comeBackWith({.Type = EventRewardType::Car, .CarId = old->Id, .Count = 3});
    EXPECT_THAT(Screens(), ElementsAre("CarResearchResultOverlay"));
}

// Whoever can't wait taps through the pages meanwhile.
TEST_F(Hub, LetsWhatAnEventHasPaidArriveBeforeItsNextRace) {
    Open();
    const auto cup = Game->Event("rainCheck", {"soft:200", "soft:300"}).CurrentIndex(1).Build();
    Save(Me().EventsSocket(cup));
    const EventReward coins{.Type = EventRewardType::Collectable,
                            .Collectable = Collectable{CollectableType::Soft, 200}};
    ComeBack(RaceResult::Builder().EventResult(Share(EventResult{.Socket = cup, .Reward = Share(coins)})));
    // Half a second after the race the events page is there but the preview is not: it waits for
    // the coins and then opens without a tap.
    EXPECT_EQ(Tab(), TabType::Events);
    EXPECT_THAT(Screens(), IsEmpty());
    WaitFor("RacePreviewOverlay");
}

TEST_F(Hub, CountsTheCoinsOfARaceToWhatThePlayerOwns) {
    Open();
    // The 1240 already contain the 240 of the race, as the race has been paid before the hub
    // opens. A display of 1480 at the end would have counted them twice.
    Save(Me().Collectables({{CollectableType::Soft, 1240}, {CollectableType::Hard, 8}}));
    ComeBack(RaceResult::Builder().Subjects(PlayerAt(1)).Rewards({{CollectableType::Soft, 240}}));
    SceneObject& icons = *FindByName("_effectRoot");
    EXPECT_FALSE(icons.Children().empty());
    Shoot("hub_coins");
    // No time is run between the taps, so the page changes overlap, and just the last page may
    // remain.
    for (const char* tab : {"garageTab", "pilotTab", "hubTab", "shopTab", "garageTab"})
        Game->Finger.Tap(tab);
    EXPECT_TRUE(FindByName("garagePage"));
    EXPECT_FALSE(FindByName("hubPage") || FindByName("pilotPage") || FindByName("shopPage"));
    // Long enough for the icons to arrive and be removed, even though their page was left
    // meanwhile.
    Game->World.Seconds(5);
    EXPECT_TRUE(icons.Children().empty());
    EXPECT_THAT(Game->Finger.Find("soft").Find<Text>()->Content(), HasSubstr("1240"));
}

}
