/*
 * Declares the tab bar as the rest of the game sees it through ITabsView, along with the stream
 * that reports selections. Initialize makes the first selection and is meant to come after
 * injection, since SelectAsync uses the items and services filled in by then. The current tab is
 * the state that the selection path turns on.
 */
#pragma once

#include "base/audio_track_service.h"
#include "common/tabs_view.h"
#include "common/widgets/bubble_hint_view.h"
#include "screens/hub/tab_item_view.h"

namespace Tavren::Services {
struct IRouletteService;
struct ITutorialService;
}

namespace Tavren::Ui {

// The hub's tab bar. Whoever shows the pages listens to what is selected.
class TabsBehaviour final : public Lumo::InjectContextBehaviour, public Services::ITabsView {
public:
    TabsBehaviour();
    ~TabsBehaviour() override;

    Engine::Stream<Models::TabOptions>& OnClickListener() { return _onClickSubject; }
    // Does not wait for the selection. As the tab is still None, SelectAsync takes it for the
    // first one and leaves out the tap's sound and haptics.
    void Initialize() { Engine::Start(SelectAsync({.Type = Models::TabType::Hub})); }

    Models::TabType CurrentTab() const override { return _currentTab; }
    Engine::Task<> ShowAsync() override;
    Engine::Task<> HideAsync() override;
    // The shop is shown again with its new options; any other tab that is shown already stays as it is.
    Engine::Task<> SelectAsync(Models::TabOptions args) override;
    void UpdatePilotBadge(int availableUpgradesCount, bool isVisible) override;
    void UpdateGarageBadge(int availableUpgradesCount, bool hasNewCars, bool isVisible) override;
    void UpdateEventsBadge(int availableUpgradesCount, bool isVisible) override;
    void UpdateHubBadge(int availableUpgradesCount, bool isVisible) override;
    void UpdateShopBadge(bool newVisibility, int count, bool isVisible) override;
    Engine::Ref<Engine::Button> FindPlayButton() override { return _playButton.Get(); }
    Engine::Ref<Engine::Button> FindTabButton(Models::TabType type) override;

private:
    void OnInjectComplete() override;
    // True when the roulette was opened and the selection must stop.
    Engine::Task<bool> TryOpenRouletteAsync();
    void ShowLockNotice(Models::TabType type);
    void AnswerTap();
    template <class Item>
    Item* FindItem() const;

    FIELD(Engine::Button, _playButton);
    // One bubble for each tab that ShowLockNotice can explain.
    FIELD(BubbleHintView, _eventBubbleHintView);
    FIELD(BubbleHintView, _garageBubbleHintView);
    FIELD(BubbleHintView, _shopBubbleHintView);
    LIST_FIELD(TabItemView, _items);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::ITutorialService, _tutorialService);
    INJECT(Services::IRouletteService, _rouletteService);

    Engine::Vector3 _home;
    // None until the first selection gets through.
    Models::TabType _currentTab = Models::TabType::None;
    Engine::Subject<Models::TabOptions> _onClickSubject;
    // Waits for the input that hides the lock bubble.
    Engine::SubscriptionSlot _noticeWatch;
};

}
