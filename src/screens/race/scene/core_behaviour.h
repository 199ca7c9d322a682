/*
 * Declares the entry behaviour of the race scene, which receives the race's context in
 * RenderAsync. Its fields tie it to the race engine's manager and to the sibling behaviours for
 * panels, buffs, lessons, nitro, pause and finish, while the services come by injection. Flows
 * that take time are coroutines, so their arguments have to outlive the call that starts them.
 */
#pragma once

#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "framework/inject_context_behaviour.h"
#include "framework/scenes_service.h"
#include "model/race.h"
#include "race_engine/driving/race_manager.h"
#include "screens/race/scene/buff_view_behaviour.h"
#include "screens/race/scene/core_tutorial_behaviour.h"
#include "screens/race/scene/core_ui_behaviour.h"
#include "screens/race/scene/player_nitro_behaviour.h"
#include "screens/race/scene/race_finish_behaviour.h"
#include "screens/race/scene/race_pause_behaviour.h"

namespace Tavren::Services {
struct IRaceService;
struct ITracksService;
struct ITutorialService;
}

namespace Tavren::Scenes {

// Drives the race scene: works the race out, hands it to the race engine, and brings the player home at its end.
// Whatever fails, he comes back to the hub.
class CoreBehaviour final : public Lumo::InjectContextBehaviour, public Lumo::ISceneEntryOf<Models::CoreContext> {
public:
    static constexpr const char* RivalsInfoKey = "render-rivals-info";

    CoreBehaviour();
    // Has its body outside the header, so that whoever includes this needn't know the full types
    // of the services declared above.
    ~CoreBehaviour() override;

    // Takes the context by value: the coroutine's frame holds a share of it, which keeps it alive
    // across suspensions even if the caller drops his own.
    Engine::Task<> RenderAsync(Models::Shared<Models::CoreContext> args) override;

private:
    using RaceResultPtr = Models::Shared<Models::RaceResult>;

    void OnInjectComplete() override;
    Engine::Ready<> SetUpRaceAsync();
    Engine::Ready<RaceResultPtr> SimulateAsync();
    Engine::Ready<bool> IsFinalPlacingActiveAsync();
    Engine::Ready<> OnEnableOpponentInfoClick();
    void RenderRivalsInfo(bool isShown);
    Engine::Task<> OnPauseAction(Ui::PauseActionType action);
    Engine::Task<> OnRewardsClosed(Ui::RaceContinue way);

    // Goes on without anybody waiting; a failure ends the race.
    void Run(Engine::Task<> flow);
    // The flow lies in this coroutine's frame by value. A reference would dangle once Run had
    // returned with the flow still suspended.
    Engine::Task<> RunAsync(Engine::Task<> flow);
    Engine::Task<> LeaveAsync(Models::TabType tab, RaceResultPtr result);

    FIELD(Engine::Button, _pauseButton);
    FIELD(Engine::Button, _opponentInfoButton);
    FIELD(Ui::CoreUiBehaviour, _uiBehaviour);
    FIELD(Tumble::Race_Manager, _raceManager);
    FIELD(Ui::BuffViewBehaviour, _buffViewBehaviour);
    FIELD(CoreTutorialBehaviour, _tutorialBehaviour);
    FIELD(PlayerNitroBehaviour, _nitro);
    FIELD(RacePauseBehaviour, _pause);
    FIELD(RaceFinishBehaviour, _finish);
    INJECT(Services::IRaceService, _raceService);
    INJECT(Services::ITracksService, _tracksService);
    INJECT(Services::ITutorialService, _tutorialService);
    INJECT(Services::IPilotService, _pilotService);

    Models::Shared<Models::CoreContext> _lastContext;
    Engine::Once _leaving;
};

}
