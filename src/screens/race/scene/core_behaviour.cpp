/*
 * Runs the race scene from set-up to the return to the main scene. The race is simulated first,
 * and the planned result is given to the finish handling and to the race manager, which gets its
 * subjects, places and scenario from it. During the race, signals from the manager feed the boost
 * panel and the finish, while the pause menu can quit or complete the race early. Flows started
 * through Run share one safety net: a failure is reported and the player is taken home. The ways
 * out meet in LeaveAsync, which works once, and _lastContext must be set before any set-up step
 * reads it.
 */
#include "screens/race/scene/core_behaviour.h"

#include "base/scene_loaders.h"
#include "engine/scene/world.h"
#include "framework/environment_service.h"
#include "framework/params_service.h"
#include "framework/storage_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/hub.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/sandbox.h"
#include "model/track.h"
#include "model/tutorial.h"
#include "model/values.h"
#include "services/garage/pilot_service.h"
#include "services/race/race_service.h"
#include "services/tracks/tracks_service.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Scenes {

BEHAVIOUR(CoreBehaviour)

using namespace Models;
using Engine::Task;
using Ui::PauseActionType;

namespace {
// Looked for anywhere in the pool's id, so "greenValleyDay2" would match as well.
constexpr std::string_view FinalPlacingPool = "greenValleyDay";
}

CoreBehaviour::CoreBehaviour() = default;
CoreBehaviour::~CoreBehaviour() = default;

void CoreBehaviour::OnInjectComplete() {
    // Wrapped in Run, so a failure while the pause opens leads home instead of leaving the player
    // in a stuck race.
    _pauseButton->ClickListener().Subscribe(*this, [this] { Run(_pause->OpenAsync()); });
    _opponentInfoButton->ClickListener().Subscribe(*this, &CoreBehaviour::OnEnableOpponentInfoClick);
    _pause->ActionListener().Subscribe(*this, [this](PauseActionType action) { Run(OnPauseAction(action)); });
    _finish->ContinueListener().Subscribe(*this, [this](Ui::RaceContinue way) { Run(OnRewardsClosed(way)); });
    _uiBehaviour->UnsafeUser = Context().User().Latest();

    Tumble::Race_Manager& race = *_raceManager;
    Ui::BuffViewBehaviour& buff = *_buffViewBehaviour;
    race.CarFinishedListener().Subscribe(
        *this, [this](const CarRenderResultContext& arrival) { Run(_finish->OnCarFinished(arrival)); });
    // The boost's signals go straight to the panel, with the panel itself as subscriber.
    race.BuffUpdatedArrowsListener().Subscribe(buff, &Ui::BuffViewBehaviour::UpdateArrowsSprite);
    race.BuffUseCountChangedListener().Subscribe(buff, &Ui::BuffViewBehaviour::UpdateBuffCount);
    race.BuffProgressChangedListener().Subscribe(buff, &Ui::BuffViewBehaviour::UpdateBarValue);
    race.BuffBarActiveListener().Subscribe(buff, &Ui::BuffViewBehaviour::SetBarActive);
}

// --- the start

Task<> CoreBehaviour::RenderAsync(Shared<CoreContext> args) {
    _lastContext = args;
    try {
        co_await SetUpRaceAsync();
    } catch (...) {
        // The scene service brings the player home.
        RacePauseBehaviour::SetTimeScale(1.0f);
        throw;
    }
}

