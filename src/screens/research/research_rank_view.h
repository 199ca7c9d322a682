#pragma once

#include "screens/research/research_cell_view.h"
#include "screens/research/research_item_view.h"

namespace Tavren::Ui {

// A stop of the road, with all that it gives.
class ResearchRankView final : public ResearchCellView {
public:
    static constexpr float RankHintOffsetX = 50.0f;
    static constexpr float RankHintOffsetY = 150.0f;

    // The one before says when this one is the next.
    void Render(Models::Shared<Models::Rank> rank, int cupsBefore, float posY);
    Engine::Task<> RenderNextAsync();
    void RenderItems(Models::Shared<Models::Rank> rank) { _itemsView->Render(std::move(rank)); }
    // Where to put a hint, after a tap on something that the player has never got as far as.
    Engine::Stream<Engine::Vector2>& ClickListener() { return _onClickSubject; }

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::Rank> rank, float posY);

    FIELD(ResearchItemsView, _itemsView);
    FIELD(Engine::SceneObject, _nextObject);  // what the player drives for now
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IProgressService, _progressService);
    Engine::SubscriptionSlot _itemsClick;
    Engine::Subject<Engine::Vector2> _onClickSubject;
    int _cupsBefore = 0;
};

}
