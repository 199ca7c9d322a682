// Draws tracks as they look in the game, into build/pictures/tracks:
//
//   draw_tracks [TRACK...]      from above and from behind a car; all layouts by day when none is named
//   draw_tracks models MODEL... what stands beside them, side by side
//
// Works without a display: SDL_VIDEODRIVER=offscreen.

#include <filesystem>
#include <iostream>

#include "engine/core/error.h"
#include "engine/draw/frame_output.h"
#include "engine/draw/picture_file.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/stage/camera.h"
#include "engine/stage/light.h"
#include "engine/stage/mesh_renderer.h"
#include "framework/structured_logger_service.h"
#include "race_engine/tavren_extensions.h"
#include "tracks/default_road_builder_service.h"
#include "tracks/road_parts.h"
#include "tracks/shared_track_assets_service.h"
#include "tracks/track_road_builder.h"

using namespace Engine;
using namespace Tavren::Services;
using Tavren::Models::SurfaceType;

namespace {

constexpr float CarScale = 0.24f;

struct Silence final : Lumo::ILoggerService {
    void Verbose(std::string_view) override {}
    void Debug(std::string_view) override {}
    void Info(std::string_view) override {}
    void Warning(std::string_view text) override { std::cerr << text << '\n'; }
    void Error(std::string_view text) override { std::cerr << text << '\n'; }
    void Error(const std::exception_ptr& error) override { Error(Describe(error).Message); }
};

// Each surface has its part of the lap.
RoadPartInfos AllSurfaces() {
    RoadPartInfos parts;
    for (const SurfaceType type : {SurfaceType::Plain, SurfaceType::OffRoad, SurfaceType::Icy, SurfaceType::Rainy})
        parts.push_back(std::make_shared<RoadPartInfo>(
            RoadPartInfo{type, float(parts.size()) * 0.25f, float(parts.size() + 1) * 0.25f}));
    return parts;
}

void Save(World& world, Camera& camera, const std::string& name, int width, int height) {
    const auto target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = width, .Height = height});
    camera.SetTarget(target);
    FrameOutput::SetCurrent(std::make_shared<FrameOutput>(FrameOutput{.Target = target}));
    world.Draw();
    FrameOutput::SetCurrent(nullptr);
    WritePicture(Capture(*target), std::filesystem::path("build/pictures/tracks") / (name + ".png"));
}

void DrawModels(World& world, const std::vector<std::string>& models) {
    constexpr int Columns = 6;
    const auto add = [](std::string_view mesh, Vector3 position, float scale) {
        const Ref<SceneObject> object = SceneObject::Create(std::string(mesh));
        object->SetPosition(position);
        object->SetLocalScale(Vector3::One() * scale);
        object->Add<MeshRenderer>().SetMesh(mesh);
        return object;
    };
    add("basic/plate", {}, 200.0f)
        ->Get<MeshRenderer>()
        ->SetSharedMaterial(Material::Create(MaterialKind::Lit, Color::Hex(0x8CC866FF)));
    const int rows = (int(models.size()) + Columns - 1) / Columns;
    for (std::size_t i = 0; i < models.size(); ++i) {
        const float x = (float(int(i) % Columns) - float(Columns - 1) * 0.5f) * 3.6f;
        const float z = (float(rows - 1) * 0.5f - float(int(i) / Columns)) * 4.6f;
        add(models[i], {x, 0.0f, z}, 1.0f)->SetRotation(Quaternion::Euler({0.0f, 155.0f, 0.0f}));
        add("cars/roadster", {x + 1.1f, 0.0f, z - 1.3f}, CarScale)
            ->SetRotation(Quaternion::Euler({0.0f, 120.0f, 0.0f}));
    }
    const Ref<SceneObject> eye = SceneObject::Create("camera");
    eye->SetPosition({0.0f, 9.0f + float(rows) * 4.0f, -14.0f - float(rows) * 4.0f});
    eye->SetRotation(Quaternion::LookRotation(Vector3(0, 0.8f, 0) - eye->Position()));
    Camera& camera = eye->Add<Camera>();
    camera.SetFieldOfView(28.0f);
    world.Frame(1.0 / 60.0);
    Save(world, camera, "models", 1500, 300 + 260 * rows);
}

