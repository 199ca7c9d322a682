/*
 * Runs a race scene from set-up to the way back to the hub. RenderAsync takes the context;
 * SetUpRaceAsync simulates the result first and then gives the race manager the subjects, places
 * and scenario to play out. Input handlers change nitro, pausing and the rivals' labels meanwhile.
 * Flows started from events go through Run, which reports a failure and leads to LeaveAsync. Flags
 * shared by the flows, such as _results and _leaving, keep a late pause or a second departure from
 * cutting in, and the time scale goes back to 1 on the way out.
 */
#include "race/core_behaviour.h"

#include "analytics/haptic_clips.h"
#include "base/audio_track_service.h"
#include "base/scene_loaders.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "events/events_service.h"
#include "framework/environment_service.h"
#include "framework/localization_service.h"
#include "framework/params_service.h"
#include "framework/storage_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "garage/car_assets_service.h"
#include "garage/car_service.h"
#include "garage/pilot_service.h"
#include "model/car.h"
#include "model/hub.h"
#include "model/params.h"
#include "model/properties.h"
#include "model/sandbox.h"
#include "model/track.h"
#include "model/tutorial.h"
#include "model/values.h"
#include "progress/progress_service.h"
#include "race/race_service.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/driving/cards_service.h"
#include "race_engine/object_pool_service.h"
#include "tracks/road_builder_service.h"
#include "tracks/track_assets_service.h"
#include "tracks/tracks_service.h"
#include "tutorial/tutorial_service.h"

