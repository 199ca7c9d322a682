/*
 * Turns finish reports into a settled placing, a saved result and the screens that show it.
 * OnCarFinished receives the reports, and the first path to reach OnRaceComplete settles the race.
 * From there the order is fixed: refresh the result, save it or complete the event, show the
 * table, then open one rewards overlay. These steps share _baseResult, which is replaced by
 * rebuilt copies on the way, so each step has to read it after the one before has finished.
 */
#include "base/audio_track_service.h"
#include "engine/scene/world.h"
#include "events/events_service.h"
#include "framework/analytics_service.h"
#include "framework/logger_service.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "garage/car_service.h"
#include "model/analytics_events.h"
#include "model/car.h"
#include "model/event.h"
#include "model/hub.h"
#include "model/params.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/track.h"
#include "model/values.h"
#include "progress/progress_service.h"
#include "race/core_behaviour.h"
#include "race/race_service.h"
#include "race_screens/results/race_result_overlay.h"
#include "race_screens/results/race_rewards_event_overlay.h"
#include "race_screens/results/race_rewards_lose_overlay.h"
#include "race_screens/results/race_rewards_win_overlay.h"
#include "roulette/screens/fortune_wheel_overlay.h"
#include "tracks/tracks_service.h"

// The second half of the race scene's driver: from the first car that crosses the line to the hub.
namespace Tavren::Scenes {

using namespace Models;
using Engine::Task;
using Services::CoreRaceEventFinish;
using Services::CoreRaceLevelFinish;

Task<> CoreBehaviour::OnCarFinished(CarRenderResultContext data) {
    // Both values are read before data is moved into Add, because its content can't be relied on
    // afterwards.
    const bool isPlayer = data.Player;
    const int place = data.Place;
    for (const CarRenderResultContext& report : _finishedCars->Add(std::move(data)))
        _onFinishReportSubject.Emit(report);
    // Once the results have begun, a report can still reach the table, but it no longer decides
    // when the race is complete.
    if (_results.HasBegun()) co_return;
    if (!isPlayer) {
        if (_finishedCars->IsOnlyPlayerMissing()) co_await WaitForPlayerAsync();
    } else if (_resultsSource) {
        // WaitForPlayerAsync is still in its delay. Cancelling wakes it, and it makes the call to
        // OnRaceComplete itself.
        _resultsSource->Cancel();
    } else {
        // Place counts from 0 and the rendered place from 1, so Place 1 becomes 2. If the player's
        // report was dropped because its place was taken, and all the others are in, the player
        // gets the last place, such as 4 of 4 cars.
        co_await OnRaceComplete(_finishedCars->IsOnlyPlayerMissing() ? _finishedCars->CarCount() : place + 1);
    }
}

// Nobody has to drive alone for long.
Task<> CoreBehaviour::WaitForPlayerAsync() {
    _resultsSource.emplace();
    const Task<> waiting = Engine::Delay(RaceResultDelaySecondsIfLast, _resultsSource->Token());
    // The delay ends by time or by cancellation, and both lead on to the same completion; the
    // status only decides about the log entry.
    co_await waiting.Settled();
    if (waiting.Status() == Engine::TaskStatus::Canceled && !_results.HasBegun())
        Context().Logger().Info("Player finished before RaceResultDelaySecondsIfLast has passed. Force show results");
    _resultsSource.reset();
    // The wait starts when only the player is missing, so the place is the number of cars. The
    // scene may have gone during the delay, hence the check.
    if (IsAlive()) co_await OnRaceComplete(_finishedCars->CarCount());
}

Task<> CoreBehaviour::OnRaceComplete(std::optional<int> renderedPlayerPlace) {
    // A finish, the end of the wait and the pause screen can all lead here. Only the first call
    // may pass, or the race would be saved twice.
    if (!_results.Begin()) co_return;
    // Ends a wait that another path has overtaken; the waiting flow then calls this method too and
    // stops at Begin().
    if (_resultsSource) _resultsSource->Cancel();
    // Sound and speed are put back before the table opens, since the race goes on behind it.
    if (_pauseOverlay) {
        co_await _pauseOverlay->CloseAsync();
        _coreAudio->SetEnabled(true);
        SetTimeScale(1.0f);
    }
    // The refresh has to come before FillIn, so that the order rests on real arrivals. FillIn is
    // for a player who hasn't arrived; otherwise the rivals still on the road report for
    // themselves.
    _baseResult = co_await RefreshResult(renderedPlayerPlace);
    if (!_finishedCars->HasPlayer()) _finishedCars->FillIn(_baseResult->Subjects);
    if (_lastContext->EventEnabled())
        co_await FinishEventRace();
    else
        co_await FinishRace(renderedPlayerPlace);
    // Not reached if saving throws, so the flag stays false after a failure.
    _isSaved = true;
    _uiBehaviour->RaceComplete();
    co_await ShowTableAsync();
    // The player may already be leaving when the table closes; no rewards overlay is opened then.
    if (!_leaving.HasBegun()) co_await OnRaceResultOverlayClosed();
}

// The race goes on behind it.
Task<> CoreBehaviour::ShowTableAsync() {
    List<CarRenderResultContext> arrived;
    for (const CarRenderResultContext& report : _finishedCars->All())
        arrived.push_back(Share(report));
    const Engine::Ref<Ui::RaceResultOverlay> table = co_await Context().Ui().OpenOverlayAsync<Ui::RaceResultOverlay>(
        Share(RaceResultContext{_baseResult, &_onFinishReportSubject, std::move(arrived)}));
    co_await table->ClosedAsync();
}

// Brings the result in line with the place the player saw. Planned 2 and shown 4 asks AdjustAsync
// for a result at 4. An equal place, or none at all, keeps the planned result and only swaps in
// the finishing order and the nitro flag.
Task<CoreBehaviour::RaceResultPtr> CoreBehaviour::RefreshResult(std::optional<int> renderedPlayerPlace) {
    const int planned = RaceResultExtensions::AsPlayerPlace(*_baseResult);
    const int shown = renderedPlayerPlace.value_or(planned);
    List<RaceSubject> subjects = _finishedCars->FinishingOrder();
    // Another place than planned has another price.
    if (shown != planned)
        return _raceService->AdjustAsync(
            _baseResult, {.Subjects = std::move(subjects), .PlaceOverride = shown, .HasNitro = _hasNitro});
    return RaceResult::Builder(_baseResult).Subjects(std::move(subjects)).Nitro(_hasNitro).Build();
}

Task<> CoreBehaviour::FinishRace(std::optional<int> renderedPlayerPlace) {
    const Shared<Track> track = _lastContext->Track;
    const Shared<Rank> rank = co_await _progressService->CurrentRankAsync();
    const Shared<TrackPool> pool = co_await _tracksService->CurrentPoolAsync(track, nullptr);
    const bool isRecommended = co_await _carService->VerifyRecommendedAsync(std::nullopt, track, nullptr);
    const int resultPlace = RaceResultExtensions::AsPlayerPlace(*_baseResult);
    const int renderedPlace = renderedPlayerPlace.value_or(resultPlace);
    // Nitro that is still active counts up to this moment: started at 40.0 and now at 41.5, it
    // adds 1.5 seconds.
    if (_isNitroActive) _useNitroTime += float(Engine::Time::Game() - _lastNitroStart);
    Context().Analytics().Event(CoreRaceLevelFinish(
        rank->Level, RaceIndex(), track->IndexedTrackId, *pool, _baseResult->Rewards.Safe(CollectableType::Cups),
        _lastContext->Car->Id, renderedPlace, _useNitroTime, renderedPlace - resultPlace, isRecommended));
    // Saving comes last, so the race index in the analytics event was read before PersistAsync
    // could change it.
    co_await _raceService->PersistAsync(_baseResult);
}

// An event pays its steps itself.
Task<> CoreBehaviour::FinishEventRace() {
    const EventContext& event = *_lastContext->EventContext;
    const Shared<Track> track = _lastContext->Track;
    // Roads that only events use have no pool of their own.
    const Shared<TrackPool> pool =
        co_await _tracksService->CurrentPoolAsync(track, track->PoolId.empty() ? event.Chain : nullptr);
    const int place = RaceResultExtensions::AsPlayerPlace(*_baseResult);
    // Read before CompleteNextAsync, as the place is, so the analytics event reports both as they
    // were before the completion.
    const int raceIndex = RaceIndex();
    const Shared<EventResult> eventResult =
        co_await _eventsService->CompleteNextAsync(_lastContext->EventContext, _baseResult, true);
    // The stored event result makes OnRaceResultOverlayClosed choose an event overlay, and the
    // emptied rewards keep the race's own from being carried along.
    _baseResult = RaceResult::Builder(_baseResult).EventResult(eventResult).Rewards({}).Build();
    const bool isComplete = event.Chain && ChainExtensions::IsPassed(*event.Chain, place);
    Context().Analytics().Event(CoreRaceEventFinish(
        raceIndex, event.Socket->CurrentIndex, place, event.Socket->TemplateId, _lastContext->Car->Id,
        _lastContext->Track->IndexedTrackId, *pool, _useNitroTime, isComplete, event.Socket->SerialNumber));
}

// An event result takes precedence over win or loss. With LoseScreenRaceIndex at 3, races 0, 1 and
// 2 open the win overlay even when lost; from 3 on, a loss opens the lose overlay.
Task<> CoreBehaviour::OnRaceResultOverlayClosed() {
    if (_baseResult->EventResult) {
        if (_baseResult->EventResult->Socket->VisualType == VisualType::FortuneWheel)
            return OpenRewardsAsync<Ui::FortuneWheelOverlay>();
        return OpenRewardsAsync<Ui::RaceRewardsEventOverlay>();
    }
    const int firstLoss = Context().Params().Current<ParamsWrapper>()->Values->Default->LoseScreenRaceIndex;
    if (_baseResult->Race->RaceIndex < firstLoss || RaceResultExtensions::VictoryUnsafe(*_baseResult))
        return OpenRewardsAsync<Ui::RaceRewardsWinOverlay>();
    return OpenRewardsAsync<Ui::RaceRewardsLoseOverlay>();
}

template <class TOverlay>
Task<> CoreBehaviour::OpenRewardsAsync() {
    const Engine::Ref<TOverlay> overlay =
        co_await Context().Ui().OpenOverlayAsync<TOverlay>(Share(RaceRewardsContext{_baseResult}));
    overlay->ContinueListener().Subscribe(*this,
                                          [this](Ui::RaceContinue way) { Run(OnRaceRewardsOverlayClosed(way)); });
    // Comes after the overlay has opened, so the race keeps running behind the table and while the
    // overlay loads.
    StopRace();
}

// The screen has paid for the advertisement; the hub shows that with the race's own rewards.
Task<> CoreBehaviour::OnRaceRewardsOverlayClosed(Ui::RaceContinue way) {
    // Nothing is saved here: only the copy handed to LeaveAsync gets the bonus, worked out from
    // the Soft reward of this race.
    if (way.AdWatched) {
        const BaseValuesWrapper& values = *Context().Params().Current<ParamsWrapper>()->Values->Default;
        const int bonus = ValuesExtensions::RaceBonus(values, _baseResult->Rewards.Safe(CollectableType::Soft));
        _baseResult = RaceResult::Builder(_baseResult)
                          .Rewards(_baseResult->Rewards.Increase(CollectableType::Soft, bonus))
                          .Build();
    }
    co_await LeaveAsync(way.Tab, _baseResult);
}

void CoreBehaviour::StopRace() {
    _raceManager->StopRace();
    SetTimeScale(1.0f);
}

}
