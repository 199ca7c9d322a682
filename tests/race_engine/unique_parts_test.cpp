/*
 * Runs the moving parts of each unusual vehicle: turbines, suckers, a wheelie, a mast, a crane's
 * ball, tracks and legs. Most tests build one vehicle from markup without a car and feed it
 * through a parameters provider whose functions read the fixture's Speed and IsBuffed. Control
 * follows one path: Make, Initialize, then Buff or Debuff, with ExternalFixedUpdate and world
 * frames moving things on. One test assembles complete cars for display instead and listens for
 * warnings. The spider has a fixture of its own that adds ground and walks the vehicle over it.
 */
#include <gmock/gmock.h>

#include "engine/core/format.h"
#include "engine/core/log.h"
#include "engine/physics/collider.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "model/car.h"
#include "model/pilot.h"
#include "race_engine/car/car_object_behaviour.h"
#include "race_engine/car/shared_car_assets_service.h"
#include "race_engine/vehicles/fire_rocket_behaviour.h"
#include "race_engine/vehicles/monowheel_behaviour.h"
#include "race_engine/vehicles/moto_behaviour.h"
#include "race_engine/vehicles/revenant_behaviour.h"
#include "race_engine/vehicles/shark_behaviour.h"
#include "race_engine/vehicles/spider_behaviour.h"
#include "race_engine/vehicles/tank_behaviour.h"
#include "support/test_world.h"

namespace Tumble {
namespace {

using namespace Engine;
using namespace Tavren::Models;
using testing::ElementsAre;

// One vehicle without a car around it; the test says what the car does. A frame is a physics step.
class VehicleTest : public testing::Test {
protected:
    template <class T>
    T& Make(const std::string& xml) {
        // The template lives only until the end of this method, while the copy stays in Vehicle.
        // The returned reference points into that copy and is valid until the next Make.
        const std::unique_ptr<Template> source = Templates::Parse(xml);
        Vehicle = Copy(source.get());
        return *Vehicle->Find<T>(true);
    }
    // Call this after Make, because the body pointer is taken from Vehicle at once. The functions
    // capture the fixture and read Speed and IsBuffed whenever they are called, so a test can
    // change either after Initialize.
    std::shared_ptr<const UniqueParametersProvider> Race() {
        return UniqueParametersProvider::Core({.RoadWidth = 2.6f,
                                               .CarBody = Vehicle.Pointer(),
                                               .CarXFunction = [] { return 0.0f; },
                                               .CarSpeedFunction = [this] { return Speed; },
                                               .IsCarInAirFunction = [] { return false; },
                                               .LocalVelocityFunction = [this] { return Vector3(0, 0, Speed); },
                                               .IsBuffActiveFunction = [this] { return IsBuffed; }});
    }
    SceneObject& Node(const char* name) { return *FindByName(name); }

