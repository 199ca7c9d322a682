/*
 * Opens the race preview in a whole game and checks its advice on cars, its price, its warnings
 * and its looks. The fixture starts a game from stored text, gives the player cars and
 * collectables by saving his record, and opens the preview for a track and perhaps an event. Each
 * start that a preview announces is collected in Starts, so a test can tell a race that began from
 * one that was held back. When a race begins the preview closes, and its reference becomes empty,
 * which the tests wait for.
 */
#include "screens/race/preview/race_preview_overlay.h"

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

#include "common/tabs_service.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/race.h"
#include "model/roulette.h"
#include "model/tutorial.h"
#include "model/values.h"
#include "race_engine/car/car_object_behaviour.h"
#include "race_engine/car/car_wheel.h"
#include "screens/buying/not_enough_tickets_overlay.h"
#include "screens/race/preview/low_meta_score_overlay.h"
#include "services/race/race_service.h"
#include "services/tracks/tracks_service.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Ui;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Somebody who has been here before, so that the game opens in the hub.
constexpr const char* Returning = R"({"$type": "Map, Core", "lumo.user.local": {
    "$type": "Lumo.User.LocalUser, Lumo.User", "id": "player", "createdAt": 1767225600,
    "properties": {"$type": "Tavren.Models.Meta.Properties, Tavren.Models", "tutorialStep": 1000,
        "raceIndex.v2": {"$type": "Tavren.Models.Engine.RaceIndex, Tavren.Models", "base": 11}}}})";

class RacePreview : public testing::Test {
protected:
    // Preview points into Game and turns empty when the overlay goes. Starts belongs to the test:
    // it is never emptied, so its size counts the races of all previews so far, even across games.
    std::unique_ptr<GameRun> Game;
    Ref<RacePreviewOverlay> Preview;
    std::vector<RacePreviewResultContext> Starts;

    RacePreview() { StartGame(Returning); }
    // The new game is built before the assignment lets go of the old one. Whoever starts a second
    // one therefore resets Game first, as the helpers below do.
    void StartGame(std::string stored, std::function<void(nlohmann::json&)> changeParams = {}) {
        Game = std::make_unique<GameRun>(
            GameRun::Options{.ChangeParams = std::move(changeParams), .Stored = std::move(stored)});
        Game->ReachScene("Main");
    }
    void StartGameWith(const char* tutorialType) {
        Game.reset();
        // Changes the params before the game reads them, so that it starts with the other way of
        // teaching.
        StartGame(Returning, [tutorialType](nlohmann::json& params) {
            params.at("params").at("default").at("TutorialType") = tutorialType;
        });
    }
    // As after a minute with another window: what the game keeps then.
    std::string EndGame() {
        // The state has to be taken first, as the game that holds it is destroyed here.
        const std::string stored = Game->Leave();
        Preview = nullptr;
        Game.reset();
        return stored;
    }

    Properties::Builder Me() { return Properties::Builder(Game->Me()); }
    void Save(const Properties::Builder& player) {
        Game->World.Until(Game->Get<Lumo::IUserService>().UpdateAsync(player.Build()));
    }
    // Replaces the cars and the collectables altogether: without a second argument the player has
    // none left. The first id becomes the selected car, so the list must not be empty. All cars
    // get the same level, so that only their kinds differ.
    void Own(const std::vector<std::string>& ids, CompositeCollectable collectables = {}) {
        List<Car> cars;
        for (const std::string& id : ids)
            cars.push_back(Car::Builder().Id(id).Level(3).SkinId("default").Color(ColorType::Blue).Count(3).Build());
        Save(Me().Cars(cars).SelectedCarId(ids.front()).Collectables(std::move(collectables)));
    }
    // The most skill a player may lack before he is warned; one point more is too much.
    int MostLacking() { return ParamsOf(Game->Get<Lumo::IParamsService>())->Values->Default->LowMetaScoreThreshold; }
    int Held(CollectableType type) { return Game->Me()->Collectables.Safe(type); }

