/*
 * Leads from a tap in the hub to the race scene, for cups and for events. A latch lets one run
 * through at a time, and it is free again while an overlay waits for the player, whose choice then
 * takes it anew. A cup race checks the boxes first, while an event race may have to make up for a
 * missed wheel spin. Both meet in the preview and in StartRaceAsync, which tells listeners that
 * the hub is being left and takes that back if the hub is still there afterwards. A null event
 * context stands for a cup race throughout.
 */
#include "screens/hub/hub_race_start_behaviour.h"

#include <algorithm>

#include "base/audio_track_service.h"
#include "base/scene_loaders.h"
#include "common/tabs_service.h"
#include "engine/input/input.h"
#include "framework/analytics_service.h"
#include "framework/user_service.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/car.h"
#include "model/dice.h"
#include "model/event.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/screens.h"
#include "model/track.h"
#include "screens/boxes/box_limit_reached_overlay.h"
#include "screens/dice/dice_game_overlay.h"
#include "screens/events/fortune_wheel_overlay.h"
#include "screens/race/matchmaking/matchmaking_overlay.h"
#include "screens/race/preview/race_preview_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/progress_service.h"
#include "services/race/race_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Scenes {

BEHAVIOUR(HubRaceStartBehaviour)

using namespace Models;
using Engine::InputGuard;
using Engine::Task;
using Lumo::OpenType;
using Services::AudioTrackType;

HubRaceStartBehaviour::HubRaceStartBehaviour() = default;
HubRaceStartBehaviour::~HubRaceStartBehaviour() = default;

// Runs the way only if the latch is free, otherwise it ends at once without an error. The function
// is taken by value so that it lives in this coroutine: a lambda that is itself a coroutine reads
// its captures from there until it is done. A way must not call SetOutAsync and wait for it, since
// the inner call would be turned away.
Task<> HubRaceStartBehaviour::SetOutAsync(std::function<Task<>()> way) {
    const auto turn = _settingOut.Take();
    if (!turn) co_return;
    co_await way();
}

Task<> HubRaceStartBehaviour::PlayAsync() {
    return SetOutAsync([this] { return CheckBoxesAsync(); });
}

Task<> HubRaceStartBehaviour::CheckBoxesAsync() {
    // Drops the subscription to an earlier notice, so that only the latest one can start a race.
    _raceWithFullBoxes.Clear();
    const List<BoxSocket> sockets = co_await _boxesService->ListSocketsAsync();
    // An empty list has no free socket either and counts as full.
    const bool hasRoom = std::ranges::any_of(sockets, [](const auto& socket) { return !socket->Box; });
    if (hasRoom || PlayerOf(Context().User())->BoxLimitNoticeDisabled) {
        co_await TryStartRaceAsync();
        co_return;
    }
    // Once: showing the notice switches it off.
    const InputGuard guard;
    const auto notice = co_await Context().Ui().OpenOverlayAsync<Ui::BoxLimitReachedOverlay>(OpenType::Single);
    // By the time the player answers, this run has ended and given back the latch, so the answer
    // sets out again. It goes past the box check, which would otherwise find the same full boxes.
    _raceWithFullBoxes = notice->ActionClickListener().Subscribe(
        *this, [this] { return SetOutAsync([this] { return TryStartRaceAsync(); }); });
}

// With a single car there is nothing to choose.
Task<> HubRaceStartBehaviour::TryStartRaceAsync() {
    const std::size_t carsCount = (co_await _carService->ListAsync(false)).size();
    const Shared<Track> track = co_await _tracksService->CurrentTrackAsync();
    // Without the preview there is no choice of ultra nitro, so the direct way passes false.
    if (carsCount > 1)
        co_await OpenRacePreviewAsync(track, nullptr);
    else
        co_await StartRaceAsync(track, false, nullptr);
}