    TestWorld World{{.FrameSeconds = 0.02}};
    Ref<SceneObject> Vehicle;
    float Speed = 0.0f;
    bool IsBuffed = false;
};

TEST_F(VehicleTest, TurbinesSwingAsideInBendsTheFrontOnesFirst) {
    auto& rocket = Make<FireRocketBehaviour>(R"(
        <FireRocketBehaviour _maxSideTurbineRotation="0 0 100" _maxVerticalWobble="0.4" _maxBuffedVerticalWobble="0.1">
          <Object name="_frontLeftTurbine"/><Object name="_frontRightTurbine"/>
          <Object name="_backLeftTurbine"/><Object name="_backRightTurbine"/>
        </FireRocketBehaviour>)");
    rocket.Initialize(Race());
    rocket.ExternalFixedUpdate(5.0f, 0.5f);
    const auto turned = [&](const char* turbine) { return Angle(Node(turbine).LocalRotation(), {}); };
    // Nlerp doesn't turn at an even rate, so 0.14 of the way to 100 degrees isn't exactly 14. The
    // expected angle is therefore computed in the same manner.
    const auto share = [](float ratio) { return Angle(Nlerp({}, Quaternion::Euler({0, 0, 100}), ratio), {}); };
    // After a single step the front turbine has covered 0.14 of the way and the back one 0.06. The
    // right-hand one doesn't move at all for a bend to this side.
    EXPECT_NEAR(turned("_frontLeftTurbine"), share(0.14f), 0.01f);
    EXPECT_NEAR(turned("_backLeftTurbine"), share(0.06f), 0.01f);
    EXPECT_EQ(turned("_frontRightTurbine"), 0.0f);

    // Moves the body on by the given number of steps, checks that it never dips below its rest
    // height, and returns the highest lift.
    const auto highest = [&](int steps) {
        float height = 0.0f;
        for (int i = 0; i < steps; ++i) {
            const float lift = rocket.UniqueBodyTransformBehaviour()->Move().LocalPosition.Y;
            EXPECT_GE(lift, 0.0f);
            height = std::max(height, lift);
        }
        return height;
    };
    EXPECT_NEAR(highest(150), 0.4f, 0.01f);
    IsBuffed = true;
    // The result is dropped on purpose: the wobble needs time to shrink from 0.4 to 0.1, and the
    // old height would spoil the measurement that follows.
    highest(150);
    EXPECT_NEAR(highest(300), 0.1f, 0.01f);
}

TEST_F(VehicleTest, RocketsOnDisplayHaveABodyLikeOthers) {
    auto& rocket = Make<FireRocketBehaviour>(
        "<FireRocketBehaviour><Object name='_frontLeftTurbine'/><Object name='_frontRightTurbine'/>"
        "<Object name='_backLeftTurbine'/><Object name='_backRightTurbine'/></FireRocketBehaviour>");
    rocket.Initialize(UniqueParametersProvider::Empty(CarUsePlace::Meta));
    // Without a race there is no body wobble to offer, so callers have to expect null here.
    EXPECT_EQ(rocket.UniqueBodyTransformBehaviour(), nullptr);
    // Nothing is compared; the update just has to get by with the empty provider.
    rocket.ExternalFixedUpdate(5.0f, 0.0f);
}

TEST_F(VehicleTest, SuckersComeOutOneAfterAnother) {
    auto& hoop = Make<MonowheelBehaviour>(R"(
        <MonowheelBehaviour interSuckersTime="0.1" suckerAppearTime="0.05" suckersTrs="#s0 #s1 #s2">
          <Object name="tiltingTr"/><Object name="wheelTr"/>
          <Object name="s0"/><Object name="s1"/><Object name="s2"/>
        </MonowheelBehaviour>)");
    hoop.Initialize(Race());
    const auto out = [&] {
        std::string suckers;
        for (const char* name : {"s0", "s1", "s2"})
            suckers += Vehicle->Child(name)->IsActive() ? "x" : ".";
        return suckers;
    };
    EXPECT_EQ(out(), "...");
    hoop.Buff(false);
    // The first sucker appears in the same call and the others follow 0.1 s apart. After 0.14 s
    // the second is out, and the third waits until 0.2 s.
    EXPECT_EQ(out(), "x..");
    World.Seconds(0.14);
    EXPECT_EQ(out(), "xx.");
    World.Seconds(0.5);
    EXPECT_EQ(out(), "xxx");
    hoop.Debuff();
    World.Seconds(0.14);
    // They go in by the same order. At 0.14 s the first is gone, while the second started at 0.1 s
    // and needs 0.05 s, so it still shows.
    EXPECT_EQ(out(), ".xx");
    World.Seconds(0.5);
    EXPECT_EQ(out(), "...");

    // The next boost comes while they go in.
    hoop.Buff(false);
    World.Seconds(0.5);
    hoop.Debuff();
    World.Seconds(0.02);
    // Only 0.02 s after the debuff the first sucker is still on its way in. The new boost has to
    // cancel the rest of that sequence, or it would hide suckers that were just called out.
    hoop.Buff(false);
    World.Seconds(0.5);
    EXPECT_EQ(out(), "xxx");
}

TEST_F(VehicleTest, TheBikeLeansOrRidesOnItsBackWheel) {
    auto& bike = Make<MotoBehaviour>(R"(
        <MotoBehaviour maxTilt="40" maxWheelieAngle="-30" wheelieLerp="5"><Object name="carGfxTr"/></MotoBehaviour>)");
    bike.Initialize(Race());
    const auto angles = [&] {
        // Euler angles may come back as 339 instead of -21. DeltaAngle brings them into a signed
        // range, so they can be compared with the limits in the markup.
        const Vector3 degrees = Node("carGfxTr").LocalRotation().EulerAngles();
        return Vector3(DeltaAngle(0.0f, degrees.X), 0.0f, DeltaAngle(0.0f, degrees.Z));
    };
    bike.ExternalFixedUpdate(5.0f, 0.5f);
    // Half a turn gives half of maxTilt: 40 * 0.5 = 20.
    EXPECT_NEAR(angles().Z, 20.0f, 0.01f);
    bike.Buff(false);
    bike.UpdateBuff(1.0f);
    World.Seconds(1.0);
    bike.ExternalFixedUpdate(5.0f, 0.5f);
    // The same turn as before no longer tilts the bike: while it rides on its back wheel, leaning
    // is off.
    EXPECT_NEAR(angles().Z, 0.0f, 0.01f);
    EXPECT_NEAR(angles().X, -21.0f, 0.01f) << "never lower than that, whatever the curve says";
    bike.Debuff();
    World.Seconds(1.0);
    EXPECT_NEAR(angles().X, 0.0f, 0.01f);

    // It rears up at the same pace whatever the frame rate, and not while the race is paused.
    bike.Buff(false);
    // A tenth of a second in 144 short frames, far shorter than a physics step. Movement that
    // counted frames instead of time would end up at another angle.
    for (int picture = 0; picture < 144; ++picture)
        World.World().Frame(0.1 / 144.0);
    EXPECT_NEAR(angles().X, -18.0f, 0.1f);
    // With a time scale of zero the world still runs frames, but the angle has to stay where it
    // is.
    Time::SetScale(0.0f);
    World.Seconds(1.0);
    EXPECT_NEAR(angles().X, -18.0f, 0.1f);
}

TEST_F(VehicleTest, TheMastStandsAtOnceOrGrows) {
    auto& shark = Make<SharkBehaviour>(
        "<SharkBehaviour mastTr='#mast' appearTime='0.5'><Object name='mast' scale='0.1'/></SharkBehaviour>");
    const SceneObject& mast = *Vehicle->Child("mast");
    shark.Initialize(Race());
    EXPECT_FALSE(mast.IsActive());
    // True means at once: the mast has its full size without a frame passing. With false, further
    // down, it starts small and grows over appearTime.
    shark.Buff(true);
    EXPECT_EQ(mast.LocalScale(), Vector3::One());
    shark.Debuff();
    World.Seconds(0.3);
    EXPECT_LT(mast.LocalScale().Y, 0.7f);
    World.Seconds(0.3);
    EXPECT_FALSE(mast.IsActive());
    shark.Buff(false);
    EXPECT_LT(mast.LocalScale().Y, 0.2f);
    World.Seconds(0.6);
    EXPECT_NEAR(mast.LocalScale().Y, 1.0f, 1e-4f);
    shark.Debuff();
    World.Seconds(0.2);
    // The boost comes 0.2 s into a shrink of 0.5 s. If the old shrink ran to its end, it would
    // switch off the mast that has just started to grow.
    shark.Buff(false);
    World.Seconds(0.8);
    EXPECT_TRUE(mast.IsActive()) << "the next boost began while it went down";
}

TEST_F(VehicleTest, TheBallHangsNoFurtherThanItsThread) {
    auto& crane = Make<RevenantBehaviour>(R"(
        <RevenantBehaviour minMaxTheadLength="0.5 1" _virtualSpringForBallParameters="#ballPlace"
                           _virtualSpringForCraneParameters="#cranePlace">
          <SpringTarget name="cranePlace" position="0 0 -4"/>
          <Object name="_craneBase">
            <Object name="_craneTop" position="0 2 0">
              <Object name="_thread"/><Object name="_ball" position="0 -0.8 0"/>
              <SpringTarget name="ballPlace" position="0 -0.8 0"/>
            </Object>
          </Object>
        </RevenantBehaviour>)");
    crane.Initialize(Race());
    const SceneObject& ball = Node("_ball");
    crane.ExternalFixedUpdate(0.0f, 0.0f);
    EXPECT_NEAR(ball.LocalPosition().Y, -0.8f, 1e-4f);
    // A leap of nine units in one step would leave the ball far behind, so the thread's upper
    // limit of 1 has to hold it.
    Vehicle->SetPosition({0.0f, 0.0f, 9.0f});
    crane.ExternalFixedUpdate(0.0f, 0.0f);
    EXPECT_NEAR(ball.LocalPosition().Length(), 1.0f, 1e-4f);
    EXPECT_LT(ball.Position().Z, 8.1f) << "it trails behind";
    // The thread is stretched along Y to the ball's distance, so its scale equals the length of 1.
    EXPECT_NEAR(Node("_thread").LocalScale().Y, 1.0f, 1e-4f);
}

TEST_F(VehicleTest, TheTracksLinksRunOnWithoutEnd) {
    auto& tank = Make<TankBehaviour>(R"(
        <TankBehaviour trackControllers="#track">
          <TankTrackController name="track" speedMult="-2" tracks="#l0 #l1 #l2 #l3" groundPointBuffFwd="#front" groundPointBuffBwd="#back"
                               groundPointDebuffFwd="#front" groundPointDebuffBwd="#back">
            <Object name="trackScaler"/><Object name="wheelFwd"/><Object name="wheelBwd"/>
            <Object name="l0"/><Object name="l1" position="0 0 1"/><Object name="l2" position="0 0 2"/><Object name="l3" position="0 0 3"/>
          </TankTrackController>
          <Object name="front" position="1 0.5 2"/><Object name="back" position="1 0.5 -2"/>
        </TankBehaviour>)");
    tank.Initialize(Race());
    const SceneObject& link = Node("l1");
    // 0.02 s at 5 units a second: a tenth of a unit, a fifth of a link.
    std::vector<float> way;
    for (int i = 0; i < 6; ++i) {
        tank.ExternalFixedUpdate(5.0f, 0.0f);
        // Rounded to two digits so that the list below can be compared exactly in spite of float
        // noise.
        way.push_back(std::round(link.LocalPosition().Z * 100.0f) / 100.0f);
    }
    // With speedMult at -2 a link moves back 0.2 in each step. It runs from 2 down to 1 and then
    // jumps a whole link length, which can't be seen because the next link takes its place. After
    // five steps it is exactly on the jump, so rounding decides between 1 and 2.
    EXPECT_THAT(way, ElementsAre(1.8f, 1.6f, 1.4f, 1.2f, testing::AnyOf(1.0f, 2.0f), 1.8f));
    EXPECT_EQ(Node("track").Position(), Vector3()) << "without a form it stays where it is";
    tank.Debuff();
    tank.ExternalFixedUpdate(5.0f, 0.0f);
    // Debuff gives the track a form, and it settles halfway between its two ground points: (1,
    // 0.5, 2) and (1, 0.5, -2) give (1, 0.5, 0).
    EXPECT_EQ(Node("track").Position(), Vector3(1.0f, 0.5f, 0.0f));
    EXPECT_NEAR(Node("track").Forward().Z, -1.0f, 1e-4f);

    // Nobody drives it any more.
    World.Frames(3);
    const Vector3 place = link.LocalPosition();
    for (int picture = 0; picture < 10; ++picture) {
        // These frames are shorter than a physics step, so some contain none. The link has to hold
        // its place in both kinds.
        World.World().Frame(1.0 / 144.0);
        EXPECT_NEAR(link.LocalPosition().Z, place.Z, 1e-4f) << picture;
    }
}

// On podiums and on the small track before a race they move without a race around them.
TEST_F(VehicleTest, ChangeTheirFormOnDisplay) {
    std::vector<std::string> warnings;
    // The listener refers to the local list above, so it has to be ended before this test returns;
    // that is what the returned function is for.
    const auto ended = Log::Listen([&](const LogMessage& message) {
        if (message.Type >= LogType::Warning) warnings.push_back(message.Text);
    });
    const List<CarSkin> skins{std::make_shared<const CarSkin>(CarSkin{.SkinId = "default", .Colors = true})};
    for (const char* id : {"duck", "fireRocket", "monowheel", "moto", "revenant", "shark", "sonic", "spider", "tank"}) {
        for (const ResourceType place : {ResourceType::Meta, ResourceType::TrackPreview}) {
            const auto car = Car::Builder().Id(id).Level(1).SkinId("default").Color(ColorType::Blue).Build();
            const Ref<CarObjectBehaviour> object =
                Tavren::Services::SharedCarAssetsService::Assemble(skins, place, car, std::make_shared<const Pilot>())
                    ->InstantiateSafe(nullptr);
            object->SetBodyPositionsOnLateUpdate();
            const auto drive = [&] {
                for (int i = 0; i < 60; ++i) {
                    // On the track preview the car really moves: 0.05 units in a frame of 0.02 s
                    // is 2.5 units a second, the speed passed below. On a podium it is given the
                    // same speed but stays in place.
                    if (place == ResourceType::TrackPreview)
                        object->Object().SetPosition(object->Object().Position() + Vector3::Forward() * 0.05f);
                    object->ExternalFixedUpdate(2.5f);
                    World.Frames();
                }
            };
            object->Buff(0.0f);
            drive();
            // These parts don't simply follow their parent, so after 60 frames of driving they are
            // where a lost foot would show.
            for (const LocalTransformIgnorer* foot : object->Object().FindAll<LocalTransformIgnorer>())
                EXPECT_LT(Distance(foot->Object().Position(), foot->Object().Parent()->Position()), 3.4f)
                    << "a foot was left behind";
            object->Debuff(0.0f);
            drive();
            object->BuffInstant();
            drive();
            object->Object().DestroyNow();
        }
        // Checked after both places, so a warning from either is reported under the vehicle's id;
        // clearing the list keeps it from being blamed on the next one.
        EXPECT_THAT(warnings, testing::IsEmpty()) << id;
        warnings.clear();
    }
    ended();
}

// Six legs over flat ground.
class LegsTest : public VehicleTest {
protected:
    // Builds the markup for three pairs of legs, then the ground, and initialises the spider last,
    // when everything it may look for exists.
    LegsTest() {
        std::string legs;
        // Odd numbers are on the right, and i / 2 counts rows from the front. Leg 3 is thus the
        // middle right one, at x = 1 and z = 0.
        for (int i = 0; i < 6; ++i) {
            const bool isRight = i % 2 == 1;
            // The number in each name lets a leg refer to its own foot and points. Hips are at a
            // height of 0.5 and feet 0.5 below, which puts them on the ground at zero; the front
            // and back points lie half a unit ahead and behind.
            legs += Format(
                "<Object position='{0} 0.5 {1}'>"
                "<LocalTransformIgnorer name='foot{2}' rotationIgnoring='NotIgnore' position='0 -0.5 0'/>"
                "<Object name='front{2}' position='0 -0.5 0.5'/><Object name='back{2}' position='0 -0.5 -0.5'/>"
                "<IKArachnoidLeg name='legs' side='{3}' numberFromFront='{4}' _ikTarget='#foot{2}' "
                "_targetFrontPoint='#front{2}' _criticalBackPoint='#back{2}'/></Object>",
                isRight ? 1 : -1, 1 - i / 2, i, isRight ? "Right" : "Left", i / 2);
        }
        Spider = &Make<SpiderBehaviour>(
            "<SpiderBehaviour><Object name='_carBody'/><MetaLegsController name='metaLegsLeft'/>"
            "<MetaLegsController name='metaLegsRight'/>" +
            legs + "</SpiderBehaviour>");
        const Ref<SceneObject> ground = SceneObject::Create("ground");
        ground->SetLayer(Layer::Road);
        // The top is at height zero once the box is lowered by half its height. A length of 400
        // leaves plenty of room for the longest walk, 500 steps of 0.04 units.
        ground->Add<BoxCollider>().SetBoxSize({100.0f, 1.0f, 400.0f});
        ground->SetPosition({0.0f, -0.5f, 0.0f});
        Legs = Vehicle->FindAll<IKArachnoidLeg>(true);
        Spider->Initialize(Race());
    }
    // Moves the vehicle by one physics step's worth of way, updates the spider and runs a frame,
    // then calls look. Speed is set too, so that the provider's functions agree with the real
    // movement.
    void Walk(float speed, int steps, const std::function<void()>& look = {}) {
        Speed = speed;
        for (int i = 0; i < steps; ++i) {
            Vehicle->SetPosition(Vehicle->Position() + Vector3::Forward() * (speed * 0.02f));
            Spider->ExternalFixedUpdate(speed, 0.0f);
            World.Frames();
            if (look) look();
        }
    }

