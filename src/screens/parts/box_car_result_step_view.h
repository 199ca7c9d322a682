/*
 * Declares the view of one won car and a variant that adds its name and type. The public calls
 * return before the drawing is done, and RenderInternal is the step that a derived class extends.
 */
#pragma once

#include "model/car.h"
#include "screens/parts/car_level_slider_view.h"
#include "screens/parts/car_surface_view.h"
#include "screens/parts/pop_in.h"

namespace Tavren::Services {
struct IAssetsService;
}

namespace Tavren::Ui {

// Cards of one car that the player has won.
class BoxCarResultStepView : public Lumo::InjectContextBehaviour {
public:
    BoxCarResultStepView();
    ~BoxCarResultStepView() override;

    // It pops up, and the cards are counted.
    void Render(Models::Shared<Models::CarRewardResult> rewardResult, bool isBonus);
    // Shows the same cards without the pop-in, and with the level text hidden.
    void RenderWithoutSliderRecount(Models::Shared<Models::CarRewardResult> rewardResult);

protected:
    // An override has to await this one before it reads _gradeType, which is set here after the
    // level has been fetched.
    virtual Engine::Task<> RenderInternal(Models::Shared<Models::CarRewardResult> rewardResult);

    FIELD(CarLevelSliderView, _slider);
    FIELD(CarSurfaceView, _carSurfaceView);
    OPTIONAL_FIELD(Engine::SceneObject, _newLabel);
    FIELD(Engine::Text, _levelText);
    FIELD(Engine::Text, _countText);
    FIELD(Engine::Image, _icon);
    FIELD(Engine::Image, _background);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IAssetsService, _assetsService);
    Models::GradeType _gradeType = Models::GradeType::Common;  // of the car rendered last

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::CarRewardResult> rewardResult, bool isBonus);
    Engine::Task<> RenderStillAsync(Models::Shared<Models::CarRewardResult> rewardResult);
    PopIn _popIn;
};

// The same with the car's name.
class BoxTitledCarResultStepView final : public BoxCarResultStepView {
private:
    // Private, yet still called: the render tasks of the base reach it by virtual dispatch.
    Engine::Task<> RenderInternal(Models::Shared<Models::CarRewardResult> rewardResult) override;

    FIELD(Engine::Text, _typeText);
    FIELD(Engine::Text, _titleText);
};

}