    // Three fifths asphalt, the rest dirt.
    Shared<Track> TrackOf(const std::string& id) {
        // The surfaces are overwritten, so tests don't depend on how the track is really paved.
        // The id must exist in the params, as the found place is used unchecked.
        const auto& tracks = ParamsOf(Game->Get<Lumo::IParamsService>())->Races->Tracks;
        return Track::Builder(*std::ranges::find(tracks, id, [](const auto& one) { return one->TrackId(); }))
            .PlainSurfaces({{0.0f, 0.3f}, {0.7f, 1.0f}})
            .OffRoadSurfaces({{0.3f, 0.7f}})
            .IcySurfaces({})
            .RainySurfaces({})
            .Build();
    }
    // The third race of such an event.
    static Shared<EventContext> EventOf(const std::string& templateId, VisualType type, int requiredPower = 40) {
        // The index counts from zero, so 2 is the third race, and the chain's id has to end in the
        // same number.
        return Share(EventContext{
            .Socket =
                EventSocket::Builder().Id("socket").TemplateId(templateId).VisualType(type).CurrentIndex(2).Build(),
            .Chain = Chain::Create({.IndexedId = templateId + ":2",
                                    .RewardValue = "soft:100",
                                    .BaseMetaScore = requiredPower,
                                    .RequiredCarLevel = 1})});
    }
    void Open(Shared<Track> track, Shared<EventContext> event = nullptr) {
        // Until runs the world until the overlay is open and returns it. Preview always means the
        // newest one; the listener is added to each, and all write to the same Starts.
        Preview = Game->World.Until(Game->Get<Lumo::IUiService>().OpenOverlayAsync<RacePreviewOverlay>(
            Share(RacePreviewResultContext{std::move(track), std::move(event)}), Lumo::OpenType::Single));
        Preview->ActionListener().Subscribe([this](const RacePreviewResultContext& start) { Starts.push_back(start); });
        Game->World.Seconds(0.25);  // no part of a double tap on the last one
    }
    template <class T>
    T* Overlay() {
        // Gives the first overlay of this type, or null. Tests use the null to say that no warning
        // came up.
        for (const auto& overlay : Game->Get<Lumo::IUiService>().Overlays())
            if (T* found = dynamic_cast<T*>(overlay.Pointer())) return found;
        return nullptr;
    }
    // "meteor!" is locked and recommended, "pepper+" recommended.
    std::string Cars() {
        std::string text;
        const Shared<Properties> me = Game->Me();
        for (const auto& view : Preview->CarListView().Views()) {
            const std::string& id = view->Car()->Id;
            // Ownership is looked at first, so a car the player doesn't have gets "!" and never
            // "+".
            const bool isOwned =
                std::ranges::find(me->Cars, id, [](const auto& car) { return car->Id; }) != me->Cars.end();
            text += (text.empty() ? "" : " ") + id + (!isOwned ? "!" : view->Recommended() ? "+" : "");
        }
        return text;
    }
};

TEST_F(RacePreview, BringsTheFastestCarsForTheTrackFirst) {
    // The first, mitten, is selected, though the advice will put others before it. The preview
    // must sort the list without changing his choice.
    Own({"mitten", "badger", "courier", "pepper", "puddle"});
    Open(TrackOf("greenValleyDay"));
    // A strong one that he could have by now takes part in the advice: three for five cars.
    EXPECT_EQ(Cars(), "meteor! courier+ pepper+ badger mitten puddle");
    EXPECT_EQ(Game->Me()->SelectedCarId, "mitten");
    // It is at home on ice, and there is none.
    EXPECT_TRUE(FindByName("_wrongRoadSign"));
    SavePicture(Game->World.World(), "race_preview_wrong_car");
    Preview->CarListView().ScrollToBegin();
    // The list begins with the locked meteor, so the second view is the best car he owns.
    // Scrolling back first brings it where a finger can reach it.
    Game->Finger.Tap(*Preview->CarListView().Views()[1]);
    EXPECT_EQ(Game->Me()->SelectedCarId, "courier");
    EXPECT_FALSE(FindByName("_wrongRoadSign"));

    // While he learns to choose, his third car is chosen for him. He has no shop yet, and so no ultra nitro.
    Save(Me().SelectedCarId("mitten").TutorialStep(int(TutorialStep::GoToPilot1)));
    Open(TrackOf("greenValleyDay"));
    EXPECT_EQ(Game->Me()->SelectedCarId, "courier");
    EXPECT_FALSE(Preview->Object().Find<NitroButtonView>());
    SavePicture(Game->World.World(), "race_preview_new_player");
}

