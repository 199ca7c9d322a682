/*
 * Builds cars and the things around them from the game's own templates, lets a few frames pass and
 * checks what can be seen. Resources() and Assemble() pick the looks for a skin, a colour and a
 * place of use, and InstantiateSafe() turns them into an object in the scene. On such cars the
 * tests check pilots, paint, the change into the boosted form, the shadow and the dirt on the
 * wheels. Props, leaning pilots and emojis are set up on their own, without a whole car.
 */
#include <gmock/gmock.h>

#include "data_rules/game_data.h"
#include "engine/draw/sprite.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "engine/stage/camera.h"
#include "engine/stage/mesh_renderer.h"
#include "model/car.h"
#include "model/params.h"
#include "model/pilot.h"
#include "race_engine/car/car_object_behaviour.h"
#include "race_engine/car/car_shadow_controller.h"
#include "race_engine/car/car_variant_script.h"
#include "race_engine/car/car_wheel.h"
#include "race_engine/car/car_wheel_effects_controller.h"
#include "race_engine/car/pilot_controller.h"
#include "race_engine/car/shared_car_assets_service.h"
#include "race_engine/view/emojis_controller.h"
#include "support/test_world.h"

namespace Tumble {
namespace {

using namespace Engine;
using namespace Tavren::Models;
using Tavren::Services::SharedCarAssetsService;

// The list holds the "default" skin alone, so another name in skin leads to the case of an
// unlisted skin. Without hasPilot the pilot is null.
Shared<CarObjectResources> Resources(Tumble::ResourceType type, bool hasPilot, ColorType color = ColorType::Red,
                                     const std::string& skin = "default") {
    const List<CarSkin> skins{std::make_shared<const CarSkin>(CarSkin{.SkinId = "default", .Colors = true})};
    return SharedCarAssetsService::Assemble(skins, type, Car::Builder().Id("badger").SkinId(skin).Color(color).Build(),
                                            hasPilot ? std::make_shared<const Pilot>() : nullptr);
}

std::size_t Seated(const CarObjectBehaviour& car) {
    return car.Object().FindAll<PilotObjectBehaviour>(true).size();
}

TEST(CarObject, IsDressedForWhereItIsShown) {
    TestWorld world;
    const Ref<CarObjectBehaviour> racing = Resources(ResourceType::Core, true)->InstantiateSafe(nullptr);
    const Ref<CarObjectBehaviour> shown = Resources(ResourceType::Meta, true)->InstantiateSafe(nullptr);
    const Ref<CarObjectBehaviour> parked = Resources(ResourceType::TrackPreview, false)->InstantiateSafe(nullptr);
    world.Frames(2);
    // The racing car was given a pilot as well, yet nobody sits in it after InstantiateSafe. Of
    // the three, the Meta car alone gets its pilot seated.
    EXPECT_THAT((std::vector{Seated(*racing), Seated(*shown), Seated(*parked)}), testing::ElementsAre(0, 1, 0));
    EXPECT_TRUE(racing->CarShadow()->IsActive());
    EXPECT_FALSE(shown->CarShadow()->IsActive());
    EXPECT_TRUE(racing->Object().Get<CarVariantScript>()->Enabled());
    EXPECT_FALSE(shown->Object().Get<CarVariantScript>()->Enabled());
    EXPECT_FALSE(shown->Object().Get<CarVariantScript>()->BreaksLights_GO->IsActive()) << "it doesn't brake";
    const auto paint = [](const CarObjectBehaviour& car) {
        const MeshRenderer& body = *car.Object().Find<CarVariantScript>()->CarBody_Tr->Find<MeshRenderer>();
        // SharedMaterials() needs a renderer that isn't const, hence the cast; the material is
        // merely read.
        return const_cast<MeshRenderer&>(body).SharedMaterials().front()->Name;
    };
    EXPECT_EQ(paint(*shown), "CarBodyRed");
}

TEST(CarObject, ChangesItsFormAndBack) {
    TestWorld world;
    const Ref<CarObjectBehaviour> car = Resources(ResourceType::Meta, true)->InstantiateSafe(nullptr);
    // Asked for before the first frame, so that the height measured below is already the one this
    // update produces and can be compared later.
    car->SetBodyPositionsOnLateUpdate();
    // Gives the normal wheels first and the boosted ones second. One set has to be active and the
    // other not, or a car would show both or none.
    const auto wheels = [&] {
        const SceneObject& parent = *FindByName("_wheelsTr");
        return std::pair(parent.Child("normalWheels")->IsActive(), parent.Child("boostWheels")->IsActive());
    };
    // Looked up by name in the whole scene, which works because there is one car in this world.
    const SceneObject& seat = *FindByName("seat");
    world.Frames(2);
    const float height = seat.Position().Y;
    EXPECT_EQ(wheels(), std::pair(true, false));
    // The instant form must be complete after two frames, while Debuff gets 1.2 seconds to move
    // the body back.
    car->BuffInstant();
    world.Frames(2);
    EXPECT_EQ(wheels(), std::pair(false, true));
    EXPECT_GT(seat.Position().Y, height + 0.1f);
    car->Debuff(0.0f);
    world.Seconds(1.2);
    EXPECT_EQ(wheels(), std::pair(true, false));
    // The seat has to return to its old height, or repeated boosts would shift the body bit by
    // bit.
    EXPECT_NEAR(seat.Position().Y, height, 1e-3f);
}

TEST(CarAssets, FollowTheSkinAndTheColour) {
    TestWorld world;
    EXPECT_EQ(Resources(ResourceType::Meta, true)->CarMaterials->BodyPartsMaterial->Name, "CarPartsRed");
    // A skin that isn't listed has no colours, but its driver has.
    const auto unknown = Resources(ResourceType::Meta, true, ColorType::Gold, "stardust");
    EXPECT_EQ(unknown->CarMaterials->BodyMaterial->Name, "CarBodyNone");
    EXPECT_EQ(unknown->PilotMaterial->Name, "PilotGold");
    EXPECT_FALSE(Resources(ResourceType::Meta, false)->HasPilot());
    for (const ColorType color : ColorTypes::All)
        EXPECT_TRUE(Resources(ResourceType::Core, true, color)->HasPilot());
    // With no skins and a car that has no looks, Assemble throws instead of returning an
    // incomplete result.
    EXPECT_THROW(
        SharedCarAssetsService::Assemble({}, ResourceType::Meta, Car::Builder().Id("nobodysCar").Build(), nullptr),
        InvalidOperationException);
}

TEST(CarAssets, EveryCarOfTheGameHasItsLooks) {
    TestWorld world;
    const Shared<ParamsWrapper> params = Tavren::Data::ReadGameData("assets/params").Params;
    // A car has an entry for each of its levels; the set leaves one id per car, so that each is
    // built once.
    std::set<std::string> ids;
    for (const Shared<CarLevel>& level : params->Cars->Levels)
        ids.insert(level->Id);
    // Guards against an empty or shortened list, with which the loop below would pass without
    // checking much.
    EXPECT_GE(ids.size(), 24u);
    for (const std::string& id : ids) {
        SCOPED_TRACE(id);
        EXPECT_TRUE(Sprites::Load("cars/" + id));
        const auto car = Car::Builder().Id(id).SkinId("default").Color(ColorType::Blue).Build();
        const Ref<CarObjectBehaviour> object = SharedCarAssetsService::Assemble(params->Cars->Skins, ResourceType::Meta,
                                                                                car, std::make_shared<const Pilot>())
                                                   ->InstantiateSafe(nullptr);
        // The surface set in the car's template must agree with the one that follows from the game
        // data, as the two are kept in different places.
        EXPECT_EQ(object->Object().Get<CarVariantScript>()->CarType,
                  CarExtensions::AsMainSurface(*CarExtensions::FindAnyLevel(params->Cars->Levels, id)));
        object->SetBodyPositionsOnLateUpdate();
        // No expectation follows: the change to the boosted form and back just has to run on each
        // car without an error.
        object->Buff(0.0f);
        world.Seconds(0.5);
        object->Debuff(0.0f);
        world.Seconds(0.5);
        // Removed before the next car is built, so that the cars don't pile up in one world.
        object->Object().Destroy();
    }
}

TEST(CarShadow, FadesAndGrowsAsTheBodyRises) {
    TestWorld world;
    const Ref<SceneObject> ground = SceneObject::Create("ground");
    ground->SetLayer(Layer::Ground);
    // The box is 1 high and centred at -0.5, so its top lies at 0, where the shadow is expected.
    ground->SetPosition({0.0f, -0.5f, 0.0f});
    ground->Add<BoxCollider>().SetBoxSize({20.0f, 1.0f, 20.0f});
    const Ref<CarObjectBehaviour> car = Resources(ResourceType::Core, false)->InstantiateSafe(nullptr);
    CarShadowController& shadow = *car->CarShadow()->Get<CarShadowController>();
    MeshRenderer& spot = *car->CarShadow()->Find<MeshRenderer>();
    shadow.Initialize(ResourceType::Core);
    world.Frames(2);
    EXPECT_NEAR(shadow.Object().Position().Y, 0.0f, 1e-3f);
    // Alpha and width at rest are the reference for the raised body further down.
    const float alpha = spot.OwnMaterial().GetColor("_Color").A;
    const float width = spot.WorldBox().Size().X;
    SceneObject& body = *car->Object().Get<CarVariantScript>()->CarBody_Tr;
    // Raising the body by 0.1 takes 0.1 from the alpha and makes the spot more than 5 percent
    // wider.
    body.SetLocalPosition(body.LocalPosition() + Vector3::Up() * 0.1f);
    world.Frames(2);
    EXPECT_NEAR(spot.OwnMaterial().GetColor("_Color").A, alpha - 0.1f, 1e-3f);
    EXPECT_GT(spot.WorldBox().Size().X, width * 1.05f);
    // The body is still raised here, so full alpha shows that water overrides the fading by
    // height.
    shadow.InWater();
    world.Frames(2);
    EXPECT_EQ(spot.OwnMaterial().GetColor("_Color").A, 1.0f);
}

TEST(Wheels, LoseTheirMudOnTheIceThatChangesThem) {
    TestWorld world;
    const List<CarSkin> skins{std::make_shared<const CarSkin>(CarSkin{.SkinId = "default"})};
    const Ref<CarObjectBehaviour> car =
        SharedCarAssetsService::Assemble(skins, ResourceType::Meta,
                                         Car::Builder().Id("husky").SkinId("default").Build(), nullptr)
            ->InstantiateSafe(nullptr);
    CarWheelEffectsController& wheels = *car->Object().Get<CarWheelEffectsController>();
    wheels.CarType = SurfaceType::Icy;
    // Counts the wheels whose dirt object is switched on itself, whatever the state of its
    // parents.
    const auto covers = [&] {
        return std::ranges::count_if(car->Object().FindAll<CarWheel>(true),
                                     [](const CarWheel* wheel) { return wheel->Dirt->Object().ActiveSelf(); });
    };
    const auto drive = [&](SurfaceType surface, bool isBuffed) {
        wheels.StopRoadEffects();
        // Set before StartRoadEffects, because the same ice gives different results with and
        // without the boost.
        wheels.BuffActivated = isBuffed;
        wheels.StartRoadEffects(surface, false);
        world.Seconds(0.6);
        return covers();
    };
    // The order of the drives matters, as dirt carries over from one to the next. Off-road puts it
    // on, boosted ice takes it off and plain road adds none. Ice without a boost covers the wheels
    // again, and they are still covered before the rain, so the 0 there comes from washing.
    EXPECT_GT(drive(SurfaceType::OffRoad, false), 0);
    EXPECT_EQ(drive(SurfaceType::Icy, true), 0);
    EXPECT_EQ(drive(SurfaceType::Plain, false), 0);
    EXPECT_GT(drive(SurfaceType::Icy, false), 0);
    EXPECT_GT(drive(SurfaceType::OffRoad, false), 0);
    EXPECT_EQ(drive(SurfaceType::Rainy, false), 0);
}

TEST(CarProps, FlyOffWhenACarDrivesIntoThem) {
    // Steps of 0.02 seconds and 0.1 units make the car move at 5 units per second.
    TestWorld world({.FrameSeconds = 0.02});
    const Ref<SceneObject> barrel = Templates::Parse(R"(
<TrackProps name="barrel" position="0.1 0 1.5" rb="#barrel">
  <With><Rigidbody isKinematic="true"/></With>
  <BoxCollider name="trig" isTrigger="true" boxSize="0.3 0.3 0.3"/>
  <BoxCollider name="coll" boxSize="0.3 0.3 0.3"/>
</TrackProps>)")
                                        ->Copy();
    // With the solid box off, the car meets the trigger first.
    barrel->Child("coll")->Get<BoxCollider>()->SetEnabled(false);
    const Ref<SceneObject> car = Templates::Parse(R"(
<BoxCollider isTrigger="true" boxSize="0.5 0.3 0.9"><With><CarPropsCollider/><Rigidbody isKinematic="true"/></With></BoxCollider>)")
                                     ->Copy();
    // The car's front is 0.45 ahead of its centre and the barrel begins at 1.35, so they touch
    // when the centre reaches 0.9, in the ninth of ten steps. The velocity is thus read right
    // after the hit.
    for (int i = 0; i < 10; ++i) {
        car->Get<Rigidbody>()->MovePosition({0.0f, 0.0f, 0.1f * float(i + 1)});
        world.Frames();
    }
    const Vector3 velocity = barrel->Get<Rigidbody>()->Velocity();
    EXPECT_GT(velocity.Z, 1.0f);
    EXPECT_GT(velocity.Y, 0.5f);
    // The barrel stands 0.1 to the right of the car's path and has to fly off to that side.
    EXPECT_GT(velocity.X, 0.0f);
}

TEST(Pilots, LeanInBendsAndSitUprightAfterwards) {
    TestWorld world({.FrameSeconds = 0.02});
    const Ref<SceneObject> seat = SceneObject::Create("seat");
    // A random tilt of 0 makes the lean repeatable, so it can be compared with fixed limits.
    const auto source =
        Templates::Parse(R"(<PilotController template="cars/Pilot" helmetTr="#helmetTr" helmetTiltRandom="0"/>)");
    const Ref<PilotController> pilot = Copy<PilotController>(source.get());
    pilot->Initialize(*seat);
    world.Seconds(0.6);
    // Turns the seat about its own up axis for 20 frames of 0.02 seconds. With 2 degrees a frame
    // that is 40 degrees in 0.4 seconds. The tilt is read straight after the last step, before the
    // pilot can sit up again.
    const auto turn = [&](float degreesInAStep) {
        for (int i = 0; i < 20; ++i) {
            seat->SetRotation(seat->Rotation() * Quaternion::AngleAxis(degreesInAStep, Vector3::Up()));
            world.Frames();
        }
        return pilot->HelmetTilt_X();
    };
    const float right = turn(2.0f);
    // Time to sit up, so that the left bend starts from an upright pilot and not from the lean of
    // the right one.
    world.Seconds(4);
    EXPECT_NEAR(pilot->HelmetTilt_X(), 0.0f, 0.05f);
    const float left = turn(-2.0f);
    EXPECT_GT(std::fabs(right), 0.4f);
    // A negative product means that the two leans go to opposite sides, whichever sign belongs to
    // which.
    EXPECT_LT(right * left, 0.0f);
}

TEST(Emojis, ShowOneFaceAtATimeAndNoneTwice) {
    TestWorld world;
    const Ref<SceneObject> eye = SceneObject::Create("eye");
    eye->SetTag("MainCamera");
    eye->Add<Camera>();
    const Ref<SceneObject> player = SceneObject::Create("player");
    const Ref<SceneObject> other = SceneObject::Create("other");
    // The cars stand at X 0 and X 10, so comparing with 5 tells beside which one the faces are.
    other->SetPosition({10.0f, 0.0f, 0.0f});
    const Ref<SceneObject> faces = Templates::Load("race/Emojis")->Copy();
    Emojis_Controller& emojis = *Emojis_Controller::EmojisController();
    EXPECT_FALSE(faces->IsActive());
    std::string last = "none";
    for (int i = 0; i < 12; ++i) {
        // True for i = 3, 7 and 11, so boosted overtakings are mixed in among the others.
        const bool isBuffed = i % 4 == 3;
        emojis.SetOvertakeEmotion(*player, *other, isBuffed);
        world.Frames(2);
        std::string shown;
        for (const SceneObject* face : faces->Children())
            if (face->IsActive()) shown += face->Name();
        // Holds for exactly one active face whose name ends in GO. With two, the first GO would be
        // found too early; with none, find() gives npos, which differs from the wrapped size() -
        // 2.
        EXPECT_EQ(shown.find("GO"), shown.size() - 2) << shown;
        const bool isAngry = shown.starts_with("angry");
        EXPECT_EQ(faces->Position().X > 5.0f, isAngry);
        if (isBuffed)
            EXPECT_TRUE(isAngry);
        else
            EXPECT_NE(shown, last);
        last = shown;
        // Another one in between changes nothing.
        emojis.SetOvertakeEmotion(*other, *player, true);
        world.Frames(2);
        EXPECT_EQ(faces->Position().X > 5.0f, isAngry);
        // The next round may start only when this face is done, because a request during a running
        // one is ignored.
        world.RunUntil([&] { return !emojis.IsPlaying(); });
        EXPECT_FALSE(faces->IsActive());
    }
}

}
}