Task<> HubRaceStartBehaviour::OpenRacePreviewAsync(Shared<Track> track, Shared<EventContext> eventContext) {
    const InputGuard guard;  // until somebody hears what the player chooses
    const auto preview = co_await Context().Ui().OpenOverlayAsync<Ui::RacePreviewOverlay>(
        Share(RacePreviewResultContext{.Track = track, .EventContext = eventContext}), OpenType::Single);
    preview->ActionListener().Subscribe(*this, [=, this](const RacePreviewResultContext& choice) {
        // The flag is copied out because choice is only a reference, which the inner lambda could
        // outlive.
        return SetOutAsync([=, this, isUltraNitroEnabled = choice.UltraNitroEnabled] {
            return StartRaceAsync(track, isUltraNitroEnabled, eventContext);
        });
    });
    // This listener and the next one lead to a tab and not into a race, so they leave the latch
    // alone.
    preview->GoToShopListener().Subscribe(
        *this, [this] { return _tabsService->SelectAsync({.Type = TabType::Shop, .FocusToShopBoxes = true}); });
    preview->GoToEventsListener().Subscribe(*this, [this, &preview = *preview] { return GoToEventsAsync(preview); });
}

Task<> HubRaceStartBehaviour::GoToEventsAsync(Ui::RacePreviewOverlay& preview) {
    // The last use of preview, which is a plain reference and may not outlive its closing.
    co_await preview.CloseAsync();
    co_await _tabsService->SelectAsync({.Type = TabType::Events});
}

Task<> HubRaceStartBehaviour::StartRaceAsync(Shared<Track> track, bool isUltraNitroEnabled,
                                             Shared<EventContext> eventContext) {
    // Sent before the first wait of the race, so listeners can hold back everything else from here
    // on.
    _onLeavingSubject.Emit(true);
    // The task is kept and awaited through Settled, which does not throw, so the steps below also
    // run after a failure.
    const Task<> race = EnterRaceAsync(track, isUltraNitroEnabled, eventContext);
    co_await race.Settled();
    // Once the race scene has replaced the hub, its members must not be touched. If the hub is
    // still alive, the player stays here: the overlay is closed first, then listeners hear false.
    if (IsAlive()) {
        co_await Context().Ui().CloseAsync();
        _onLeavingSubject.Emit(false);
    }
    // Throws the failure of EnterRaceAsync on to the caller, now that the hub is usable again. It
    // reads only a local, so it also works after the hub is gone.
    race.Result();
}

Task<> HubRaceStartBehaviour::EnterRaceAsync(Shared<Track> track, bool isUltraNitroEnabled,
                                             Shared<EventContext> eventContext) {
    // Not const, as it is released and taken again around the matchmaking.
    InputGuard guard;
    const Shared<Car> car = co_await _carService->SelectedAsync();
    Shared<Pilot> pilot = co_await _pilotService->CurrentAsync();
    const Shared<Rank> rank = co_await _progressService->CurrentRankAsync();
    // Roads that only events use have no pool of their own.
    const Shared<TrackPool> pool = co_await _tracksService->CurrentPoolAsync(
        track, eventContext && track->PoolId.empty() ? eventContext->Chain : nullptr);
    const bool isRecommended =
        co_await _carService->VerifyRecommendedAsync(std::nullopt, track, eventContext ? eventContext->Chain : nullptr);
    // Read before the simulation, so analytics below get the count as it stood ahead of this race.
    const int races = RaceIndexExtensions::CountRaces(PlayerOf(Context().User())->RaceIndex);
    // Has to come before the simulation, which is given the pilot that this call returns.
    if (isUltraNitroEnabled) pilot = co_await _pilotService->ApplyUltraNitroAsync(pilot);

    const Shared<RaceResult> lineUp =
        co_await _raceService->SimulateAsync(Share(RaceBase{pilot, car, track, eventContext, isUltraNitroEnabled}));
    // What happens to the lessons stops nobody from racing.
    const Task<> lessons = _tutorialBehaviour->AutoComplete();
    co_await lessons.Settled();
    // A failed lesson is reported here and goes no further, unlike a failure of the other steps,
    // which ends the race start.
    if (lessons.Status() == Engine::TaskStatus::Failed) Engine::ReportUnhandled(lessons.Failure());
    const auto matchmaking = co_await Context().Ui().OpenOverlayAsync<Ui::MatchmakingOverlay>(
        Share(MatchmakingContext{lineUp, track, eventContext}), OpenType::Single);
    // The player gets the input back while the matchmaking is open. The new guard after its
    // closing then covers the time until the race scene is there.
    guard.Release();
    co_await matchmaking->ClosedAsync();
    guard = InputGuard();

    // Sent after the matchmaking has closed, so a race that failed earlier is not counted as
    // started. Exactly one of the two events goes out.
    if (eventContext)
        Context().Analytics().Event(Services::CoreRaceEventStart(track->TrackId(), eventContext->Socket->CurrentIndex,
                                                                 eventContext->Socket->TemplateId, car->Id, *pool));
    else
        Context().Analytics().Event(
            Services::CoreRaceLevelStart(rank->Level, races, track->TrackId(), *pool, car->Id, isRecommended));
    _audioTrackService->Stop(AudioTrackType::MainAmbiance2);
    _audioTrackService->Play(AudioTrackType::RaceStart);
    co_await Context().Scenes().OpenAsync<Services::CoreLoader>(Share(CoreContext{
        .Car = car, .Track = track, .UltraNitroEnabled = isUltraNitroEnabled, .EventContext = eventContext}));
}

