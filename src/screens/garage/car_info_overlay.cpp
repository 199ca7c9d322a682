#include "screens/garage/car_info_overlay.h"

#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarInfoOverlay)

CarInfoOverlay::CarInfoOverlay() = default;
CarInfoOverlay::~CarInfoOverlay() = default;

Engine::Task<> CarInfoOverlay::RenderAsync(Models::Shared<Models::Car> args) {
    _carInfo->Render(args);
    _carViewBehaviour->Render(args, {.ShowLevelProgress = true});
    _titleText->SetText(co_await _carService->TitleAsync(args));
}

}
