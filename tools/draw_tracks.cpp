// Draws tracks as they look in the game. Works without a display: SDL_VIDEODRIVER=offscreen.
//
//   draw_tracks [TRACK...]   into build/pictures/tracks, from above and from behind a car; all layouts by day when no
//                            track is named
//   draw_tracks previews     into assets/sprites/tracks, small ones of all tracks that are raced, for the screens

#include <filesystem>
#include <iostream>
#include <set>

#include "data_rules/game_data.h"
#include "engine/core/error.h"
#include "engine/draw/frame_output.h"
#include "engine/draw/picture_file.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/stage/camera.h"
#include "engine/stage/light.h"
#include "engine/stage/mesh_renderer.h"
#include "framework/host_logger_service.h"
#include "model/params.h"
#include "model/race.h"
#include "race_engine/tracks/default_road_builder_service.h"
#include "race_engine/tracks/road_parts.h"
#include "race_engine/tracks/shared_track_assets_service.h"
#include "race_engine/tracks/track_road_builder.h"

using namespace Engine;
using namespace Tavren::Services;
using Tavren::Models::SurfaceType;

namespace {

constexpr int PreviewWidth = 748;
constexpr int PreviewHeight = 340;
constexpr float PreviewCorner = 48.0f;
constexpr float PreviewPlace = 0.3f;  // of the lap

// Each surface has its part of the lap.
RoadPartInfos AllSurfaces() {
    RoadPartInfos parts;
    // The number of parts so far is the index of the next one, as it is read before the part is
    // added: the third surface reaches from 0.5 to 0.75.
    for (const SurfaceType type : {SurfaceType::Plain, SurfaceType::OffRoad, SurfaceType::Icy, SurfaceType::Rainy})
        parts.push_back(std::make_shared<RoadPartInfo>(
            RoadPartInfo{type, float(parts.size()) * 0.25f, float(parts.size() + 1) * 0.25f}));
    return parts;
}

// Clear corners, with soft edges.
void RoundCorners(Picture& picture, float radius) {
    // How far the middle of a pixel lies beyond the line on which the centers of the corners'
    // circles are. With a radius of 48 the first pixel gives 47.5, the 48th 0.5, and those further
    // in 0.
    const auto beyond = [radius](int at, int size) {
        return std::max({radius - float(at) - 0.5f, float(at) + 0.5f - float(size) + radius, 0.0f});
    };
    for (int y = 0; y < picture.Height; ++y) {
        for (int x = 0; x < picture.Width; ++x) {
            // Along a straight edge one of the two is 0 and the other at most radius - 0.5, which
            // leaves the pixel opaque. Only in a corner do both count, and the length can pass the
            // radius.
            const float away = Vector2(beyond(x, picture.Width), beyond(y, picture.Height)).Length();
            std::uint32_t& pixel = picture.Pixels[std::size_t(y * picture.Width + x)];
            // Alpha is in the top byte and is replaced, the colors stay. It falls from full to
            // none within one pixel around the radius: at 48 away it is 127, and the outermost
            // pixel, 67 away, is clear.
            pixel = (pixel & 0xFFFFFF) | std::uint32_t(Clamp01(radius + 0.5f - away) * 255.0f) << 24;
        }
    }
}

// A track with its road, and someone who takes pictures of it.
class Studio {
public:
    // Loads the track, builds its road with the given surfaces and gives the camera to a fresh
    // object. The world and the asset service are only borrowed; the world must outlive the
    // studio, whose destructor still uses it.
    Studio(World& world, SharedTrackAssetsService& assets, const std::string& trackId, const RoadPartInfos& surfaces)
        : _world(world), _track(trackId, assets.LoadResourcesAsync(trackId).Result()) {
        _builder = Copy<TrackRoadBuilder>(Templates::Load("tracks/road/RoadBuilder"));
        DefaultRoadBuilderService service;
        Lumo::HostLoggerService console;
        _builder->BuildRoad(service, console, _track, surfaces);
        _camera = &_eye->Add<Camera>();
        _eye->SetTag("MainCamera");
        _world.Frame(FrameSeconds);
    }
    // What was built belongs to the scene and would not go with the studio. Several studios follow
    // each other in one world, so a track left behind could stand in the pictures of the next.
    ~Studio() {
        for (SceneObject* object : {_eye.Pointer(), &_builder->Object(), &_track.Spline->Object(),
                                    &_track.Attributes->Object(), &_track.Visual->Object()})
            object->DestroyNow();
        _world.Frame(FrameSeconds);
    }

