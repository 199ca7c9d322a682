/*
 * Shows an event's chain after a race, one cell for each step, and plays the outcome on the step
 * just raced. RenderAsync rebuilds the row from the result, marks the earlier steps as done and
 * remembers the raced cell. RenderResultAsync then animates that cell, so it must follow a
 * finished RenderAsync. Reward icons load on their own and may arrive after the row is complete.
 */
#include "screens/events/event_progress_reward_view.h"

#include "common/assets_service.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "model/box.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"

namespace Tavren::Ui {

BEHAVIOUR(EventProgressCellBehaviour)
BEHAVIOUR(EventProgressRewardView)

using namespace Models;
using Engine::Task;
using Engine::Tween;

EventProgressCellBehaviour::EventProgressCellBehaviour() = default;
EventProgressCellBehaviour::~EventProgressCellBehaviour() = default;

void EventProgressCellBehaviour::Render(Shared<Chain> step) {
    // Clears marks and pictures first, so a step without a reward shows none.
    ShowResult(false, false);
    for (Engine::Image* image : {_boxImage.Get(), _carImage.Get(), _collectableImage.Get()})
        image->Object().SetActive(false);
    // Started without waiting, so one slow icon does not hold up the rest of the row.
    if (step->Reward) Engine::Start(RenderRewardAsync(step->Reward));
}

void EventProgressCellBehaviour::ShowResult(bool isSuccess, bool isFail) {
    _successBackground->Object().SetActive(isSuccess);
    _successObject->SetActive(isSuccess);
    _failBackground->Object().SetActive(isFail);
    _failObject->SetActive(isFail);
}

Task<> EventProgressCellBehaviour::RenderRewardAsync(Shared<EventReward> reward) {
    // One picture at most, tried in the order box, car, collectable. An empty box id counts as no
    // box.
    if (!reward->BoxId.value_or("").empty()) {
        _boxImage->Object().SetActive(true);
        const Shared<Box> box = co_await _boxesService->FindAsync(*reward->BoxId);
        _boxImage->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
    } else if (reward->CarId) {
        _carImage->Object().SetActive(true);
        _carImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(*reward->CarId));
    } else if (reward->Collectable) {
        _collectableImage->Object().SetActive(true);
        _collectableText->SetText(std::to_string(reward->Collectable->Amount));
        _collectableImage->SetSprite(co_await _assetsService->CollectableRewardIcon(reward->Collectable->Type));
    }
}

// A step passed earlier gets the mark and the dimmed content, but not the success background that
// the fresh result has.
void EventProgressCellBehaviour::RenderDone() {
    _successObject->SetActive(true);
    _contentGroup->SetAlpha(ContentDoneAlpha);
}

Task<> EventProgressCellBehaviour::RenderResultAsync(bool isSuccess) {
    _contentGroup->SetAlpha(ContentDoneAlpha);
    ShowResult(isSuccess, !isSuccess);
    Engine::Image& ground = isSuccess ? *_successBackground : *_failBackground;
    Engine::SceneObject& mark = isSuccess ? *_successObject : *_failObject;
    // The present alpha and scale are the end values of the tweens, so they must be read before
    // the lines below overwrite them.
    const float alpha = ground.Color().A;
    const Engine::Vector3 scale = mark.LocalScale();
    ground.SetColor({ground.Color().R, ground.Color().G, ground.Color().B, 0.0f});
    // The mark starts at one and a half times its size and shrinks back while the ground fades in,
    // both within 0.2 s.
    mark.SetLocalScale(scale * RenderResultScale);
    co_await Engine::WhenAll({Tween::Fade(ground, alpha, RenderResultDuration).Finished(),
                              Tween::Scale(mark, scale, RenderResultDuration).Finished()});
}

EventProgressRewardView::EventProgressRewardView() = default;
EventProgressRewardView::~EventProgressRewardView() = default;

Task<> EventProgressRewardView::RenderAsync(Shared<EventResult> result) {
    // Fetched before the old cells go, so the former row stays up during the wait.
    const List<Chain> steps = co_await _eventsService->FindChainAsync(result->Socket);
    for (EventProgressCellBehaviour* cell : _cells)
        cell->Object().DestroyNow();
    _cells.clear();
    // It pointed at one of the cells just destroyed, and the new chain may have no raced step to
    // replace it.
    _currentCell = nullptr;
    _isSuccess = result->Reward != nullptr;
    // A step that is passed has moved the event on.
    const int raced = result->Socket->CurrentIndex - (_isSuccess ? 1 : 0);
    for (int i = 0; i < int(steps.size()); ++i) {
        // The first place is tested first, so a chain of one step uses the start cell.
        const auto& source = i == 0 ? _startCell : i == int(steps.size()) - 1 ? _endCell : _middleCell;
        EventProgressCellBehaviour* cell = source.Copy(_cellsParent.Get()).Pointer();
        _cells.push_back(cell);
        cell->Render(steps[std::size_t(i)]);
        // Has to follow Render, which switches the marks off.
        if (i < raced) cell->RenderDone();
        if (i == raced) _currentCell = cell;
    }
    if (_currentCell) Engine::Start(FocusAsync(*_currentCell));
}

Task<> EventProgressRewardView::FocusAsync(EventProgressCellBehaviour& cell) {
    // The cells were only just created, so the scrolling is left to the next frame. By then
    // another render may have destroyed this cell, hence the check.
    co_await Engine::WaitFrame();
    if (cell.IsAlive()) _scrollView->Center(cell.Object());
}

Task<> EventProgressRewardView::RenderResultAsync() {
    if (_currentCell) co_await _currentCell->RenderResultAsync(_isSuccess);
}

}
