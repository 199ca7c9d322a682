// Takes pictures of cars as the game shows them.
// Usage: car_pictures sheet PICTURE.png [CAR...]   each on its podium, in both forms, from several sides
//        car_pictures cards [CAR...]               assets/sprites/cars/CAR.png, for the cards of the garage and of
//        boxes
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
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "model/car.h"
#include "model/pilot.h"
#include "race_engine/car/car_object_behaviour.h"
#include "race_engine/car/car_variant_script.h"
#include "race_engine/car/shared_car_assets_service.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tumble;

namespace {

// Where a camera stands: turned by Angles, in degrees, and moved back by Distance from the point
// it looks at. IsBoosted picks the form of the car.
struct View {
    Vector3 Angles;
    float Distance;
    bool IsBoosted;
};
// One column of the sheet each, in this order. The third and fourth share their angles, so that
// the two forms can be compared side by side.
constexpr View SheetViews[] = {{{26, 0, 0}, 9.5f, false},
                               {{8, 270, 0}, 9.5f, false},
                               {{14, 212, 0}, 9.5f, false},
                               {{14, 212, 0}, 9.5f, true},
                               {{24, 30, 0}, 9.5f, true}};
constexpr View CardView{{13, 216, 0}, 12.5f, true};
constexpr std::string_view RolledUp = "sonic";  // in its boosted form it is a ball; its card shows the other one
constexpr Vector2 SheetCell{380.0f, 300.0f};
constexpr Vector2 CardSize{400.0f, 300.0f};
// Much larger than a card, because CutOut throws away the empty border and shrinks the rest.
constexpr Vector2 CardShot{1100.0f, 900.0f};
constexpr float CarHeight = 0.8f;  // of what cameras look at

std::vector<std::string> AllCars() {
    std::vector<std::string> cars;
    // Cars are the files whose names begin with a small letter; folders, such as the one with the
    // podiums, are passed over. The order of a directory is not defined, hence the sorting.
    for (const auto& file : std::filesystem::directory_iterator("assets/templates/cars"))
        if (const std::string name = file.path().stem(); file.is_regular_file() && std::islower(name[0]))
            cars.push_back(name);
    std::ranges::sort(cars);
    return cars;
}

// Far away from all others.
Ref<CarObjectBehaviour> PutCar(const std::string& id, bool isBoosted, int place) {
    const auto car = Car::Builder().Id(id).Level(1).SkinId("default").Color(ColorType::Blue).Build();
    const List<CarSkin> skins{std::make_shared<const CarSkin>(CarSkin{.SkinId = "default", .Colors = true})};
    const auto resources = Tavren::Services::SharedCarAssetsService::Assemble(skins, Tumble::ResourceType::Meta, car,
                                                                              std::make_shared<const Pilot>());
    const Ref<SceneObject> stand = SceneObject::Create(id);
    // Rows of 40 with 200 units between neighbours: place 41 stands at x 200, z 200. Cameras see
    // no farther than 60 units, so no car gets into the picture of another.
    stand->SetLocalPosition({float(place % 40) * 200.0f, 0.0f, float(place / 40) * 200.0f});
    const Ref<CarObjectBehaviour> object = resources->InstantiateSafe(stand.Pointer());
    object->SetBodyPositionsOnLateUpdate();
    if (isBoosted) object->BuffInstant();
    return object;
}

// The car's own type names the podium's template. The podium becomes a child of the car's stand
// and so shares its place.
void PutOnPodium(const CarObjectBehaviour& car) {
    const std::string surface = EnumText(car.Object().Get<CarVariantScript>()->CarType.Get());
    Copy(Templates::Load("cars/podiums/" + surface), car.Object().Parent());
}

// Only sets up a camera and its target. The picture is there once Run has let frames pass, so the
// target must not be captured before.
std::shared_ptr<RenderTarget> Shoot(const SceneObject& car, const View& view, Vector2 size, Color background) {
    const Ref<SceneObject> eye = SceneObject::Create("eye");
    Camera& camera = eye->Add<Camera>();
    camera._fieldOfView = 26.0f;
    camera._near = 2.0f;
    camera._far = 60.0f;
    camera._clear = CameraClear::Color;
    camera._clearColor = background;
    // Twice the size in each direction. A sheet shows it at half of that, with mipmaps to smooth
    // the edges, and CutOut gets more pixels to choose from.
    const auto target = std::make_shared<RenderTarget>(
        RenderTargetSettings{.Width = int(size.X) * 2, .Height = int(size.Y) * 2, .Filter = TextureFilter::Mipmaps});
    camera.SetTarget(target);
    eye->SetLocalAngles(view.Angles);
    // The angles have to be set first, since Forward follows from them. Going back along it keeps
    // the point above the car in the middle of the picture, whatever the angles.
    eye->SetLocalPosition(car.Position() + Vector3::Up() * CarHeight - eye->Forward() * view.Distance);
    return target;
}

// The car alone, as large as it fits into a card.
Picture CutOut(const Picture& large) {
    // The borders start inside out, so that the first visible pixel sets all four. Right and
    // bottom lie one past the last visible pixel, which makes their differences the true width and
    // height.
    int left = large.Width, right = 0, top = large.Height, bottom = 0;
    for (int y = 0; y < large.Height; ++y)
        for (int x = 0; x < large.Width; ++x)
            if (large.At(x, y).A > 0.0f) {
                left = std::min(left, x);
                right = std::max(right, x + 1);
                top = std::min(top, y);
                bottom = std::max(bottom, y + 1);
            }
    // Pixels of the large picture for one of the card. The larger ratio wins, so that both
    // directions fit: a car of 1600 by 900 gives 4 and 3, so the step is 4 and the car fills the
    // width and 225 of the 300 rows.
    const float step = std::max(float(right - left) / CardSize.X, float(bottom - top) / CardSize.Y);
    Picture card{int(CardSize.X), int(CardSize.Y), {}};
    card.Pixels.resize(std::size_t(card.Width) * std::size_t(card.Height));
    // The middle of the car goes to the middle of the card. With borders at 300 and 1900 and a
    // step of 4 it begins at 1100 - 800 = 300.
    const float startX = float(left + right) * 0.5f - step * CardSize.X * 0.5f;
    const float startY = float(top + bottom) * 0.5f - step * CardSize.Y * 0.5f;
    constexpr int Samples = 4;  // each way, for a pixel
    for (int y = 0; y < card.Height; ++y)
        for (int x = 0; x < card.Width; ++x) {
            Color sum{0.0f, 0.0f, 0.0f, 0.0f};
            for (int sample = 0; sample < Samples * Samples; ++sample) {
                // Sixteen points in a grid of four by four within the pixel, each in the middle of
                // its square: sample 5 lies at 0.375 of the pixel both ways.
                const int fromX = int(startX + step * (float(x) + (float(sample % Samples) + 0.5f) / Samples));
                const int fromY = int(startY + step * (float(y) + (float(sample / Samples) + 0.5f) / Samples));
                // A point outside the large picture counts as clear: it adds nothing, but is still
                // among the sixteen by which alpha is divided.
                if (fromX < 0 || fromY < 0 || fromX >= large.Width || fromY >= large.Height) continue;
                const Color color = large.At(fromX, fromY);
                // Colors are weighted by their alpha, or the color of clear pixels would darken or
                // tint the edge of the car.
                sum = {sum.R + color.R * color.A, sum.G + color.G * color.A, sum.B + color.B * color.A,
                       sum.A + color.A};
            }
            if (sum.A <= 0.0f) continue;
            // The color is divided by the alpha found, the alpha by all samples. Four opaque red
            // samples among sixteen give full red with an alpha of 0.25.
            const Color mean{sum.R / sum.A, sum.G / sum.A, sum.B / sum.A, sum.A / float(Samples * Samples)};
            card.Pixels[std::size_t(y) * std::size_t(card.Width) + std::size_t(x)] = PackColor(mean);
        }
    return card;
}

// Sets up all cars and cameras first, then lets a few frames draw everything at once, then writes
// the files. For a sheet the pictures are laid out on a canvas that is captured as a whole; for
// cards each target is cut out by itself.
void Run(const std::string& mode, const std::string& file, std::vector<std::string> cars) {
    const bool isSheet = mode == "sheet";
    if (cars.empty()) cars = AllCars();
    const Vector2 size{SheetCell.X * float(std::size(SheetViews)), SheetCell.Y * float(cars.size())};
    World world({.Assets = "assets", .PersistentData = std::filesystem::temp_directory_path(), .Screen = size});
    const Ref<SceneObject> sun = SceneObject::Create("sun");
    // Cards show the front.
    sun->SetRotation(Quaternion::LookRotation(isSheet ? Vector3(-0.45f, -0.75f, 0.5f) : Vector3(0.2f, -0.7f, -0.8f)));
    sun->Add<DirectionalLight>()._shadowDistance = 30.0f;
    auto output = std::make_shared<FrameOutput>(FrameOutput::Fit(int(size.X), int(size.Y), size));
    output->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = int(size.X), .Height = int(size.Y)});
    FrameOutput::SetCurrent(output);

    std::vector<std::shared_ptr<RenderTarget>> pictures;
    int place = 0;
    for (const std::string& id : cars) {
        if (!isSheet) {
            // One picture for each car, in the order of the cars, which the writing below relies
            // on. The clear background gives CutOut the alpha by which it finds the car.
            pictures.push_back(Shoot(PutCar(id, CardView.IsBoosted && id != RolledUp, place++)->Object(), CardView,
                                     CardShot, Color::Clear()));
            continue;
        }
        // All cameras draw in the same frames, so each form needs an object of its own, at a place
        // of its own.
        const Ref<CarObjectBehaviour> normal = PutCar(id, false, place++);
        const Ref<CarObjectBehaviour> boosted = PutCar(id, true, place++);
        PutOnPodium(*normal);
        PutOnPodium(*boosted);
        for (const View& view : SheetViews)
            pictures.push_back(Shoot(view.IsBoosted ? boosted->Object() : normal->Object(), view, SheetCell,
                                     Color::Hex(view.IsBoosted ? 0xBFD3EAFF : 0xD5E3C4FF)));
    }
    if (isSheet) {
        const Ref<SceneObject> canvas = SceneObject::Create("canvas");
        canvas->Add<Canvas>();
        canvas->SetRect({{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}});
        for (std::size_t i = 0; i < pictures.size(); ++i) {
            const Ref<SceneObject> cell = SceneObject::CreateElement("cell", *canvas);
            // Anchored to the upper left corner, where y grows upwards, hence the minus. Picture 7
            // goes to column 2 of row 1, at 760 and -300.
            cell->SetRect(
                {{0, 1},
                 {0, 1},
                 {0, 1},
                 {float(i % std::size(SheetViews)) * SheetCell.X, -float(i / std::size(SheetViews)) * SheetCell.Y},
                 SheetCell});
            cell->Add<RawImage>().SetTexture(pictures[i]->Color());
        }
    }
    // The targets are filled only while frames pass.
    for (int i = 0; i < 3; ++i)
        world.Frame(0.02);
    if (isSheet) {
        WritePicture(Capture(*output->Target), file);
    } else {
        for (std::size_t i = 0; i < cars.size(); ++i)
            WritePicture(CutOut(Capture(*pictures[i])), "assets/sprites/cars/" + cars[i] + ".png");
    }
    // The output is global, so it is taken away before the world at the top of this method is
    // gone.
    FrameOutput::SetCurrent(nullptr);
}

}

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    // A sheet needs a file to go to; the word alone ends with the usage below.
    const bool isSheet = words.size() >= 2 && words[0] == "sheet";
    if (!isSheet && (words.empty() || words[0] != "cards")) {
        std::cerr << "Usage: car_pictures sheet PICTURE.png [CAR...]\n       car_pictures cards [CAR...]\n";
        return 2;
    }
    try {
        // The names of cars begin behind the file for a sheet and behind the mode for cards.
        // Without names Run takes all cars.
        Run(words[0], isSheet ? words[1] : "", {words.begin() + (isSheet ? 2 : 1), words.end()});
    } catch (const std::exception&) {
        std::cerr << Describe(std::current_exception()).Message << "\n";
        return 1;
    }
    return 0;
}
