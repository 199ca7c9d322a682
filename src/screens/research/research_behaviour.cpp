/*
 * Shows the research road as a long scrolling strip on which only the cells near the screen exist.
 * LoadAsync fetches the milestones, PrepareRoad turns them into positions and sizes, and each
 * scroll calls Refresh, which moves pooled cells to where they are needed and brings backgrounds
 * and navigation up to date. _currentScrollPosY holds the player's own place, which ScrollTo sets
 * and the smooth scrolling and the scroll button start from.
 */
#include "screens/research/research_behaviour.h"

#include <algorithm>

#include "framework/localization_service.h"
#include "framework/utils/game_object_extensions.h"
#include "model/find_by.h"
#include "screens/research/research_league_info_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(ResearchBehaviour)

using namespace Models;
using namespace ResearchRoad;

void ResearchBehaviour::OnInjectComplete() {
    // Started before the pools exist, which works because LoadAsync touches only _milestones.
    Engine::Start(LoadAsync());
    _leaguePool.emplace(_leagueCell, *_parent);
    _rankPool.emplace(_rankCell, *_parent);
    _eventPool.emplace(_eventCell, *_parent);
    _bannerPool.emplace(_bannerCell, *_parent);
    _trainingPool.emplace(_trainingCell, *_parent);
    _scrollRect->ChangeListener().Subscribe(*this, [this] { Refresh(); });
    _navigationView->BackListener().Subscribe(*this, &ResearchBehaviour::OnBackClick);
    _navigationView->ScrollListener().Subscribe(*this, &ResearchBehaviour::OnScrollClick);
    _navigationView->InfoListener().Subscribe(*this, &ResearchBehaviour::OnInfoClick);
}

Engine::Task<> ResearchBehaviour::LoadAsync() {
    _milestones.Leagues = co_await _progressService->ListLeaguesAsync();
    _milestones.Ranks = co_await _progressService->ListRanksAsync(false);
    _milestones.Events = co_await _progressService->ListEventsAsync();
    _milestones.Banners = co_await _progressService->ListBannersAsync();
    _milestones.Trainings = co_await _progressService->ListTrainingsAsync();
}

// All cells are made anew: the player may have more than they had.
void ResearchBehaviour::PrepareRoad() {
    // The maps are built once and then kept, so the milestones have to be loaded by the first
    // call. Cells aren't drawn here; the next Refresh rents them.
    if (_viewMap.empty()) {
        _viewMap = ViewMap(_milestones);
        _navMap = NavMap(_milestones, _viewMap);
    }
    _parent->SetSize({_parent->Size().X, Length(_viewMap)});
    _bottomOffset->SetSize({_bottomOffset->Size().X, LeagueOffset});
    _rankPool->Dispose();
    _eventPool->Dispose();
    _bannerPool->Dispose();
    _trainingPool->Dispose();
    _leaguePool->Dispose();
}

// Shown and hidden ones.
std::vector<ResearchCellView*> ResearchBehaviour::Cells() const {
    std::vector<ResearchCellView*> cells;
    const auto append = [&](const auto& pool) {
        for (ResearchCellView* cell : pool->Pool())
            cells.push_back(cell);
    };
    append(_leaguePool);
    append(_rankPool);
    append(_eventPool);
    append(_bannerPool);
    append(_trainingPool);
    return cells;
}

void ResearchBehaviour::Refresh() {
    // Scroll changes can come before PrepareRoad has built the maps, and then there is nothing to
    // place.
    if (_viewMap.empty()) return;
    RenderCells(_leaguePool, ResearchRenderType::League, ScreenHeight, [this](ResearchLeagueView& cell, auto& place) {
        cell.Render(FindByCups(_milestones.Leagues, place.Cups), place.PosY);
        cell.RenderInnerRank(FindByCups(_milestones.Ranks, place.Cups));
    });
    RenderCells(_rankPool, ResearchRenderType::Rank, RankHeight, [this](ResearchRankView& cell, auto& place) {
        const auto rank = std::ranges::find(_milestones.Ranks, place.Cups, [](const auto& one) { return one->Cups; });
        // The first rank has none before it, so its stretch starts at 0. With ranks at 100 and 250
        // cups, the cell for 250 gets 100 as its start.
        cell.Render(*rank, rank == _milestones.Ranks.begin() ? 0 : (*std::prev(rank))->Cups, place.PosY);
        // Pooled cells are rendered again and again. The subscription ends when the cell is
        // disabled, or a reused cell would call RenderHints once for each time it was rendered.
        cell.ClickListener()
            .Subscribe(*this, &ResearchBehaviour::RenderHints)
            .Until(Utils::GameObjectExtensions::EnabledLifeOf(cell.Object()));
    });
    RenderCells(_eventPool, ResearchRenderType::Event, RankHeight, [this](ResearchEventView& cell, auto& place) {
        cell.Render(FindByCups(_milestones.Events, place.Cups), place.PosY);
    });
    RenderCells(_bannerPool, ResearchRenderType::Banner, RankHeight, [this](ResearchBannerView& cell, auto& place) {
        cell.Render(FindByCups(_milestones.Banners, place.Cups), place.PosY);
    });
    RenderCells(_trainingPool, ResearchRenderType::Training, RankHeight,
                [this](ResearchTrainingView& cell, auto& place) {
                    cell.Render(FindByCups(_milestones.Trainings, place.Cups), place.PosY);
                });
    RenderBackgrounds();
    RenderNavigationInfo();
    RenderNavigationScroll();
    _bubbleHintView->Hide();
}

