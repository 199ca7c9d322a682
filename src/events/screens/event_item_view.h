#pragma once

#include "hub/widgets/context_button_behaviour.h"
#include "model/event.h"

namespace Tavren::Ui {

// The card of an event: a cover while it is new, then its steps, rewards and time.
class EventItemView final : public ContextButtonBehaviour {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::EventSocket> socket);
    Engine::Task<> RenderUnlockAsync();  // the cover opens

    Models::VisualType Type() const { return _type; }
    const Models::Shared<Models::EventSocket>& Socket() const { return _socket; }  // rendered last

    // Taps, by what they mean.
    Engine::Stream<Models::Shared<Models::EventContext>>& ClickDataListener() { return _onClickDataSubject; }
    Engine::Stream<Models::Shared<Models::EventContext>>& ClickInfoListener() { return _onClickInfoSubject; }
    Engine::Stream<Models::Shared<Models::EventSocket>>& ClickNewListener() { return _onClickNewSubject; }
    Engine::Stream<Models::Shared<Models::EventSocket>>& RetryClickListener() { return _onRetryClickSubject; }
    Engine::Stream<Models::Shared<Models::EventSocket>>& ExpireListener() { return _onExpireSubject; }  // time is up

private:
    Models::VisualType _type = Models::VisualType::Common;
    Models::Shared<Models::EventSocket> _socket;
    Engine::Subject<Models::Shared<Models::EventContext>> _onClickDataSubject;
    Engine::Subject<Models::Shared<Models::EventContext>> _onClickInfoSubject;
    Engine::Subject<Models::Shared<Models::EventSocket>> _onClickNewSubject;
    Engine::Subject<Models::Shared<Models::EventSocket>> _onRetryClickSubject;
    Engine::Subject<Models::Shared<Models::EventSocket>> _onExpireSubject;
};

}
