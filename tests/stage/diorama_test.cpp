#include <gmock/gmock.h>

#include "engine/draw/frame_output.h"
#include "engine/draw/picture_file.h"
#include "engine/stage/camera.h"
#include "engine/stage/light.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/stage/model.h"
#include "support/picture.h"
#include "support/test_world.h"

namespace Engine {
namespace {

Picture Shoot(TestWorld& world, const std::string& name, int width, int height) {
    auto output = std::make_shared<FrameOutput>();
    output->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = width, .Height = height});
    output->Canvas = {0, 0, width, height};
    output->PixelsPerUnit = float(width) / 1125.0f;
    FrameOutput::SetCurrent(output);
    world.Frames(1);
    FrameOutput::SetCurrent(nullptr);
    return SavePicture(Capture(*output->Target), name);
}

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
    add("basic/plate", {0, 0, 0}, 0, 100)
        ->Get<MeshRenderer>()
        ->SetSharedMaterial(Material::Create(MaterialKind::Lit, Color::Hex(0x8CC866FF)));
    add("cars/roadster", {0, 0, 0}, 150);
    add("trees/pine", {-4, 0, 5});
    add("trees/pine", {5, 0, 7}, 40, 1.3f);
    add("houses/cottage", {3, 0, 14}, 20);
    add("rocks/boulder", {-3, 0, 2}, 20, 0.7f);
    const Ref<SceneObject> eye = SceneObject::Create("camera");
    eye->SetLocalPosition({0, 4, -8});
    eye->SetLocalAngles({18, 0, 0});
    eye->Add<Camera>();
    Shoot(world, "stage-diorama", 720, 1280);
}

}
}