namespace Tavren::Scenes {

BEHAVIOUR(CoreBehaviour)

using namespace Models;
using Engine::Task;
using Services::AudioTrackType;
using Ui::PauseActionType;

namespace {
constexpr float NitroStartVolume = 0.2f;
constexpr float NitroLoopVolume = 0.2f;
constexpr float NitroStopVolume = 0.4f;
constexpr double NitroLoopStart = 0.1;  // seconds after the press
constexpr float NitroTipSpeed = 30.0f;  // sideways, from which on nitro is wasted
constexpr std::string_view FinalPlacingPool = "greenValleyDay";
}

CoreBehaviour::CoreBehaviour() = default;
CoreBehaviour::~CoreBehaviour() = default;

void CoreBehaviour::OnInjectComplete() {
    _pauseButton->ClickListener().Subscribe(*this, [this] { Run(OnPauseButtonClick()); });
    _opponentInfoButton->ClickListener().Subscribe(*this, &CoreBehaviour::OnEnableOpponentInfoClick);
    // Also in the middle of a lesson, where a developer may want to skip it.
    Engine::Input::KeyListener().Subscribe(*this, [this](Engine::Key key) {
        // Clicks the button instead of calling the handler, so the key takes the same path as a
        // finger.
        if (key == Engine::Key::Escape && _pauseButton->IsUsable()) _pauseButton->Click();
    });
    _uiBehaviour->NitroButton().ValueProperty().Subscribe(*this, &CoreBehaviour::OnNitroValueChanged);
    _uiBehaviour->NitroButton().PressedListener().Subscribe(*this, &CoreBehaviour::OnNitroStateChanged);
    _uiBehaviour->UnsafeUser = Context().User().Latest();

    Tumble::Race_Manager& race = *_raceManager;
    Ui::BuffViewBehaviour& buff = *_buffViewBehaviour;
    race.CarFinishedListener().Subscribe(*this,
                                         [this](const CarRenderResultContext& finish) { Run(OnCarFinished(finish)); });
    race.BuffUpdatedArrowsListener().Subscribe(buff, &Ui::BuffViewBehaviour::UpdateArrowsSprite);
    race.BuffUseCountChangedListener().Subscribe(buff, &Ui::BuffViewBehaviour::UpdateBuffCount);
    race.BuffProgressChangedListener().Subscribe(buff, &Ui::BuffViewBehaviour::UpdateBarValue);
    race.BuffBarActiveListener().Subscribe(buff, &Ui::BuffViewBehaviour::SetBarActive);

    // Plain addresses that own nothing. They have to be set before SetUpRaceAsync calls StartRace,
    // and the services must outlive the race.
    race.UnsafeContext = &Context();
    race.UnsafeCarAssetsService = &*_carAssetsService;
    race.UnsafeTrackAssetsService = &*_trackAssetsService;
    race.UnsafeObjectPoolService = &*_objectPoolService;
    race.UnsafeCardsService = &*_cardsService;
    race.UnsafeAudioTrackService = &*_audioTrackService;
    race.UnsafeParamsService = &Context().Params();
    race.UnsafeCarService = &*_carService;
    race.DefaultRoadBuilderService = &*_roadBuilderService;
    race.DefaultLoggerService = &Context().Logger();
    // Unscaled, so the ticks keep coming while the time scale is 0; OnNitroLoopInterval ignores
    // those without active nitro.
    Engine::Every(NitroLoopDelay, [this] { OnNitroLoopInterval(); }, false, Engine::TimerClock::Unscaled).Until(*this);
}

int CoreBehaviour::RaceIndex() const {
    const Shared<Models::RaceIndex> index = Context().User().Latest()->Properties<Properties>()->RaceIndex;
    return index ? index->Base : 0;
}

// --- the start

Task<> CoreBehaviour::RenderAsync(Shared<CoreContext> args) {
    // The last one that is injected.
    if (!_progressService) throw Engine::InvalidOperationException("The race scene has no services.");
    _lastContext = args;
    try {
        co_await SetUpRaceAsync();
    } catch (...) {
        // The scene service brings the player home.
        SetTimeScale(1.0f);
        throw;
    }
}

Task<> CoreBehaviour::SetUpRaceAsync() {
    const CoreContext& args = *_lastContext;
    const bool isRivalsInfoShown = co_await Context().Storage().GetAsync<bool>(RivalsInfoKey, false);
    const int firstPause = Context().Params().Current<ParamsWrapper>()->Values->Default->AfterRacePauseRaceIndex;
    // With a first index of 3 the button is hidden in races 0 to 2, except in the Develop
    // environment.
    _pauseButton->Object().SetActive(RaceIndex() >= firstPause ||
                                     Context().Environment().Type() == Lumo::EnvironmentType::Develop);
    _uiBehaviour->RenderNitro(args.UltraNitroEnabled);
    _baseResult = co_await SimulateAsync();
    _finishedCars = std::make_shared<Services::FinishReports>(_baseResult->Subjects);

    _buffViewBehaviour->UnsafeCoreContext = _lastContext;
    _buffViewBehaviour->Render();
    _buffViewBehaviour->Object().SetActive(false);

    Tumble::Race_Manager& race = *_raceManager;
    race.UnsafeCoreContext = _lastContext;
    race.UnsafeTrack = args.Track;
    race.FinalPlacingActive = co_await IsFinalPlacingActiveAsync();
    // Emptied first, so the check after the loop can't be satisfied by the player of an earlier
    // race, and rivals don't pile up.
    race.UnsafePlayerSubject = nullptr;
    race.UnsafeRivalSubjects.clear();
    // The first subject that isn't a rival is taken as the player; further ones are passed over.
    for (const Shared<RaceSubject>& subject : _baseResult->Subjects) {
        if (subject->Type == RaceSubjectType::Rival)
            race.UnsafeRivalSubjects.push_back(subject);
        else if (!race.UnsafePlayerSubject)
            race.UnsafePlayerSubject = subject;
    }
    if (!race.UnsafePlayerSubject) throw Engine::InvalidOperationException("The player isn't in the race.");

    Tumble::RaceData data;
    data.Track = args.Track;
    data.CarCount = int(_baseResult->Subjects.size());
    data.Duel = _baseResult->Race->Duel;
    // A developer may have written down fewer rivals than he counts.
    data.StartPlace = std::min(_baseResult->Race->PlayerStartPlace, data.CarCount);
    data.UseDynamicBalance =
        args.SandboxContext ? args.SandboxContext->UseDynamicBalance : args.Track->UseDynamicBalance;
    for (const RaceScenarioStep& step : _baseResult->Race->Scenario->SimpleSteps)
        data.RacePlacesStats.push_back({step.TargetPlace, step.StartPercent});
    SetTimeScale(1.0f);
    const Task<> start = race.StartRace(std::move(data));
    // A task that is finished already may have failed: Result throws its error here, so it reaches
    // RenderAsync and its caller. A later failure is caught by Run, which takes the player to the
    // hub.
    if (start.IsFinished()) start.Result();  // it could not even be set up
    Run(start);
    RenderRivalsInfo(isRivalsInfoShown);
}

// The same race as the hub has shown: nothing that it depends on has changed since.
Task<CoreBehaviour::RaceResultPtr> CoreBehaviour::SimulateAsync() {
    const Shared<SandboxContext> sandbox = _lastContext->SandboxContext;
    Shared<Pilot> pilot =
        sandbox ? SandboxContextExtensions::AsPilot(*sandbox) : co_await _pilotService->CurrentAsync();
    // Comes after the choice of pilot, so that it applies to a sandbox pilot as well.
    if (_lastContext->UltraNitroEnabled) pilot = co_await _pilotService->ApplyUltraNitroAsync(pilot);
    Services::RaceOptions options;
    if (sandbox) {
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

Task<bool> CoreBehaviour::IsFinalPlacingActiveAsync() {
    if (_lastContext->SandboxContext) co_return _lastContext->SandboxContext->FinalPlacingActive;
    if (_lastContext->EventEnabled()) co_return false;
    const Shared<TrackPool> pool = co_await _tracksService->CurrentPoolAsync(_lastContext->Track, nullptr);
    // Matches a part of the id, so a longer id that contains the name counts too.
    co_return pool->Id.find(FinalPlacingPool) != std::string::npos;
}

// --- the player's wishes

void CoreBehaviour::SetTimeScale(float scale) {
    // The physics step shrinks along with the scale: at 0.5 game time runs half as fast in steps
    // half as long, so the number of steps in a real second stays the same. For a standstill the
    // pause code sets the scale alone, as a scale of 0 here would make the step 0 too.
    Engine::Time::SetScale(scale);
    Engine::Time::SetPhysicsStep(scale * FixedTimeStep);
}

void CoreBehaviour::OnFocus(bool hasFocus) {
    TurnAway(!hasFocus);
}

void CoreBehaviour::OnPause(bool isPaused) {
    TurnAway(isPaused);
}

void CoreBehaviour::OnDestroy() {
    // The hold belongs to the engine's clock, not to this scene; left on, it would outlast the
    // race.
    Engine::Time::SetHeld(false);
}

// Nobody drives behind another window. Where the race can't be paused now, it stands still until the player is back.
void CoreBehaviour::TurnAway(bool isAway) {
    // Coming back always lifts the hold, but a race paused by the click stays still, as its scale
    // remains 0 until the player chooses on the overlay.
    if (isAway && _pauseButton->IsWithinReach())
        _pauseButton->Click();
    else
        Engine::Time::SetHeld(isAway);
}

Task<> CoreBehaviour::OnPauseButtonClick() {
    if (_pauseOverlay || _results.HasBegun()) co_return;
    // _pauseOverlay is set once the overlay has opened. Until then it is this turn that keeps a
    // second click out.
    const auto turn = _pausing.Take();
    if (!turn) co_return;
    _coreAudio->SetEnabled(false);
    // This frame is still drawn as a moving one. The player may even reach the finish in it.
    const Engine::Subscription standing = Engine::After(0.0, [this] {
                                              if (!_results.HasBegun()) Engine::Time::SetScale(0.0f);
                                          }).Until(*this);
    const Engine::Ref<Ui::RacePauseOverlay> overlay = co_await Context().Ui().OpenOverlayAsync<Ui::RacePauseOverlay>();
    _pauseOverlay = overlay;
    overlay->ActionListener().Subscribe(*this, [this, standing](PauseActionType action) {
        // A quick choice can come before the delayed stop has run. Left in place, that would set
        // the scale to 0 after the race was continued.
        standing.Dispose();
        Run(OnPauseOverlayAction(action));
    });
}

Task<> CoreBehaviour::OnPauseOverlayAction(PauseActionType actionType) {
    SetTimeScale(1.0f);
    // The race may have ended behind the pause screen.
    if (_results.HasBegun()) co_return;
    if (actionType != PauseActionType::Continue) _tutorialBehaviour->Dispose();
    switch (actionType) {
        case PauseActionType::Continue:
            _coreAudio->SetEnabled(true);
            co_return;
        case PauseActionType::Quit:
            // From here on OnPauseButtonClick and a late overlay action return early. The scale of
            // 0 set below lasts until LeaveAsync has opened the hub and its guard restores 1.
            _results.Begin();
            if (_resultsSource) _resultsSource->Cancel();
            Engine::Time::SetScale(0.0f);
            co_await LeaveAsync(TabType::Hub, nullptr);
            co_return;
        case PauseActionType::SkipTutorial:
            // Skipping sets the tutorial step to Complete first and then ends the race by the same
            // path as Complete.
            co_await _tutorialService->CompleteAsync(TutorialStep::Complete);
            [[fallthrough]];
        case PauseActionType::Complete:
            co_await OnRaceComplete(std::nullopt);
            co_return;
    }
    throw Engine::ArgumentOutOfRangeException("actionType", Engine::EnumText(actionType));
}

Task<> CoreBehaviour::OnEnableOpponentInfoClick() {
    // With nothing stored the default is false, so the first click shows the info. It is stored
    // before it is rendered, so a failed write leaves the screen as it was.
    const bool isShown = !co_await Context().Storage().GetAsync<bool>(RivalsInfoKey, false);
    co_await Context().Storage().SetAsync<bool>(RivalsInfoKey, isShown);
    RenderRivalsInfo(isShown);
}

void CoreBehaviour::RenderRivalsInfo(bool isShown) {
    _raceManager->SetRivalsInfoActive(isShown);
    _raceManager->SetRivalsNicknameActive(!isShown);
    _raceManager->SetPlayerNicknameActive(!isShown);
}

void CoreBehaviour::OnNitroStateChanged(bool isActive) {
    // A press before the manager is initialised is dropped entirely and doesn't count as nitro
    // used.
    if (!_raceManager->Initialzed()) return;
    _isNitroActive = isActive;
    // Stays true after the first press, unlike _isNitroActive, which follows the button.
    _hasNitro = _hasNitro || isActive;
    _uiBehaviour->RenderNitroPress(isActive);
    if (isActive) {
        _lastNitroStart = Engine::Time::Game();
        _raceManager->StartPlayerNitro(_lastContext->UltraNitroEnabled);
        _audioTrackService->Play(AudioTrackType::NitroStart, NitroStartVolume);
        const auto loop = [this] { _audioTrackService->Loop(AudioTrackType::NitroLoop, NitroLoopVolume); };
        // Kept so that a release can clear it: a tap shorter than 0.1 s never starts the loop.
        _nitroLoop = Engine::After(NitroLoopStart, loop, Engine::TimerClock::Unscaled).Until(*this);
    } else {
        // Adds up over several presses: 1.5 s and 2 s make 3.5.
        _useNitroTime += float(Engine::Time::Game() - _lastNitroStart);
        _raceManager->StopPlayerNitro();
        _nitroLoop.Clear();
        _audioTrackService->Stop(AudioTrackType::NitroStart);
        _audioTrackService->Stop(AudioTrackType::NitroLoop);
        _audioTrackService->Play(AudioTrackType::NitroStop, NitroStopVolume);
    }
}

void CoreBehaviour::OnNitroValueChanged(float value) {
    const Tumble::CarMainScript* car = _isNitroActive ? _raceManager->GetPlayerCar() : nullptr;
    // The sign tells the side, so -35 and 35 both bring the tip, while exactly 30 doesn't. Without
    // active nitro the car isn't looked up.
    if (car && std::fabs(car->CarController->LocalVelocityOpposite().X) > NitroTipSpeed)
        _uiBehaviour->RenderNitroTip(Context().Localization().GetString("race_nitro_turn"), NitroTipDuration);
    _uiBehaviour->SetNitro(value);
}

void CoreBehaviour::OnNitroLoopInterval() {
    if (_isNitroActive) Context().Haptic().Accumulate(Services::NitroActiveClip());
}

// --- the way home

void CoreBehaviour::Run(Task<> flow) {
    Engine::Start(RunAsync(std::move(flow)));
}

Task<> CoreBehaviour::RunAsync(Task<> flow) {
    // Settled waits for the end without throwing, so the status can be examined. A cancelled flow
    // isn't Failed and ends quietly here.
    co_await flow.Settled();
    if (flow.Status() != Engine::TaskStatus::Failed) co_return;
    Engine::ReportUnhandled(flow.Failure());
    // The scene may be gone by now, and then there is nothing to leave. The result goes along when
    // it has been saved; otherwise the hub gets none.
    if (IsAlive()) co_await LeaveAsync(TabType::Hub, _isSaved ? _baseResult : nullptr);
}

// Once: several flows may come to it.
Task<> CoreBehaviour::LeaveAsync(TabType tab, RaceResultPtr result) {
    // Begin succeeds for the first flow; later ones return without disturbing the scene change
    // under way.
    if (!_leaving.Begin()) co_return;
    // Runs on each way out from here, a failed scene change included, and not before the hub's
    // loading has ended; until then a race that was quit stays still.
    const Engine::ScopeGuard left([this] { SetTimeScale(1.0f); });
    // It would go on in the hub.
    _nitroLoop.Clear();
    _audioTrackService->Stop(AudioTrackType::NitroLoop);
    const Task<> closing = Context().Ui().CloseAsync();
    // A window that fails to close is reported but doesn't keep the player from the hub.
    co_await closing.Settled();
    if (closing.Status() == Engine::TaskStatus::Failed) Engine::ReportUnhandled(closing.Failure());
    co_await Context().Scenes().OpenAsync<Services::MainLoader>(Share(MainContext{tab, std::move(result)}));
}

}