// What the preview advises, the race confirms.
TEST_F(RacePreview, MarksOnlyCarsThatDoAsWellAsHisBest) {
    // The old game is dropped before the richer one is built; this test needs a garage of many
    // cars.
    Game.reset();
    Game = std::make_unique<GameRun>(GameRun::ThirtyDays());
    Game->ReachScene("Main");
    // Runs the race itself with the player's present skill and returns his place, so the advice is
    // measured against the same simulation that decides a race.
    const auto placeOf = [&](const Shared<Track>& track, const Shared<Car>& car) {
        return RaceResultExtensions::AsPlayerPlace(
            *Game->World.Until(Game->Get<Tavren::Services::IRaceService>().SimulateAsync(
                Share(RaceBase{.Pilot = Game->Me()->Pilot, .Car = car, .Track = track}))));
    };
    auto& tracks = Game->Get<Tavren::Services::ITracksService>();
    for (const char* id : {"greenValleyDay", "frostFjordNight", "hayTrailDay", "mapleRidgeDay"}) {
        const List<Track> all = Game->World.Until(tracks.ListAsync(true));
        const Shared<Track> track = *std::ranges::find(all, id, [](const auto& one) { return one->TrackId(); });
        // Just strong enough: every car counts.
        const float skill = Game->World.Until(tracks.CurrentPoolAsync(track, nullptr))->AvgRequiredBaseMetaScore();
        Save(Me().Pilot(Pilot::Builder(Game->Me()->Pilot).Plain(skill).OffRoad(skill).Icy(skill).Rainy(skill).Build()));
        int best = 6;
        for (const auto& car : Game->Me()->Cars)
            best = std::min(best, placeOf(track, car));
        Open(track);
        for (const auto& view : Preview->CarListView().Views())
            if (view->Recommended()) EXPECT_LT(placeOf(track, view->Car()), best + 2) << id << " " << view->Car()->Id;
    }
}

TEST_F(RacePreview, OfAnEventShowsOnlyTheCarsThatItAdmits) {
    // Meteor is selected but not admitted, so the preview has to move the choice to a car that is.
    Own({"meteor", "pepper", "mitten"}, {{CollectableType::Tickets, 4}});
    Open(TrackOf("eventTrack3"), EventOf("smallFry", VisualType::Common));
    // The event's rules lie over the preview and have to be confirmed before the cars can be used.
    Game->Finger.Tap("_specialRulesView/_actionButton");
    EXPECT_EQ(Cars(), "pepper+ mitten");
    EXPECT_EQ(Game->Me()->SelectedCarId, "pepper");
    EXPECT_EQ(Game->Finger.WhyNot("_actionButton"), "");

    // He could have one of those by now, but has none.
    Open(TrackOf("eventTrack3"), EventOf("rareBreed", VisualType::Rare));
    Game->Finger.Tap("_specialRulesView/_actionButton");
    EXPECT_EQ(Cars(), "");
    EXPECT_NE(Game->Finger.WhyNot("_actionButton"), "");
    // Clicks the button itself, past whatever holds back a finger. Even so no race may begin and
    // no ticket be taken.
    Preview->ActionButton().Click();
    Game->World.Seconds(2);
    EXPECT_THAT(Starts, IsEmpty());
    EXPECT_EQ(Held(CollectableType::Tickets), 4);
    // With nobody admitted there is nothing to choose, and the earlier choice stays.
    EXPECT_EQ(Game->Me()->SelectedCarId, "pepper");
}

