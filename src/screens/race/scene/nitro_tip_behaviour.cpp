/*
 * Shows the bubble, either at once with a given text or by itself after a delay, and hides it when
 * its time is up. Two timers carry this: _autoTip waits to show, _hiding waits to hide, and Hide
 * stops both.
 */
#include "screens/race/scene/nitro_tip_behaviour.h"

#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/properties.h"

namespace Tavren::Ui {

BEHAVIOUR(NitroTipBehaviour)

namespace {
constexpr const char* Show = "Show";
constexpr float PressedScale = 1.2f;
constexpr float PressSeconds = 0.15f;
}

void NitroTipBehaviour::RenderTip(const std::string& message, float seconds) {
    Object().SetActive(true);
    _animator->SetBool(Show, true);
    _noticeText->SetText(message);
    // A tip that comes earlier cancels the automatic one still waiting, which would otherwise
    // replace its text.
    _autoTip.Clear();
    _hiding = Engine::After(seconds, [this] { Hide(); }).Until(*this);
}

void NitroTipBehaviour::RenderAutoTip() {
    if (Context().User().Latest()->Properties<Models::Properties>()->LastUseNitro < 1) return;
    const std::string message = Context().Localization().GetString("race_nitro_notification");
    _autoTip = Engine::After(AutoTipDelay, [this, message] {
                   RenderTip(message, AutoTipDuration);
                   _isAutoTip = true;
               }).Until(*this);
}

void NitroTipBehaviour::RenderPress(bool isPressed) {
    // Whoever presses has understood the automatic tip, so it goes before its five seconds are
    // over.
    if (isPressed && _isAutoTip) Hide();
    Engine::Tween::Scale(Object(), isPressed ? PressedScale : 1.0f, PressSeconds);
}

void NitroTipBehaviour::Hide() {
    _hiding.Clear();
    _autoTip.Clear();
    _animator->SetBool(Show, false);
    _isAutoTip = false;
}

}
