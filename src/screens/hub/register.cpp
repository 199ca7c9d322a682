/*
 * Binds the hub's interfaces to their implementations in the container that is passed in. It
 * creates nothing for the caller; it must run before something asks the container for these
 * services.
 */
#include "screens/hub/register.h"

#include "base/audio_track_service.h"
#include "common/lazy_behaviour_collectables_service.h"
#include "common/shared_assets_service.h"
#include "engine/core/container.h"
#include "framework/context.h"
#include "framework/framework_services.h"
#include "screens/boxes/default_boxes_ui_service.h"
#include "screens/developer/sandbox_loader.h"
#include "screens/hub/lazy_behaviour_tabs_service.h"
#include "screens/tutorial/default_tutorial_overlay_factory.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/activity_service.h"
#include "services/store/daily_service.h"

namespace Tavren::Services {

void RegisterHub(Engine::Container& container) {
    // Hands out the existing shared instance instead of having the container build one.
    container.Factory<IAssetsService>([] { return SharedAssetsService::Instance(); });
    container.Single<ICollectablesService, LazyBehaviourCollectablesService>();
    container.Single<ITabsService, LazyBehaviourTabsService>();
    container.Single<IBoxesUiService, DefaultBoxesUiService>();
    container.Single<ITutorialOverlayFactory, DefaultTutorialOverlayFactory>();
    // Joins the collection of scene loaders, where it can stand beside others, unlike the single
    // bindings above.
    container.Collection<Lumo::ISceneLoader, SandboxLoader>();
}

}
