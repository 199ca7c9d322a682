/*
 * Declares a button that counts down to the end of the dice event and shows how many dice the
 * player has. Render and OnEnable both start RenderAsync, which finds the event and sets up the
 * repeating OnIntervalLoop.
 */
#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "screens/dice/dice_event.h"

namespace Tavren::Services {
struct IDiceService;
struct IEventsService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// The hub's way to the dice board, as long as its event lasts.
class DiceGameButtonView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr double DefaultInterval = 1.0;  // seconds

    // Passes on the clicks of the inner button; what they open is up to the subscriber.
    Engine::Stream<Engine::Unit>& ClickListener() { return _onClickSubject; }
    void Render() { Start(RenderAsync()); }  // also whenever it is shown

private:
    void OnInjectComplete() override;
    void OnEnable() override { Render(); }
    Engine::Task<> RenderAsync();
    void RenderDiceAmount();
    // By value, since the coroutine may outlast the timer call that started it.
    Engine::Task<> OnIntervalLoop(DiceEvent event);

    FIELD(ContextButtonBehaviour, _innerButton);
    FIELD(Engine::Text, _timerText);
    FIELD(Engine::SceneObject, _dicesAmountLayout);
    FIELD(Engine::Text, _dicesAmountText);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IVirtualTimeService, _timeService);
    INJECT(Services::IDiceService, _diceService);

    // Holds the timer started by RenderAsync.
    Engine::SubscriptionSlot _interval;
    Engine::Subject<Engine::Unit> _onClickSubject;
};

}
