/*
 * Builds a road with cars, trees and a house and saves two pictures of it, one in the default
 * light and one in the evening. The scene stays the same between the shots; only a light, an
 * ambient and a sky are added. Nothing is compared: the test only has to run through, and the
 * pictures are there for a person to look at.
 */
#include <gmock/gmock.h>

#include "engine/draw/frame_output.h"
#include "engine/draw/picture_file.h"
#include "engine/stage/camera.h"
#include "engine/stage/light.h"
#include "engine/stage/mesh_renderer.h"
#include "support/picture.h"
#include "support/test_world.h"

namespace Engine {
namespace {

// Draws one frame into a target of its own and saves it. The output must be current before the
// frame runs, and is taken away again afterwards so that later frames don't draw into it.
Picture Shoot(TestWorld& world, const std::string& name, int width, int height) {
    auto output = std::make_shared<FrameOutput>();
    output->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = width, .Height = height});
    output->Canvas = output->View = output->Target->Area();
    // The layout is 1125 units wide whatever the size of the picture: at 720 pixels a unit is 0.64
    // of a pixel.
    output->PixelsPerUnit = float(width) / 1125.0f;
    FrameOutput::SetCurrent(output);
    world.Frames(1);
    FrameOutput::SetCurrent(nullptr);
    return SavePicture(Capture(*output->Target), name);
}

// A race track in a box: what the eye must judge of light, shade and colour, at several times of day.
TEST(Diorama, Looks) {
    TestWorld world({.HasPicture = true});
    const auto add = [](const char* model, Vector3 position, float yaw = 0.0f, float scale = 1.0f) {
        const Ref<SceneObject> object = SceneObject::Create(model);
        object->Add<MeshRenderer>().SetMesh(model);
        object->SetLocalPosition(position);
        object->SetLocalAngles({0, yaw, 0});
        object->SetLocalScale(Vector3::One() * scale);
        return object;
    };
    const auto paint = [](SceneObject& object, Color color) {
        const std::shared_ptr<Material> material = Material::Create(MaterialKind::Lit);
        material->SetPaint(Paint::Main, color);
        object.Get<MeshRenderer>()->SetSharedMaterial(material);
    };
    const auto ground = [&](Vector3 position, Vector3 size, Color color) {
        // The Ref ends with this call, but the object stays in the scene.
        const Ref<SceneObject> object = add("basic/plate", position);
        object->SetLocalScale(size);
        object->Get<MeshRenderer>()->SetSharedMaterial(Material::Create(MaterialKind::Lit, color));
    };
    ground({0, 0, 0}, {400, 1, 400}, Color::Hex(0x8CC866FF));
    // The road lies 0.01 above the grass and the stripes 0.01 above the road. At the same height
    // the surfaces would flicker through each other.
    ground({0, 0.01f, 0}, {9, 1, 400}, Color::Hex(0x5E6778FF));
    for (int i = -6; i < 30; ++i)
        ground({0, 0.02f, float(i) * 6.0f}, {0.25f, 1, 2.4f}, Color::Hex(0xFFF8ECFF));
    add("cars/roadster", {1.6f, 0, 1}, 8);
    paint(*add("cars/roadster", {-1.8f, 0, 6}, -4), Color::Hex(0x3F7FE0FF));
    paint(*add("cars/roadster", {1.2f, 0, 13}), Color::Hex(0xFFF8ECFF));
    paint(*add("cars/roadster", {-1.2f, 0, 22}), Color::Hex(0xFFC93CFF));
    for (int i = 0; i < 14; ++i) {
        // The remainders scatter the trees without chance, so the picture is the same in each run:
        // i * 7 % 5 goes 0, 2, 4, 1, 3 and gives X from -8 to -12.
        add("trees/pine", {-8.0f - float(i * 7 % 5), 0, float(i) * 6.0f}, float(i) * 40.0f, 1.3f + float(i % 3) * 0.3f);
        add("trees/pine", {9.0f + float(i * 3 % 4), 0, float(i) * 8.0f + 14.0f}, float(i) * 70.0f, 1.6f);
    }
    add("houses/cottage", {9, 0, 12}, 200, 1.3f);
    add("rocks/boulder", {-6, 0, 3}, 20, 0.7f);
    add("rocks/boulder", {6.4f, 0, 5}, 120, 0.5f);
    const Ref<SceneObject> eye = SceneObject::Create("camera");
    eye->SetLocalPosition({0, 4.5f, -8});
    eye->SetLocalAngles({16, 0, 0});
    eye->Add<Camera>();
    SceneObject::Create("fog")->Add<Fog>();
    Shoot(world, "stage-diorama", 720, 1280);

    const Ref<SceneObject> evening = SceneObject::Create("evening");
    DirectionalLight& sun = evening->Add<DirectionalLight>();
    sun._color = Color::Hex(0xFFB07AFF);
    evening->SetLocalAngles({24, 55, 0});
    Ambient& ambient = evening->Add<Ambient>();
    ambient._sky = Color::Hex(0x8E86B8FF);
    ambient._ground = Color::Hex(0x6E5A74FF);
    Sky& sky = evening->Add<Sky>();
    sky._top = Color::Hex(0x6C6FC9FF);
    // Horizon and bottom share one colour, so no edge shows in the sky below the horizon.
    sky._horizon = Color::Hex(0xFFC9A0FF);
    sky._bottom = Color::Hex(0xFFC9A0FF);
    Shoot(world, "stage-evening", 720, 1280);
}

}
}
