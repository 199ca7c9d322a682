#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "model/forward.h"
#include "screens/parts/car_level_slider_view.h"
#include "screens/parts/car_surface_view.h"

namespace Tavren::Services {
struct IAssetsService;
struct ICarService;
}

namespace Tavren::Ui {

struct CarViewOptions {
    bool ShowLevelProgress = false;  // the cards that the next level needs
    bool IsNew = false;
    bool IsRecommended = false;
    bool IsLocked = false;                  // the player doesn't own it
    bool ShowOnlyLevelUpIndicator = false;  // without ShowLevelProgress: an arrow when there are enough cards
};

// A car as a card, in every list of cars.
class CarViewBehaviour final : public ContextButtonBehaviour {
public:
    CarViewBehaviour();
    ~CarViewBehaviour() override;

    void Render(Models::Shared<Models::Car> car, CarViewOptions options = {});
    void Lock(bool isLocked);
    void RenderAvailable(bool isAvailable);  // it wobbles to be chosen
    void SetSelected(bool isSelected);       // framed, and no button
    void SetNewBadge(bool isNew);
    const Models::Shared<Models::Car>& Car() const { return _car; }  // rendered last
    bool Recommended() const;
    Engine::Stream<Models::Shared<Models::Car>>& ActionListener() { return _onActionSubject; }  // a tap
    Engine::Stream<Models::Shared<Models::Car>>& LockedListener() { return _onLockedSubject; }  // on a locked one

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderAsync(Models::Shared<Models::Car> car, CarViewOptions options);

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _levelNumberText);
    FIELD(Engine::SceneObject, _frameSelected);
    OPTIONAL_FIELD(Engine::SceneObject, _rootLayout);  // what wobbles
    FIELD(Engine::Image, _carIcon);
    FIELD(Engine::Image, _carGradeIcon);
    FIELD(CarSurfaceView, _carSurfaceView);
    FIELD(Engine::SceneObject, _recommendedView);
    FIELD(Engine::SceneObject, _lockedView);
    FIELD(Engine::Image, _lockedOverlayImage);
    FIELD(Engine::SceneObject, _newBadgeView);
    FIELD(CarLevelSliderView, _levelSlider);
    FIELD(Engine::SceneObject, _upgradeArrowObject);
    OPTIONAL_FIELD(Engine::SceneObject, _availableLayout);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IAssetsService, _assetsService);

    Models::Shared<Models::Car> _car;
    bool _isLocked = false;
    Engine::Tween _tweener;  // the wobble
    Engine::Subject<Models::Shared<Models::Car>> _onActionSubject;
    Engine::Subject<Models::Shared<Models::Car>> _onLockedSubject;
};

}
