#include "screens/research/research_rank_view.h"

namespace Tavren::Ui {

BEHAVIOUR(ResearchRankView)

using namespace Models;

void ResearchRankView::Render(Shared<Rank> rank, int cupsBefore, float posY) {
    SetResearchable(rank);
    _cupsBefore = cupsBefore;
    _nextObject->SetActive(false);
    Engine::Start(RenderAsync(std::move(rank), posY));
}

Engine::Task<> ResearchRankView::RenderAsync(Shared<Rank> rank, float posY) {
    PlaceAt(posY, ResearchRoad::ItemsHeight(*rank));
    _itemsClick.Clear();
    co_await RenderProgressAsync(*_progressService, *_assetsService);
    _itemsView->Render(rank);
    co_await RenderNextAsync();
    const int reached = (co_await _progressService->MaxResearchDetailsAsync())->RankCups;
    if (rank->Cups <= reached || rank->RenderType == RankRenderType::Track) co_return;
    _itemsClick = _itemsView->ClickListener().Subscribe(*this, [this, posY](Engine::Vector2 place) {
        _onClickSubject.Emit({RankHintOffsetX, place.Y + posY + RankHintOffsetY});
    });
}

Engine::Task<> ResearchRankView::RenderNextAsync() {
    const int cups = (co_await _progressService->MaxResearchDetailsAsync())->CurrentCups;
    _nextObject->SetActive(_cupsBefore <= cups && cups < Researchable()->Cups);
}

}