Engine::Ready<> CoreBehaviour::SetUpRaceAsync() {
    const CoreContext& args = *_lastContext;
    const bool isRivalsInfoShown = co_await Context().Storage().GetAsync<bool>(RivalsInfoKey, false);
    const int firstPause = Context().Params().Current<ParamsWrapper>()->Values->Default->AfterRacePauseRaceIndex;
    const int races = RaceIndexExtensions::CountRaces(PlayerOf(Context().User())->RaceIndex);
    // With a threshold of 2, a player with one race gets no pause button and one with two races
    // does; the develop environment shows it regardless.
    _pauseButton->Object().SetActive(races >= firstPause ||
                                     Context().Environment().Type() == Lumo::EnvironmentType::Develop);
    _nitro->Render(args.UltraNitroEnabled);
    const Shared<RaceResult> planned = co_await SimulateAsync();
    // The finish needs the plan before the race starts, because arrivals are passed to it as soon
    // as cars come in.
    _finish->Begin(_lastContext, planned);

    _buffViewBehaviour->UnsafeCoreContext = _lastContext;
    _buffViewBehaviour->Render();
    _buffViewBehaviour->Object().SetActive(false);

    Tumble::Race_Manager& race = *_raceManager;
    race.UnsafeCoreContext = _lastContext;
    race.UnsafeTrack = args.Track;
    race.FinalPlacingActive = co_await IsFinalPlacingActiveAsync();
    race.UnsafePlayerSubject = nullptr;
    // Emptied first, since the loop below only appends.
    race.UnsafeRivalSubjects.clear();
    for (const Shared<RaceSubject>& subject : planned->Subjects) {
        // Anything that isn't a rival counts as the player, and only the first such subject is
        // taken.
        if (subject->Type == RaceSubjectType::Rival)
            race.UnsafeRivalSubjects.push_back(subject);
        else if (!race.UnsafePlayerSubject)
            race.UnsafePlayerSubject = subject;
    }
    if (!race.UnsafePlayerSubject) throw Engine::InvalidOperationException("The player isn't in the race.");

    Tumble::RaceData data;
    data.Track = args.Track;
    // Counts every subject, the player included.
    data.CarCount = int(planned->Subjects.size());
    data.Duel = planned->Race->Duel;
    // A developer may have written down fewer rivals than he counts.
    data.StartPlace = std::min(planned->Race->PlayerStartPlace, data.CarCount);
    // In the sandbox its own switch replaces the track's.
    data.UseDynamicBalance =
        args.SandboxContext ? args.SandboxContext->UseDynamicBalance : args.Track->UseDynamicBalance;
    for (const RaceScenarioStep& step : planned->Race->Scenario->SimpleSteps)
        data.RacePlacesStats.push_back({step.TargetPlace, step.StartPercent});
    RacePauseBehaviour::SetTimeScale(1.0f);
    // The task stands for the race itself, so set-up doesn't wait for it. If it has already
    // finished, Result() rethrows a failure here, and RenderAsync fails instead of showing a race
    // that never began; otherwise Run watches over it.
    const Task<> start = race.StartRace(std::move(data));
    if (start.IsFinished()) start.Result();  // it could not even be set up
    Run(start);
    RenderRivalsInfo(isRivalsInfoShown);
}

// The same race as the hub has shown: nothing that it depends on has changed since.
Engine::Ready<CoreBehaviour::RaceResultPtr> CoreBehaviour::SimulateAsync() {
    const Shared<SandboxContext> sandbox = _lastContext->SandboxContext;
    Shared<Pilot> pilot =
        sandbox ? SandboxContextExtensions::AsPilot(*sandbox) : co_await _pilotService->CurrentAsync();
    // Applied to whichever pilot was chosen, the sandbox's or the player's own.
    if (_lastContext->UltraNitroEnabled) pilot = co_await _pilotService->ApplyUltraNitroAsync(pilot);
    Services::RaceOptions options;
    if (sandbox) {
        // The target place is passed on only if the sandbox says so; without that, the option
        // keeps its default and the simulation isn't told where the player should end.
        if (sandbox->OverrideTargetPlace) options.OptionalTargetPlace = sandbox->OptionalTargetPlace;
        options.OptionalPlayerStartPlace = sandbox->PlayerStartPlace;
        options.OptionalRivalsCount = sandbox->RivalsCount;
        options.OptionalDuel = sandbox->Duel;
        options.PoolStrategy = sandbox->PoolStrategy;
        options.SandboxRivals =
            SandboxContextExtensions::AsRivals(sandbox, *Context().Params().Current<ParamsWrapper>());
    }
    co_return co_await _raceService->SimulateAsync(
        Share(RaceBase{pilot, _lastContext->Car, _lastContext->Track, _lastContext->EventContext,
                       _lastContext->UltraNitroEnabled}),
        options);
}

