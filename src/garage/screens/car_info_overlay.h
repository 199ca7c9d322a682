/*
 * Declares an overlay that is rendered with a shared car and holds a title, a car card and an info
 * view, with the car service injected beside them.
 */
#pragma once

#include "base/overlay.h"
#include "engine/ui/text.h"
#include "garage/screens/car_info_view.h"
#include "garage/screens/car_view_behaviour.h"
#include "model/car.h"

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
