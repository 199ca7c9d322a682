#pragma once

#include <optional>

#include "common/collectables_service.h"
#include "common/tabs_service.h"
#include "common/widgets/bubble_hint_view.h"
#include "common/widgets/layout_behaviour.h"
#include "engine/audio/audio_source.h"
#include "engine/core/latch.h"
#include "engine/ui/scroll_view.h"
#include "framework/utils/dynamic_pool.h"
#include "screens/research/research_event_view.h"
#include "screens/research/research_league_view.h"
#include "screens/research/research_navigation_view.h"
#include "screens/research/research_rank_view.h"
#include "screens/research/research_road.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Ui {

// The road that every cup moves the player along. After a race it shows the way that the won cups go, gives what the
// player has come past, and goes on to the next page.
class ResearchBehaviour final : public LayoutBehaviour {
public:
    static constexpr float AutoNavigationDelay = 1.0f;  // seconds before the next page, when no league is celebrated

    Models::TabType Type() const override { return Models::TabType::Research; }
    void SetActive(Models::TabOptions args) override;

private:
    using Segments = Models::List<Models::ResearchEffectDetails>;
    template <class T>
    using Pool = std::optional<Utils::DynamicPool<T>>;

    // research_behaviour.cpp: what the road shows at each place
    void OnInjectComplete() override;
    Engine::Task<> LoadAsync();
    void PrepareRoad();
    std::vector<ResearchCellView*> Cells() const;
    void Refresh();
    template <class T, class Render>
    void RenderCells(Pool<T>& pool, Models::ResearchRenderType type, float margin, Render render);
    void RenderBackgrounds();
    void RenderNavigationInfo();
    void RenderNavigationScroll();
    void RenderHints(Engine::Vector2 position);
    float ScrollPosition() const { return _scrollRect->Offset().Y; }
    void ScrollTo(int cups, float progress);
    void SmoothScrollTo(float duration, Engine::Ease ease);
    Engine::Task<> OnBackClick();
    void OnScrollClick();
    Engine::Task<> OnInfoClick();

    // research_render.cpp: what happens when the page is selected
    Engine::Task<> RenderInTurnAsync();
    Engine::Task<> RenderAsync(Models::TabOptions args);
    Engine::Task<> RenderGainAsync(Segments segments, Models::TabType nextType);
    Engine::Task<> RenderEffects(Segments segments);
    void RenderFrom(const Segments& segments);
    Engine::Task<> RenderToAsync(Segments segments, float multiplier);
    Engine::Task<> CheckUnlocks();
    Engine::Task<> Unlock(Models::Shared<Models::IUnlockable> item);
    void RenderItems(const Models::Shared<Models::Rank>& rank);
    void RenderNextStop();
    Engine::Task<> UnlockCar(Models::Shared<Models::IUnlockable> item, std::string carId);
    Engine::Task<bool> HasRenderNewLeague();
    Engine::Task<Models::TabType> NextTab(Models::TabType type);
    template <class TOverlay, class TArgs>
    Engine::Task<> OpenLater(TArgs args);
    void AddToQueue(Lumo::IUiService::OverlayRef overlay);
    void RemoveFromQueue();

    FIELD(Engine::ScrollView, _scrollRect);
    FIELD(Engine::SceneObject, _parent);        // its content
    FIELD(Engine::SceneObject, _bottomOffset);  // below the road
    TEMPLATE_FIELD(ResearchLeagueView, _leagueCell);
    TEMPLATE_FIELD(ResearchRankView, _rankCell);
    TEMPLATE_FIELD(ResearchEventView, _eventCell);
    TEMPLATE_FIELD(ResearchBannerView, _bannerCell);
    TEMPLATE_FIELD(ResearchTrainingView, _trainingCell);
    FIELD(ResearchNavigationView, _navigationView);
    FIELD(BubbleHintView, _bubbleHintView);
    LIST_FIELD(ResearchBackgroundView, _backgroundViews);
    FIELD(Engine::AudioSource, _counting);  // of its own: the coins that arrive meanwhile end theirs
    INJECT(Services::ICarService, _carService);
    INJECT(Services::ICollectablesService, _collectablesService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IBoxesUiService, _boxesUiService);
    INJECT(Services::ITutorialService, _tutorialService);

    ResearchRoad::Milestones _milestones;
    std::vector<ResearchViewContext> _viewMap;
    std::vector<ResearchNavigationContext> _navMap;
    Pool<ResearchLeagueView> _leaguePool;
    Pool<ResearchRankView> _rankPool;
    Pool<ResearchEventView> _eventPool;
    Pool<ResearchBannerView> _bannerPool;
    Pool<ResearchTrainingView> _trainingPool;
    Engine::Tween _glide;
    float _currentScrollPosY = 0.0f;  // where the player's own place is in view
    Models::Shared<Models::League> _currentLeague;
    std::vector<Lumo::IUiService::OverlayRef> _overlays;  // open but hidden, until it is their turn
    std::optional<Models::TabOptions> _nextRender;
    Engine::Latch _rendering;
};

}
