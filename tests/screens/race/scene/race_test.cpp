#include <gmock/gmock.h>

#include "engine/core/json.h"
#include "engine/input/input.h"
#include "engine/scene/access.h"
#include "engine/ui/text.h"
#include "model/car.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_visuals_script.h"
#include "screens/race/results/race_result_cell_behaviour.h"
#include "screens/race/scene/finish_reports.h"
#include "screens/race/scene/race_scene.h"
#include "services/progress/virtual_time_service.h"
#include "support/after_race.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;
using Tavren::Services::FinishReports;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

int RacesSaved(const RaceScene& scene) {
    return scene.Player()->RaceIndex->Base - scene.FirstRaceIndex;
}

TEST(Race, IsDrivenPricedAndSavedOnce) {
    RaceScene scene({.HasPicture = true});
    EXPECT_TRUE(scene.Opening.IsDone());
    SavePicture(scene.World->World(), "race_grid");
    scene.World->RunUntil([] { return FindByName("countdownTime_Text") != nullptr; });
    EXPECT_EQ(FindByName("countdownTime_Text")->Get<Text>()->Content(), "3");
    scene.Countdown();
    scene.World->Seconds(2);
    SavePicture(scene.World->World(), "race_start");
    const CompositeCollectable before = scene.Player()->Collectables;
    scene.ReachHub();

    ASSERT_TRUE(scene.Left());
    EXPECT_EQ(scene.Left()->TabType, TabType::Hub);
    const Shared<RaceResult> result = scene.Left()->RaceResult;
    ASSERT_TRUE(result);
    EXPECT_EQ(RacesSaved(scene), 1);
    EXPECT_THAT(scene.EventNames(), Contains("dm_Core_raceLevelFinished").Times(1));
    EXPECT_EQ(scene.Player()->Collectables.Safe(CollectableType::Soft),
              before.Safe(CollectableType::Soft) + result->Rewards.Safe(CollectableType::Soft));
    // Later cars change nothing.
    scene.World->Seconds(20);
    EXPECT_EQ(RacesSaved(scene), 1);
    EXPECT_EQ(scene.Switches(), 1);
}

TEST(Race, EndsWithCarsThatComeToRestSoftly) {
    RaceScene scene({.HasPicture = true});
    scene.Countdown();
    struct Seen {
        const Tumble::CarMainScript* Car;
        const SceneObject* Object;
        Vector3 Place;
        Vector3 Way;
    };
    std::vector<Seen> all{{scene.Race().GetPlayerCar(), FindByName("_cameraLook_Tr")}};
    for (const auto& car : scene.Race().CarsInRace())
        all.push_back({car.Pointer(), car->CarVisuals_Script->CarContainer_Tr.Get()});
    float hardest = 0.0f;
    double arrived = 0.0;
    const auto isOver = [&] {
        for (Seen& seen : all) {
            const Vector3 way = seen.Object->Position() - std::exchange(seen.Place, seen.Object->Position());
            const Vector3 before = std::exchange(seen.Way, way);
            if (seen.Car->CarFinished()) hardest = std::max(hardest, Distance(way, before));
        }
        if (scene.Finished < int(all.size()) - 1) arrived = Time::Game();
        return Time::Game() > arrived + 1.5;
    };
    scene.World->RunUntil(isOver, 90.0);
    EXPECT_LT(hardest, 0.04f);
    for (const auto& car : scene.Race().CarsInRace())
        EXPECT_LT(Distance(car->CarVisuals_Script->CarContainer_Tr->Position(), car->Object().Position()), 0.001f);
}

TEST(Race, DoublesItsCoinsOnceForAnAdvertisement) {
    RaceScene scene({});
    scene.Ads().Offered = {"ad_rewarded_double_soft"};
    const auto coins = [&] { return scene.Player()->Collectables.Safe(CollectableType::Soft); };
    const int before = coins();
    TapOn(*scene.World, [] { return FindByName("_adButton") != nullptr; });
    scene.World->Seconds(3);
    const int paid = coins() - before;
    EXPECT_GT(paid, 0);
    // At the same moment the player taps to go on.
    scene.Finger->Tap("_adButton");
    scene.Finger->Tap(Vector2{24, 1218});
    scene.World->Seconds(2);
    EXPECT_FALSE(scene.Left());
    scene.Ads().Rewarded->Succeed(true);
    EXPECT_EQ(coins() - before, 2 * paid);  // also for whoever ends the game now
    scene.Finger->Tap(Vector2{24, 1218});
    scene.World->Seconds(3);
    ASSERT_TRUE(scene.Left());
    EXPECT_EQ(scene.Switches(), 1);
    EXPECT_EQ(coins() - before, 2 * paid);
    EXPECT_EQ(scene.Left()->RaceResult->Rewards.Safe(CollectableType::Soft), 2 * paid);
}

