#pragma once

#include "common/widgets/layout_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/scroll_view.h"
#include "screens/events/events_section_view.h"

namespace Tavren::Services {
struct ICollectablesService;
struct ITabsService;
struct ITutorialService;
}

namespace Tavren::Ui {

// All events: running, waiting and locked. Whenever it is selected, and whenever the time of a card is up, it is built
// anew from what the player has.
class EventsBehaviour final : public LayoutBehaviour {
public:
    EventsBehaviour();
    ~EventsBehaviour() override;

    Models::TabType Type() const override { return Models::TabType::Events; }
    void SetActive(Models::TabOptions args) override;
    Engine::Task<> RenderAsync();
    Engine::Task<> GenerateEventsViews();  // the cards alone
    void Refresh();
    void Dispose();  // removes all cards

    const std::vector<EventItemView*>& EventViews() const { return _eventViews; }  // in the order of their making
    // The page has been built, also before somebody began to listen.
    Engine::Stream<Engine::Unit>& RenderListener() { return _onRenderSubject; }
    Engine::Stream<Models::Shared<Models::EventContext>>& ClickListener() { return _onClickSubject; }
    Engine::Stream<Models::Shared<Models::EventContext>>& ClickInfoListener() { return _onClickInfoSubject; }

private:
    using SocketPtr = Models::Shared<Models::EventSocket>;

    // One build at a time: it goes on when those before it are done.
    Engine::Task<> BuildAsync(std::function<Engine::Task<>()> build);
    Engine::Task<> CreateViewsAsync();
    Engine::Task<> CreateView(SocketPtr socket);
    void RenderFirstEvent(const Models::List<Models::EventLock>& locks);
    Engine::Task<> CreateLockView(Models::Shared<Models::EventLock> lock);
    EventsSectionView& SectionOf(const Models::Event& event) const;
    EventItemView* FindView(std::string_view eventId) const;  // null: it has left the page
    void ScrollTo(std::string_view eventId);
    Engine::Task<> OnClickNewEvent(SocketPtr socket);
    Engine::Task<> OpenNewEventAsync(SocketPtr socket);
    Engine::Task<> OnClickRetry(SocketPtr socket);

    FIELD(Engine::SceneObject, _eventLayout);
    FIELD(Engine::ScrollView, _scroll);
    FIELD(Engine::SceneObject, _noEventLayout);
    FIELD(Engine::SceneObject, _firstEventLayout);
    FIELD(Engine::Text, _firstEventText);
    TEMPLATE_FIELD(EventItemView, _eventTemplate);
    TEMPLATE_FIELD(EventItemLockView, _lockTemplate);
    LIST_FIELD(EventsSectionView, _sectionViews);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::ICollectablesService, _collectablesService);
    INJECT(Services::ITutorialService, _tutorialService);

    std::vector<EventItemView*> _eventViews;
    Engine::Task<> _lastBuild;
    Engine::Latch _refreshing;
    Engine::Latch _paying;
    Engine::ReplaySubject<Engine::Unit> _onRenderSubject;
    Engine::Subject<Models::Shared<Models::EventContext>> _onClickSubject;
    Engine::Subject<Models::Shared<Models::EventContext>> _onClickInfoSubject;
};

}
