#pragma once

#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/event.h"

namespace Tavren::Services {
struct IAssetsService;
struct IBoxesService;
struct ICarService;
}

namespace Tavren::Ui {

// What one step of an event's chain pays, and whether it is done. Rendered once.
class EventChainView : public Lumo::InjectContextBehaviour {
public:
    static constexpr float CompleteOpacity = 0.5f;

    EventChainView();
    ~EventChainView() override;
    virtual void Render(Models::Shared<Models::EventReward> reward, bool isComplete);

protected:
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IAssetsService, _assetsService);
    Models::Shared<Models::Car> _car;  // of a car reward, once it is found

private:
    Engine::Task<> RenderRewardAsync(Models::Shared<Models::EventReward> reward);

    FIELD(Engine::SceneObject, _completeObject);
    FIELD(Engine::CanvasGroup, _rootGroup);
    FIELD(Engine::Text, _countText);
    FIELD(Engine::Image, _boxImage);
    FIELD(Engine::Image, _carImage);
    FIELD(Engine::Image, _cardImage);
    FIELD(Engine::Image, _collectableImage);
    INJECT(Services::IBoxesService, _boxesService);
};

// The same in a list that explains it: boxes and cars can be looked at.
class EventChainInfoView final : public EventChainView {
public:
    void Render(Models::Shared<Models::EventReward> reward, bool isComplete) override;
    Engine::Stream<Models::Shared<Models::EventReward>>& ClickListener() { return _onClickSubject; }

private:
    Engine::Task<> RenderGradeAsync();

    FIELD(Engine::Image, _carGradeImage);
    FIELD(Engine::Button, _infoButton);
    Models::Shared<Models::EventReward> _reward;
    Engine::Subject<Models::Shared<Models::EventReward>> _onClickSubject;
};

}
