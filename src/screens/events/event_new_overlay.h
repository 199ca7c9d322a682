/*
 * Declares the overlay shown when a new event is opened. Its base passes the socket to
 * RenderAsync, which fills texts, rewards and artwork from the injected services. The page listens
 * to the action stream to start the race.
 */
#pragma once

#include "base/overlay.h"
#include "engine/stage/particles.h"
#include "screens/events/event_chain_view.h"
#include "screens/events/event_reward_views.h"

namespace Tavren::Services {
struct IEventsService;
struct IWheelService;
}

namespace Tavren::Ui {

// Introduces an event that the player has just opened.
class EventNewOverlay final : public Services::BaseOverlay<Models::EventSocket> {
public:
    EventNewOverlay();
    ~EventNewOverlay() override;

    // Carries no data, so the listener has to remember which socket it opened the overlay for.
    Engine::Stream<Engine::Unit>& ActionListener() { return _onActionSubject; }  // the player wants to race it
    Engine::Task<> RenderAsync(Models::Shared<Models::EventSocket> socket) override;

private:
    void OnInjectComplete() override;
    // Expects the rewards in chain order, as the position picks the template.
    void RenderChains(Models::VisualType type, const Models::List<Models::EventReward>& rewards);

    FIELD(Engine::Button, _actionButton);
    FIELD(Engine::Button, _infoButton);
    FIELD(Engine::Image, _bgImage);
    FIELD(Engine::Particles, _starsEffect);
    FIELD(Engine::SceneObject, _highlighter);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _notesText);
    FIELD(EventRewardsView, _rewardsLayout);
    FIELD(Engine::SceneObject, _baseParent);
    FIELD(Engine::SceneObject, _chainsParent);
    // The base template serves events that pay by luck; the other three form a chain by position.
    TEMPLATE_FIELD(EventChainView, _baseView);
    TEMPLATE_FIELD(EventChainView, _startView);
    TEMPLATE_FIELD(EventChainView, _middleView);
    TEMPLATE_FIELD(EventChainView, _endView);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IWheelService, _wheelService);
    Engine::Subject<Engine::Unit> _onActionSubject;
};

}
