#pragma once

#include <map>

#include "base/overlay.h"
#include "engine/motion/timeline_player.h"
#include "engine/ui/control.h"
#include "model/race.h"
#include "model/screens.h"
#include "screens/developer/develop_results_behaviour.h"
#include "screens/parts/race_reward_places_behaviour.h"
#include "screens/race/results/race_result_cell_behaviour.h"

namespace Tavren::Services {
struct IAudioTrackService;
struct IDeveloperService;
struct IEventsService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// The table after a race. Cars that are still on the road join it when they arrive; a tap closes it at any time.
class RaceResultOverlay final : public Services::BaseOverlay<Models::RaceResultContext> {
public:
    static constexpr int MaxResultCount = 6;         // rows; a player behind them has one below the list
    static constexpr double PerCellDelay = 0.1;      // seconds after each row
    static constexpr double PerLastCellDelay = 0.5;  // before the player's own one

    Engine::Task<> RenderAsync(Models::Shared<Models::RaceResultContext> args) override;
    void Dispose() override { StopWaiting(); }

private:
    void OnInjectComplete() override;
    void CarArrived(const Models::CarRenderResultContext& report);
    Engine::Task<> AnimateResults();
    Engine::Task<> RevealCell(RaceResultCellBehaviour& cell, int index);
    void RenderCell(RaceResultCellBehaviour& cell, int index);
    std::string GetTimeText(float seconds) const;
    Engine::Task<> OnActionClick();
    void StopWaiting();

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _subTitleText);
    FIELD(Engine::TimelinePlayer, _intro);
    FIELD(RaceRewardPlacesBehaviour, _placesView);
    FIELD(DevelopResultsBehaviour, _raceInfo);
    FIELD(RaceResultCellBehaviour, _lastPlaceView);
    FIELD(Engine::Button, _actionButton);
    FIELD(Engine::SceneObject, _tapLayout);
    FIELD(Engine::SceneObject, _cellsParent);
    TEMPLATE_FIELD(RaceResultCellBehaviour, _cellTemplate);
    INJECT(Services::IVirtualTimeService, _timeService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::IDeveloperService, _developerService);
    INJECT(Services::IEventsService, _eventsService);

    Models::Shared<Models::RaceResultContext> _context;
    std::map<int, Models::CarRenderResultContext> _arrivedCars;  // by place, from 0
    std::map<int, RaceResultCellBehaviour*> _shownCells;
    Engine::CancellationSource _closing;
    Engine::Completion<> _nextArrival;
};

}
