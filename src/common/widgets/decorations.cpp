#include "common/widgets/decorations.h"

#include "engine/scene/world.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/stage/stage.h"
#include "engine/ui/control.h"

namespace Tavren::Ui {

BEHAVIOUR(LevelUpAnimation)
BEHAVIOUR(BackgroundPatternBehaviour)
BEHAVIOUR(ModelAxisRotationBehaviour)

void LevelUpAnimation::OnWake() {
    _origin = Object().AnchoredPosition();
}

void LevelUpAnimation::OnEnable() {
    Object().SetAnchoredPosition(_origin);
    _tweener = Engine::Tween::MoveAnchored(*this, Engine::Axis::Y, _origin.Y + Offset, Duration)
                   .Endless(Engine::LoopMode::BackAndForth);
}

void BackgroundPatternBehaviour::OnEnable() {
    auto* image = Object().Get<Engine::RawImage>();
    _tween = Engine::Tween::Value(*this, 0.0f, Target, Duration,
                                  [image](float x) {
                                      Engine::Rect part = image->TextureRect();
                                      part.X = part.Y = x;
                                      image->SetTextureRect(part);
                                  })
                 .Ease(Engine::Ease::Linear)
                 .Endless();
}

void ModelAxisRotationBehaviour::OnEnable() {
    _fingers = 0;
    _return.Kill();
    _model->SetLocalAngles(_defaultRotation);
}

void ModelAxisRotationBehaviour::OnDisable() {
    _return = Engine::Tween::Rotate(_model, _defaultRotation, ReturnSeconds).Unscaled();
}

void ModelAxisRotationBehaviour::OnStep() {
    if (_fingers == 0) Turn(Engine::Time::Delta() * _automaticRotationSpeed);
}

void ModelAxisRotationBehaviour::OnPointerDown(const Engine::PointerEvent& event) {
    ++_fingers;
    _isBeside = Object().Get<Engine::Control>() && !IsHandleAt(event.Position);
}

// By boxes that turn with its parts: gaps in a wheel or below a roof are hit, too.
bool ModelAxisRotationBehaviour::IsHandleAt(Engine::Vector2 point) const {
    const Engine::Ray ray = Engine::Stage::RayToward(*_model, point);
    const Engine::SceneObject& handle = _handle ? *_handle : *_model;
    return std::ranges::any_of(handle.FindAll<Engine::MeshRenderer>(), [&ray](Engine::MeshRenderer* part) {
        const Engine::Matrix4 toPart = part->Object().ToWorld().Inverse();
        const Engine::Ray inPart{toPart.Point(ray.Origin), toPart.Direction(ray.Direction)};
        return part->Mesh() && part->Mesh()->Box().Hit(inPart) >= 0.0f;
    });
}

bool ModelAxisRotationBehaviour::WantsDrag(Engine::Vector2 direction) const {
    return !_isBeside && _model->IsActive() && std::abs(direction.X) > std::abs(direction.Y);
}

void ModelAxisRotationBehaviour::OnDrag(const Engine::PointerEvent& event) {
    if (_fingers < 2) Turn(-event.Delta.X * _rotationSpeed);
}

void ModelAxisRotationBehaviour::Turn(float degrees) {
    const Engine::Quaternion turn = Engine::Quaternion::AngleAxis(degrees, _rotationVector);
    if (_turnsInWorld)
        _model->SetRotation(turn * _model->Rotation());
    else
        _model->SetLocalRotation(_model->LocalRotation() * turn);
}

}
