/*
 * Draws the spin button in its free, paid and spinning states, with a countdown to the next free
 * spin. User updates and SetSpinning both lead to a full render from current data, so the look
 * needs no bookkeeping beyond one flag. The countdown runs on a timer of its own, which rendering
 * starts and stops.
 */
#include "screens/roulette/roulette_spin_button_view.h"

#include "common/amount_color.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/roulette.h"
#include "services/progress/virtual_time_service.h"
#include "services/roulette/roulette_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RouletteSpinButtonView)

using namespace Models;

void RouletteSpinButtonView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    ActionButton().ClickListener().Subscribe(*this, [this] { _onSpinSubject.Emit(); });
    Context().User().UpdateListener().Subscribe(*this, [this] { Refresh(); });
}

void RouletteSpinButtonView::SetSpinning(bool isSpinning) {
    _isSpinning = isSpinning;
    SetBounce(!isSpinning);
    Refresh();
}

Engine::Task<> RouletteSpinButtonView::RenderAsync() {
    const int price = (co_await _rouletteService->SpinCostAsync()).Safe(CollectableType::SimpleDumbbell);
    const bool isEnough = co_await _rouletteService->HasEnoughAsync();
    const Shared<RouletteIndex> index = PlayerOf(Context().User())->RouletteIndex;
    const int freeCount = index ? index->FreeSpinCount : 0;
    // A free spin beats the price: with one in hand and a price of 5 the title is the free one and
    // the dumbbell layout stays hidden.
    const bool isPaid = freeCount < 1 && price > 0;

    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(_isSpinning ? texts.GetString("spinning") + "..."
                                    : texts.GetString(isPaid ? "spin" : "spin_free"));
    _priceText->SetText(std::to_string(price));
    _priceText->SetColor(AmountColor(isEnough));
    _freeSpinCountText->SetText(std::to_string(freeCount));
    _enabledLayout->SetActive(!_isSpinning);
    _disabledLayout->SetActive(_isSpinning);
    _dumbbellLayout->SetActive(isPaid && !_isSpinning);
    _freeSpinCountLayout->SetActive(freeCount > 0);

    // With a FreeSpinMaxCount of 0 no free spin is waited for, so no countdown is shown.
    const bool isWaiting = freeCount < 1 && ParamsOf(Context().Params())->Roulette->Settings->FreeSpinMaxCount > 0;
    if (!isWaiting) {
        _interval.Clear();
        _nextFreeSpinLayout->SetActive(false);
    } else if (!_interval.IsActive()) {
        // A timer that already runs is left alone, so frequent user updates do not keep restarting
        // it.
        _interval = Engine::Every(DefaultInterval, [this] { Engine::Start(RenderTimerAsync()); }, true).Until(*this);
    }
}

Engine::Task<> RouletteSpinButtonView::RenderTimerAsync() {
    const Engine::Duration left = co_await _rouletteService->FreeSpinTimeLeft();
    // Shown here and not in RenderAsync, so the layout appears once the time is known.
    _nextFreeSpinLayout->SetActive(true);
    _nextFreeSpinTimerText->SetText(_timeService->DefaultFormat(left));
}

}
