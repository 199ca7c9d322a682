/*
 * Fills the badge of a car with the icon of its surface and the locked colour of its grade. Render
 * only starts the work, so icon and background change one after the other as their assets arrive.
 */
#include "screens/parts/car_surface_view.h"

#include "common/assets_service.h"
#include "model/car.h"
#include "model/track.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarSurfaceView)

using namespace Models;

CarSurfaceView::CarSurfaceView() = default;
CarSurfaceView::~CarSurfaceView() = default;

void CarSurfaceView::Render(Shared<Car> car) {
    Engine::Start(RenderAsync(std::move(car)));
}

Engine::Task<> CarSurfaceView::RenderAsync(Shared<Car> car) {
    const Surface surface = co_await _carService->SurfaceAsync(car);
    const Shared<CarLevelDetails> level = co_await _carService->DescribeLevelAsync(car);
    _carSurfaceIcon->SetSprite(co_await _assetsService->SurfaceIconAsync(surface.Type));
    // The grade is that of the car's current level.
    _carSurfaceIconBg->SetColor(co_await _assetsService->GradeLockedColorAsync(level->Current->GradeType));
}

}
