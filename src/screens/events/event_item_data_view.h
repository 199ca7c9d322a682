/*
 * Declares the opened face of an event card, with its texts, a strip of reward steps, the best
 * reward, a timer and a retry button. EventItemView hands it a socket through RenderAsync, then
 * asks for the index of the step on show. Three subjects carry events outwards; the card passes
 * them on to the page, which does the work. The reward lookup is static, so that EventNewOverlay
 * can list the same rewards without a card.
 */
#pragma once

#include "screens/events/event_chain_view.h"
#include "screens/events/event_reward_views.h"

namespace Tavren::Services {
// Forward declarations will do, since this header takes the services by reference or injects them.
// Code that calls them needs their own headers.
struct IEventsService;
struct IVirtualTimeService;
struct IWheelService;
}

namespace Tavren::Ui {

// What the card of an event tells once the player has opened it.
class EventItemDataView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr double DefaultInterval = 0.5;  // seconds
    // What each step takes in the strip; one slides into the next.
    static constexpr float ChainStartWidth = 172.0f;
    // The widths differ by place in the strip. With the space below, a start, one middle and an
    // end step come to 172 - 16 + 168 - 16 + 160 = 468.
    static constexpr float ChainMiddleWidth = 168.0f;
    static constexpr float ChainEndWidth = 160.0f;
    static constexpr float ChainSpace = -16.0f;
    static constexpr float ChainOffsetBase = 36.0f;  // before the first one
    static constexpr float ChainOffsetItem = -165.0f;

    EventItemDataView();
    ~EventItemDataView() override;

    // What its steps pay, one after the other; or what its wheel may pay. The last one is the best.
    static Engine::Task<Models::List<Models::EventReward>> FindRewardsAsync(Services::IEventsService& events,
                                                                            Services::IWheelService& wheel,
                                                                            Models::Shared<Models::EventSocket> socket);

    // The same view is rendered again, for example after a paid retry, so a render has to replace
    // what the one before it left.
    Engine::Task<> RenderAsync(Models::Shared<Models::EventSocket> socket);
    // EventItemView compares this with Chain::Index when the card is tapped, so it only makes
    // sense for the socket of the latest render. It is 0 before the first one.
    int CurrentChainIndex() const { return _currentChainIndex; }  // rendered last

    Engine::Stream<Models::Shared<Models::EventContext>>& ClickInfoListener() { return _onClickInfoSubject; }
    // The card forwards this to the page, which answers by building its cards anew.
    Engine::Stream<Models::Shared<Models::EventSocket>>& ExpireListener() { return _onExpireSubject; }
    // Carries a wish only: the page checks the gems and asks for the retry.
    Engine::Stream<Models::Shared<Models::EventSocket>>& RetryClickListener() { return _onRetryClickSubject; }

protected:
    void OnDisable() override;

private:
    using SocketPtr = Models::Shared<Models::EventSocket>;
    using Rewards = Models::List<Models::EventReward>;

    void RenderTexts(const Models::Event& event, const Models::EventSocket& socket);
    void RenderChains(const Rewards& rewards, bool isDaily);
    void RenderBase(const Rewards& rewards);
    void ClearChains();
    void ShowCurrentStep(float chainsWidth);
    void RenderTimer(SocketPtr socket, const Models::Event& event);
    void OnIntervalLoop(SocketPtr socket, Engine::Duration duration);
    void RenderLockState(const Models::EventSocket& socket);
    Engine::Task<> ApplyStyle(Models::VisualType type, Models::CollectableType best, bool isCompleted);
    Engine::Task<> OnClickInfoHandler(SocketPtr socket);

    FIELD(Engine::Button, _infoButton);
    FIELD(Engine::SceneObject, _highlighter);
    FIELD(Engine::Image, _bgImage);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _raceText);
    FIELD(Engine::Text, _notesText);
    FIELD(Engine::Text, _rewardText);
    FIELD(EventRewardsView, _rewardsLayout);
    FIELD(Engine::SceneObject, _chainsLayout);
    FIELD(Engine::SceneObject, _baseParent);    // inside the next one
    FIELD(Engine::SceneObject, _chainsParent);  // moves sideways, so that the step to race is seen
    TEMPLATE_FIELD(EventChainView, _baseView);
    TEMPLATE_FIELD(EventChainView, _startView);
    TEMPLATE_FIELD(EventChainView, _middleView);
    TEMPLATE_FIELD(EventChainView, _endView);
    FIELD(Engine::Image, _timerBgImage);
    FIELD(Engine::Text, _timerText);
    FIELD(Engine::Text, _newRaceInText);
    FIELD(Engine::Image, _permanentBgImage);
    FIELD(Engine::SceneObject, _completedLayout);
    FIELD(Engine::SceneObject, _loseLayout);
    FIELD(Engine::Button, _retryButton);
    FIELD(Engine::Text, _retryValueText);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IWheelService, _wheelService);
    INJECT(Services::IVirtualTimeService, _timeService);

    int _currentChainIndex = 0;
    // Plain pointers, so clearing the vector does not destroy the views themselves.
    std::vector<EventChainView*> _chainViews;
    Engine::SubscriptionSlot _interval;
    Engine::Lifetime _buttons;
    Engine::Subject<Models::Shared<Models::EventContext>> _onClickInfoSubject;
    Engine::Subject<Models::Shared<Models::EventSocket>> _onExpireSubject;
    Engine::Subject<Models::Shared<Models::EventSocket>> _onRetryClickSubject;
};

}