TEST_F(RacePreview, IsPaidOnceHoweverOftenTheStartIsTapped) {
    Own({"pepper", "mitten"}, {{CollectableType::Tickets, 1}, {CollectableType::Nitro, 2}});
    // A car marked as new loses the mark when the race starts, which is checked below.
    Save(Me().NewCars({"pepper"}));
    Open(TrackOf("eventTrack4"), EventOf("lonelyRoad", VisualType::Epic));
    Game->Finger.Tap("_nitroButtonView");
    // Three clicks with no frame between them, before the first can have closed the preview. There
    // is one ticket, but nitro for two, so paying twice would show.
    for (int i = 0; i < 3; ++i)
        Preview->ActionButton().Click();
    Game->World.RunUntil([&] { return !Preview; });
    // Asserted, because the next line reads the first element.
    ASSERT_THAT(Starts, SizeIs(1));
    EXPECT_TRUE(Starts[0].UltraNitroEnabled);
    EXPECT_EQ(Held(CollectableType::Tickets), 0);
    EXPECT_EQ(Held(CollectableType::Nitro), 1);
    EXPECT_THAT(Game->Me()->NewCars, IsEmpty());

    // Without a ticket there is a question, and nothing else is taken.
    Open(TrackOf("eventTrack4"), EventOf("lonelyRoad", VisualType::Epic));
    // Two clicks again, and only one question may open: the preview and the question make two
    // overlays.
    Preview->ActionButton().Click();
    Preview->ActionButton().Click();
    Game->World.Frames(5);
    EXPECT_THAT(Game->Get<Lumo::IUiService>().Overlays(), SizeIs(2));
    Game->World.Until(Overlay<NotEnoughTicketsOverlay>()->CloseAsync());
    Game->World.Seconds(1);
    EXPECT_THAT(Starts, SizeIs(1));
    EXPECT_TRUE(Preview);
    EXPECT_EQ(Held(CollectableType::Nitro), 1);
    // One ticket lets the same preview start after all, so the refusal must not have left its
    // button blocked.
    Save(Me().Collectables({{CollectableType::Tickets, 1}}));
    Game->Finger.Tap("_actionButton");
    Game->World.RunUntil([&] { return !Preview; });
    EXPECT_THAT(Starts, SizeIs(2));
}

TEST_F(RacePreview, WarnsOfStrongRivalsOnce) {
    Own({"pepper", "mitten"}, {{CollectableType::Tickets, 2}});
    // His skill plus what he may lack is the strongest race without a warning. If he had 100 and
    // might lack 50, 150 would start at once and 151 would warn.
    const int enough = Game->Me()->Pilot->DisplayMetaScore() + MostLacking();
    const auto open = [&](int requiredPower) {
        Open(TrackOf("eventTrack4"), EventOf("lonelyRoad", VisualType::Epic, requiredPower));
        Game->Finger.Tap("_actionButton");
        Game->World.Frames(5);
    };
    open(enough + 1);
    ASSERT_TRUE(Overlay<LowMetaScoreOverlay>());
    SavePicture(Game->World.World(), "low_meta_score");
    // Closing the warning means no: nothing starts and both tickets are still there.
    Game->Finger.Tap("_closeButton");
    Game->World.Frames(5);
    EXPECT_THAT(Starts, IsEmpty());
    EXPECT_EQ(Held(CollectableType::Tickets), 2);

    // Having been shown, the warning is switched off for later. It is switched on again here, so
    // that the silence of the next race comes from its power alone.
    Save(Me().MetaScoreWarningDisabled(false));
    open(enough);
    EXPECT_FALSE(Overlay<LowMetaScoreOverlay>());
    EXPECT_THAT(Starts, SizeIs(1));

    open(enough + 1);
    // This button goes on in spite of the warning, and now the second ticket is paid.
    Game->Finger.Tap("_eventButton");
    Game->World.RunUntil([&] { return !Preview; });
    EXPECT_THAT(Starts, SizeIs(2));
    EXPECT_EQ(Held(CollectableType::Tickets), 0);

    Save(Me().Collectables({{CollectableType::Tickets, 1}}));
    // Far too strong, but the warning has been seen and isn't switched on again, so the race
    // simply starts.
    open(enough + 500);
    EXPECT_THAT(Starts, SizeIs(3));
}

TEST_F(RacePreview, NamesARoadThatIsWeakBesideTheOthers) {
    // Searched anew at each call, as every Open() brings a new overlay with its own title.
    const auto title = [&] { return Game->Finger.Find("_metascoreTitleText").Get<Text>(); };
    // All surfaces get the same skill except dirt, which TrackOf puts on two fifths of this road.
    const auto titleFor = [&](float skill, float offRoad) {
        const Shared<Pilot> pilot =
            Pilot::Builder(Game->Me()->Pilot).Plain(skill).OffRoad(offRoad).Icy(skill).Rainy(skill).Build();
        Save(Me().Pilot(pilot));
        Open(TrackOf("frostFjordNight"));
        return title()->Content();
    };
    EXPECT_EQ(titleFor(400, 400), "Your skill");  // too weak, but on all of them
    const Color alert = title()->Color();
    EXPECT_EQ(titleFor(2000, 1000), "Your skill");  // strong enough there, too
    const Color calm = title()->Color();
    EXPECT_NE(calm, alert);
    // Now dirt is far below the others and below what the race needs, so it is named. The colour
    // stays calm, unlike that of a pilot who is weak everywhere.
    EXPECT_EQ(titleFor(1000, 400), "Weak on dirt");
    EXPECT_EQ(title()->Color(), calm);  // what is red can be tapped
}

