#pragma once

#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/pointer.h"

// What moves by itself for as long as it is seen.
namespace Tavren::Ui {

// Bobs up and down: something here can be improved.
class LevelUpAnimation final : public Engine::Behaviour {
public:
    static constexpr float Offset = 20.0f;
    static constexpr float Duration = 0.75f;  // seconds, one way

protected:
    bool NeedsRect() const override { return true; }
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override { _tweener.Kill(); }

private:
    Engine::Vector2 _origin;
    Engine::Tween _tweener;
};

// Lets the pattern of the raw image on its object drift.
class BackgroundPatternBehaviour final : public Engine::Behaviour {
public:
    static constexpr float Target = -1.0f;   // one whole pattern, on both axes
    static constexpr float Duration = 5.0f;  // seconds

protected:
    void OnEnable() override;
    void OnDisable() override { _tween.Kill(); }

private:
    Engine::Tween _tween;
};

// A place of the screen where a finger turns a model. Left alone, the model turns by itself.
//
//   <ModelAxisRotationBehaviour size="700 600" _model="#car" defaultRotation="0 150 0" automaticRotationSpeed="12"/>
//
// On the object of a button it turns by a finger on the model alone, or on the part of it that _handle names: any other
// one taps, however it slides. Switched off, it turns the model back.
class ModelAxisRotationBehaviour final : public Engine::Behaviour, public Engine::PointerReceiver {
public:
    static constexpr float ReturnSeconds = 0.15f;

    bool FillsRect() const override { return true; }
    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent& event) override { --_fingers; }
    bool WantsDrag(Engine::Vector2 direction) const override;
    void OnDrag(const Engine::PointerEvent& event) override;

protected:
    bool NeedsRect() const override { return true; }
    void OnEnable() override;
    void OnStep() override;
    void OnDisable() override;

private:
    bool IsHandleAt(Engine::Vector2 point) const;
    void Turn(float degrees);

    FIELD(Engine::SceneObject, _model);
    OPTIONAL_FIELD(Engine::SceneObject, _handle);
    VALUE(Engine::Vector3, _defaultRotation);
    VALUE(Engine::Vector3, _rotationVector, Engine::Vector3::Up());
    VALUE(bool, _turnsInWorld, false);            // the axis is one of the world, not of the model
    VALUE(float, _rotationSpeed, 0.5f);           // degrees for each canvas unit
    VALUE(float, _automaticRotationSpeed, 0.0f);  // degrees a second
    int _fingers = 0;
    bool _isBeside = false;  // the last finger came down beside it, on the button
    Engine::Tween _return;
};

}