// The cells that lie within a margin around the screen. Those that have left it are used again.
template <class T, class Render>
void ResearchBehaviour::RenderCells(Pool<T>& pool, ResearchRenderType type, float margin, Render render) {
    // Positions are compared with the screen's upper edge on the road. With a road of 5000, a
    // scroll position of 1000, a ScreenHeight of 2000 and a margin of 300, the edge is at 4000 and
    // places from 1700 to 4300 are near.
    const float top = _parent->Size().Y - ScrollPosition();
    const auto isNear = [&](const ResearchViewContext& place) {
        return place.PosY >= top - ScreenHeight - margin && place.PosY <= top + margin;
    };
    std::vector<int> shown;
    for (T* cell : pool->Pool()) {
        // Type and cups together identify a place. A cell is read here on the next pass, so it has
        // to be rendered as soon as it is rented.
        const int cups = cell->Researchable()->Cups;
        const auto place =
            std::ranges::find_if(_viewMap, [&](const auto& one) { return one.Type == type && one.Cups == cups; });
        if (!isNear(*place))
            pool->Release(*cell);
        else if (cell->Object().ActiveSelf())
            shown.push_back(cups);
    }
    for (const ResearchViewContext& place : _viewMap) {
        if (place.Type != type || !isNear(place) || std::ranges::find(shown, place.Cups) != shown.end()) continue;
        render(*pool->Rent(), place);
    }
}

void ResearchBehaviour::RenderBackgrounds() {
    for (const ResearchNavigationContext& stretch : _navMap) {
        // A stretch without a background view of its type is skipped.
        if (const auto view = FindBy(_backgroundViews, &ResearchBackgroundView::Type, stretch.Type))
            view->Render(stretch.To - stretch.From, stretch.From);
    }
}

void ResearchBehaviour::RenderNavigationInfo() {
    const float bottom = _parent->Size().Y - ScrollPosition() - ScreenHeight;
    // Within 100 of the upper end the last stretch counts, even if the screen's lower edge still
    // lies in the one below it.
    auto stretch = std::prev(_navMap.end());
    if (ScrollPosition() >= 100.0f)
        stretch = std::ranges::find_if(_navMap, [&](const auto& one) { return one.From <= bottom && bottom < one.To; });
    if (stretch == _navMap.end() || (_currentLeague && _currentLeague->Type == stretch->Type)) return;
    const auto league = FindBy(_milestones.Leagues, &League::Type, stretch->Type);
    // The former league is passed along, so it may only be replaced after this call. It is null
    // the first time.
    _navigationView->Render(league, _currentLeague);
    _currentLeague = league;
}

void ResearchBehaviour::RenderNavigationScroll() {
    // The scroll position grows downwards, so a positive way means the player's place lies above.
    // With a ScrollOffset of 200, a way of 250 gives Up, -250 gives Down and 200 still gives None.
    const float way = ScrollPosition() - _currentScrollPosY;
    _navigationView->RenderScroll(way > ScrollOffset    ? ScrollType::Up
                                  : way < -ScrollOffset ? ScrollType::Down
                                                        : ScrollType::None);
}

void ResearchBehaviour::RenderHints(Engine::Vector2 position) {
    _bubbleHintView->Hide();
    _bubbleHintView->Object().SetAsLastSibling();  // above the cells
    _bubbleHintView->Render(Context().Localization().GetString("research_hint"), position);
}

void ResearchBehaviour::ScrollTo(int cups, float progress) {
    // A glide that is still running would go on moving the road after the jump.
    _glide.Kill();
    _currentScrollPosY = ScrollTarget(_viewMap, cups, progress);
    _scrollRect->StopMoving();
    _scrollRect->SetOffset({0.0f, _currentScrollPosY});
}

// Glides to the place that ScrollTo set last, so ScrollTo has to come first.
void ResearchBehaviour::SmoothScrollTo(float duration, Engine::Ease ease) {
    _glide.Kill();
    _scrollRect->StopMoving();
    _glide = Engine::Tween::MoveAnchored(_parent, Engine::Axis::Y, _currentScrollPosY, duration).Ease(ease);
}

Engine::Task<> ResearchBehaviour::OnBackClick() {
    co_await _tabsService->SelectAsync({.Type = TabType::Hub});
}

void ResearchBehaviour::OnScrollClick() {
    // From far away the road first jumps to within one ScreenHeight of the player's place and
    // glides only the rest. With a ScreenHeight of 2000 and a distance of 9000, it glides 2000.
    const float way = Engine::Clamp(ScrollPosition() - _currentScrollPosY, -ScreenHeight, ScreenHeight);
    _scrollRect->SetOffset({0.0f, _currentScrollPosY + way});
    SmoothScrollTo(0.5f, Engine::Ease::OutCubic);
}

Engine::Task<> ResearchBehaviour::OnInfoClick() {
    co_await Context().Ui().OpenOverlayAsync<ResearchLeagueInfoOverlay>(
        Share(ResearchLeagueInfoContext{_currentLeague}));
}

}