TEST(Race, OfAnEventEndsWithItsReward) {
    for (const VisualType type : {VisualType::Epic, VisualType::FortuneWheel}) {
        RaceScene scene({.Event = type});
        TapOn(*scene.World, [&] { return scene.Left() || FindByName("_spinButton"); });
        EXPECT_EQ(FindByName("_spinButton") != nullptr, type == VisualType::FortuneWheel);
        if (!scene.Left()) {
            scene.Finger->Tap("_spinButton");
            TapOn(*scene.World, [&] { return FindByName("_adButton") != nullptr; });
            scene.Finger->Tap("_closeButton");
        }
        scene.World->Seconds(1);
        ASSERT_TRUE(scene.Left());
        EXPECT_EQ(scene.Left()->TabType, TabType::Events);
        EXPECT_TRUE(scene.Left()->RaceResult->EventResult);
        EXPECT_TRUE(scene.Left()->RaceResult->Rewards.Empty());
        EXPECT_EQ(RacesSaved(scene), 0);
    }
}

TEST(Race, ShowsEachLateTimeBesideItsOwnName) {
    RaceScene scene({.HasPicture = true});
    std::map<std::string, std::string> times;  // as the cars themselves tell them
    scene.Countdown();
    for (const auto& car : scene.Race().CarsInRace())
        car->CarFinishedListener().Subscribe([&](const CarRenderResultContext& finish) {
            times[finish.RaceSubject->Pilot->Name] =
                scene.Services.Container.Get<Tavren::Services::IVirtualTimeService>().RaceTimeFormat(
                    Duration::FromSeconds(std::round(finish.RaceTimeSeconds * 1000.0) / 1000.0));
        });
    scene.FinishCars(6);
    scene.World->Seconds(5);
    SavePicture(scene.World->World(), "race_table_in_race");
    const auto rows = FindEverywhere<Tavren::Ui::RaceResultCellBehaviour>();
    ASSERT_EQ(rows.size(), 6u);
    for (const Tavren::Ui::RaceResultCellBehaviour* row : rows) {
        const auto textOf = [&](const char* name) {
            for (const Text* text : row->Object().FindAll<Text>())
                if (text->Object().Name() == name) return text->Content();
            return std::string();
        };
        EXPECT_EQ(textOf("_timeText"), times[textOf("_teamTitleText")]) << textOf("_teamTitleText");
    }
}

TEST(Race, CanBeLeftAtAnyMoment) {
    const struct {
        const char* Moment;
        std::function<void(RaceScene&)> Reach;
    } moments[] = {
        {"before the countdown", [](RaceScene&) {}},
        {"countdown", [](RaceScene& scene) { scene.World->Seconds(1.5); }},
        {"race", [](RaceScene& scene) { scene.Countdown(), scene.World->Seconds(5); }},
        {"some have arrived",
         [](RaceScene& scene) {
             scene.Countdown();
             scene.HoldPlayer();
             scene.FinishCars(2);
         }},
        {"waiting for the player",
         [](RaceScene& scene) {
             scene.Countdown();
             scene.HoldPlayer();
             scene.FinishCars(5);
             scene.World->Seconds(1);
         }},
    };
    for (const auto& [moment, reach] : moments) {
        SCOPED_TRACE(moment);
        RaceScene scene({});
        reach(scene);
        scene.Finger->Tap("_pauseButton");
        scene.World->Seconds(0.3);
        EXPECT_EQ(Time::Scale(), 0.0f);
        EXPECT_FALSE(scene.IsAudible());
        const double stands = Time::Game();
        scene.World->Seconds(1);
        EXPECT_EQ(Time::Game(), stands);
        scene.Finger->Tap("_quitButton");
        scene.World->Seconds(5);
        ASSERT_TRUE(scene.Left());
        EXPECT_FALSE(scene.Left()->RaceResult);
        EXPECT_EQ(scene.Switches(), 1);
        EXPECT_EQ(RacesSaved(scene), 0);
        EXPECT_EQ(Time::Scale(), 1.0f);
        EXPECT_FLOAT_EQ(Time::PhysicsStep(), 0.02f);
    }
}

