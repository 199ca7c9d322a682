#pragma once

#include "engine/scene/object.h"

namespace Tumble {

// When the held place is applied again.
enum class IgnoringPhase { FixedUpdate, Update, LateUpdate };
ENUM_NAMES(IgnoringPhase, FixedUpdate, Update, LateUpdate)

enum class IgnoringMode {
    NotIgnore,  // goes along with the parent
    Auto,       // stays where it was when it woke
    Value       // stays at the value that the template gives
};
ENUM_NAMES(IgnoringMode, NotIgnore, Auto, Value)

// Holds its object at one place of the world while its parent moves: a planted foot.
class LocalTransformIgnorer final : public Engine::Behaviour {
public:
    // Setting them moves the object at once.
    Engine::Vector3 WorldPosition() const { return _worldPosition; }
    void SetWorldPosition(Engine::Vector3 position);
    Engine::Quaternion WorldRotation() const { return _worldRotation; }
    void SetWorldRotation(const Engine::Quaternion& rotation);

private:
    void OnWake() override;
    void OnPhysicsStep() override { ApplyIn(IgnoringPhase::FixedUpdate); }
    void OnStep() override { ApplyIn(IgnoringPhase::Update); }
    void OnLateStep() override { ApplyIn(IgnoringPhase::LateUpdate); }
    void ApplyIn(IgnoringPhase phase) {
        if (_mode == phase) Apply();
    }
    void Apply();

    VALUE(IgnoringPhase, _mode, IgnoringPhase::FixedUpdate);
    VALUE(IgnoringMode, _positionIgnoring, IgnoringMode::Auto);
    VALUE(Engine::Vector3, _position);
    VALUE(IgnoringMode, _rotationIgnoring, IgnoringMode::Auto);
    VALUE(Engine::Vector3, _rotation);  // degrees

    Engine::Vector3 _worldPosition;
    Engine::Quaternion _worldRotation;
};

}