    SpiderBehaviour* Spider = nullptr;
    std::vector<IKArachnoidLeg*> Legs;
};

TEST_F(LegsTest, LegsStepInTurns) {
    World.Frames(3);
    EXPECT_EQ(Legs[0]->Object().LocalScale(), Vector3()) << "hidden until the boost";
    Spider->Buff(false);
    Spider->UpdateBuff(1.0f);
    EXPECT_EQ(Legs[0]->Object().LocalScale(), Vector3::One());
    std::array<int, 6> steps{};
    std::array<bool, 6> isUp{};
    int bothGroupsUp = 0;
    // 300 steps at 2 units a second make 12 units. The front and back points are one unit apart,
    // so each leg has to step many times.
    Walk(2.0f, 300, [&] {
        std::array<bool, 2> groups{};
        for (std::size_t i = 0; i < Legs.size(); ++i) {
            const bool isStepping = Legs[i]->StepProgress() < 1.0f;
            // Counts only the moment a step begins; a leg that was already up in the last frame
            // adds nothing.
            steps[i] += isStepping && !isUp[i];
            isUp[i] = isStepping;
            // A group counts as up only in the first half of a step, so a short overlap while one
            // half takes over from the other isn't held against it.
            if (Legs[i]->StepProgress() < 0.5f) groups[std::size_t(Legs[i]->Group())] = true;
            EXPECT_FALSE(Legs[i]->IsInAir());
        }
        bothGroupsUp += groups[0] && groups[1];
    });
    // Both groups may be up in fewer than a tenth of the 300 steps.
    EXPECT_LT(bothGroupsUp, 30) << "one half carries it while the other one steps";
    for (const int count : steps)
        EXPECT_GT(count, 6);
    for (const IKArachnoidLeg* leg : Legs)
        EXPECT_LT(Distance(leg->Foot(), leg->Object().Position()), 2.0f) << "no foot is left behind";
    EXPECT_NE(Node("_carBody").LocalRotation(), Quaternion()) << "it rocks";

    Spider->Debuff();
    // Four seconds of walking without the boost give the body time to come back to level.
    Walk(2.0f, 200);
    EXPECT_NEAR(Angle(Node("_carBody").LocalRotation(), {}), 0.0f, 0.1f);
}

TEST_F(LegsTest, AStandingSpiderStands) {
    Spider->Buff(false);
    Walk(0.0f, 60, [&] {
        // Progress of exactly 1 means that no step is under way. At speed zero no foot ever falls
        // behind, so this must hold in every frame.
        for (const IKArachnoidLeg* leg : Legs)
            EXPECT_EQ(leg->StepProgress(), 1.0f);
    });
    // The step's duration depends on speed and has an upper limit, which a standing spider has to
    // reach exactly.
    EXPECT_EQ(Legs[0]->CalculateDynamicSteps().StepDuration, IKArachnoidLeg::MaxStepDuration);
}

}
}
