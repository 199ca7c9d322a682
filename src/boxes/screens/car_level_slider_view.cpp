/*
 * Registers the level bar as a behaviour; its methods leave the bar as it is, and RenderAsync
 * returns a default task.
 */
#include "boxes/screens/car_level_slider_view.h"

namespace Tavren::Ui {

BEHAVIOUR(CarLevelSliderView)

using namespace Models;

Engine::Task<> CarLevelSliderView::RenderAsync(Shared<CarRewardResult>, bool, Options) {
    return {};
}

void CarLevelSliderView::Render(Shared<Car>, Options) {}

void CarLevelSliderView::RenderLevelUpEffect(Shared<Car>) {}

void CarLevelSliderView::SetSliderState(float) {}

}