Engine::Ready<bool> CoreBehaviour::IsFinalPlacingActiveAsync() {
    // The sandbox decides for itself, event races never have it, and for the rest the name of the
    // track's current pool decides.
    if (_lastContext->SandboxContext) co_return _lastContext->SandboxContext->FinalPlacingActive;
    if (_lastContext->EventEnabled()) co_return false;
    const Shared<TrackPool> pool = co_await _tracksService->CurrentPoolAsync(_lastContext->Track, nullptr);
    co_return pool->Id.find(FinalPlacingPool) != std::string::npos;
}

// --- the player's wishes

Task<> CoreBehaviour::OnPauseAction(PauseActionType action) {
    // Whatever was chosen, the tutorial's display ends first. Quit leaves without a result; the
    // other actions complete the race through the finish, and skipping the tutorial marks it
    // complete beforehand.
    _tutorialBehaviour->Dispose();
    if (action == PauseActionType::Quit) {
        // Stops the scene while the way home is prepared; the guard in LeaveAsync sets time
        // running again.
        Engine::Time::SetScale(0.0f);
        co_return co_await LeaveAsync(TabType::Hub, nullptr);
    }
    if (action == PauseActionType::SkipTutorial) co_await _tutorialService->CompleteAsync(TutorialStep::Complete);
    co_await _finish->CompleteAsync(std::nullopt);
}

Engine::Ready<> CoreBehaviour::OnEnableOpponentInfoClick() {
    // Flips the stored choice, which is false until first set, and saves it so that the next race
    // starts with it.
    const bool isShown = !co_await Context().Storage().GetAsync<bool>(RivalsInfoKey, false);
    co_await Context().Storage().SetAsync<bool>(RivalsInfoKey, isShown);
    RenderRivalsInfo(isShown);
}

void CoreBehaviour::RenderRivalsInfo(bool isShown) {
    // Details and nicknames exclude each other: showing one hides the other.
    _raceManager->SetRivalsInfoActive(isShown);
    _raceManager->SetRivalsNicknameActive(!isShown);
    _raceManager->SetPlayerNicknameActive(!isShown);
}

// --- the way home

void CoreBehaviour::Run(Task<> flow) {
    Engine::Start(RunAsync(std::move(flow)));
}

Task<> CoreBehaviour::RunAsync(Task<> flow) {
    // Waits without throwing, so the status can be examined; anything but a failure ends quietly
    // here.
    co_await flow.Settled();
    if (flow.Status() != Engine::TaskStatus::Failed) co_return;
    Engine::ReportUnhandled(flow.Failure());
    // The flow may have outlived this object, which then has nobody to take home. The saved result
    // goes along, so a failure after the finish doesn't discard it.
    if (IsAlive()) co_await LeaveAsync(TabType::Hub, _finish->SavedResult());
}

Task<> CoreBehaviour::OnRewardsClosed(Ui::RaceContinue way) {
    // Has to come before SavedResult is read below, so that the bonus is part of what goes home.
    if (way.AdWatched) _finish->AddBonus();
    co_await LeaveAsync(way.Tab, _finish->SavedResult());
}

// Once: several flows may come to it.
Task<> CoreBehaviour::LeaveAsync(TabType tab, RaceResultPtr result) {
    if (!_leaving.Begin()) co_return;
    // Runs on every exit from here, also when opening the scene throws, because Quit has set the
    // time scale to 0 and the next scene would stand still.
    const Engine::ScopeGuard left([] { RacePauseBehaviour::SetTimeScale(1.0f); });
    _finish->Cancel();
    _nitro->Silence();
    const Task<> closing = Context().Ui().CloseAsync();
    // A failure to close the screens is reported but doesn't keep the player from getting home.
    co_await closing.Settled();
    if (closing.Status() == Engine::TaskStatus::Failed) Engine::ReportUnhandled(closing.Failure());
    co_await Context().Scenes().OpenAsync<Services::MainLoader>(Share(MainContext{tab, std::move(result)}));
}

}
