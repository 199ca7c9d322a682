/*
 * Records a world position and rotation on wake and writes them back in the one phase that the
 * mode picks, so a moving parent can't carry the object along. Position and rotation are each held
 * or let go on their own.
 */
#include "race_engine/car/local_transform_ignorer.h"

namespace Tumble {

BEHAVIOUR(LocalTransformIgnorer)

using namespace Engine;

void LocalTransformIgnorer::OnWake() {
    // Auto takes the place that the object has at this moment, so it must already stand where it
    // is to stay.
    _worldPosition = _positionIgnoring == IgnoringMode::Value ? _position.Get() : Object().Position();
    _worldRotation = _rotationIgnoring == IgnoringMode::Value ? Quaternion::Euler(_rotation) : Object().Rotation();
}

void LocalTransformIgnorer::SetWorldPosition(Vector3 position) {
    _worldPosition = position;
    Apply();
}

void LocalTransformIgnorer::SetWorldRotation(const Quaternion& rotation) {
    _worldRotation = rotation;
    Apply();
}

void LocalTransformIgnorer::Apply() {
    if (_positionIgnoring != IgnoringMode::NotIgnore) Object().SetPosition(_worldPosition);
    if (_rotationIgnoring != IgnoringMode::NotIgnore) Object().SetRotation(_worldRotation);
}

}
