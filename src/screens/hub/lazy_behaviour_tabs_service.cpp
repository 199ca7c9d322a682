/*
 * Gives the game access to the tab bar without holding on to it. Each method that needs the bar
 * looks it up in the scene again, and without one it does nothing or answers None or null. The
 * badge methods find the view first, then gather their numbers from the services and push them to
 * it, so no service is asked when there is no bar to show the result. Selecting a tab differs: it
 * is announced on the stream even when no bar exists.
 */
#include "screens/hub/lazy_behaviour_tabs_service.h"

#include <algorithm>

#include "engine/scene/world.h"
#include "engine/ui/control.h"
#include "model/box_result.h"
#include "model/daily.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/activity_service.h"
#include "services/store/daily_service.h"

namespace Tavren::Services {

using namespace Models;

LazyBehaviourTabsService::LazyBehaviourTabsService(IPilotService& pilotService, ICarService& carService,
                                                   IActivityService& activityService, Lumo::IUserService& userService,
                                                   IEventsService& eventsService, IBoxesService& boxesService,
                                                   IDailyService& dailyService)
    : _pilotService(pilotService),
      _carService(carService),
      _activityService(activityService),
      _userService(userService),
      _eventsService(eventsService),
      _boxesService(boxesService),
      _dailyService(dailyService) {}

Engine::Ref<ITabsView> LazyBehaviourTabsService::FindView() {
    // Without a world the tag isn't searched for at all. That case and a missing bar both end as a
    // null view, so every caller has to check the result.
    const Engine::SceneObject* bar = Engine::World::Exists() ? Engine::FindByTag(ViewTag) : nullptr;
    return bar ? bar->Get<ITabsView>() : nullptr;
}

TabType LazyBehaviourTabsService::CurrentTab() const {
    const Engine::Ref<ITabsView> view = FindView();
    return view ? view->CurrentTab() : TabType::None;
}

Engine::Task<> LazyBehaviourTabsService::SelectAsync(TabOptions options) {
    const Engine::Ref<ITabsView> view = FindView();
    // Listeners hear the new type before the bar is asked to select it, so inside a handler
    // CurrentTab() can still answer with the old tab.
    _tabChanged.Emit(options.Type);
    if (view) co_await view->SelectAsync(options);
}

Engine::Task<> LazyBehaviourTabsService::ShowAsync() {
    if (const Engine::Ref<ITabsView> view = FindView()) co_await view->ShowAsync();
}

Engine::Task<> LazyBehaviourTabsService::HideAsync() {
    if (const Engine::Ref<ITabsView> view = FindView()) co_await view->HideAsync();
}

Engine::Ref<Engine::Button> LazyBehaviourTabsService::FindPlayButton() {
    const Engine::Ref<ITabsView> view = FindView();
    return view ? view->FindPlayButton() : nullptr;
}

Engine::Ref<Engine::Button> LazyBehaviourTabsService::FindTabButton(TabType type) {
    const Engine::Ref<ITabsView> view = FindView();
    return view ? view->FindTabButton(type) : nullptr;
}

Engine::Ready<> LazyBehaviourTabsService::RefreshPilotBadgeAsync(bool isVisible) {
    const Engine::Ref<ITabsView> view = FindView();
    if (view) view->UpdatePilotBadge(co_await _pilotService.LevelUpAvailableCountAsync(), isVisible);
}

Engine::Ready<> LazyBehaviourTabsService::RefreshGarageBadgeAsync(bool isVisible) {
    const Engine::Ref<ITabsView> view = FindView();
    if (!view) co_return;
    // The badge gets two separate signals: whether there are new cars, read from the player, and
    // how many level ups are possible, counted by the car service.
    const bool hasNewCars = !PlayerOf(_userService)->NewCars.empty();
    view->UpdateGarageBadge(co_await _carService.LevelUpAvailableCountAsync(), hasNewCars, isVisible);
}

Engine::Ready<> LazyBehaviourTabsService::RefreshEventBadgeAsync(bool isVisible) {
    const Engine::Ref<ITabsView> view = FindView();
    // The number is the size of the whole list as it comes; no socket is filtered out here.
    if (view) view->UpdateEventsBadge(int((co_await _eventsService.ListActiveAsync(false)).size()), isVisible);
}

// Finished timers that wait for the player; one for a box only while a slot still holds that box.
Engine::Ready<> LazyBehaviourTabsService::RefreshHubBadgeAsync(bool isVisible) {
    const Engine::Ref<ITabsView> view = FindView();
    if (!view) co_return;
    int count = 0;
    // Fetched once before the loop, so that all activities are compared with the same slots.
    const List<BoxSocket> sockets = co_await _boxesService.ListSocketsAsync();
    for (const Shared<IActivity>& activity : co_await _activityService.ListAsync(ActivityPriorityType::High)) {
        if (activity->State != ActivityState::Completed) continue;
        const bool isWaiting =
            activity->Type != ActivityType::OpenBox || std::ranges::any_of(sockets, [&](const auto& socket) {
                // Slots without an activity are passed over, and the rest are matched by id, not
                // by pointer. With two completed activities, one of another type and one for a box
                // that no slot holds any more, the count is 1.
                return socket->Activity && socket->Activity->Id == activity->Id;
            });
        if (isWaiting) ++count;
    }
    view->UpdateHubBadge(count, isVisible);
}

// New deals of the day, and then those of them that are still free.
Engine::Ready<> LazyBehaviourTabsService::RefreshShopNewBadgeAsync(bool isVisible) {
    const Engine::Ref<ITabsView> view = FindView();
    // Nothing is awaited in this method, so it is a plain function that returns its result, not a
    // coroutine like the other refreshes.
    if (!view) return {};
    const bool hasNews = _dailyService.HasNews();
    const auto isFree = [](const auto& deal) { return deal->PriceType == PriceType::None && !deal->Acquired; };
    // News comes first: while there is any, the free deals aren't counted and the badge gets true
    // and 0. Without news, three deals of which one costs nothing and isn't acquired yet give
    // false and 1.
    const auto free = hasNews ? 0 : std::ranges::count_if(PlayerOf(_userService)->DailyIndex->Sockets, isFree);
    view->UpdateShopBadge(hasNews, int(free), isVisible);
    return {};
}

}
