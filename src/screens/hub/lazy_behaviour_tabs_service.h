/*
 * Declares a tab service that finds the bar by its scene tag on each call and keeps no pointer to
 * it. Its own state is just the stream of tab changes, so listeners can subscribe while no bar
 * exists and stay subscribed when one bar replaces another.
 */
#pragma once

#include "common/tabs_service.h"
#include "common/tabs_view.h"
#include "engine/core/container.h"

namespace Lumo {
struct IUserService;
}

namespace Tavren::Services {

class IActivityService;
struct IBoxesService;
struct ICarService;
struct IDailyService;
struct IEventsService;
struct IPilotService;

class LazyBehaviourTabsService final : public ITabsService {
public:
    /* The bar's scene object must carry this tag. If the two differ, nothing fails loudly:
       selections don't reach the bar and badges stay as they are. */
    static constexpr std::string_view ViewTag = "Tabs";

    LazyBehaviourTabsService(IPilotService& pilotService, ICarService& carService, IActivityService& activityService,
                             Lumo::IUserService& userService, IEventsService& eventsService,
                             IBoxesService& boxesService, IDailyService& dailyService);

    Engine::Stream<Models::TabType>& TabChangedListener() override { return _tabChanged; }
    Models::TabType CurrentTab() const override;
    Engine::Task<> SelectAsync(Models::TabOptions options) override;
    Engine::Task<> ShowAsync() override;
    Engine::Task<> HideAsync() override;
    Engine::Ref<Engine::Button> FindPlayButton() override;
    Engine::Ref<Engine::Button> FindTabButton(Models::TabType type) override;
    Engine::Ready<> RefreshPilotBadgeAsync(bool isVisible) override;
    Engine::Ready<> RefreshGarageBadgeAsync(bool isVisible) override;
    Engine::Ready<> RefreshEventBadgeAsync(bool isVisible) override;
    Engine::Ready<> RefreshHubBadgeAsync(bool isVisible) override;
    Engine::Ready<> RefreshShopNewBadgeAsync(bool isVisible) override;

private:
    /* Not cached, so a result is meant for the call that asked for it and not for keeping in a
       field. */
    static Engine::Ref<ITabsView> FindView();

    /* The services are held by reference and not owned; they must outlive this object. */
    IPilotService& _pilotService;
    ICarService& _carService;
    IActivityService& _activityService;
    Lumo::IUserService& _userService;
    IEventsService& _eventsService;
    IBoxesService& _boxesService;
    IDailyService& _dailyService;
    /* Emitted in SelectAsync alone, so a tab changed by other means isn't announced here. */
    Engine::Subject<Models::TabType> _tabChanged;
};

}
