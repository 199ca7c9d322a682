/*
 * Checks the camera's way from world to screen and back, what a wider window shows, how a
 * CameraRig follows a car, and how renderers share or own their materials. Most tests work with
 * numbers in a world without a picture; the one for the wide window draws two pictures and
 * compares them. The rig moves its object during the frames, so its tests set the car first and
 * then let frames pass.
 */
#include "engine/stage/camera.h"

#include <gtest/gtest.h>

#include "engine/core/error.h"
#include "engine/draw/device.h"
#include "engine/stage/mesh_renderer.h"
#include "support/picture.h"
#include "support/test_world.h"

namespace Engine {
namespace {

void ExpectNear(Vector3 value, Vector3 expected, float slack, const char* what) {
    EXPECT_LT(Distance(value, expected), slack) << what << ": " << value.X << " " << value.Y << " " << value.Z;
}

TEST(Camera, PointsOfTheScreenAndOfTheWorldGiveEachOtherBack) {
    TestWorld world;
    const Ref<SceneObject> eye = SceneObject::Create("eye");
    eye->SetTag("MainCamera");
    eye->SetLocalPosition({3, 5, -9});
    eye->SetLocalAngles({20, 40, 5});
    Camera& camera = eye->Add<Camera>();
    ASSERT_EQ(Camera::Main(), &camera);
    for (const bool isOrthographic : {false, true}) {
        camera._isOrthographic = isOrthographic;
        const Vector3 ahead = eye->PointToWorld({0, 0, 12});
        // The screen of the test world is 1125 by 2436, and a point straight ahead lands in its
        // middle. Z is the distance in front of the camera, in world units.
        ExpectNear(camera.WorldToScreen(ahead), {1125 / 2.0f, 2436 / 2.0f, 12}, 0.01f, "middle");
        // To the right of the camera is to the right on the screen, and above it is above.
        EXPECT_GT(camera.WorldToScreen(eye->PointToWorld({1, 0, 12})).X, 570.0f);
        EXPECT_GT(camera.WorldToScreen(eye->PointToWorld({0, 1, 12})).Y, 1230.0f);
        // Behind the camera Z turns negative, which is how a caller can tell such a point from one
        // in view.
        EXPECT_LT(camera.WorldToScreen(eye->PointToWorld({0, 0, -2})).Z, 0.0f);
        const Vector3 point = eye->PointToWorld({1.5f, -2.5f, 30});
        const Vector3 seen = camera.WorldToScreen(point);
        ExpectNear(camera.ScreenToWorld(seen), point, 0.01f, "there and back");
        const Ray ray = camera.RayThrough(seen.XY());
        // What is left of the way from the ray's origin to the point, after taking out the part
        // along the ray, is the distance between point and ray.
        EXPECT_LT((ProjectOnPlane(point - ray.Origin, ray.Direction)).Length(), 0.01f);
    }
    // One that draws into a texture counts in its pixels.
    camera.SetTarget(std::make_shared<RenderTarget>(RenderTargetSettings{.Width = 200, .Height = 100}));
    // Half of 200 by 100, no longer half of the screen.
    ExpectNear(camera.WorldToScreen(eye->PointToWorld({0, 0, 5})), {100, 50, 5}, 0.01f, "in a texture");
}

// Whoever plays in a wide window sees the same, and more beside it.
TEST(Camera, ShowsTheSameInTheMiddleOfAWiderWindow) {
    TestWorld world({.HasPicture = true});
    const Ref<SceneObject> eye = SceneObject::Create("eye");
    eye->SetLocalPosition({0, 2, -12});
    eye->Add<Camera>();
    // 17 trees from X -12 to 12, a row wide enough to reach beyond the narrow picture on both
    // sides.
    for (int i = -8; i <= 8; ++i) {
        const Ref<SceneObject> tree = SceneObject::Create("tree");
        tree->Add<MeshRenderer>().SetMesh("trees/pine");
        tree->SetLocalPosition({float(i) * 1.5f, 0, 0});
    }
    const Picture narrow = SavePicture(world.World(), "camera_narrow", 300, 650);
    const Picture wide = SavePicture(world.World(), "camera_wide", 1201, 650);
    double difference = 0.0;
    // Both pictures have the same height, so the narrow one should reappear in the middle of the
    // wide one. It begins at column 450 there, from (1201 - 300) / 2.
    for (int y = 0; y < 650; ++y)
        for (int x = 0; x < 300; ++x)
            difference += double(std::fabs(narrow.At(x, y).G - wide.At(x + 450, y).G));
    EXPECT_LT(difference / (300.0 * 650.0), 0.002);
    // These two areas lie left and right of the part that the narrow picture covers, about 0.375
    // to 0.625 of the width. Contrast shows that trees stand there and not an empty border.
    EXPECT_GT(Contrast(wide, {0.05f, 0.3f, 0.2f, 0.4f}), 0.3f);
    EXPECT_GT(Contrast(wide, {0.75f, 0.3f, 0.2f, 0.4f}), 0.3f);
}

TEST(CameraRig, CatchesUpBehindWhatItFollows) {
    TestWorld world;
    const Ref<SceneObject> car = SceneObject::Create("car");
    car->SetLocalAngles({0, 90, 0});
    const Ref<SceneObject> eye = SceneObject::Create("eye");
    CameraRig& rig = eye->Add<CameraRig>();
    rig.SetAnchors(&*car, nullptr);
    rig.SetDamping({0.5f, 0.0f, 0.5f});
    world.Frames(1);
    // The car faces +X, so 6 behind it and 3 above it is (-6, 3, 0). The first frame puts the rig
    // there without any damping.
    ExpectNear(eye->Position(), {-6, 3, 0}, 0.01f, "it begins in its place");
    // From there (7, -3, 0) leads to (1, 0, 0), one unit in front of the car.
    ExpectNear(eye->Forward(), Vector3{7, -3, 0}.Normalized(), 0.01f, "and looks ahead of the car");
    car->SetLocalPosition({10, 4, 0});
    world.Frames(1);
    EXPECT_NEAR(eye->Position().Y, 7.0f, 0.01f);  // without damping at once
    // The goal is now X 4, but damping lets one frame cover only part of the way.
    EXPECT_GT(eye->Position().X, -6.0f);
    EXPECT_LT(eye->Position().X, 0.0f);
    world.Seconds(0.5);
    EXPECT_NEAR(eye->Position().X, 4.0f, 0.12f);
    car->SetLocalPosition({100, 0, 0});
    rig.Jump();
    // No frame passes after Jump, so it must place the object itself: 100 - 6 and 0 + 3.
    ExpectNear(eye->Position(), {94, 3, 0}, 0.01f, "a jump");
}

TEST(CameraRig, LooksIntoBends) {
    TestWorld world;
    const Ref<SceneObject> car = SceneObject::Create("car");
    const Ref<SceneObject> eye = SceneObject::Create("eye");
    CameraRig& rig = eye->Add<CameraRig>();
    rig.SetAnchors(&*car, nullptr);
    rig.SetDamping({});
    rig._turnLead = 0.5f;
    // How many degrees the camera looks further into the bend than the car. The car ends at about
    // 129 degrees and the camera 20 beyond, so neither angle passes 180, where the difference
    // would jump.
    const auto lead = [&] { return eye->Rotation().EulerAngles().Y - car->Rotation().EulerAngles().Y; };
    for (int frame = 0; frame < 180; ++frame) {
        car->SetLocalAngles({0, 10.0f + float(frame) * 40.0f / 60.0f, 0});
        world.Frames();
    }
    // The car turns at 40 degrees a second, and a lead of 0.5 s makes 20 degrees. Once it stops
    // turning, the lead goes back to zero.
    EXPECT_NEAR(lead(), 0.5f * 40.0f, 0.5f);
    world.Seconds(2);
    EXPECT_NEAR(lead(), 0.0f, 0.5f);
}

TEST(MeshRenderer, ChangesOfItsOwnMaterialStayItsOwn) {
    TestWorld world;
    const std::shared_ptr<Material> paint = Material::Create(MaterialKind::Lit, Color::Hex(0x3F7FE0FF));
    MeshRenderer* cars[2];
    for (MeshRenderer*& car : cars) {
        car = &SceneObject::Create("car")->Add<MeshRenderer>();
        car->SetMesh("basic/cube");
        car->SetSharedMaterial(paint);
    }
    const Color red{1, 0, 0, 1};
    for (const char* property : {"_Color", "_ColorMain", "_MidColor", "_SpecColor", "_EmissionColor"}) {
        // OwnMaterial gives this renderer a material apart from the shared one, so the second car,
        // still on paint, mustn't turn red.
        cars[0]->OwnMaterial().SetColor(property, red);
        EXPECT_EQ(cars[0]->OwnMaterial().GetColor(property), red) << property;
        EXPECT_FALSE(cars[1]->SharedMaterials()[0]->GetColor(property) == red) << property;
    }
    cars[0]->OwnMaterial().SetFloat("_OutlineWidth", 2.0f);
    EXPECT_EQ(paint->GetFloat("_OutlineWidth"), 0.0f);
    // The other way round, a change of the shared material reaches a renderer that has made none
    // of its own.
    paint->SetInt("_StencilComp", 6);
    EXPECT_EQ(cars[1]->SharedMaterials()[0]->GetInt("_StencilComp"), 6);
    // An unknown property name throws instead of being ignored, and so does a slot that doesn't
    // exist.
    EXPECT_THROW(paint->SetColor("_Colour", red), ArgumentException);
    EXPECT_THROW(cars[0]->OwnMaterial(7), ArgumentOutOfRangeException);
}

}
}
