/*
 * Plays one race from grid to finish and saves a picture at each stage for a person to judge. The
 * scene comes without real cars, so the road's collision meshes are given a visible material and
 * each car gets a simple coloured body before the first picture. After the countdown, moments are
 * chosen by the player's progress, with short fixed waits for nitro and the finish.
 */
#include <gtest/gtest.h>

#include "engine/physics/collider.h"
#include "engine/stage/mesh_renderer.h"
#include "race_engine/car_main_script.h"
#include "race_engine/car_variant_script.h"
#include "race_scene/race_scene.h"
#include "support/picture.h"

using namespace Engine;

namespace {

void PaintRoad() {
    for (MeshCollider* road : FindEverywhere<MeshCollider>()) {
        // A road piece that already has a renderer is left as it is, so only bare collision meshes
        // are painted.
        if (road->Object().Layer() != Layer::Road || road->Object().Get<MeshRenderer>()) continue;
        MeshRenderer& shown = road->Object().Add<MeshRenderer>();
        shown.SetMesh(road->Mesh());
        shown.SetSharedMaterial(Material::Create(MaterialKind::Lit, Color::Hex(0x5E6778FF)));
    }
}

void PaintCars(const RaceScene& scene) {
    constexpr std::array<std::uint32_t, 6> Colors{0xE8483FFF, 0x3F7FE0FF, 0xFFC93CFF,
                                                  0x5DB85BFF, 0x8E6BD8FF, 0xFFF8ECFF};
    for (const auto& car : scene.Race().CarsInRace()) {
        // The body is a child of the car's variant object, so it follows the car with no further
        // code.
        const Ref<SceneObject> body = SceneObject::Create("body", &car->CarVariantScript->Object());
        body->SetLocalScale(Vector3::One() * 0.24f);
        const std::shared_ptr<Material> material = Material::Create(MaterialKind::Lit);
        // The colour index is the car's place in the list, found from its address. The loop
        // variable must therefore stay a reference into that same list, and the race may hold at
        // most six cars.
        material->SetPaint(Paint::Main, Color::Hex(Colors[std::size_t(&car - scene.Race().CarsInRace().data())]));
        body->Add<MeshRenderer>().SetMesh("cars/roadster");
        body->Get<MeshRenderer>()->SetSharedMaterial(material);
    }
}

// What the eye must judge: the grid, the countdown, a corner, nitro, the finish.
TEST(RacePictures, ShowEachMomentOfARace) {
    RaceScene scene({.HasPicture = true});
    PaintRoad();
    PaintCars(scene);
    const auto shoot = [&](const char* name) { SavePicture(scene.World->World(), name); };
    scene.World->Seconds(0.5);
    shoot("race-grid");
    scene.World->Seconds(1.0);
    shoot("race-countdown");
    scene.Countdown();
    scene.World->Seconds(0.1);
    shoot("race-go");
    // Calls must go up the track in order: asking for a point already passed returns without
    // waiting, and the picture would show the wrong place.
    const auto reach = [&](float progress) {
        scene.World->RunUntil([&] { return scene.Race().GetPlayerCar()->CarProgress() >= progress; }, 90.0);
    };
    reach(0.12f);
    shoot("race-corner");
    scene.Race().StartPlayerNitro(false);
    scene.World->Seconds(0.5);
    shoot("race-nitro");
    // Nitro is stopped before the long run to 0.6, so the later pictures show ordinary driving.
    scene.Race().StopPlayerNitro();
    reach(0.6f);
    shoot("race-middle");
    reach(0.975f);
    shoot("race-before-finish");
    reach(1.0f);
    scene.World->Seconds(0.4);
    shoot("race-finish");
    scene.World->Seconds(1.6);
    shoot("race-after-finish");
}

}
