#pragma once

#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "framework/inject_context_behaviour.h"
#include "framework/scenes_service.h"
#include "model/race.h"
#include "race/finish_reports.h"
#include "race/screens/buff_view_behaviour.h"
#include "race/screens/core_ui_behaviour.h"
#include "race/screens/race_pause_overlay.h"
#include "race_engine/driving/race_manager.h"
#include "race_screens/results/race_rewards_overlay.h"
#include "tutorial/core_tutorial_behaviour.h"

namespace Tavren::Services {
struct IAudioTrackService;
struct ICoreAudioService;
struct IEventsService;
struct IProgressService;
struct IRaceService;
struct ITracksService;
struct ITutorialService;
}

namespace Tavren::Scenes {

// Drives the race scene: works the race out, hands it to the race engine, listens to the player, and brings the finish
// home. Whatever fails, the player comes back to the hub.
class CoreBehaviour final : public Lumo::InjectContextBehaviour, public Lumo::ISceneEntryOf<Models::CoreContext> {
public:
    static constexpr float NitroTipDuration = 2.0f;              // seconds
    static constexpr float FixedTimeStep = 0.02f;                // of the physics, at time scale 1
    static constexpr double RaceResultDelaySecondsIfLast = 3.0;  // for a player who is the last one on the road
    static constexpr double NitroLoopDelay = 0.064;              // between two vibrations
    static constexpr const char* RivalsInfoKey = "render-rivals-info";

    CoreBehaviour();
    ~CoreBehaviour() override;

    Engine::Task<> RenderAsync(Models::Shared<Models::CoreContext> args) override;

private:
    using RaceResultPtr = Models::Shared<Models::RaceResult>;

    void OnInjectComplete() override;
    void OnFocus(bool hasFocus) override;
    void OnPause(bool isPaused) override;
    void OnDestroy() override;
    Engine::Task<> SetUpRaceAsync();
    Engine::Task<RaceResultPtr> SimulateAsync();
    Engine::Task<bool> IsFinalPlacingActiveAsync();
    int RaceIndex() const;  // the player's ordinary races so far
    void RenderRivalsInfo(bool isShown);

    // --- the player's wishes
    void TurnAway(bool isAway);
    Engine::Task<> OnPauseButtonClick();
    Engine::Task<> OnPauseOverlayAction(Ui::PauseActionType actionType);
    Engine::Task<> OnEnableOpponentInfoClick();
    void OnNitroStateChanged(bool isActive);
    void OnNitroValueChanged(float value);
    void OnNitroLoopInterval();
    void SetTimeScale(float scale);

    // --- the finish
    Engine::Task<> OnCarFinished(Models::CarRenderResultContext data);
    Engine::Task<> WaitForPlayerAsync();
    // The place that the player has seen, from 1; none for a race that was ended from the pause screen.
    Engine::Task<> OnRaceComplete(std::optional<int> renderedPlayerPlace);
    Engine::Task<RaceResultPtr> RefreshResult(std::optional<int> renderedPlayerPlace);
    Engine::Task<> FinishRace(std::optional<int> renderedPlayerPlace);
    Engine::Task<> FinishEventRace();
    Engine::Task<> ShowTableAsync();
    Engine::Task<> OnRaceResultOverlayClosed();
    template <class TOverlay>
    Engine::Task<> OpenRewardsAsync();
    Engine::Task<> OnRaceRewardsOverlayClosed(Ui::RaceContinue way);
    void StopRace();

    // Goes on without anybody waiting; a failure ends the race.
    void Run(Engine::Task<> flow);
    Engine::Task<> RunAsync(Engine::Task<> flow);
    Engine::Task<> LeaveAsync(Models::TabType tab, RaceResultPtr result);

    FIELD(Engine::Button, _pauseButton);
    FIELD(Engine::Button, _opponentInfoButton);
    FIELD(Ui::CoreUiBehaviour, _uiBehaviour);
    FIELD(Tumble::Race_Manager, _raceManager);
    FIELD(Ui::BuffViewBehaviour, _buffViewBehaviour);
    FIELD(CoreTutorialBehaviour, _tutorialBehaviour);
    INJECT(Services::IRaceService, _raceService);
    INJECT(Services::ITracksService, _tracksService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::ITutorialService, _tutorialService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::ICarAssetsService, _carAssetsService);
    INJECT(Services::ITrackAssetsService, _trackAssetsService);
    INJECT(Services::IObjectPoolService, _objectPoolService);
    INJECT(Services::ICoreAudioService, _coreAudio);
    INJECT(Services::ICardsService, _cardsService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IRoadBuilderService, _roadBuilderService);
    INJECT(Services::IProgressService, _progressService);

    Models::Shared<Models::CoreContext> _lastContext;
    RaceResultPtr _baseResult;
    std::shared_ptr<Services::FinishReports> _finishedCars;
    Engine::Subject<Models::CarRenderResultContext> _onFinishReportSubject;  // for the table
    Engine::Once _results;                                                   // the results have begun
    bool _isSaved = false;                                                   // the player has what the race paid
    Engine::Once _leaving;
    std::optional<Engine::CancellationSource> _resultsSource;  // while a last player is waited for
    Engine::Handle<Ui::RacePauseOverlay> _pauseOverlay;
    Engine::Latch _pausing;

    bool _isNitroActive = false;
    bool _hasNitro = false;  // was used in this race
    float _useNitroTime = 0.0f;
    double _lastNitroStart = 0.0;
    Engine::SubscriptionSlot _nitroLoop;  // until it is heard
};

}