    // Valid only as long as the studio lives.
    const Spline& Road() const { return _track.Spline->Spline->Curve(); }

    // Moves the camera, lets a frame without time pass so that nothing drives on between two
    // pictures, and then draws into a target made for this picture alone. The output is global and
    // is set just around the drawing.
    Picture Shoot(Vector3 from, Vector3 to, float fieldOfView, int width, int height) {
        _eye->SetPosition(from);
        _eye->SetRotation(Quaternion::LookRotation(to - from));
        _world.Frame(0.0);  // what faces whoever looks turns
        _camera->SetFieldOfView(fieldOfView);
        const auto target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = width, .Height = height});
        _camera->SetTarget(target);
        FrameOutput::SetCurrent(std::make_shared<FrameOutput>(FrameOutput{.Target = target}));
        _world.Draw();
        FrameOutput::SetCurrent(nullptr);
        return Capture(*target);
    }

    void SaveOverview() {
        Bounds box;
        // A hundred places on the curve are enough for a box around the track.
        for (int i = 0; i < 100; ++i)
            box.Add(Road().Position(float(i) / 100.0f));
        // From that far away the air would hide everything.
        const std::vector<Fog*> fogs = FindEverywhere<Fog>();
        for (Fog* fog : fogs)
            fog->SetEnabled(false);
        // The distance grows with the track. Its depth counts less, as it is seen at a slant. A
        // box of 60 by 80 gives max(60, 68) + 12 = 80, so the camera stands 140 above the middle
        // and 68 behind it.
        const float size = std::max(box.Size().X, box.Size().Z * 0.85f) + 12.0f;
        Save("above", Shoot(box.Center() + Vector3(0, 1.75f, -0.85f) * size, box.Center(), 32.0f, 900, 900));
        // The rides are taken after this one and show the air again.
        for (Fog* fog : fogs)
            fog->SetEnabled(true);
    }

    // As the race's camera sees it, at four places, with rivals near and far ahead.
    void SaveRides() {
        std::vector<Ref<SceneObject>> cars;
        for (std::size_t i = 0; i < std::size(CarsAhead); ++i) {
            // As children of the track's visual the cars go with it in the destructor.
            cars.push_back(SceneObject::Create("car", &_track.Visual->Object()));
            cars[i]->Add<MeshRenderer>().SetMesh("cars/roadster");
            cars[i]->SetLocalScale(Vector3::One() * CarScale);
        }
        for (int shot = 1; shot <= 4; ++shot) {
            // The four places are 0.05, 0.3, 0.55 and 0.8 of the lap.
            const float progress = float(shot) * 0.25f - 0.2f;
            for (std::size_t i = 0; i < cars.size(); ++i) {
                // Distances are in units, the curve takes shares of the lap: 12 units ahead on a
                // road of 240 are 0.05.
                const SplineSample place = Road().Evaluate(progress + CarsAhead[i] / Road().Length());
                cars[i]->SetPosition(place.Position);
                cars[i]->SetRotation(place.Rotation());
            }
            const SplineSample place = Road().Evaluate(progress);
            // The camera stands behind and above the first car and looks at a point a little
            // before it, so that the road ahead fills the tall picture.
            Save(std::to_string(shot),
                 Shoot(place.Position - place.Forward * 4.5f + Vector3(0, 2.5f, 0),
                       place.Position + place.Forward * 1.6f + Vector3(0, 1.0f, 0), 60.0f, 450, 900));
        }
    }

