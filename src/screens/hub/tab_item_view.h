/*
 * Declares the tabs of the hub's bar in three layers: the base handles look, taps and
 * availability, the next adds a count, and the last adds a mark for news. A concrete tab supplies
 * just its type and its title key, and the layer it derives from decides which badge it has. The
 * owner passes the current type to the tabs and listens to their click streams.
 */
#pragma once

#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/hub.h"

namespace Tavren::Services {
struct IProgressService;
}

namespace Tavren::Ui {

// One tab of the hub's bar: large and bright while its page is shown.
class TabItemView : public Lumo::InjectContextBehaviour {
public:
    TabItemView();
    ~TabItemView() override;

    // Identifies the tab: it is emitted on a tap, compared in SetActive and used to look up
    // whether the page is unlocked.
    virtual Models::TabType Type() const = 0;
    Engine::Stream<Models::TabType>& OnClickListener() { return _onClickSubject; }
    Engine::Task<bool> IsAvailableAsync();  // its page is open to the player
    Engine::Button& ActionButton() const { return *_button; }
    // Takes the type of the page now shown, not a flag, so the same call can go to each tab and
    // the one that matches lights up.
    void SetActive(Models::TabType type);

protected:
    void OnInjectComplete() override;
    // A key for the localization, not the text itself. It is read once, when injection is
    // complete.
    virtual std::string_view TitleKey() const = 0;

private:
    Engine::Task<> RefreshAvailability();

    FIELD(Engine::Button, _button);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::SceneObject, _iconTransform);
    FIELD(Engine::SceneObject, _iconAvailable);
    FIELD(Engine::SceneObject, _iconUnavailable);
    FIELD(Engine::Image, _activeImage);
    FIELD(Engine::Image, _inactiveImage);
    INJECT(Services::IProgressService, _progressService);
    Engine::Subject<Models::TabType> _onClickSubject;
};

// One that says how many things wait there, unless the page is locked.
class CountingTabItemView : public TabItemView {
public:
    // The badge needs three things at once: isVisible, an available page and a count above 0.
    Engine::Task<> UpdateBadgeAsync(int count, bool isVisible);

private:
    FIELD(Engine::SceneObject, _badgeLayout);
    FIELD(Engine::Text, _badgeText);
};

class HubTabItemView final : public CountingTabItemView {
public:
    Models::TabType Type() const override { return Models::TabType::Hub; }

private:
    // The key need not match the type's name: the Hub tab is titled by "race", the Pilot tab by
    // "team".
    std::string_view TitleKey() const override { return "race"; }
};

class PilotTabItemView final : public CountingTabItemView {
public:
    Models::TabType Type() const override { return Models::TabType::Pilot; }

private:
    std::string_view TitleKey() const override { return "team"; }
};

class EventsTabItemView final : public CountingTabItemView {
public:
    Models::TabType Type() const override { return Models::TabType::Events; }

private:
    std::string_view TitleKey() const override { return "events"; }
};

// A mark in place of the count while something there is new.
class NewsTabItemView : public CountingTabItemView {
public:
    // Hides the two-argument version rather than overriding it. Called through a
    // CountingTabItemView, a tab would update its count and leave the mark as it was.
    Engine::Task<> UpdateBadgeAsync(int count, bool hasNews, bool isVisible);

private:
    FIELD(Engine::SceneObject, _newLayout);
};

class GarageTabItemView final : public NewsTabItemView {
public:
    Models::TabType Type() const override { return Models::TabType::Garage; }

private:
    std::string_view TitleKey() const override { return "garage"; }
};

class ShopTabItemView final : public NewsTabItemView {
public:
    Models::TabType Type() const override { return Models::TabType::Shop; }

private:
    std::string_view TitleKey() const override { return "shop"; }
};

}
