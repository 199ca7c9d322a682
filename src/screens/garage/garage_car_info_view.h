#pragma once

#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"
#include "screens/parts/car_level_slider_view.h"

namespace Tavren::Services {
class IActivityService;
struct ICarService;
}

namespace Tavren::Ui {

// The selected car's level, and its cards for the next one.
class GarageCarInfoView final : public Lumo::InjectContextBehaviour {
public:
    GarageCarInfoView();
    ~GarageCarInfoView() override;

    void Render() { Engine::Start(RenderAsync()); }

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderAsync();

    FIELD(CarLevelSliderView, _carLevelSlider);
    FIELD(Engine::Text, _levelText);
    FIELD(Engine::Text, _levelMaximumText);
    FIELD(Engine::SceneObject, _completedView);  // instead of the rest, once a timed level-up is done
    FIELD(Engine::SceneObject, _specView);
    INJECT(Services::IActivityService, _activityService);
    INJECT(Services::ICarService, _carService);
};

}
