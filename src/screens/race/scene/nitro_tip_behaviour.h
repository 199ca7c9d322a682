#pragma once

#include "engine/motion/animator.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"

namespace Tavren::Ui {

// The speech bubble beside the nitro button.
class NitroTipBehaviour final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float AutoTipDelay = 10.0f;  // seconds
    static constexpr float AutoTipDuration = 5.0f;

    void RenderTip(const std::string& message, float seconds);
    // After a while, for players who have raced without nitro lately.
    void RenderAutoTip();
    void RenderPress(bool isPressed);
    void Hide();  // also the one that is still to come

private:
    void OnInjectComplete() override { Object().SetActive(false); }

    FIELD(Engine::Animator, _animator);  // with the switch "Show"
    FIELD(Engine::Text, _noticeText);

    bool _isAutoTip = false;  // the automatic one is on the screen
    Engine::SubscriptionSlot _hiding;
    Engine::SubscriptionSlot _autoTip;
};

}
