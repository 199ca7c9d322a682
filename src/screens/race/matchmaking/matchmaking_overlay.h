#pragma once

#include "base/overlay.h"
#include "engine/ui/canvas.h"
#include "model/screens.h"
#include "screens/race/matchmaking/base_team_cell_behaviour.h"
#include "screens/race/preview/track_info_view.h"

namespace Tavren::Services {
struct IEventsService;
}

namespace Tavren::Ui {

class MatchmakingCellBehaviour final : public BaseTeamCellBehaviour {
public:
    void Render(Models::Shared<Models::RaceSubject> subject) override;
    Engine::Task<> DoFade(float duration);  // away

private:
    Engine::Task<> RenderTitleAsync(Models::Shared<Models::Car> car);

    FIELD(Engine::CanvasGroup, _canvasGroup);
    FIELD(Engine::Text, _totalCupsText);
    FIELD(Engine::Text, _carTitleText);
};

// Rivals join one after another; then it closes by itself.
class MatchmakingOverlay final : public Services::BaseOverlay<Models::MatchmakingContext> {
public:
    static constexpr int CellDelayMin = 100;  // milliseconds between two of them
    static constexpr int CellDelayMax = 500;
    static constexpr int MaxRenderCount = 6;  // the last one that there is room for; the others push the first ones out
    static constexpr float CellHeight = 220.0f;
    static constexpr float FadeDuration = 0.25f;  // seconds

    Engine::Task<> RenderAsync(Models::Shared<Models::MatchmakingContext> args) override;

private:
    Engine::Task<> AnimateSubjects(Models::List<Models::RaceSubject> subjects);

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _subTitleText);
    FIELD(Engine::Text, _playersNumberText);
    FIELD(TrackInfoView, _trackInfoView);
    FIELD(Engine::SceneObject, _cellsParent);
    TEMPLATE_FIELD(MatchmakingCellBehaviour, _cellTemplate);
    INJECT(Services::IEventsService, _eventsService);

    std::vector<Engine::Ref<MatchmakingCellBehaviour>> _cells;
};

}