// Another way to teach: whoever can afford a workout is sent there, however strong he is, until he has had four.
TEST_F(RacePreview, SendsBeginnersToTheirTraining) {
    StartGameWith("smart");
    Own({"pepper", "mitten"});
    // Sets the trainings done and the free ones left, taps start and tells whether he was held
    // back. If he wasn't, the race has begun and Starts has grown.
    const auto start = [&](int spins, int freeSpins, int restSeconds = 0) {
        Save(Me().RouletteIndex(RouletteIndex::Builder()
                                    .SpinCount(spins)
                                    .FreeSpinCount(freeSpins)
                                    .NextSpinAvailableAt(Clock::Now() + Duration::FromSeconds(restSeconds))
                                    .Build()));
        Open(TrackOf("greenValleyDay"));
        Game->Finger.Tap("_actionButton");
        Game->World.Frames(5);
        return Overlay<LowMetaScoreOverlay>() != nullptr;
    };
    // Four trainings are enough, although he could afford more.
    EXPECT_FALSE(start(4, 3));
    EXPECT_FALSE(start(3, 3, 600));  // the pilot rests: there is no training now
    EXPECT_THAT(Starts, SizeIs(2));
    // Three done, and the next one can be had at once: only now is he held back.
    EXPECT_TRUE(start(3, 3));
    SavePicture(Game->World.World(), "low_meta_score_training");
    Game->Finger.Tap("_trainButton");
    // The button closes the preview and leads to the pilot's page without beginning a race, so
    // Starts stays at two.
    Game->World.RunUntil([&] { return !Preview; });
    Game->World.Frames(5);
    EXPECT_EQ(Game->Get<Tavren::Services::ITabsService>().CurrentTab(), TabType::Pilot);
    EXPECT_THAT(Starts, SizeIs(2));
    EXPECT_TRUE(start(3, 3));  // each time
}

// Another way to teach: a race against stronger ones begins unwarned as long as it won't be lost.
TEST_F(RacePreview, WarnsOnlyOfRacesThatAreLost) {
    StartGameWith("no_loses");
    Own({"pepper", "mitten"});
    const Shared<Track> track = TrackOf("frostFjordNight");
    // The sum over all surfaces, to be compared with a pilot whose whole skill lies on one.
    const int required =
        Game->World.Until(Game->Get<Tavren::Services::ITracksService>().CurrentPoolAsync(track, nullptr))
            ->SumRequiredBaseMetaScore();
    std::set<bool> seen;
    // Each pilot lacks more than the usual warning allows, from one point over the limit on, in
    // steps of eight to keep the number of races small. A required 200 and a lack of 60 give a
    // pilot of 140, all of it on asphalt.
    for (int less = MostLacking() + 1; less < required; less += 8) {
        const Shared<Pilot> pilot =
            Pilot::Builder(Game->Me()->Pilot).Plain(float(required - less)).OffRoad(0).Icy(0).Rainy(0).Build();
        // The warning is switched on again and pepper selected each time, so that no pass depends
        // on the one before.
        Save(Me().Pilot(pilot).MetaScoreWarningDisabled(false).SelectedCarId("pepper"));
        // The same pilot, car and track as in the preview, so both must foresee the same result.
        // Pepper is the first car, as Own() listed it.
        const Shared<RaceResult> planned = Game->World.Until(Game->Get<Tavren::Services::IRaceService>().SimulateAsync(
            Share(RaceBase{.Pilot = pilot, .Car = Game->Me()->Cars[0], .Track = track})));
        // The first three places count as not lost.
        const bool isLost = RaceResultExtensions::AsPlayerPlace(*planned) > 3;
        Open(track);
        Preview->ActionButton().Click();
        Game->World.Frames(5);
        EXPECT_EQ(Overlay<LowMetaScoreOverlay>() != nullptr, isLost) << less;
        seen.insert(isLost);
    }
    // Both outcomes must have come up; otherwise the loop would have checked only half of the
    // rule.
    EXPECT_THAT(seen, SizeIs(2));
}

