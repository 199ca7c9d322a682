#pragma once

#include "base/overlay.h"
#include "engine/ui/text.h"
#include "model/car.h"
#include "screens/garage/car_info_view.h"
#include "screens/garage/car_view_behaviour.h"

namespace Tavren::Ui {

// A car and what it can do.
class CarInfoOverlay final : public Services::BaseOverlay<Models::Car> {
public:
    CarInfoOverlay();
    ~CarInfoOverlay() override;

    Engine::Task<> RenderAsync(Models::Shared<Models::Car> args) override;

private:
    FIELD(Engine::Text, _titleText);
    FIELD(CarViewBehaviour, _carViewBehaviour);
    FIELD(CarInfoView, _carInfo);
    INJECT(Services::ICarService, _carService);
};

}
