#pragma once

#include "engine/input/input_event.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "framework/inject_context_behaviour.h"

namespace Tavren::Ui {

// Held down, by pointer or by key, it gives nitro for as long as its charge lasts; let go, it fills up again. It only
// tells: the race gives the car its nitro.
class NitroButtonBehaviour final : public Lumo::InjectContextBehaviour, public Engine::PointerReceiver {
public:
    enum class StyleType { Normal, Ultra };
    static constexpr Engine::Key Key = Engine::Key::Space;  // does the same

    Engine::Button& Button() const { return *_button; }
    Engine::Stream<bool>& PressedListener() { return _pressedProperty; }
    Engine::Stream<float>& ValueProperty() { return _valueProperty; }  // the charge, 0 to 1

    void Render(StyleType styleType);
    void SetValue(float value);  // shows it
    void RenderPress(bool isPressed);

    void OnPointerEnter(const Engine::PointerEvent&) override { _isActive = true; }
    void OnPointerExit(const Engine::PointerEvent&) override { _isActive = false; }
    void OnPointerDown(const Engine::PointerEvent&) override { _isActive = true; }
    void OnPointerUp(const Engine::PointerEvent&) override { _isActive = false; }

private:
    void OnInjectComplete() override;
    void OnStep() override;
    bool IsHeld();

    Engine::Button* _button = nullptr;  // on the same object
    FIELD(Engine::Image, _nitroValue);
    FIELD(Engine::SceneObject, _nitroValueRoot);
    FIELD(Engine::Image, _nitroIcon);
    FIELD(Engine::SceneObject, _fullSign);
    FIELD(Engine::SceneObject, _keySign);
    VALUE(Engine::SpritePtr, _nitroSpriteDefault);
    VALUE(Engine::SpritePtr, _nitroSpriteUltra);
    VALUE(Engine::SpritePtr, _sliderSpriteDefault);
    VALUE(Engine::SpritePtr, _sliderSpriteUltra);

    float _lengthValue = 2.0f;   // seconds that a full charge lasts
    float _refreshValue = 4.0f;  // seconds that an empty one takes to fill
    bool _isActive = false;      // the pointer is on it
    bool _isKeyActive = false;
    Engine::Property<float> _valueProperty{1.0f};
    Engine::Property<bool> _pressedProperty{false};
};

}