TEST_F(RacePreview, LosesNothingWhenTheGameIsClosedBehindIt) {
    Own({"pepper", "mitten"}, {{CollectableType::Tickets, 3}, {CollectableType::Nitro, 2}});
    Open(TrackOf("eventTrack4"), EventOf("lonelyRoad", VisualType::Epic));
    Game->Finger.Tap("_nitroButtonView");
    // Selects the last car in the list, which is mitten, so that the stored choice differs from
    // the one Own() made.
    Game->World.Until(Preview->CarListView().SelectAsync(Preview->CarListView().Views().back()));
    // The argument is worked out first, so the old game has ended before the new one is built from
    // what it kept.
    StartGame(EndGame());
    // Nothing was started, so nothing is paid. What was merely chosen, the nitro and the car, is
    // remembered.
    EXPECT_EQ(Held(CollectableType::Tickets), 3);
    EXPECT_EQ(Held(CollectableType::Nitro), 2);
    EXPECT_TRUE(Game->Me()->NitroSelected);
    EXPECT_EQ(Game->Me()->SelectedCarId, "mitten");
}

TEST_F(RacePreview, LetsTheSelectedCarDriveAlongTheTrackOverAndOver) {
    Own({"pepper", "duck", "mitten"});
    Open(TrackOf("greenValleyDay"));
    const SceneObject& road = Preview->Object().Find<TrackCarPreview>()->Object();
    // Looks the car up each time, since choosing another one replaces the object. Z grows as it
    // drives along the road.
    const auto carPlace = [&] { return road.Find<Tumble::CarObjectBehaviour>()->Object().LocalPosition().Z; };
    Game->World.Seconds(1.0);
    const float before = carPlace();
    Game->World.Seconds(1.0);
    EXPECT_GT(carPlace(), before + 0.5f);
    // The place can only fall back below the earlier one if the drive begins again from the start.
    Game->World.RunUntil([&] { return carPlace() < before; });
    // The jump back to the start must not throw the wheels' geometry off into values that aren't
    // numbers.
    for (const Tumble::CarWheel* wheel : road.FindAll<Tumble::CarWheel>())
        EXPECT_TRUE(std::isfinite(wheel->Tyre->WorldBox().Max.X));

    // All cars are chosen in turn without a frame between them. Whatever was still being prepared
    // for the earlier ones must not end up on the road beside the last.
    for (const auto& view : Preview->CarListView().Views())
        view->ActionButton().Click();
    Game->World.Frames(5);
    EXPECT_THAT(road.FindAll<Tumble::CarObjectBehaviour>(), SizeIs(1));
}

TEST_F(RacePreview, LooksLikeItsTrackAndItsEvent) {
    const auto save = [&](const char* name) {
        // Two seconds let the overlay settle before its picture is taken. The picture is returned
        // for those who compare colours.
        Game->World.Seconds(2.0);
        return SavePicture(Game->World.World(), name);
    };
    Own({"pepper", "badger", "meteor", "duck"}, {{CollectableType::Cups, 900}, {CollectableType::Nitro, 3}});
    Open(TrackOf("greenValleyDay"));
    const Picture race = save("race_preview");
    SavePicture(Game->World.World(), "race_preview_wide", 1600, 900);
    // Other cars and a road of ice and rain, so that the pictures also show those surfaces.
    Own({"snowcat", "shark"}, {{CollectableType::Nitro, 3}});
    Open(Track::Builder(TrackOf("frostFjordNight"))
             .PlainSurfaces({})
             .OffRoadSurfaces({})
             .IcySurfaces({{0.0f, 0.6f}})
             .RainySurfaces({{0.6f, 1.0f}})
             .Build());
    Game->Finger.Tap("_nitroButtonView");
    save("race_preview_nitro");
    Open(TrackOf("hayTrailDay"), EventOf("rainCheck", VisualType::Rare));
    save("race_preview_rules");
    Game->Finger.Tap("_specialRulesView/_actionButton");
    save("race_preview_allowed");
    Open(TrackOf("eventTrack4"), EventOf("lonelyRoad", VisualType::Epic));
    const Picture duel = save("race_preview_epic");
    Open(TrackOf("eventTrack4"), EventOf("wheelRun", VisualType::FortuneWheel));
    save("race_preview_wheel");
    // Behind the car.
    constexpr Rect Side{0.9f, 0.4f, 0.08f, 0.05f};
    // Both pictures are measured at the same spot, and the epic event has to be clearly redder
    // there than a common race, by more than a tenth of the full range.
    EXPECT_GT(MeanColor(duel, Side).R, MeanColor(race, Side).R + 0.1f);
}

}
