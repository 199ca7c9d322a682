/*
 * Runs the hub's tab bar: it selects tabs, explains locked ones, shows or hides the bar and passes
 * badge numbers to its items. Taps and calls from outside both go through SelectAsync, which may
 * end early at a repeated, locked or roulette-bound tab. Past those checks it stores the new tab,
 * updates the items and emits the options to whoever shows the pages. A badge update looks its
 * item up by class and is dropped when the bar has none.
 */
#include "screens/hub/tabs_behaviour.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/haptic_service.h"
#include "framework/localization_service.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/tutorial.h"
#include "model/values.h"
#include "screens/roulette/roulette_overlay.h"
#include "services/roulette/roulette_service.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Ui {

BEHAVIOUR(TabsBehaviour)

using namespace Engine;
using namespace Models;

namespace {
constexpr float HiddenY = -1000.0f;  // far below the screen's lower edge
}

TabsBehaviour::TabsBehaviour() = default;
TabsBehaviour::~TabsBehaviour() = default;

void TabsBehaviour::OnInjectComplete() {
    // ShowAsync and HideAsync both build on this position, so it has to be taken while the bar
    // still stands in its place.
    _home = Object().Position();
    for (TabItemView* item : _items)
        item->OnClickListener().Subscribe(*this, [this](TabType type) { return SelectAsync({.Type = type}); });
}

// Whatever leads to a page that isn't open yet, the player is told when it will be.
Task<> TabsBehaviour::SelectAsync(TabOptions args) {
    // Tested first, so that a repeated tap causes no lock check, no roulette and no sound.
    if (args.Type == _currentTab && args.Type != TabType::Shop) co_return;
    // A type without an item on the bar skips the lock check and is selected like an open one.
    const auto item = FindBy(_items, &TabItemView::Type, args.Type);
    if (item && !co_await item->IsAvailableAsync()) co_return ShowLockNotice(args.Type);
    // The roulette takes the place of the selection: the current tab stays and nothing is emitted,
    // so the next tap on the pilot asks again.
    if (args.Type == TabType::Pilot && co_await TryOpenRouletteAsync()) co_return;
    // Has to be read before the next line overwrites the tab.
    const bool isFirst = _currentTab == TabType::None;
    _currentTab = args.Type;
    for (TabItemView* item : _items)
        item->SetActive(_currentTab);
    // Emitted after the tab is stored, so a listener that asks CurrentTab() gets the new one.
    _onClickSubject.Emit(args);
    if (!isFirst) AnswerTap();  // the hub has just opened: nobody has tapped
}

// Until they have spun it once, players who look for their pilot get to the roulette.
Task<bool> TabsBehaviour::TryOpenRouletteAsync() {
    if (!co_await _tutorialService->HasAvailableAsync(TutorialStep::None, TutorialStep::TapToSpinLock)) co_return false;
    const List<RouletteItemContext> values = co_await _rouletteService->ListAsync();
    co_await Context().Ui().OpenOverlayAsync<RouletteOverlay>(Share(RouletteContext{values}));
    co_return true;
}

void TabsBehaviour::AnswerTap() {
    Context().Haptic().Accumulate(Lumo::DefaultTapClip());
    _audioTrackService->Play(Services::AudioTrackType::Tap1);
}

// The text names the cups still missing: with an unlock count of 50 and 30 cups owned it is
// formatted with 20. The types without a case here have no bubble and end in the exception.
void TabsBehaviour::ShowLockNotice(TabType type) {
    struct Notice {
        int UnlockCups;
        const char* Key;
        BubbleHintView* Bubble;
    };
    const BaseValuesWrapper& values = *ParamsOf(Context().Params())->Values->Default;
    const Notice notice = [&]() -> Notice {
        switch (type) {
            case TabType::Events:
                return {values.EventsUnlockCupsCount, "event_lock_notice", _eventBubbleHintView.Get()};
            case TabType::Garage:
                return {values.GarageUnlockCupsCount, "garage_lock_notice", _garageBubbleHintView.Get()};
            case TabType::Shop:
                return {values.ShopUnlockCupsCount, "shop_lock_notice", _shopBubbleHintView.Get()};
            default:
                throw ArgumentOutOfRangeException("type");
        }
    }();
    const int cups = PlayerOf(Context().User())->Collectables.Safe(CollectableType::Cups);
    notice.Bubble->Render(Format(Context().Localization().GetString(notice.Key), notice.UnlockCups - cups));
    // The pointer is captured by value because the notice is a local that is gone when the next
    // frame comes.
    _noticeWatch = EveryFrame().Subscribe(*notice.Bubble, [this, bubble = notice.Bubble] {
        if (!Input::AnyKeyWentDown() && Input::TouchCount() == 0) return;
        bubble->Hide();
        // The watch ends itself last, once the captured bubble has been used.
        _noticeWatch.Clear();
    });
}

// This and HideAsync are no coroutines: the bar has moved when the call returns, awaited or not.
Task<> TabsBehaviour::ShowAsync() {
    Object().SetPosition(_home);
    return {};
}

Task<> TabsBehaviour::HideAsync() {
    // The bar is moved, not deactivated, and keeps its X and Z.
    Object().SetPosition({_home.X, HiddenY, _home.Z});
    return {};
}

// Goes by the item's class, not its Type(); the first match wins, and null means that the bar has
// no such item.
template <class Item>
Item* TabsBehaviour::FindItem() const {
    for (TabItemView* item : _items)
        if (auto* found = dynamic_cast<Item*>(item)) return found;
    return nullptr;
}

void TabsBehaviour::UpdatePilotBadge(int availableUpgradesCount, bool isVisible) {
    if (auto* item = FindItem<PilotTabItemView>()) Start(item->UpdateBadgeAsync(availableUpgradesCount, isVisible));
}

void TabsBehaviour::UpdateGarageBadge(int availableUpgradesCount, bool hasNewCars, bool isVisible) {
    if (auto* item = FindItem<GarageTabItemView>())
        Start(item->UpdateBadgeAsync(availableUpgradesCount, hasNewCars, isVisible));
}

void TabsBehaviour::UpdateEventsBadge(int availableUpgradesCount, bool isVisible) {
    if (auto* item = FindItem<EventsTabItemView>()) Start(item->UpdateBadgeAsync(availableUpgradesCount, isVisible));
}

void TabsBehaviour::UpdateHubBadge(int availableUpgradesCount, bool isVisible) {
    if (auto* item = FindItem<HubTabItemView>()) Start(item->UpdateBadgeAsync(availableUpgradesCount, isVisible));
}

void TabsBehaviour::UpdateShopBadge(bool newVisibility, int count, bool isVisible) {
    // The item takes the count before the new-mark flag, the other way round than this method.
    // Both convert silently, so a swap would still compile.
    if (auto* item = FindItem<ShopTabItemView>()) Start(item->UpdateBadgeAsync(count, newVisibility, isVisible));
}

// Null when no item has this type, so callers have to test the result.
Ref<Button> TabsBehaviour::FindTabButton(TabType type) {
    for (TabItemView* item : _items)
        if (item->Type() == type) return &item->ActionButton();
    return nullptr;
}

}
