/*
 * Brings a race to its end once: it collects the cars' finish reports, settles the result, saves
 * it and opens the screens that follow. Begin has to come first, since it creates the report list
 * that OnCarFinished fills. The player's finish, the end of the wait for a last player or a direct
 * call leads to CompleteAsync, where _results lets only the first caller through. From there the
 * shared _result passes through RefreshResult, one of the two saving methods, the table and a
 * reward screen.
 */
#include "screens/race/scene/race_finish_behaviour.h"

#include "engine/scene/world.h"
#include "framework/analytics_service.h"
#include "framework/logger_service.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "model/analytics_events.h"
#include "model/car.h"
#include "model/event.h"
#include "model/hub.h"
#include "model/params.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/track.h"
#include "model/values.h"
#include "screens/events/fortune_wheel_overlay.h"
#include "screens/race/results/race_result_overlay.h"
#include "screens/race/results/race_rewards_event_overlay.h"
#include "screens/race/results/race_rewards_lose_overlay.h"
#include "screens/race/results/race_rewards_win_overlay.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/race/race_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Scenes {

BEHAVIOUR(RaceFinishBehaviour)

using namespace Models;
using Engine::Ready;
using Engine::Task;
using Services::CoreRaceEventFinish;
using Services::CoreRaceLevelFinish;

RaceFinishBehaviour::RaceFinishBehaviour() = default;
RaceFinishBehaviour::~RaceFinishBehaviour() = default;

void RaceFinishBehaviour::Begin(Shared<CoreContext> context, RaceResultPtr planned) {
    _context = std::move(context);
    _result = std::move(planned);
    _finishedCars = std::make_shared<Services::FinishReports>(_result->Subjects);
}

// A CompleteAsync that is already under way still saves and shows its table; _isCanceled then only
// keeps the reward screen from opening.
void RaceFinishBehaviour::Cancel() {
    _isCanceled = true;
    // Has to be taken before the wait is cancelled, because the woken WaitForPlayerAsync goes
    // straight on to CompleteAsync and must find the results already begun.
    _results.Begin();
    _pause->Forbid();
    if (_waiting) _waiting->Cancel();
}

Task<> RaceFinishBehaviour::OnCarFinished(CarRenderResultContext data) {
    // Both values are read before the loop, because data is moved into Add there.
    const bool isPlayer = data.Player;
    const int place = data.Place;
    for (const CarRenderResultContext& report : _finishedCars->Add(std::move(data)))
        _onFinishReportSubject.Emit(report);
    // Cars that arrive late still reach the table through the subject above, but can't start the
    // ending again.
    if (_results.HasBegun()) co_return;
    if (!isPlayer) {
        if (_finishedCars->IsOnlyPlayerMissing()) co_await WaitForPlayerAsync();
    } else if (_waiting) {
        // The player came in last while the wait was running. Cancelling it wakes
        // WaitForPlayerAsync, which completes the race, so CompleteAsync isn't called from here.
        _waiting->Cancel();
    } else {
        // Place counts from 0 while CompleteAsync counts from 1, so a Place of 2 is passed on as
        // 3.
        co_await CompleteAsync(_finishedCars->IsOnlyPlayerMissing() ? _finishedCars->CarCount() : place + 1);
    }
}

// Nobody has to drive alone for long.
Task<> RaceFinishBehaviour::WaitForPlayerAsync() {
    _waiting.emplace();
    const Task<> waiting = Engine::Delay(RaceResultDelaySecondsIfLast, _waiting->Token());
    // Settled lets a cancelled delay go on to the lines below just as one that has run out, and
    // the status then tells which it was.
    co_await waiting.Settled();
    if (waiting.Status() == Engine::TaskStatus::Canceled && !_results.HasBegun())
        Context().Logger().Info("Player finished before RaceResultDelaySecondsIfLast has passed. Force show results");
    _waiting.reset();
    // The behaviour may have been destroyed during the delay. Otherwise the player is last whether
    // he came in or not: in a race of four cars he gets place 4.
    if (IsAlive()) co_await CompleteAsync(_finishedCars->CarCount());
}

