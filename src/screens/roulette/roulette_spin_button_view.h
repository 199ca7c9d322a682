/*
 * Offers a spin button that keeps its own look up to date. The owner listens to SpinListener,
 * calls RenderAsync when the button is shown, and brackets a spin with SetSpinning(true) and
 * SetSpinning(false).
 */
#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "engine/ui/text.h"

namespace Tavren::Services {
struct IRouletteService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// Begins a workout, and says what it costs or when the next free one comes.
class RouletteSpinButtonView final : public ContextButtonBehaviour {
public:
    Engine::Stream<Engine::Unit>& SpinListener() { return _onSpinSubject; }
    void SetSpinning(bool isSpinning);
    Engine::Task<> RenderAsync();
    // Starts the render and does not wait for it; await RenderAsync where the order matters.
    void Refresh() { Engine::Start(RenderAsync()); }

private:
    static constexpr double DefaultInterval = 0.5;  // seconds

    void OnInjectComplete() override;
    Engine::Task<> RenderTimerAsync();

    FIELD(Engine::SceneObject, _enabledLayout);
    FIELD(Engine::SceneObject, _disabledLayout);
    FIELD(Engine::SceneObject, _dumbbellLayout);  // the price
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _priceText);
    FIELD(Engine::SceneObject, _freeSpinCountLayout);
    FIELD(Engine::Text, _freeSpinCountText);
    FIELD(Engine::SceneObject, _nextFreeSpinLayout);
    FIELD(Engine::Text, _nextFreeSpinTimerText);
    INJECT(Services::IRouletteService, _rouletteService);
    INJECT(Services::IVirtualTimeService, _timeService);

    bool _isSpinning = false;
    // Active while a free spin is being waited for.
    Engine::SubscriptionSlot _interval;
    Engine::Subject<Engine::Unit> _onSpinSubject;
};

}
