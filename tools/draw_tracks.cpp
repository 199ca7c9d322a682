// Draws tracks as they look in the game, into build/pictures/tracks:
//
//   draw_tracks [TRACK...]     from above and from behind a car; all layouts by day when none is named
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

void Save(World& world, const std::string& name, int width, int height) {
    auto output = std::make_shared<FrameOutput>(FrameOutput::Fit(width, height, world.Settings().Screen));
    output->Canvas = {0, 0, width, height};
    output->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = width, .Height = height});
    FrameOutput::SetCurrent(output);
    world.Draw();
    FrameOutput::SetCurrent(nullptr);
    WritePicture(Capture(*output->Target), std::filesystem::path("build/pictures/tracks") / (name + ".png"));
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
    eye->SetPosition(box.Center() + Vector3(0, 100, -45));
    eye->SetRotation(Quaternion::LookRotation(box.Center() - eye->Position()));
    camera.SetFieldOfView(48.0f);
    Save(world, trackId + "-above", 900, 900);

    camera.SetFieldOfView(58.0f);
    int shot = 0;
    for (const float percent : {0.05f, 0.3f, 0.55f, 0.8f}) {
        const SplineSample car = road.Evaluate(percent);
        const SplineSample ahead = road.Evaluate(percent + 4.0f / road.Length());
        eye->SetPosition(car.Position - car.Forward * 2.4f + Vector3(0, 1.5f, 0));
        eye->SetRotation(Quaternion::LookRotation(ahead.Position + Vector3(0, 0.4f, 0) - eye->Position()));
        Save(world, trackId + "-" + std::to_string(++shot), 450, 800);
    }
    eye->DestroyNow();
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
