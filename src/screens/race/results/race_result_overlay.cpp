/*
 * Reveals the result table row by row in order of place, waiting at each row until the car of that
 * place has arrived. RenderAsync stores the cars already in, subscribes to later ones and plays
 * the intro, then starts the table without waiting for it. _arrivedCars holds the reports and
 * _shownCells the rows already drawn, both by place from 0; CarArrived adds to the first, redraws
 * from the second and wakes the waiting row. Closing cancels the waits.
 */
#include "screens/race/results/race_result_overlay.h"

#include <cmath>

#include "base/audio_track_service.h"
#include "engine/scene/world.h"
#include "framework/utils/async_extensions.h"
#include "framework/utils/game_object_extensions.h"
#include "model/event.h"
#include "screens/race/results/race_titles.h"
#include "services/developer/developer_service.h"
#include "services/events/events_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RaceResultOverlay)

using namespace Models;
using namespace Utils::GameObjectExtensions;
using Engine::Task;

void RaceResultOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &RaceResultOverlay::OnActionClick);
}

Task<> RaceResultOverlay::RenderAsync(Shared<RaceResultContext> args) {
    _context = args;
    for (const Shared<CarRenderResultContext>& report : args->FinishedCarsData)
        _arrivedCars[report->Place] = *report;
    args->CarFinishedListener->Subscribe(*this, &RaceResultOverlay::CarArrived);
    _actionButton->SetInteractable(false);
    _tapLayout->SetActive(false);
    _lastPlaceView->Object().SetActive(false);

    const RaceResult& result = *args->Result;
    const int place = RaceResultExtensions::AsPlayerPlace(result);
    _placesView->Render(place);
    const Shared<EventSocket> socket = result.EventResult ? result.EventResult->Socket : nullptr;
    // A step that was passed has moved the event on.
    const bool isPassed = result.Chain && ChainExtensions::IsPassed(*result.Chain, place);
    // Gives the step just raced either way: an index of 3 that wasn't passed gives 4, and once
    // passed the index itself is already 4.
    const int number = socket ? socket->CurrentIndex + (isPassed ? 0 : 1) : BaseRaceIndex(Context());
    co_await RenderRaceTitle(Context(), *_eventsService, socket, number, *_titleText, *_subTitleText);
    _raceInfo->Object().SetActive(_developerService->RaceInfoEnabled());
    _raceInfo->Render(result);
    _audioTrackService->Play(Services::AudioTrackType::Congrats);
    co_await Utils::AsyncExtensions::PlayAsync(*_intro);
    // Not awaited: it may wait long for cars still driving, and the button has to work before
    // that.
    Engine::Start(AnimateResults());
    _actionButton->SetInteractable(true);
}

void RaceResultOverlay::CarArrived(const CarRenderResultContext& report) {
    _arrivedCars[report.Place] = report;
    const auto shown = _shownCells.find(report.Place);
    // A new report for a place that is already drawn redraws its row.
    if (shown != _shownCells.end()) RenderCell(*shown->second, report.Place);
    // A fresh completion is put in place before the old one succeeds, so a row that resumes at
    // once and waits again gets the new one.
    std::exchange(_nextArrival, {}).Succeed();
}

Task<> RaceResultOverlay::AnimateResults() {
    const int count = int(_context->Result->Subjects.size());
    const int playerPlace = RaceResultExtensions::AsPlayerPlace(*_context->Result);
    const bool withLast = playerPlace > MaxResultCount;
    // At most six rows in total: a player at place 8 of 10 gets five rows and then their own, at
    // index 7.
    const int rows = std::min(count, withLast ? MaxResultCount - 1 : MaxResultCount);
    for (int i = 0; i < rows; ++i)
        co_await RevealCell(*_cellTemplate.Copy(_cellsParent.Get()), i);
    if (withLast) {
        co_await Engine::Delay(PerLastCellDelay, _closing.Token());
        co_await RevealCell(*_lastPlaceView, playerPlace - 1);
    }
    co_await ShowBounceAsync(_tapLayout, _closing.Token());
    LoopBounce(_tapLayout);
}

Task<> RaceResultOverlay::RevealCell(RaceResultCellBehaviour& cell, int index) {
    cell.Object().SetActive(false);
    // A loop, since the car that arrives may belong to another place.
    while (!_arrivedCars.contains(index))
        co_await _nextArrival.Task();
    RenderCell(cell, index);
    _shownCells[index] = &cell;
    _audioTrackService->Play(Services::AudioTrackType::RouletteTick);
    co_await ShowBounceAsync(cell, _closing.Token());
    co_await Engine::Delay(PerCellDelay, _closing.Token());
}

void RaceResultOverlay::RenderCell(RaceResultCellBehaviour& cell, int index) {
    const RaceResult& result = *_context->Result;
    // Throws for a place that hasn't arrived; both callers make sure that it has.
    const CarRenderResultContext& report = _arrivedCars.at(index);
    const int place = index + 1;
    // Cars may come in another order than was expected when the table opened.
    cell.Render(report.RaceSubject ? report.RaceSubject : result.Subjects.at(std::size_t(index)));
    cell.RenderPlaceResult(place);
    cell.RenderTimeText(GetTimeText(report.RaceTimeSeconds));
    cell.RenderCups(
        RaceExtensions::ResultCollectables(*result.Race, place, cell.IsPlayer()).Safe(CollectableType::Cups));
    if (result.EventResult) cell.RenderEventResult(result.Chain && ChainExtensions::IsPassed(*result.Chain, place));
}

std::string RaceResultOverlay::GetTimeText(float seconds) const {
    // The empty text makes the cell hide its time.
    if (seconds == 0.0f) return "";
    // Rounds to milliseconds: 83.4567 becomes 83.457.
    return _timeService->RaceTimeFormat(Engine::Duration::FromSeconds(std::round(double(seconds) * 1000.0) / 1000.0));
}

Task<> RaceResultOverlay::OnActionClick() {
    _actionButton->SetInteractable(false);
    StopWaiting();
    // Leaves a frame between cancelling the waits and closing the overlay.
    co_await Engine::WaitFrame();
    co_await CloseAsync();
}

void RaceResultOverlay::StopWaiting() {
    // Both are needed, because the wait for a car doesn't take the token.
    _closing.Cancel();
    _nextArrival.Cancel();
}

}
