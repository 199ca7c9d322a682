#include "screens/race/scene/nitro_button_behaviour.h"

#include "engine/input/input.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "framework/params_service.h"
#include "framework/utils/rich_host.h"
#include "model/params.h"
#include "model/values.h"

namespace Tavren::Ui {

BEHAVIOUR(NitroButtonBehaviour)

using Engine::Input;

namespace {
constexpr float PressedScale = 1.2f;
constexpr float PressSeconds = 0.15f;
}

void NitroButtonBehaviour::OnInjectComplete() {
    _button = Object().Get<Engine::Button>();
    _button->AnswersItself();                             // with the nitro, and not when the finger lets go
    _keySign->SetActive(Utils::RichHost::IsAnyEditor());  // phones have no keys
    const Models::BaseValuesWrapper& values = *Context().Params().Current<Models::ParamsWrapper>()->Values->Default;
    _lengthValue = float(values.NitroValueSeconds);
    _refreshValue = float(values.NitroRefreshSeconds);
}

bool NitroButtonBehaviour::IsHeld() {
    if (!_button->IsUsable()) return _isActive = _isKeyActive = false;
    if (Input::KeyWentDown(Key) && Input::IsLive()) _isKeyActive = true;
    if (!Input::KeyIsHeld(Key)) _isKeyActive = false;
    // While the game stands still, there is no nitro; who holds the button by then has it as soon as time runs again.
    if (Engine::Time::Scale() <= 0.0f) return false;
    return _isKeyActive || (_isActive && (Input::PointerIsHeld() || Input::TouchCount() > 0));
}

void NitroButtonBehaviour::OnStep() {
    const bool isPressed = IsHeld();
    _pressedProperty.Set(isPressed);
    const float seconds = isPressed ? _lengthValue : _refreshValue;
    const float change = seconds > 0.0f ? Engine::Time::Delta() / seconds : 1.0f;
    _valueProperty.Set(Engine::Clamp01(_valueProperty.Value() + (isPressed ? -change : change)));
    // An empty one lets go by itself; the next press takes what has come back by then.
    if (isPressed && _valueProperty.Value() == 0.0f) _isActive = _isKeyActive = false;
}

void NitroButtonBehaviour::Render(StyleType styleType) {
    switch (styleType) {
        case StyleType::Normal:
            _nitroIcon->SetSprite(_nitroSpriteDefault);
            _nitroValue->SetSprite(_sliderSpriteDefault);
            return;
        case StyleType::Ultra:
            _nitroIcon->SetSprite(_nitroSpriteUltra);
            _nitroValue->SetSprite(_sliderSpriteUltra);
            return;
    }
    throw Engine::ArgumentOutOfRangeException("styleType");
}

void NitroButtonBehaviour::SetValue(float value) {
    _nitroValue->SetFillAmount(value);
    _fullSign->SetActive(value >= 1.0f && _button->Interactable());  // not behind the finish
}

void NitroButtonBehaviour::RenderPress(bool isPressed) {
    Engine::Tween::Scale(_nitroValueRoot, isPressed ? PressedScale : 1.0f, PressSeconds);
}

}
