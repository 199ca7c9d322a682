/*
 * Works out what the next level would add to a car's boost and uses, and shows the gains that
 * aren't zero.
 */
#include "screens/rewards/level_up_car_info_view.h"

#include "engine/core/format.h"
#include "model/car.h"
#include "model/track.h"
#include "screens/parts/car_boost.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(LevelUpCarInfoView)

using namespace Models;

namespace {

// A gain of 5 with "{0}%" gives a green "+5%", while a gain of 0 hides the text.
void Show(Engine::Text& text, int gain, const char* format) {
    text.Object().SetActive(gain != 0);
    if (gain != 0) text.SetText("<color=#34ED1B>+" + Engine::Format(format, gain) + "</color>");
}

}

LevelUpCarInfoView::LevelUpCarInfoView() = default;
LevelUpCarInfoView::~LevelUpCarInfoView() = default;

Engine::Task<> LevelUpCarInfoView::RenderAsync(Shared<Car> car, bool isLocked) {
    const Shared<CarLevelDetails> levels = co_await _carService->DescribeLevelAsync(car);
    const SurfaceType surface = (co_await _carService->SurfaceAsync(car)).Type;
    const CarLevel& now = *levels->Current;
    // Without a next level, or when locked, the level is compared with itself, so both gains are 0
    // and both texts disappear.
    const CarLevel& next = levels->Next && !isLocked ? *levels->Next : now;
    Show(*_boostText, BoostPercent(next, surface) - BoostPercent(now, surface), "{0}%");
    Show(*_usesText, next.UseCount - now.UseCount, "{0}");
}

}