private:
    static constexpr double FrameSeconds = 1.0 / 60.0;
    static constexpr float CarScale = 0.24f;
    // Units before the place of the shot. The first is the car that the camera follows, the others
    // are its rivals.
    static constexpr float CarsAhead[] = {0.0f, 5.0f, 12.0f, 24.0f};

    void Save(const std::string& name, const Picture& picture) const {
        WritePicture(picture, "build/pictures/tracks/" + _track.Name + "-" + name + ".png");
    }

    World& _world;
    TrackConstructConfig _track;
    Ref<TrackRoadBuilder> _builder;
    Ref<SceneObject> _eye = SceneObject::Create("camera");
    // Belongs to the object in _eye and is set by the constructor.
    Camera* _camera = nullptr;
};

// One picture of each track that is raced, with the surfaces of its first race.
void DrawPreviews(World& world, SharedTrackAssetsService& assets) {
    // Several races can share a layout once their ids are reduced to it. The first one in the list
    // gets the picture, and later ones are skipped before anything is built.
    std::set<std::string> drawn;
    // Read from what designers write, not from the documents that the game loads.
    const auto params = Tavren::Data::ReadGameData("assets/params").Params;
    for (const auto& track : params->Races->Tracks) {
        const std::string id = Tavren::Models::TrackExtensions::NonReplicatedId(track->TrackId());
        if (!drawn.insert(id).second) continue;
        RoadPartsHolder parts(RoadPartInfoExtensions::AsRoadParts(*track));
        parts.CalculateEnds();
        // The stretch that this race covers: it begins at StartsAt and is as long as the track.
        parts.InterpolateRoad(track->StartsAt, track->StartsAt + track->TrackLength);
        // A race without road parts shows all four surfaces. The studio ends with each turn of the
        // loop, which clears the scene for the next track.
        Studio studio(world, assets, id, parts.RoadPartInfos().empty() ? AllSurfaces() : parts.RoadPartInfos());
        const SplineSample place = studio.Road().Evaluate(PreviewPlace);
        Picture picture = studio.Shoot(place.Position - place.Forward * 7.0f + Vector3(0, 3.2f, 0),
                                       place.Position + place.Forward * 8.0f + Vector3(0, 1.4f, 0), 40.0f, PreviewWidth,
                                       PreviewHeight);
        // Fewer shades make much smaller files and look the same.
        for (std::uint32_t& pixel : picture.Pixels)
            pixel &= 0xFFFCFCFC;
        RoundCorners(picture, PreviewCorner);
        WritePicture(picture, "assets/sprites/tracks/" + id + ".png");
    }
}

}

int main(int count, char** arguments) {
    try {
        // A folder of its own for what the world keeps between runs, outside the project.
        const std::filesystem::path player = std::filesystem::temp_directory_path() / "draw_tracks";
        std::filesystem::create_directories(player);
        World world({.Assets = "assets", .PersistentData = player});
        // The reference to the object is dropped here, but the object stays in the scene, and the
        // service with it.
        auto& assets = SceneObject::Create("assets")->Add<SharedTrackAssetsService>();
        std::vector<std::string> tracks(arguments + 1, arguments + count);
        // Counts only as the sole argument; next to others the word is taken for the name of a
        // track.
        if (tracks == std::vector<std::string>{"previews"}) {
            DrawPreviews(world, assets);
            return 0;
        }
        if (tracks.empty()) tracks = SharedTrackAssetsService::ListLayouts();
        for (const std::string& track : tracks) {
            // Made anew for each track, so that the last one is cleared away before the next is
            // built.
            Studio studio(world, assets, track, AllSurfaces());
            studio.SaveOverview();
            studio.SaveRides();
        }
        return 0;
    } catch (const std::exception&) {
        std::cerr << Describe(std::current_exception()).Message << '\n';
        return 1;
    }
}
