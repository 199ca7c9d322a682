#include <algorithm>
#include <cmath>

#include "engine/core/error.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/audio_service.h"
#include "framework/loading_renderer_behaviour.h"
#include "model/find_by.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/tutorial.h"
#include "screens/research/research_behaviour.h"
#include "screens/research/research_league_new_overlay.h"
#include "screens/rewards/car_research_result_overlay.h"
#include "screens/rewards/car_reward_overlay.h"

// What happens when the road is selected.
namespace Tavren::Ui {

using namespace Models;

namespace {

float WayOf(const ResearchEffectDetails& segment) {
    return std::fabs(segment.ProgressTo - segment.ProgressFrom);
}

// Whatever goes wrong in one part of the show, the player gets the next one.
Engine::Task<> Survive(Engine::Task<> part) {
    try {
        co_await part;
    } catch (...) {
        Engine::ReportUnhandled(std::current_exception());
    }
}

template <class T>
Engine::Task<T> Survive(Engine::Task<T> part, T otherwise) {
    try {
        co_return co_await part;
    } catch (...) {
        Engine::ReportUnhandled(std::current_exception());
    }
    co_return otherwise;
}

}

void ResearchBehaviour::SetActive(TabOptions args) {
    LayoutBehaviour::SetActive(args);
    _nextRender.reset();
    if (!TrySetActive(args)) return;
    Engine::Start(_tabsService->HideAsync());
    _nextRender = args;
    Engine::Start(RenderInTurnAsync());
}

// One at a time: two would give the same thing twice.
Engine::Task<> ResearchBehaviour::RenderInTurnAsync() {
    const auto turn = _rendering.Take();
    while (turn && _nextRender) {
        const TabOptions args = *std::exchange(_nextRender, std::nullopt);
        co_await Survive(RenderAsync(args));
        RemoveFromQueue();
    }
}

Engine::Task<> ResearchBehaviour::RenderAsync(TabOptions args) {
    PrepareRoad();
    const Segments segments = co_await _progressService->ListEffectDetailsAsync(args.Amount);
    const bool isAnimated = args.Amount != 0 && !segments.empty();
    _navigationView->SetActive(!isAnimated);
    if (isAnimated) {
        co_await RenderGainAsync(segments, args.NextType);
        co_return;
    }
    const Shared<ResearchDetails> details = co_await _progressService->ResearchDetailsAsync();
    ScrollTo(details->RankCups, details->Progress);
    Refresh();
    co_await CheckUnlocks();
}

Engine::Task<> ResearchBehaviour::RenderGainAsync(Segments segments, TabType nextType) {
    co_await Survive(RenderEffects(segments));
    co_await Survive(CheckUnlocks());
    if (!co_await Survive(HasRenderNewLeague(), false)) co_await Engine::Delay(AutoNavigationDelay);
    if (!IsActiveAndEnabled() || _nextRender) co_return;  // the player has gone elsewhere, or races again
    _navigationView->SetActive(true);
    const TabType next = co_await Survive(NextTab(nextType), nextType);
    co_await _tabsService->SelectAsync({.Type = next, .Tutorial = true});
}

// The road glides along with the bars. A whole way to the next stop takes a second, and small gains take their time.
Engine::Task<> ResearchBehaviour::RenderEffects(Segments segments) {
    const Engine::InputGuard guard;
    const Shared<ResearchEffectDetails> last = segments.back();
    ScrollTo(segments.front()->RankCups, segments.front()->ProgressFrom);
    Refresh();
    RenderFrom(segments);
    co_await Engine::Delay(Lumo::LoadingRendererBehaviour::FadeDuration);  // it still covers the road
    if (!IsAlive()) co_return;
    float way = 0.0f;
    for (const Shared<ResearchEffectDetails>& segment : segments)
        way += WayOf(*segment);
    const float multiplier = way < 0.5f ? 2.0f : 1.0f;
    Lumo::IAudioService& audio = Context().Audio();
    const Engine::Ref<Engine::AudioSource> counting = *_counting;
    audio.Play(*counting, 1.0f);
    const Engine::ScopeGuard counted([&audio, counting] { audio.Stop(*counting); });
    _currentScrollPosY = ResearchRoad::ScrollTarget(_viewMap, last->RankCups, last->ProgressTo);
    SmoothScrollTo(way * multiplier, Engine::Ease::Linear);
    co_await RenderToAsync(segments, multiplier);
}

namespace {
ResearchCellView* FindCell(const std::vector<ResearchCellView*>& cells, int cups) {
    const auto found =
        std::ranges::find_if(cells, [&](const auto* cell) { return cell->Researchable()->Cups == cups; });
    return found == cells.end() ? nullptr : *found;
}
}

void ResearchBehaviour::RenderFrom(const Segments& segments) {
    const std::vector<ResearchCellView*> cells = Cells();
    for (const Shared<ResearchEffectDetails>& segment : segments) {
        ResearchCellView* cell = FindCell(cells, segment->RankCups);
        if (!cell) continue;
        cell->RenderFrom(*segment);
        cell->SetHandle(segment == segments.front(), segment->CupsFrom);
    }
}

Engine::Task<> ResearchBehaviour::RenderToAsync(Segments segments, float multiplier) {
    for (const Shared<ResearchEffectDetails>& segment : segments) {
        const Engine::Ref<ResearchCellView> cell = FindCell(Cells(), segment->RankCups);
        if (!cell) continue;
        cell->RenderFrom(*segment);  // it may have come into view on the way
        co_await cell->RenderToAsync(segment, WayOf(*segment) * multiplier);
        if (cell) cell->SetHandle(segment->RankCups == segments.back()->RankCups, segment->CupsTo);
    }
}

// Gives everything that the player has come past and hasn't got yet.
Engine::Task<> ResearchBehaviour::CheckUnlocks() {
    List<IUnlockable> granted = co_await _progressService->ListUnlockablesAsync();
    const int cups = (co_await _progressService->ResearchDetailsAsync())->CurrentCups;
    bool hasBoxes = false;
    for (const Shared<Rank>& rank : _milestones.Ranks) {
        if (rank->Cups > cups) continue;
        for (const Shared<Research>& research : rank->Researches) {
            if (std::ranges::any_of(granted, [&](const auto& one) { return one->ResearchId == research->Id; }))
                continue;
            hasBoxes = hasBoxes || research->Type == ResearchType::Box;
            co_await Survive(Unlock(ProgressExtensions::AsDefaultUnlockable(*research)));
            if (!IsAlive()) co_return;
            RenderItems(rank);
            granted = co_await _progressService->ListUnlockablesAsync();
        }
    }
    // The player is owed them: somebody else may have opened them meanwhile.
    if (hasBoxes) co_await _boxesUiService->OpenOwedAsync(Lumo::OpenType::Stack);
}

// The stop shows what the player has got there.
void ResearchBehaviour::RenderItems(const Shared<Rank>& rank) {
    for (ResearchCellView* cell : Cells()) {
        if (cell->Researchable()->Cups != rank->Cups || !cell->Object().ActiveSelf()) continue;
        if (auto* stop = dynamic_cast<ResearchRankView*>(cell)) stop->RenderItems(rank);
        if (auto* league = dynamic_cast<ResearchLeagueView*>(cell)) league->RenderInnerRank(rank);
    }
}

void ResearchBehaviour::RenderNextStop() {
    for (ResearchRankView* stop : _rankPool->Pool())
        if (stop->Object().ActiveSelf()) Engine::Start(stop->RenderNextAsync());
}

Engine::Task<> ResearchBehaviour::Unlock(Shared<IUnlockable> item) {
    if (const auto* car = dynamic_cast<const UnlockableCar*>(item.get())) {
        co_await UnlockCar(item, car->CarId);
        co_return;
    }
    co_await _progressService->ResearchAsync(item->ResearchId);
    const auto* collectable = dynamic_cast<const UnlockableCollectable*>(item.get());
    if (collectable && collectable->Collectable)
        co_await _collectablesService->AppendAsync(CompositeCollectable{*collectable->Collectable});
}

Engine::Task<> ResearchBehaviour::UnlockCar(Shared<IUnlockable> item, std::string carId) {
    const auto owned = [&]() -> Shared<Car> {
        const List<Car>& cars = PlayerOf(Context().User())->Cars;
        return FindBy(cars, &Car::Id, carId);
    };
    // It may have come out of a box before: then the stop gives cards.
    if (const Shared<Car> before = owned()) {
        co_await _progressService->ResearchAsync(item->ResearchId);
        const Shared<Car> after = owned();
        if (after->Count > before->Count)
            co_await OpenLater<CarRewardOverlay>(CarRewardResult{after, true, before->Count, after->Count});
        co_return;
    }
    co_await _carService->AcquireAsync(carId);
    co_await OpenLater<CarResearchResultOverlay>(CarResearchResultContext{carId});
}

Engine::Task<bool> ResearchBehaviour::HasRenderNewLeague() {
    const int before = PlayerOf(Context().User())->MaxCups;
    co_await _progressService->UpdateMaxCupsAsync();
    if (!IsAlive()) co_return true;
    RenderNextStop();
    const int after = PlayerOf(Context().User())->MaxCups;
    const auto league = std::ranges::find_if(_milestones.Leagues,
                                             [&](const auto& one) { return before < one->Cups && one->Cups <= after; });
    if (league == _milestones.Leagues.end()) co_return false;
    co_await Engine::Delay(AutoNavigationDelay);  // what was won on the way flies in first
    if (!IsAlive()) co_return true;
    co_await OpenLater<ResearchLeagueNewOverlay>(ResearchLeagueNewContext{*league});
    co_return true;
}

Engine::Task<TabType> ResearchBehaviour::NextTab(TabType type) {
    if (type == TabType::None || !co_await _progressService->HasUnlockedTab(type)) co_return TabType::Hub;
    if (type != TabType::Hub) co_return type;
    const List<EventSocket> sockets = co_await _eventsService->ListActiveAsync(true);
    const bool hasNews = std::ranges::any_of(sockets, [](const auto& socket) { return !socket->Viewed; });
    const bool knowsEvents = co_await _tutorialService->HasCompletedAsync(TutorialStep::GoToRaceFromEvent);
    co_return hasNews&& knowsEvents ? TabType::Events : type;
}

// Hides it before it renders, so that its entrance waits until it is shown.
template <class TOverlay, class TArgs>
Engine::Task<> ResearchBehaviour::OpenLater(TArgs args) {
    const Engine::Subscription hiding = Context().Ui().OpenListener().Subscribe(
        *this, [this](const Lumo::IUiService::OverlayRef& overlay) { AddToQueue(overlay); });
    const Engine::ScopeGuard opened([&] { hiding.Dispose(); });
    co_await Context().Ui().OpenOverlayAsync<TOverlay>(Share(std::move(args)), Lumo::OpenType::Stack, false);
}

void ResearchBehaviour::AddToQueue(Lumo::IUiService::OverlayRef overlay) {
    auto* screen = dynamic_cast<Engine::Behaviour*>(overlay.Pointer());
    if (!screen) return;
    screen->Object().SetActive(false);
    overlay->CloseListener().Subscribe(*this, [this] { RemoveFromQueue(); });
    _overlays.push_back(std::move(overlay));
}

void ResearchBehaviour::RemoveFromQueue() {
    while (!_overlays.empty()) {
        const Lumo::IUiService::OverlayRef next = std::move(_overlays.front());
        _overlays.erase(_overlays.begin());
        if (!next) continue;  // somebody has closed all screens
        dynamic_cast<Engine::Behaviour&>(*next.Pointer()).Object().SetActive(true);
        return;
    }
}

}
