#pragma once

#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/event.h"

namespace Tavren::Services {
struct IAssetsService;
struct IBoxesService;
struct IEventsService;
}

namespace Tavren::Ui {

// One step of the chain below, with what it pays.
class EventProgressCellBehaviour final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float ContentDoneAlpha = 0.65f;
    static constexpr float RenderResultDuration = 0.2f;  // seconds
    static constexpr float RenderResultScale = 1.5f;

    EventProgressCellBehaviour();
    ~EventProgressCellBehaviour() override;
    void Render(Models::Shared<Models::Chain> step);
    void RenderDone();
    Engine::Task<> RenderResultAsync(bool isSuccess);  // it has just been raced

private:
    void ShowResult(bool isSuccess, bool isFail);
    Engine::Task<> RenderRewardAsync(Models::Shared<Models::EventReward> reward);

    FIELD(Engine::Image, _successBackground);
    FIELD(Engine::Image, _failBackground);
    FIELD(Engine::SceneObject, _successObject);
    FIELD(Engine::SceneObject, _failObject);
    FIELD(Engine::CanvasGroup, _contentGroup);
    FIELD(Engine::Image, _boxImage);
    FIELD(Engine::Image, _carImage);
    FIELD(Engine::Image, _collectableImage);
    FIELD(Engine::Text, _collectableText);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IBoxesService, _boxesService);
};

// The steps of an event's chain in a row, after a race of one of them.
class EventProgressRewardView final : public Lumo::InjectContextBehaviour {
public:
    EventProgressRewardView();
    ~EventProgressRewardView() override;
    // A tap on the row; dragging scrolls it.
    Engine::Stream<Engine::Unit>& ClickListener() { return _button->ClickListener(); }
    Engine::Task<> RenderAsync(Models::Shared<Models::EventResult> result);
    Engine::Task<> RenderResultAsync();  // the step just raced says whether it is passed

private:
    Engine::Task<> FocusAsync(EventProgressCellBehaviour& cell);

    TEMPLATE_FIELD(EventProgressCellBehaviour, _startCell);
    TEMPLATE_FIELD(EventProgressCellBehaviour, _middleCell);
    TEMPLATE_FIELD(EventProgressCellBehaviour, _endCell);
    FIELD(Engine::ScrollView, _scrollView);
    FIELD(Engine::Button, _button);  // on it
    FIELD(Engine::SceneObject, _cellsParent);
    INJECT(Services::IEventsService, _eventsService);

    std::vector<EventProgressCellBehaviour*> _cells;
    EventProgressCellBehaviour* _currentCell = nullptr;  // none when the chain has no such step
    bool _isSuccess = false;
};

}