TEST(Race, GoesOnWhenThePlayerPausesInTheFrameInWhichHeArrives) {
    RaceScene scene({});
    scene.Countdown();
    // Before the driver hears of it.
    scene.Race().GetPlayerCar()->CarFinishedListener().Subscribe(
        [&] { FindByName("_pauseButton")->Get<Button>()->Click(); });
    scene.World->RunUntil([&] { return RacesSaved(scene) == 1; }, 90.0);
    scene.World->Seconds(0.5);
    EXPECT_EQ(Time::Scale(), 1.0f);
    EXPECT_FALSE(FindByName("_continueButton"));
    EXPECT_TRUE(scene.IsAudible());
    scene.ReachHub();
}

TEST(Race, GoesOnAfterAPause) {
    RaceScene scene({.HasPicture = true});
    scene.Countdown();
    Input::Feed(InputEvent::Press(Key::Escape));
    scene.World->Seconds(0.3);
    SavePicture(scene.World->World(), "race_pause");
    EXPECT_EQ(Time::Scale(), 0.0f);
    scene.Finger->Tap("_continueButton");
    scene.World->Seconds(0.2);
    EXPECT_EQ(Time::Scale(), 1.0f);
    scene.Finger->Press(Key::Escape);
    scene.World->Seconds(0.2);
    EXPECT_EQ(Time::Scale(), 0.0f);
    scene.Finger->Press(Key::Escape);
    scene.World->Seconds(0.2);
    EXPECT_EQ(Time::Scale(), 1.0f);
    EXPECT_TRUE(scene.IsAudible());
    scene.ReachHub();
    EXPECT_EQ(RacesSaved(scene), 1);
}

TEST(Race, ShowsPlacesOrNamesOverRivalsAsThePlayerLikes) {
    RaceScene scene({});
    const auto hasPlaces = [] {
        const bool isPlace = FindByName("_carPlacePanel") != nullptr;
        EXPECT_NE(isPlace, FindByName("_carNicknamePanel") != nullptr);
        return isPlace;
    };
    scene.Countdown();
    EXPECT_FALSE(hasPlaces());
    scene.Finger->Tap("_opponentInfoButton");
    scene.World->Frames(2);
    EXPECT_TRUE(hasPlaces());
    scene.Unload();
    scene.Open();
    scene.Countdown();
    EXPECT_TRUE(hasPlaces());
    scene.Finger->Tap("_opponentInfoButton");
    scene.World->Frames(2);
    EXPECT_FALSE(hasPlaces());
}

TEST(Race, WaitsForAPlayerWhoTurnsToAnotherWindow) {
    RaceScene scene({.HasPicture = true});
    scene.Countdown();
    scene.World->World().Focus(false);
    scene.World->Seconds(1);
    scene.World->World().Focus(true);
    scene.World->Seconds(0.3);
    const float progress = scene.Race().GetPlayerCar()->CarProgress();
    scene.World->Seconds(1);
    EXPECT_EQ(scene.Race().GetPlayerCar()->CarProgress(), progress);
    scene.Finger->Tap("_continueButton");
    scene.World->Seconds(1);
    EXPECT_GT(scene.Race().GetPlayerCar()->CarProgress(), progress);
}

TEST(Race, BeginsWhenThePlayerIsBackFromAnotherWindow) {
    RaceScene scene({.Prepare = [](RaceScene& scene) { scene.World->World().Focus(false); }});
    scene.World->Seconds(10);
    EXPECT_FALSE(scene.Race().Initialzed());
    scene.World->World().Focus(true);
    scene.Countdown();
    scene.ReachHub();
}

TEST(Race, ShowsItsResultsToALastPlayerAfterAWhile) {
    RaceScene scene({});
    const int planned = scene.PlannedPlace();
    scene.Countdown();
    scene.HoldPlayer();
    scene.FinishCars(5);
    scene.World->Seconds(2.8);
    EXPECT_FALSE(scene.Left());
    EXPECT_EQ(RacesSaved(scene), 0);
    scene.World->Seconds(0.5);
    EXPECT_EQ(RacesSaved(scene), 1);
    scene.ReachHub();
    const RaceResult& result = *scene.Left()->RaceResult;
    EXPECT_EQ(RaceResultExtensions::AsPlayerPlace(result), 6);
    EXPECT_NE(planned, 6);
    EXPECT_EQ(ToJson(result.Rewards), ToJson(RaceExtensions::ResultCollectables(*result.Race, 6, true)));
    EXPECT_EQ(RacesSaved(scene), 1);
}

