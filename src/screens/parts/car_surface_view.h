/*
 * Declares a badge with an icon and a background behind it. Render takes a car and reports nothing
 * back: the surface and level come from the car service, the looks from the assets service,
 * possibly after it has returned.
 */
#pragma once

#include "engine/ui/image.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IAssetsService;
struct ICarService;
}

namespace Tavren::Ui {

// The badge on cars: their main surface on the colour of their grade.
class CarSurfaceView final : public Lumo::InjectContextBehaviour {
public:
    CarSurfaceView();
    ~CarSurfaceView() override;

    void Render(Models::Shared<Models::Car> car);

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::Car> car);

    FIELD(Engine::Image, _carSurfaceIcon);
    FIELD(Engine::Image, _carSurfaceIconBg);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::ICarService, _carService);
};

}