Task<> RaceFinishBehaviour::CompleteAsync(std::optional<int> renderedPlayerPlace) {
    if (!_results.Begin()) co_return;
    // Ends a wait that is still running when the call came from elsewhere. Its own call of
    // CompleteAsync then returns at the line above.
    if (_waiting) _waiting->Cancel();
    co_await _pause->EndAsync();
    _result = co_await RefreshResult(renderedPlayerPlace);
    // Has to follow RefreshResult, since the reports that are still missing are filled in from the
    // refreshed subjects. The table reads them afterwards.
    if (!_finishedCars->HasPlayer()) _finishedCars->FillIn(_result->Subjects);
    if (_context->EventEnabled())
        co_await FinishEventRace();
    else
        co_await FinishRace(renderedPlayerPlace);
    // SavedResult returns null up to here, so this may only be set once the saving above has
    // completed.
    _isSaved = true;
    _uiBehaviour->RaceComplete();
    co_await ShowTableAsync();
    if (!_isCanceled) co_await OpenRewardsAsync();
}

// The race goes on behind it.
Task<> RaceFinishBehaviour::ShowTableAsync() {
    List<CarRenderResultContext> arrived;
    for (const CarRenderResultContext& report : _finishedCars->All())
        arrived.push_back(Share(report));
    // The table gets the reports so far as a list and later ones through a pointer to the subject.
    // That subject is a member, so this behaviour has to outlive the table.
    const Engine::Ref<Ui::RaceResultOverlay> table = co_await Context().Ui().OpenOverlayAsync<Ui::RaceResultOverlay>(
        Share(RaceResultContext{_result, &_onFinishReportSubject, std::move(arrived)}));
    co_await table->ClosedAsync();
}

// Keeps the planned rewards if the player ends where the plan put him. With a planned place of 2
// and a shown place of 2 the rebuilt result goes back as it is; with a shown place of 3 the race
// service adjusts it, with 3 as the override.
Ready<RaceFinishBehaviour::RaceResultPtr> RaceFinishBehaviour::RefreshResult(std::optional<int> renderedPlayerPlace) {
    const int planned = RaceResultExtensions::AsPlayerPlace(*_result);
    List<RaceSubject> subjects = _finishedCars->FinishingOrder();
    const RaceResultPtr arrived = RaceResult::Builder(_result).Subjects(subjects).Nitro(_nitro->WasUsed()).Build();
    // Who ends the race from the pause screen is behind all that have arrived.
    const int shown = renderedPlayerPlace.value_or(RaceResultExtensions::AsPlayerPlace(*arrived));
    if (shown == planned) return arrived;
    // Another place than planned has another price.
    return _raceService->AdjustAsync(
        _result, {.Subjects = std::move(subjects), .PlaceOverride = shown, .HasNitro = _nitro->WasUsed()});
}

// Rank and race index are read before PersistAsync, so the analytics event describes the player as
// he was before this race was saved.
Task<> RaceFinishBehaviour::FinishRace(std::optional<int> renderedPlayerPlace) {
    const Shared<Track> track = _context->Track;
    const Shared<Rank> rank = co_await _progressService->CurrentRankAsync();
    const Shared<TrackPool> pool = co_await _tracksService->CurrentPoolAsync(track, nullptr);
    const bool isRecommended = co_await _carService->VerifyRecommendedAsync(std::nullopt, track, nullptr);
    const int resultPlace = RaceResultExtensions::AsPlayerPlace(*_result);
    // Without a rendered place the result's own is used, and the difference sent below is 0. A
    // rendered place of 3 against a result of 2 sends 1.
    const int renderedPlace = renderedPlayerPlace.value_or(resultPlace);
    Context().Analytics().Event(CoreRaceLevelFinish(
        rank->Level, RaceIndexExtensions::CountRaces(PlayerOf(Context().User())->RaceIndex), track->IndexedTrackId,
        *pool, _result->Rewards.Safe(CollectableType::Cups), _context->Car->Id, renderedPlace, _nitro->UsedSeconds(),
        renderedPlace - resultPlace, isRecommended));
    co_await _raceService->PersistAsync(_result);
}

