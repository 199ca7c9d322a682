/*
 * Sets out what a tab bar must offer, so that code can drive it without knowing the widget.
 * Callers select tabs, show or hide the bar, update its badges and look up its buttons.
 */
#pragma once

#include "engine/core/task.h"
#include "engine/scene/ref.h"
#include "model/hub.h"

namespace Engine {
// The name is enough, since buttons are only handed out through Ref.
class Button;
}

namespace Tavren::Services {

// What the tab bar on the object tagged "Tabs" does for the service.
struct ITabsView {
    virtual ~ITabsView() = default;
    virtual Models::TabType CurrentTab() const = 0;
    virtual Engine::Task<> ShowAsync() = 0;
    virtual Engine::Task<> HideAsync() = 0;
    virtual Engine::Task<> SelectAsync(Models::TabOptions options) = 0;
    // Count and visibility are separate arguments, so a caller gives both.
    virtual void UpdatePilotBadge(int availableUpgradesCount, bool isVisible) = 0;
    virtual void UpdateGarageBadge(int availableUpgradesCount, bool hasNewCars, bool isVisible) = 0;
    virtual void UpdateEventsBadge(int availableUpgradesCount, bool isVisible) = 0;
    virtual void UpdateHubBadge(int availableUpgradesCount, bool isVisible) = 0;
    virtual void UpdateShopBadge(bool newVisibility, int count, bool isVisible) = 0;
    virtual Engine::Ref<Engine::Button> FindPlayButton() = 0;
    virtual Engine::Ref<Engine::Button> FindTabButton(Models::TabType type) = 0;
};

}
