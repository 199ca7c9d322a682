#pragma once

#include "engine/core/stream.h"
#include "engine/scene/ref.h"
#include "model/hub.h"

namespace Engine {
class Button;
}

namespace Tavren::Services {

// The tab bar of the hub, from anywhere; does nothing while there is no hub.
struct ITabsService {
    virtual ~ITabsService() = default;
    virtual Engine::Stream<Models::TabType>& TabChangedListener() = 0;  // each request, whatever the bar makes of it
    virtual Models::TabType CurrentTab() const = 0;
    virtual Engine::Task<> SelectAsync(Models::TabOptions options) = 0;
    virtual Engine::Task<> ShowAsync() = 0;
    virtual Engine::Task<> HideAsync() = 0;
    virtual Engine::Ref<Engine::Button> FindPlayButton() = 0;
    virtual Engine::Ref<Engine::Button> FindTabButton(Models::TabType type) = 0;
    virtual Engine::Ready<> RefreshPilotBadgeAsync(bool isVisible) = 0;
    virtual Engine::Ready<> RefreshGarageBadgeAsync(bool isVisible) = 0;
    virtual Engine::Ready<> RefreshEventBadgeAsync(bool isVisible) = 0;
    virtual Engine::Ready<> RefreshHubBadgeAsync(bool isVisible) = 0;
    virtual Engine::Ready<> RefreshShopNewBadgeAsync(bool isVisible) = 0;
};

}
