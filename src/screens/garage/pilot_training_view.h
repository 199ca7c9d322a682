#pragma once

#include "common/widgets/bubble_hint_view.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/ui/text.h"

namespace Tavren::Services {
struct IHuntService;
struct IRouletteService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// One way to train: what it costs, and when it is free again. A tap opens it, or tells what is missing.
class PilotTrainingView : public ContextButtonBehaviour {
public:
    virtual Engine::Task<> RenderAsync(int requiredCups) = 0;
    virtual Engine::Task<> RenderTimer() = 0;
    // In a bubble, which the next tap closes, wherever it is.
    void RenderLockTip(int currentCups, int requiredCups);
    void SetUnlockable(bool isUnlock);
    bool IsUnlock() const { return _isUnlock; }
    Engine::Stream<Engine::Unit>& InfoClickListener() { return _onInfoClickSubject; }

protected:
    void OnInjectComplete() override;
    int MaxCups() const;
    // Locked until the player has had so many cups.
    void ShowState(const char* notesKey, int requiredCups, Engine::Color notesColor);

    FIELD(Engine::Text, _notesText);
    FIELD(Engine::Text, _valueText);
    FIELD(Engine::Text, _timerText);
    FIELD(Engine::SceneObject, _timerLayout);

private:
    FIELD(Engine::Button, _infoButton);
    FIELD(BubbleHintView, _bubbleHintView);
    FIELD(Engine::SceneObject, _lockLayout);
    FIELD(Engine::SceneObject, _unlockLayout);

    bool _isUnlock = false;
    Engine::SubscriptionSlot _tipWatch;
    Engine::Subject<Engine::Unit> _onInfoClickSubject;
};

// The roulette, for dumbbells.
class PilotTraining1View final : public PilotTrainingView {
public:
    PilotTraining1View();
    ~PilotTraining1View() override;
    Engine::Task<> RenderAsync(int requiredCups) override;
    Engine::Task<> RenderTimer() override;

private:
    INJECT(Services::IRouletteService, _rouletteService);
    INJECT(Services::IVirtualTimeService, _virtualTimeService);
};

// The hunt, for keys.
class PilotTraining2View final : public PilotTrainingView {
public:
    PilotTraining2View();
    ~PilotTraining2View() override;
    Engine::Task<> RenderAsync(int requiredCups) override;
    Engine::Task<> RenderTimer() override;

private:
    INJECT(Services::IHuntService, _huntService);
    INJECT(Services::IVirtualTimeService, _virtualTimeService);
};

// Not built yet.
class PilotTraining3View final : public PilotTrainingView {
public:
    Engine::Task<> RenderAsync(int requiredCups) override;
    Engine::Task<> RenderTimer() override { return {}; }
};

}
