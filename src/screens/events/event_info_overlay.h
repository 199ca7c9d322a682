/*
 * Declares the overlay with the rules and rewards of an event. RenderAsync copies _chainTemplate
 * under _chainParent for the rewards and, for a timed event, leaves a tick running in _interval,
 * which must end when the overlay closes.
 */
#pragma once

#include "base/overlay.h"
#include "screens/events/event_chain_view.h"

namespace Tavren::Services {
struct IEventsService;
struct IVirtualTimeService;
struct IWheelService;
}

namespace Tavren::Ui {

// The rules of an event and all that it pays.
class EventInfoOverlay final : public Services::BaseOverlay<Models::EventSocket> {
public:
    // Also bounds how late the overlay notices that the time is up: about half a second.
    static constexpr double DefaultInterval = 0.5;  // seconds

    EventInfoOverlay();
    ~EventInfoOverlay() override;
    Engine::Task<> RenderAsync(Models::Shared<Models::EventSocket> socket) override;

private:
    // The wheel's list if the event ends with a wheel, else the rewards of the chain in step
    // order.
    Engine::Task<Models::List<Models::EventReward>> FindRewardsAsync(Models::Shared<Models::EventSocket> socket);
    std::string PlaceToReach(const Models::Chain& step) const;  // "3rd"
    // Also called by the tick at the end of the time, not just by a click.
    Engine::Task<> OnCloseClick() override;
    void OnIntervalLoop(Engine::DateTime end);
    Engine::Task<> OnChainItemInfoClick(Models::Shared<Models::EventReward> reward);

    FIELD(Engine::SceneObject, _contentRect);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _typeText);
    FIELD(Engine::Text, _rulesContentText);
    FIELD(Engine::Image, _timerBgImage);
    FIELD(Engine::Text, _timerText);
    TEMPLATE_FIELD(EventChainInfoView, _chainTemplate);
    FIELD(Engine::SceneObject, _chainParent);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IWheelService, _wheelService);
    INJECT(Services::IVirtualTimeService, _timeService);
    // Stays empty for events without a time limit.
    Engine::SubscriptionSlot _interval;
};

}
