#include <gtest/gtest.h>

#include "engine/draw/frame_output.h"
#include "engine/stage/camera.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"
#include "screens/race/scene/race_scene.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

struct Vehicle {
    const char* Id;
    const char* TrackId;  // begins on its home surface

    friend std::ostream& operator<<(std::ostream& out, const Vehicle& vehicle) { return out << vehicle.Id; }
};

class UniqueVehicles : public testing::TestWithParam<Vehicle> {};

// Pictures of one car in a row, as somebody sees it who drives beside it.
class Film {
public:
    explicit Film(const SceneObject& car) : _car(car) {
        _eye->Add<Camera>().SetTarget(_target);
        Camera& camera = *_eye->Get<Camera>();
        camera._fieldOfView = 32.0f;
        camera._near = 0.2f;
    }
    void Shoot(World& world) {
        const Vector3 middle = _car.Position() + Vector3::Up() * 0.2f;
        _eye->SetPosition(middle + _car.Rotation() * Vector3(-1.35f, 0.75f, -1.75f));
        _eye->SetRotation(Quaternion::LookRotation(middle - _eye->Position()));
        const auto screen = std::make_shared<FrameOutput>(FrameOutput::Fit(90, 195, world.Settings().Screen));
        screen->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = 90, .Height = 195});
        FrameOutput::SetCurrent(screen);
        world.Draw();
        FrameOutput::SetCurrent(nullptr);
        _pictures.push_back(Capture(*_target));
    }
    // In lines of five.
    void Save(std::string_view name) const {
        constexpr int Columns = 5;
        const int lines = (int(_pictures.size()) + Columns - 1) / Columns;
        Picture film{Width * Columns, Height * lines, {}};
        film.Pixels.assign(std::size_t(film.Width) * std::size_t(film.Height), 0xFF000000u);
        for (std::size_t i = 0; i < _pictures.size(); ++i)
            for (int y = 0; y < Height; ++y)
                std::copy_n(
                    _pictures[i].Pixels.begin() + y * Width, Width,
                    film.Pixels.begin() + (int(i) / Columns * Height + y) * film.Width + int(i) % Columns * Width);
        SavePicture(film, name);
    }

private:
    static constexpr int Width = 380;
    static constexpr int Height = 300;
    const SceneObject& _car;
    Ref<SceneObject> _eye = SceneObject::Create("film");
    std::shared_ptr<RenderTarget> _target =
        std::make_shared<RenderTarget>(RenderTargetSettings{.Width = Width, .Height = Height});
    std::vector<Picture> _pictures;
};

TEST_P(UniqueVehicles, MoveInTheirOwnWay) {
    RaceScene scene({.TrackId = GetParam().TrackId, .CarId = GetParam().Id, .HasPicture = true, .HasRealCars = true});
    scene.Countdown();
    const Tumble::CarMainScript& player = *scene.Race().GetPlayerCar();
    ASSERT_TRUE(player.UniqueVehicleBehaviour);
    Film film(player.CarController->Object());
    const auto shoot = [&](int count, double seconds) {
        for (int i = 0; i < count; ++i) {
            scene.World->Seconds(seconds);
            film.Shoot(scene.World->World());
        }
    };
    scene.World->Seconds(1.6);
    shoot(5, 0.1);
    scene.World->RunUntil([&] { return !player.IsBuffActive(); }, 90.0);
    shoot(5, 0.12);
    scene.World->RunUntil([&] { return player.IsBuffActive(); }, 90.0);
    shoot(10, 0.1);
    film.Save(std::string("unique-") + GetParam().Id);
    EXPECT_GT(player.CarController->ThisSpeed(), 1.0f) << "what moves on a car never slows it down";
}

INSTANTIATE_TEST_SUITE_P(, UniqueVehicles,
                         testing::Values(Vehicle{"moto", "stoneHarborDay"}, Vehicle{"fireRocket", "stoneHarborDay"},
                                         Vehicle{"revenant", "sandyRoadDay"}, Vehicle{"tank", "sandyRoadDay"},
                                         Vehicle{"spider", "sandyRoadDay"}, Vehicle{"monowheel", "polarPeakDay"},
                                         Vehicle{"sonic", "polarPeakDay"}, Vehicle{"duck", "zizaRizuDay"},
                                         Vehicle{"shark", "zizaRizuDay"}),
                         [](const auto& vehicle) { return std::string(vehicle.param.Id); });

}
