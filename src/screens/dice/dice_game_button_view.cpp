/*
 * Shows the time left and the dice held on the button of the dice game. Each RenderAsync looks for
 * the event, hides the button if there is none, and otherwise starts a timer that updates the text
 * and refreshes the dice. The amount follows the updates of the user instead.
 */
#include "screens/dice/dice_game_button_view.h"

#include "engine/scene/world.h"
#include "framework/user_service.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/dice/dice_service.h"
#include "services/events/events_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(DiceGameButtonView)

using namespace Models;
using Engine::Task;

void DiceGameButtonView::OnInjectComplete() {
    Context().User().UpdateListener().Subscribe(*this, [this] { RenderDiceAmount(); });
    _innerButton->ClickListener().Subscribe(*this, [this] { _onClickSubject.Emit(); });
}

Task<> DiceGameButtonView::RenderAsync() {
    const std::optional<DiceEvent> event = co_await DiceEvent::FindAsync(*_eventsService);
    if (!event) co_return Object().SetActive(false);
    // The event is captured by value, as the timer outlives this call. It ends when the button is
    // disabled, and OnEnable starts anew.
    _interval =
        Engine::Every(DefaultInterval, [this, event] { Start(OnIntervalLoop(*event)); }, true).Until(EnabledLife());
}

Task<> DiceGameButtonView::OnIntervalLoop(DiceEvent event) {
    const Engine::Duration left = event.TimeLeft(*_timeService);
    // Hiding the button also ends the timer, through EnabledLife.
    if (left.TotalSeconds() <= 0.0) co_return Object().SetActive(false);
    _timerText->SetText(_timeService->DefaultFormat(left));
    co_await _diceService->RefreshDicesAsync();
}

void DiceGameButtonView::RenderDiceAmount() {
    const int count = PlayerOf(Context().User())->Collectables.Safe(CollectableType::SimpleDice);
    // With no dice the whole layout goes, not just the number.
    _dicesAmountLayout->SetActive(count > 0);
    _dicesAmountText->SetText(std::to_string(count));
}

}