// An event pays its steps itself.
Ready<> RaceFinishBehaviour::FinishEventRace() {
    const EventContext& event = *_context->EventContext;
    const Shared<Track> track = _context->Track;
    // Roads that only events use have no pool of their own.
    const Shared<TrackPool> pool =
        co_await _tracksService->CurrentPoolAsync(track, track->PoolId.empty() ? event.Chain : nullptr);
    const int place = RaceResultExtensions::AsPlayerPlace(*_result);
    const int raceIndex = RaceIndexExtensions::CountRaces(PlayerOf(Context().User())->RaceIndex);
    const Shared<EventResult> eventResult =
        co_await _eventsService->CompleteNextAsync(_context->EventContext, _result, true);
    // The race's own rewards are emptied, and the event result is attached, by which
    // OpenRewardsAsync later picks the screen.
    _result = RaceResult::Builder(_result).EventResult(eventResult).Rewards({}).Build();
    // An event without a chain is reported as not complete, whatever the place.
    const bool isComplete = event.Chain && ChainExtensions::IsPassed(*event.Chain, place);
    Context().Analytics().Event(CoreRaceEventFinish(
        raceIndex, event.Socket->CurrentIndex, place, event.Socket->TemplateId, _context->Car->Id,
        _context->Track->IndexedTrackId, *pool, _nitro->UsedSeconds(), isComplete, event.Socket->SerialNumber));
}

Task<> RaceFinishBehaviour::OpenRewardsAsync() {
    if (_result->EventResult) {
        if (EndsWithWheel(_result->EventResult->Socket->VisualType)) return OpenAsync<Ui::FortuneWheelOverlay>();
        return OpenAsync<Ui::RaceRewardsEventOverlay>();
    }
    const int firstLoss = Context().Params().Current<ParamsWrapper>()->Values->Default->LoseScreenRaceIndex;
    // Early races show the win screen even when they were lost. With a LoseScreenRaceIndex of 5, a
    // lost race of index 4 opens the win screen and one of index 5 the lose screen.
    if (_result->Race->RaceIndex < firstLoss || RaceResultExtensions::VictoryUnsafe(*_result))
        return OpenAsync<Ui::RaceRewardsWinOverlay>();
    return OpenAsync<Ui::RaceRewardsLoseOverlay>();
}

// The race is stopped only when the reward screen has opened, so it keeps running behind until
// then. The time scale goes back to 1, and with it the physics step to FixedTimeStep.
template <class TOverlay>
Task<> RaceFinishBehaviour::OpenAsync() {
    const Engine::Ref<TOverlay> overlay =
        co_await Context().Ui().OpenOverlayAsync<TOverlay>(Share(RaceRewardsContext{_result}));
    overlay->ContinueListener().Subscribe(*this, [this](Ui::RaceContinue way) { _onContinueSubject.Emit(way); });
    _raceManager->StopRace();
    RacePauseBehaviour::SetTimeScale(1.0f);
}

// The screen has paid for the advertisement; the hub shows that with the race's own rewards.
void RaceFinishBehaviour::AddBonus() {
    const BaseValuesWrapper& values = *Context().Params().Current<ParamsWrapper>()->Values->Default;
    const int bonus = ValuesExtensions::RaceBonus(values, _result->Rewards.Safe(CollectableType::Soft));
    _result = RaceResult::Builder(_result).Rewards(_result->Rewards.Increase(CollectableType::Soft, bonus)).Build();
}

}
