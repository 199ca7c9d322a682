#include <gtest/gtest.h>

#include "engine/stage/camera.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/stage/stage.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "model/progress.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_visuals_script.h"
#include "race_engine/driving/car_path_finder.h"
#include "race_engine/view/emojis_controller.h"
#include "race_engine/view/minimap.h"
#include "support/driven_race.h"

using namespace Engine;
using namespace Tavren::Models;
using Tavren::Services::TrackSpline;
using Tumble::Minimap;

namespace {

Minimap& ShowMinimap() {
    static const auto screen = Templates::Parse(
        "<Element anchors='stretch'><With><Canvas/></With><UI_Manager name='display' template='race/HeadUp'/>"
        "</Element>");
    return *screen->Copy()->Find<Minimap>();
}

TEST(Minimap, FitsItsCornerWhateverTheTrack) {
    TestWorld world;
    for (const char* points : {"0 0 0; 30 0 0; 30 0 30; 0 0 30", "500 9 0; 620 9 0; 620 0 30; 500 0 30"}) {
        const auto track = Templates::Parse("<TrackSpline><SplineBehaviour name='Spline' isClosed='true' points='" +
                                            std::string(points) + "'/></TrackSpline>");
        Minimap& minimap = ShowMinimap();
        minimap.InitMinimap(*Copy<TrackSpline>(track.get()), {}, 0.0f, 0.5f, 0);
        const Vector3 corner = minimap.Object().Position();
        const Bounds seen = minimap.Object().Find<SplineMesh>()->Object().Get<MeshRenderer>()->WorldBox();
        // Models have sizes of their own inside of screens.
        const Vector3 size = seen.Size() * Stage::CanvasUnitsPerModelUnit;
        EXPECT_GT(std::max(size.X, size.Y), 220.0f) << points;
        EXPECT_LT(std::max(size.X, size.Y), 300.0f) << points;
        EXPECT_LT(Distance(seen.Center().XY(), corner.XY()) * Stage::CanvasUnitsPerModelUnit, 20.0f) << points;
    }
}

TEST(Minimap, ShowsEveryCarWhereItIs) {
    DrivenRace race;
    Minimap& minimap = ShowMinimap();
    const auto& cars = race.Manager->CarsInRace();
    const int player = race.Player().CarPlace;
    minimap.InitMinimap(*race.Manager->TrackElements().Spline, cars, 0.0f, 1.0f, player);
    race.Countdown();
    race.Seconds(8);
    minimap.UpdateMinimap(cars);
    std::vector<float> expected;
    std::vector<float> shown;
    for (const auto& car : cars)
        expected.push_back(car->CarPathFinder->Current_Percent());
    for (SplinePositioner* marker : minimap.Object().FindAll<SplinePositioner>()) {
        if (marker->Object().Name().ends_with("Line_SP")) continue;
        shown.push_back(marker->Percent());
        if (marker->Object().Name() == "_playerMarker") EXPECT_EQ(shown.back(), expected[std::size_t(player)]);
    }
    std::ranges::sort(expected);
    std::ranges::sort(shown);
    EXPECT_EQ(shown, expected);
}

TEST(RaceCamera, DrawsBackWhenNitroSetsIn) {
    DrivenRace race;
    race.Countdown();
    race.Seconds(4);
    const SceneObject& anchor = *FindByName("_cameraFollow_Tr");
    // How far the camera stays behind, apart from what the car drives in a step.
    const auto distance = [&] { return Distance(anchor.Position(), race.Player().Object().Position()); };
    const float before = distance();
    race.Manager->StartPlayerNitro(false);
    race.Seconds(0.45);
    EXPECT_GT(distance(), before + 0.4f);
    // It is over while nitro is still held, and comes again only after that.
    race.Seconds(1.6);
    EXPECT_NEAR(distance(), before, 0.1f);
    race.Manager->StartPlayerNitro(false);
    race.Seconds(0.45);
    EXPECT_NEAR(distance(), before, 0.1f);
    race.Manager->StopPlayerNitro();
    race.Manager->StartPlayerNitro(false);
    race.Seconds(0.45);
    EXPECT_GT(distance(), before + 0.4f);
}

// Frames and steps don't come in turns.
TEST(RaceCamera, DrawsBackWithoutAJerk) {
    DrivenRace race;
    race.Countdown();
    race.Seconds(4);
    const SceneObject& anchor = *FindByName("_cameraFollow_Tr");
    race.Manager->StartPlayerNitro(false);
    std::vector<float> distances;
    const Subscription steps = EveryPhysicsStep().Subscribe(
        [&] { distances.push_back(Distance(anchor.Position(), race.Player().Object().Position())); });
    for (int frame = 0; frame < 130; ++frame)
        race.World.World().Frame(1.0 / 60.0);
    for (std::size_t i = 2; i < distances.size(); ++i)
        EXPECT_NEAR(distances[i] - distances[i - 1], distances[i - 1] - distances[i - 2], 0.06f) << i;
}

TEST(RaceCamera, StaysDrawnBackWhileThePlayerLeads) {
    const auto distance = [](bool leads) {
        DrivenRace race({.Alone = leads});
        race.Countdown();
        race.Seconds(4);
        return Distance(FindByName("_cameraFollow_Tr")->Position(), race.Player().Object().Position());
    };
    EXPECT_GT(distance(true), distance(false) + 0.4f);
}

// It looks into bends from far behind then, and an upright window is narrow.
TEST(RaceCamera, KeepsALeaderInTheMiddle) {
    DrivenRace race({.Alone = true});
    race.Countdown();
    const Camera& camera = *Camera::Main();
    float aside = 0.0f;
    while (!race.Player().CarFinished()) {
        race.World.Frames();
        const Vector3 seen = camera.WorldToScreen(race.Player().Object().Position());
        aside = std::max(aside, std::fabs(seen.X - camera.ScreenSize().X * 0.5f));
    }
    EXPECT_LT(aside, 60.0f);
}

TEST(RaceCamera, ComesCloseToTheCarThatHasArrived) {
    DrivenRace race({.Alone = true});
    race.Countdown();
    race.Seconds(4);
    const auto distance = [&] {
        return Distance(Camera::Main()->Object().Position(), race.Player().Object().Position());
    };
    const float before = distance();
    race.Finish();
    race.Seconds(3);
    EXPECT_LT(distance(), before * 0.7f);
}

// Whoever its near plane cut open would be hollow.
TEST(RaceCamera, SeesWholeRivalsBehindTheFinish) {
    constexpr float HalfACar = 0.6f;
    constexpr float ToCorner = 1.5f;  // the corners of a wide picture are that much farther than its middle
    DrivenRace race({.Skill = 200.0f});
    const Camera& camera = *Camera::Main();
    race.World.RunUntil([&] { return race.Player().CarFinished(); }, 90.0);
    float nearest = 100.0f;
    for (int frame = 0; frame < 200; ++frame) {  // until everybody stands there
        race.World.Frames();
        for (const auto& car : race.Cars())
            nearest = std::min(nearest, Distance(camera.Object().Position(), car->Object().Position()) - HalfACar);
    }
    EXPECT_LT(nearest, 2.0f) << "nobody came near";
    EXPECT_GT(nearest, camera._near * ToCorner);
}

TEST(CarNames, DontStayOnEachOther) {
    DrivenRace race;
    race.Manager->SetRivalsInfoActive(false);
    race.Manager->SetRivalsNicknameActive(true);
    race.Manager->SetPlayerNicknameActive(true);
    race.Countdown();

    struct Name {
        CanvasGroup* Group;
        Text* Label;
        Vector2 Middle;
        Vector2 Half;
        int HiddenFrames = 0;
    };
    std::vector<Name> names;
    for (const auto& car : race.Cars()) {
        CanvasGroup* group = car->Object().Find<CanvasGroup>();
        names.push_back({group, group->Object().Find<Text>()});
    }
    std::map<std::pair<int, int>, int> frames;
    int longest = 0;
    int hidden = 0;
    int shortestPause = 600;
    for (int frame = 0; frame < 600; ++frame) {
        race.World.Frames();
        for (Name& name : names) {
            const Vector2 half = name.Label->PreferredSize(0) * 0.5f;
            const Vector3 middle = Camera::Main()->WorldToScreen(name.Label->Object().Position());
            const Vector3 corner =
                Camera::Main()->WorldToScreen(name.Label->Object().PointToWorld({half.X, half.Y, 0}));
            name.Middle = middle.XY();
            name.Half = corner.XY() - middle.XY();
            const bool isHidden = name.Group->Alpha() == 0.0f;
            hidden += isHidden;
            if (!isHidden && name.HiddenFrames > 0) shortestPause = std::min(shortestPause, name.HiddenFrames);
            name.HiddenFrames = isHidden ? name.HiddenFrames + 1 : 0;
        }
        for (int i = 0; i < int(names.size()); ++i)
            for (int j = 0; j < i; ++j) {
                const Name& a = names[std::size_t(i)];
                const Name& b = names[std::size_t(j)];
                const Vector2 way = a.Middle - b.Middle;
                const bool isMixed = std::min(a.Group->Alpha(), b.Group->Alpha()) > 0.5f &&
                                     std::fabs(way.X) < a.Half.X + b.Half.X && std::fabs(way.Y) < a.Half.Y + b.Half.Y;
                int& count = frames[{i, j}];
                count = isMixed ? count + 1 : 0;
                longest = std::max(longest, count);
            }
    }
    EXPECT_GT(hidden, 0);
    EXPECT_LT(hidden, 600 * int(names.size()) / 2);
    EXPECT_LE(longest, 10);
    EXPECT_GE(shortestPause, 20) << "they blink";
}

TEST(CarNames, GiveWayToNoneThatIsHidden) {
    DrivenRace race;
    race.Manager->SetRivalsInfoActive(false);
    Tumble::CarVisuals_Script& only = *race.Cars().front()->CarVisuals_Script;
    only.ShowNickname();
    const CanvasGroup& name = *only.Object().Find<CanvasGroup>();
    race.Countdown();
    for (int frame = 0; frame < 600; ++frame) {
        race.World.Frames();
        ASSERT_EQ(name.Alpha(), 1.0f) << frame;
    }
}

TEST(RaceFaces, ComeWhenThePlayerOvertakes) {
    DrivenRace race;
    race.Countdown();
    int overtakings = 0;
    int faces = 0;
    while (!race.Player().CarFinished()) {
        const int place = race.Player().CarPlace;
        const bool wasShown = Tumble::Emojis_Controller::EmojisController()->IsPlaying();
        race.World.Frames();
        overtakings += race.Player().CarPlace < place;
        faces += !wasShown && Tumble::Emojis_Controller::EmojisController()->IsPlaying();
    }
    EXPECT_GT(faces, 0);
    EXPECT_LE(faces, overtakings);
}

TEST(RaceLayout, StandsBehindTheFinish) {
    DrivenRace race;
    const Spline& curve = race.Manager->Spline().Curve();
    const float finish = std::fmod(race.Track().StartsAt + race.Track().TrackLength, 1.0f);
    const auto behindFinish = [&](const SceneObject& object) {
        return Repeat(curve.Project(object.Position()) - finish + 0.5f, 1.0f) * curve.Length() - 0.5f * curve.Length();
    };
    // One place for each car, the nearest three quarters of a unit behind the line, on both sides by turns.
    for (int i = 0; i < race.CarCount(); ++i) {
        const SceneObject& place = *FindByName("FinishPosition_" + std::to_string(i));
        EXPECT_NEAR(behindFinish(place), 0.75f + 0.9f * float(race.CarCount() - 1 - i), 0.1f) << i;
        const SplineSample road = curve.Evaluate(curve.Project(place.Position()));
        EXPECT_NEAR(Dot(place.Position() - road.Position, road.Right()), i % 2 == 0 ? 0.45f : -0.45f, 0.05f) << i;
    }
    EXPECT_FALSE(FindByName("_finishLine"));
    EXPECT_TRUE(FindByName("StartPosition"));
    race.Countdown();
    race.World.RunUntil([&] { return race.Player().CarProgress() >= 0.51f; }, 90.0);
    ASSERT_TRUE(FindByName("_finishLine"));
    EXPECT_NEAR(behindFinish(*FindByName("_finishLine")), 0.0f, 0.1f);
    EXPECT_FALSE(FindByName("StartPosition"));
    EXPECT_FALSE(FindByName("_fireworks_GO"));
    race.World.RunUntil([&] { return !race.Finishers().empty(); }, 90.0);
    ASSERT_TRUE(FindByName("_fireworks_GO"));
    for (int row = 0; row < 3; ++row)
        EXPECT_NEAR(behindFinish(*FindByName("row" + std::to_string(row))), 0.9f * float(2 * row + 1), 0.1f) << row;
}

TEST(RaceLayout, PaintsNoGridOnWater) {
    for (const bool isOnWater : {true, false}) {
        // It begins in the middle of the spline, so the spline's first surface is another one.
        RacesWrapper races = *DrivenRace::GameParams()->Races;
        const std::vector<TrackSurface> begins{{0.0f, 0.4f}};
        const std::vector<TrackSurface> ends{{0.4f, 1.0f}};
        races.Tracks.push_back(Track::Builder()
                                   .IndexedTrackId("pineHills:99")
                                   .PoolId("pineHillsDay")
                                   .TrackLength(1.0f)
                                   .StartsAt(0.5f)
                                   .RainySurfaces(isOnWater ? begins : ends)
                                   .PlainSurfaces(isOnWater ? ends : begins)
                                   .Build());
        DrivenRace race({.TrackId = "pineHills:99",
                         .Params = ParamsWrapper::Builder(DrivenRace::GameParams()).Races(Share(races)).Build()});
        EXPECT_EQ(FindByName("StartPosition") != nullptr, !isOnWater);
    }
}

TEST(LookAtCamera, TurnsAsTheMainCameraDoes) {
    TestWorld world;
    const auto sign = Templates::Parse("<LookAtCamera angles='0 70 0'/>");
    const Ref<SceneObject> alone = sign->Copy();
    world.Frames();
    EXPECT_NEAR(alone->Rotation().EulerAngles().Y, 70.0f, 0.01f);  // nobody looks

    const Ref<SceneObject> camera = SceneObject::Create("camera");
    camera->SetTag("MainCamera");
    const Ref<SceneObject> seen = sign->Copy();
    for (const Vector3 direction : {Vector3(1, -1, 0), Vector3(0, -0.2f, -1)}) {
        camera->SetRotation(Quaternion::LookRotation(direction));
        world.Frames();
        EXPECT_LT(Angle(seen->Rotation(), camera->Rotation()), 0.1f);
    }
}

}
