#pragma once

#include "screens/research/research_cell_view.h"
#include "screens/research/research_item_view.h"
#include "screens/research/research_league_panels.h"

namespace Tavren::Ui {

// Where a league begins.
class ResearchLeagueView final : public ResearchCellView {
public:
    void Render(Models::Shared<Models::League> league, float posY);
    void RenderInnerRank(
        Models::Shared<Models::Rank> rank);  // what the stop gives that stands at the same cups, or null

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::League> league, float posY);

    FIELD(Engine::Image, _leagueIconImage);
    FIELD(Engine::Image, _subLeagueImage);  // marks the higher levels
    FIELD(Engine::SceneObject, _valueRoot);
    FIELD(Engine::SceneObject, _sliderRoot);
    FIELD(Engine::SceneObject, _firstRoot);  // the start of the road
    FIELD(ResearchItemsView, _itemsView);
    FIELD(ResearchLeagueInfoView, _infoView);
    FIELD(ResearchLeagueUnlockView, _unlockView);
    FIELD(Engine::SceneObject, _lastView);  // no league is higher
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IProgressService, _progressService);
};

}