void Draw(World& world, SharedTrackAssetsService& assets, const std::string& trackId) {
    const TrackElements track = Tumble::TavrenExtensions::Instantiate(assets.LoadResourcesAsync(trackId).Result());
    const auto builder = Copy<TrackRoadBuilder>(Templates::Load("tracks/road/RoadBuilder"));
    DefaultRoadBuilderService service;
    Silence logger;
    builder->BuildRoad(service, logger, track, AllSurfaces());
    world.Frame(1.0 / 60.0);

    const Ref<SceneObject> eye = SceneObject::Create("camera");
    Camera& camera = eye->Add<Camera>();
    const Spline& road = track.Spline->Spline->Curve();
    Bounds box;
    for (int i = 0; i < 100; ++i)
        box.Add(road.Position(float(i) / 100.0f));
    // From that far away the air would hide everything.
    const std::vector<Fog*> fogs = FindEverywhere<Fog>();
    for (Fog* fog : fogs)
        fog->SetEnabled(false);
    const float size = std::max(box.Size().X, box.Size().Z * 0.85f) + 12.0f;
    eye->SetPosition(box.Center() + Vector3(0, 1.75f, -0.85f) * size);
    eye->SetRotation(Quaternion::LookRotation(box.Center() - eye->Position()));
    camera.SetFieldOfView(29.0f);
    Save(world, camera, trackId + "-above", 900, 900);
    for (Fog* fog : fogs)
        fog->SetEnabled(true);

    // As the race's camera sees it.
    camera.SetFieldOfView(60.0f);
    const Ref<SceneObject> car = SceneObject::Create("car");
    car->Add<MeshRenderer>().SetMesh("cars/roadster");
    car->SetLocalScale(Vector3::One() * CarScale);
    int shot = 0;
    for (const float percent : {0.05f, 0.3f, 0.55f, 0.8f}) {
        const SplineSample place = road.Evaluate(percent);
        car->SetPosition(place.Position);
        car->SetRotation(place.Rotation());
        eye->SetPosition(place.Position - place.Forward * 4.1f + Vector3(0, 2.8f, 0));
        eye->SetRotation(
            Quaternion::LookRotation(place.Position + place.Forward * 1.6f + Vector3(0, 0.3f, 0) - eye->Position()));
        Save(world, camera, trackId + "-" + std::to_string(++shot), 450, 800);
    }
    eye->DestroyNow();
    car->DestroyNow();
    builder->Object().DestroyNow();
    for (SceneObject* part : {&track.Spline->Object(), &track.Attributes->Object(), &track.Visual->Object()})
        part->DestroyNow();
    world.Frame(1.0 / 60.0);
}

}

int main(int count, char** arguments) {
    try {
        const std::filesystem::path player = std::filesystem::temp_directory_path() / "draw_tracks";
        std::filesystem::create_directories(player);
        World world({.Assets = "assets", .PersistentData = player});
        if (count > 2 && std::string_view(arguments[1]) == "models") {
            DrawModels(world, {arguments + 2, arguments + count});
            return 0;
        }
        auto& assets = SceneObject::Create("assets")->Add<SharedTrackAssetsService>();
        std::vector<std::string> tracks(arguments + 1, arguments + count);
        if (tracks.empty()) tracks = SharedTrackAssetsService::ListLayouts();
        for (const std::string& track : tracks)
            Draw(world, assets, track);
        return 0;
    } catch (const std::exception&) {
        std::cerr << Describe(std::current_exception()).Message << '\n';
        return 1;
    }
}
