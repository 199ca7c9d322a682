#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "engine/ui/text.h"
#include "model/event.h"

namespace Tavren::Services {
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// The card of an event that is to come: the cups that it needs, or the time until it is back.
class EventItemLockView final : public ContextButtonBehaviour {
public:
    static constexpr double LoopInterval = 0.5;  // seconds

    EventItemLockView();
    ~EventItemLockView() override;

    Engine::Task<> RenderAsync(Models::Shared<Models::Event> event);  // its title alone
    Engine::Task<> RenderAsync(Models::Shared<Models::Event> event, int cups);
    Engine::Task<> RenderAsync(Models::Shared<Models::Event> event, Engine::DateTime nextAt);
    Engine::Stream<Engine::Unit>& EndTimeListener() { return _onEndTimeSubject; }  // once: the wait is over

protected:
    void OnInjectComplete() override;
    void OnDisable() override { _interval.Clear(); }

private:
    void OnIntervalLoop(Engine::DateTime nextAt);

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::SceneObject, _cupsLayout);
    FIELD(Engine::Text, _cupsText);
    FIELD(Engine::SceneObject, _timerLayout);
    FIELD(Engine::Text, _timerText);
    INJECT(Services::IVirtualTimeService, _timeService);

    Engine::SubscriptionSlot _interval;
    Engine::Subject<Engine::Unit> _onEndTimeSubject;
};

}
