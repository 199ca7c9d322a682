#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "model/forward.h"

namespace Tavren::Services {
struct ICarService;
}

namespace Tavren::Ui {

// Leads to the selected car's next level: ready with its price, still short of cards, or done for good.
class GarageCarActionButtonView final : public ContextButtonBehaviour {
public:
    GarageCarActionButtonView();
    ~GarageCarActionButtonView() override;

    void Render() { Engine::Start(RenderAsync()); }
    Engine::Stream<Models::Shared<Models::Car>>& ActionListener() { return _onActionSubject; }  // also earlier ones

private:
    void OnInjectComplete() override;
    Engine::Task<> OnButtonClick() override;
    Engine::Task<> RenderAsync();

    FIELD(Engine::Text, _buttonText);
    FIELD(Engine::Text, _valueText);   // the price
    FIELD(Engine::Image, _valueView);  // its ground
    FIELD(Engine::SceneObject, _availableView);
    FIELD(Engine::SceneObject, _infoView);
    FIELD(Engine::SceneObject, _unavailableView);
    VALUE(Engine::Color, _enoughGround);
    VALUE(Engine::Color, _missingGround);
    INJECT(Services::ICarService, _carService);

    bool _isLevelMaximum = false;
    Engine::ReplaySubject<Models::Shared<Models::Car>> _onActionSubject;
};

}