Task<> HubRaceStartBehaviour::OpenEventAsync(Shared<EventContext> eventContext) {
    const Shared<Event> event = co_await _eventsService->FindAsync(eventContext->Socket);
    // A board event opens its dice game without taking the latch, as no race is set out on; other
    // events take it in OpenEventRaceAsync.
    if (IsBoard(event->VisualType))
        co_await Context().Ui().OpenOverlayAsync<Ui::DiceGameOverlay>(
            Share(DiceGameContext{.SourceType = DiceOpenSourceType::Event}));
    else
        co_await OpenEventRaceAsync(eventContext);
}

Task<> HubRaceStartBehaviour::OpenEventRaceAsync(Shared<EventContext> eventContext) {
    return SetOutAsync([this, eventContext]() -> Task<> {
        // A place above zero means that the race is already won and only its spin is due, so no
        // new race is offered.
        if (eventContext->Socket->WonPlace > 0) co_return co_await OpenWonWheelAsync(eventContext);
        const Shared<Track> track = co_await _eventsService->FindTrackAsync(eventContext->Chain);
        co_await OpenRacePreviewAsync(track, eventContext);
    });
}

// The game ended between a won race and its spin.
Task<> HubRaceStartBehaviour::OpenWonWheelAsync(Shared<EventContext> eventContext) {
    // Rebuilds a finishing order from the place alone: for place 3 the list is rival, rival,
    // player, and for place 1 just the player. The place must be above zero, which the caller has
    // checked, since back() needs an element.
    List<RaceSubject> subjects(std::size_t(eventContext->Socket->WonPlace),
                               RaceSubject::Builder().Type(RaceSubjectType::Rival).Build());
    subjects.back() = RaceSubject::Builder().Type(RaceSubjectType::Player).Build();
    RaceResult::Builder race;
    race.Chain(eventContext->Chain).Subjects(std::move(subjects));
    const Shared<EventResult> won = co_await _eventsService->CompleteNextAsync(eventContext, race.Build(), false);
    const auto wheel = co_await Context().Ui().OpenOverlayAsync<Ui::FortuneWheelOverlay>(
        Share(RaceRewardsContext{race.EventResult(won).Build()}), OpenType::Single);
    // Listeners get the result when the player continues from the wheel, not already when the
    // event was completed.
    wheel->ContinueListener().Subscribe(*this, [this, won](Ui::RaceContinue) { _onWheelSpunSubject.Emit(won); });
}

}