TEST(Race, DevelopersCanEndIt) {
    RaceScene scene({});
    scene.Countdown();
    scene.Finger->Tap("_pauseButton");
    scene.World->Seconds(0.3);
    EXPECT_FALSE(FindByName("_completeButton"));
    for (int i = 0; i < 13; ++i)
        scene.Finger->Tap("_headerButton");
    const int planned = scene.PlannedPlace();
    scene.Finger->Tap("_completeButton");
    scene.ReachHub();
    EXPECT_EQ(RaceResultExtensions::AsPlayerPlace(*scene.Left()->RaceResult), planned);
    EXPECT_EQ(RacesSaved(scene), 1);
}

// Rivals who have arrived by then are ahead of him.
TEST(Race, PaysDevelopersForThePlaceThatTheyGet) {
    RaceScene scene({.Environment = Lumo::EnvironmentType::Develop});
    scene.Countdown();
    scene.HoldPlayer();
    scene.FinishCars(4);
    const int planned = scene.PlannedPlace();
    scene.Finger->Tap("_pauseButton");
    scene.World->Seconds(0.3);
    scene.Finger->Tap("_completeButton");
    scene.ReachHub();
    const RaceResult& result = *scene.Left()->RaceResult;
    const int place = RaceResultExtensions::AsPlayerPlace(result);
    EXPECT_NE(place, planned);
    EXPECT_EQ(ToJson(result.Rewards), ToJson(RaceExtensions::ResultCollectables(*result.Race, place, true)));
}

// Since the last time that somebody asked.
std::vector<std::string> NitroSounds(RaceScene& scene) {
    std::vector<std::string> sounds = std::exchange(scene.Audio.Played, {});
    std::erase_if(sounds, [](const std::string& sound) { return sound.find("Nitro") == std::string::npos; });
    return sounds;
}

TEST(Race, GivesNitroWhileTheButtonIsHeld) {
    RaceScene scene({});
    Input::Feed(InputEvent::Press(Key::Space));
    scene.World->Seconds(0.5);
    Input::Feed(InputEvent::Release(Key::Space));
    EXPECT_THAT(NitroSounds(scene), IsEmpty());  // nobody drives yet
    scene.Countdown();
    scene.World->Seconds(2);
    scene.Finger->Hold("_nitroButton", 0.05);
    scene.World->Seconds(0.5);
    EXPECT_THAT(NitroSounds(scene),
                ElementsAre("NitroStart 0.20", "stop NitroStart", "stop NitroLoop", "NitroStop 0.40"));
    scene.Finger->Hold("_nitroButton", 0.04);
    scene.Finger->Down("_nitroButton");
    scene.World->Seconds(0.5);
    EXPECT_THAT(NitroSounds(scene), ElementsAre("NitroStart 0.20", "stop NitroStart", "stop NitroLoop",
                                                "NitroStop 0.40", "NitroStart 0.20", "loop NitroLoop 0.20"));
    EXPECT_THAT(scene.Haptic().Felt, Contains("nitro-active-default"));
    scene.Finger->Up();
    scene.ReachHub();
    EXPECT_TRUE(scene.Left()->RaceResult->Nitro);
}

TEST(Race, GivesNoNitroOnceItStandsStillOrIsOver) {
    RaceScene scene({});
    scene.Countdown();
    Input::Feed(InputEvent::Press(Key::Space));
    scene.World->Seconds(0.5);
    EXPECT_EQ(NitroSounds(scene).back(), "loop NitroLoop 0.20");
    const CanvasGroup& wind = *FindByName("_wind")->Get<CanvasGroup>();
    EXPECT_EQ(wind.Alpha(), 1.0f);
    scene.Finger->Press(Key::Escape);
    scene.World->Seconds(0.2);
    EXPECT_EQ(NitroSounds(scene).back(), "NitroStop 0.40");
    Input::Feed(InputEvent::Release(Key::Space));
    scene.Finger->Press(Key::Escape);
    scene.World->RunUntil([&] { return RacesSaved(scene) == 1; }, 90.0);
    scene.World->Frames(2);
    EXPECT_EQ(wind.Alpha(), 0.0f);
    scene.Audio.Played.clear();
    Input::Feed(InputEvent::Press(Key::Space));
    scene.World->Seconds(0.5);
    EXPECT_THAT(NitroSounds(scene), IsEmpty());
}

