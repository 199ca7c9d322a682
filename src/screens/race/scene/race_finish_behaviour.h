#pragma once

#include "engine/core/latch.h"
#include "framework/inject_context_behaviour.h"
#include "model/race.h"
#include "screens/parts/race_rewards_overlay.h"
#include "screens/race/scene/finish_reports.h"
#include "screens/race/scene/player_nitro_behaviour.h"
#include "screens/race/scene/race_pause_behaviour.h"

namespace Tavren::Services {
struct IEventsService;
struct IProgressService;
struct IRaceService;
struct ITracksService;
}

namespace Tavren::Scenes {

// From the first car that crosses the line to the player's last tap on what the race has brought.
class RaceFinishBehaviour final : public Lumo::InjectContextBehaviour {
public:
    using RaceResultPtr = Models::Shared<Models::RaceResult>;
    static constexpr double RaceResultDelaySecondsIfLast = 3.0;  // for a player who is the last one on the road

    RaceFinishBehaviour();
    ~RaceFinishBehaviour() override;

    // Before the race, with what it was planned to be.
    void Begin(Models::Shared<Models::CoreContext> context, RaceResultPtr planned);
    Engine::Task<> OnCarFinished(Models::CarRenderResultContext data);
    // The place that the player has seen, from 1; none for a race that was ended from the pause screen.
    Engine::Task<> CompleteAsync(std::optional<int> renderedPlayerPlace);
    // The player leaves: no more results.
    void Cancel();

    Engine::Stream<Ui::RaceContinue>& ContinueListener() { return _onContinueSubject; }
    void AddBonus();  // for the advertisement that the player has watched
    // Null until the player has what the race paid.
    RaceResultPtr SavedResult() const { return _isSaved ? _result : nullptr; }

private:
    Engine::Task<> WaitForPlayerAsync();
    Engine::Ready<RaceResultPtr> RefreshResult(std::optional<int> renderedPlayerPlace);
    Engine::Task<> FinishRace(std::optional<int> renderedPlayerPlace);
    Engine::Ready<> FinishEventRace();
    Engine::Task<> ShowTableAsync();
    Engine::Task<> OpenRewardsAsync();
    template <class TOverlay>
    Engine::Task<> OpenAsync();

    FIELD(Ui::CoreUiBehaviour, _uiBehaviour);
    FIELD(Tumble::Race_Manager, _raceManager);
    FIELD(PlayerNitroBehaviour, _nitro);
    FIELD(RacePauseBehaviour, _pause);
    INJECT(Services::IRaceService, _raceService);
    INJECT(Services::ITracksService, _tracksService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IProgressService, _progressService);

    Models::Shared<Models::CoreContext> _context;
    RaceResultPtr _result;
    std::shared_ptr<Services::FinishReports> _finishedCars;
    Engine::Subject<Models::CarRenderResultContext> _onFinishReportSubject;  // for the table
    Engine::Subject<Ui::RaceContinue> _onContinueSubject;
    std::optional<Engine::CancellationSource> _waiting;  // for a last player
    Engine::Once _results;                               // they have begun
    bool _isSaved = false;
    bool _isCanceled = false;
};

}
