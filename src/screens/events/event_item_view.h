/*
 * Declares the event card and the cover that hides it until it is viewed. The card owns no event
 * logic: it keeps the last socket, swaps between the two faces and turns taps into separate
 * streams. RenderAsync has to come first, since taps and the Socket accessor depend on what it
 * stored.
 */
#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "screens/events/event_item_data_view.h"

namespace Tavren::Ui {

// Covers a card until the player opens it.
class EventItemNewView final : public Lumo::InjectContextBehaviour {
public:
    // The card fades the whole cover through this group's alpha.
    Engine::CanvasGroup& Group() const { return *_group; }

private:
    FIELD(Engine::CanvasGroup, _group);
};

// The card of an event: a cover while it is new, then its steps, rewards and time.
class EventItemView final : public ContextButtonBehaviour {
public:
    static constexpr float EffectDuration = 0.15f;  // seconds
    // Holds back the cover's fade and the data view's growth, so the cover is seen to swell first.
    static constexpr float EffectDelay = 0.05f;
    static constexpr float NewViewScale = 1.25f;

    EventItemView();
    ~EventItemView() override;

    Engine::Task<> RenderAsync(Models::Shared<Models::EventSocket> socket);
    Engine::Task<> RenderUnlockAsync();  // the cover opens

    // Stays at the last event that was found; a render that finds none does not reset it.
    Models::VisualType Type() const { return _type; }
    // Null until the first render. The page lists a card only after rendering it, and then reads
    // the socket without a check.
    const Models::Shared<Models::EventSocket>& Socket() const { return _socket; }  // rendered last

    // Taps, by what they mean.
    Engine::Stream<Models::Shared<Models::EventContext>>& ClickDataListener() { return _onClickDataSubject; }
    Engine::Stream<Models::Shared<Models::EventContext>>& ClickInfoListener() { return _onClickInfoSubject; }
    // Sent instead of the data click while the socket is not yet viewed.
    Engine::Stream<Models::Shared<Models::EventSocket>>& ClickNewListener() { return _onClickNewSubject; }
    // Comes from the data view's own button, as a plain tap on a card with a price is ignored.
    Engine::Stream<Models::Shared<Models::EventSocket>>& RetryClickListener() { return _onRetryClickSubject; }
    Engine::Stream<Models::Shared<Models::EventSocket>>& ExpireListener() { return _onExpireSubject; }  // time is up

private:
    void OnInjectComplete() override;
    Engine::Task<> OnClickHandler();

    FIELD(EventItemDataView, _dataView);
    FIELD(EventItemNewView, _newView);
    INJECT(Services::IEventsService, _eventsService);

    Models::VisualType _type = Models::VisualType::Common;
    Models::Shared<Models::EventSocket> _socket;
    Engine::Subject<Models::Shared<Models::EventContext>> _onClickDataSubject;
    Engine::Subject<Models::Shared<Models::EventContext>> _onClickInfoSubject;
    Engine::Subject<Models::Shared<Models::EventSocket>> _onClickNewSubject;
    Engine::Subject<Models::Shared<Models::EventSocket>> _onRetryClickSubject;
    Engine::Subject<Models::Shared<Models::EventSocket>> _onExpireSubject;
};

}