TEST(Race, LeavesNothingBehind) {
    RaceScene scene({});
    int kept = 0;
    for (int race = 0; race < 4; ++race) {
        if (race > 0) scene.Open();
        scene.Countdown();
        scene.ReachHub();
        scene.World->Seconds(1);
        scene.Unload();
        scene.World->Seconds(1);
        // The first one fills the pools.
        if (race > 0) EXPECT_EQ(MemoryAccess::Count(), kept) << race;
        kept = MemoryAccess::Count();
    }
}

TEST(Race, BringsThePlayerHomeWhenItFails) {
    // The scene service opens the hub for a scene that can't be entered.
    RaceScene broken({.Prepare = [](RaceScene& scene) { scene.BreakCars(); }});
    EXPECT_EQ(broken.Opening.Status(), TaskStatus::Failed);
    EXPECT_EQ(Time::Scale(), 1.0f);
    broken.World->Seconds(0.5);
    EXPECT_TRUE(broken.Race().CarsInRace().empty());
}

TEST(Race, BringsThePlayerHomeWhenItCantBeSaved) {
    RaceScene scene({});
    scene.Countdown();
    scene.BreakSaving();
    scene.World->ExpectError("The disk is full");
    scene.ReachHub();
    EXPECT_FALSE(scene.Left()->RaceResult);
    EXPECT_EQ(RacesSaved(scene), 0);
}

// --- who has arrived

Shared<RaceSubject> Subject(const char* id, const char* carId, int place,
                            RaceSubjectType type = RaceSubjectType::Rival) {
    return RaceSubject::Builder()
        .Id(id)
        .Type(type)
        .Car(Car::Builder().Id(carId).Build())
        .ResultPlace(place)
        .DisplayMetaScore(place * 100)
        .Build();
}

std::string Names(const List<RaceSubject>& subjects) {
    std::string names;
    for (const Shared<RaceSubject>& subject : subjects)
        names +=
            subject->Id + std::to_string(subject->ResultPlace) + ":" + std::to_string(subject->DisplayMetaScore) + " ";
    return names;
}

TEST(FinishReports, PutWhoHasArrivedFirst) {
    const List<RaceSubject> planned{Subject("a", "fox", 1), Subject("me", "owl", 2, RaceSubjectType::Player),
                                    Subject("b", "fox", 3), Subject("c", "elk", 4)};
    FinishReports reports(planned);
    reports.Add({.Place = 0, .RaceSubject = planned[3]});
    reports.Add({.Place = 0, .RaceSubject = planned[0]});  // the place is taken
    reports.Add({.Place = 1, .RaceSubject = planned[2]});  // not the other fox
    EXPECT_EQ(Names(reports.FinishingOrder()), "c1:400 b2:300 a3:100 me4:200 ");
    EXPECT_FALSE(reports.IsOnlyPlayerMissing());
    reports.Add({.Place = 2, .RaceSubject = planned[0]});
    EXPECT_TRUE(reports.IsOnlyPlayerMissing());
    reports.FillIn(reports.FinishingOrder());
    ASSERT_EQ(reports.All().size(), 4u);
    EXPECT_TRUE(reports.All()[3].Player);
    EXPECT_EQ(reports.All()[3].Place, 3);
}

TEST(FinishReports, PutLateTimesBesideTheirOwnCars) {
    const List<RaceSubject> planned{Subject("a", "fox", 1), Subject("me", "owl", 2, RaceSubjectType::Player),
                                    Subject("b", "fox", 3), Subject("c", "elk", 4)};
    FinishReports reports(planned);
    reports.Add({.Place = 0, .RaceTimeSeconds = 60, .RaceSubject = planned[2]});
    reports.FillIn(reports.FinishingOrder());  // b a me c
    const auto row = [&](int place) {
        const CarRenderResultContext& report = reports.All().at(std::size_t(place));
        return report.RaceSubject->Id + " " + std::to_string(int(report.RaceTimeSeconds));
    };
    const auto changed = reports.Add({.Place = 1, .RaceTimeSeconds = 61, .RaceSubject = planned[3]});
    EXPECT_EQ(changed.size(), 2u);
    EXPECT_EQ(row(1), "c 61");
    EXPECT_EQ(row(3), "a 0");
    // The player keeps the place that he was paid for.
    reports.Add({.Player = true, .Place = 2, .RaceTimeSeconds = 62});
    EXPECT_EQ(row(2), "me 62");
    reports.Add({.Place = 3, .RaceTimeSeconds = 63, .RaceSubject = planned[0]});
    EXPECT_EQ(row(3), "a 63");
}

}
