#pragma once

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
class IActivityService;
struct IAssetsService;
struct ICarService;
}

namespace Tavren::Ui {

// What a car can do: its grade, boost, uses and distance. It stays with the car that it was given; without one it
// follows the selected car.
class CarInfoView final : public Lumo::InjectContextBehaviour {
public:
    CarInfoView();
    ~CarInfoView() override;

    void Render(Models::Shared<Models::Car> car = nullptr);

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderAsync(Models::Shared<Models::Car> car);

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _notesText);
    FIELD(Engine::Text, _gradeText);
    FIELD(Engine::Image, _gradeImage);
    FIELD(Engine::Text, _boostValueText);
    FIELD(Engine::Text, _usesValueText);
    FIELD(Engine::Text, _distanceValueText);
    VALUE(Engine::Color, _surfaceTextColor, {0.97f, 0.88f, 0.43f, 1.0f});  // of its road, in the note
    INJECT(Services::IActivityService, _activityService);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::ICarService, _carService);

    bool _hasOwnCar = false;
};

}
