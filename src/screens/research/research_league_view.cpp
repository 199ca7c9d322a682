#include "screens/research/research_league_view.h"

#include <algorithm>

namespace Tavren::Ui {

BEHAVIOUR(ResearchLeagueView)

using namespace Models;

void ResearchLeagueView::Render(Shared<League> league, float posY) {
    SetResearchable(league);
    Engine::Start(RenderAsync(std::move(league), posY));
}

Engine::Task<> ResearchLeagueView::RenderAsync(Shared<League> league, float posY) {
    const List<Rank> ranks = co_await _progressService->ListRanksAsync(false);
    PlaceAt(posY, ResearchRoad::LeagueHeight(*league, ResearchRoad::FindByCups(ranks, league->Cups).get()));
    co_await RenderProgressAsync(*_progressService, *_assetsService);
    _leagueIconImage->SetSprite(co_await _assetsService->LeagueResearchAsync(league->Type, league->Level));
    _subLeagueImage->SetColor(co_await _assetsService->LeagueBackgroundColor(league->Type));
    const bool isEnd = std::ranges::none_of(ranks, [&](const auto& rank) { return rank->Cups > league->Cups; });

    _subLeagueImage->Object().SetActive(league->Level > 1);
    _valueRoot->SetActive(league->Cups > 0);
    _sliderRoot->SetActive(!isEnd);  // there is no way on to show
    _firstRoot->SetActive(league->Cups < 1);
    _itemsView->Object().SetActive(false);
    _infoView->Object().SetActive(league->Level < 2);
    _unlockView->Object().SetActive(!league->UnlocksCars.empty());
    _lastView->SetActive(league->Type == LeagueType::Champion);

    _infoView->Render(league);
    _unlockView->Render(league->UnlocksCars);
}

void ResearchLeagueView::RenderInnerRank(Shared<Rank> rank) {
    _itemsView->Object().SetActive(rank != nullptr);
    if (rank) _itemsView->Object().SetSize({_itemsView->Object().Size().X, ResearchRoad::ItemsHeight(*rank)});
    _itemsView->Render(rank);
}

}
