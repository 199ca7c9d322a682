/*
 * Shows a countdown with a price and two buttons, and reports taps on the buttons as streams.
 * RenderAsync sets up everything, ads included; Refresh is the smaller call for a running clock.
 * Injected services supply the numbers, and the owner listens to the streams and does the
 * spending.
 */
#pragma once

#include "common/widgets/bubble_hint_view.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/core/clock.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace Tavren::Services {
struct IRouletteService;
struct IVirtualAdsService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// The pilot rests after a workout: for how long, and two ways to shorten it.
class RouletteLockView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr double NoAdsHintTime = 2.0;  // seconds

    // Fires after the count of ads left has been checked, so a tap that is answered with the hint
    // gives no event.
    Engine::Stream<Engine::Unit>& AdsClickListener() { return _onAdsClickSubject; }
    // Fires on each tap without a look at the price or the balance; the listener has to check
    // both.
    Engine::Stream<Engine::Unit>& HardClickListener() { return _onHardClickSubject; }
    Engine::Task<> RenderAsync(Engine::Duration timeLeft);
    void Refresh(Engine::Duration timeLeft);

private:
    void OnInjectComplete() override;
    void OnDisable() override;
    Engine::Task<int> CountAdsLeftAsync();
    Engine::Task<> RenderAdsAsync();
    void RenderHard(Engine::Duration timeLeft);
    Engine::Task<> RenderPriceAsync();
    Engine::Task<> OnAdsClick();
    void ShowNoAdsHint();
    void HideNoAdsHint();

    FIELD(Engine::Text, _timeText);
    FIELD(Engine::SceneObject, _dumbbellIcon);
    FIELD(Engine::Text, _priceText);  // of the workout that the pilot rests for
    FIELD(Engine::Image, _priceGround);
    FIELD(ContextButtonBehaviour, _adsButton);
    FIELD(BubbleHintView, _adsHintView);
    FIELD(Engine::SceneObject, _adsEnabledLayout);
    FIELD(Engine::SceneObject, _adsDisabledLayout);
    FIELD(Engine::Text, _adsTitleText);  // the time that it saves
    FIELD(Engine::Text, _adsCountText);
    FIELD(ContextButtonBehaviour, _hardButton);
    FIELD(Engine::SceneObject, _hardIconLayout);
    FIELD(Engine::Text, _hardValueText);
    VALUE(Engine::Color, _enoughGround);
    VALUE(Engine::Color, _missingGround);
    INJECT(Services::IVirtualTimeService, _timeService);
    INJECT(Services::IVirtualAdsService, _virtualAdsService);
    INJECT(Services::IRouletteService, _rouletteService);

    // Active while the hint is up, which is how OnDisable knows that there is something to undo.
    Engine::SubscriptionSlot _hintTimer;
    Engine::Subject<Engine::Unit> _onAdsClickSubject;
    Engine::Subject<Engine::Unit> _onHardClickSubject;
};

}
