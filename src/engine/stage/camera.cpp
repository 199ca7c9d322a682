/*
 * Turns an object's place into camera matrices, converts between screen and world, and carries an
 * object behind its anchors. The camera computes its matrices from the object at each call and
 * keeps none, so what it reports before the rig's late step still shows the earlier place. The rig
 * remembers its position, direction and turn speed from step to step, and a cleared _isPlaced
 * makes the next step jump instead of glide.
 */
#include "engine/stage/camera.h"

#include "engine/draw/device.h"
#include "engine/stage/stage_system.h"

namespace Engine {

BEHAVIOUR(Camera)
BEHAVIOUR(CameraRig)

namespace {
constexpr float TurnSmoothing = 0.25f;  // seconds
}

Camera::Camera() = default;

void Camera::OnWake() {
    if (_layers->empty()) return;
    // Named layers replace the default mask rather than add to it; an empty list leaves the
    // default.
    _mask = 0;
    for (const std::string& name : _layers.Get())
        _mask |= MaskOf(ParseEnum<Layer>(name));
}

void Camera::OnEnable() {
    StageSystem::Current().Cameras.Add(*this);
}
void Camera::OnDisable() {
    StageSystem::Current().Cameras.Remove(*this);
}

Camera* Camera::Main() {
    SceneObject* object = FindByTag("MainCamera");
    return object ? object->Get<Camera>() : nullptr;
}

Vector2 Camera::ScreenSize() const {
    if (_target) return {float(_target->Width()), float(_target->Height())};
    return World::Current().Settings().Screen;
}

float Camera::Aspect() const {
    const Vector2 size = ScreenSize();
    return size.X / std::max(size.Y, 1.0f);
}

Matrix4 Camera::View() const {
    // The object's own scale is left out, so that it can't distort the picture.
    return Matrix4::Place(Object().Position(), Object().Rotation(), Vector3::One()).Inverse();
}

Matrix4 Camera::Projection() const {
    if (!_isOrthographic) return Matrix4::Perspective(_fieldOfView, Aspect(), _near, _far);
    const float width = _halfHeight * Aspect();
    return Matrix4::Orthographic(-width, width, -_halfHeight, _halfHeight, _near, _far);
}

Vector3 Camera::WorldToScreen(Vector3 world) const {
    const Vector3 seen = View().Point(world);
    const Vector3 place = Projection().Project(seen);
    const Vector2 size = ScreenSize();
    // A projected X of 0.5 on a width of 1920 gives 0.75 * 1920 = 1440. Z is the distance in view
    // space, not the projected depth, which is what ScreenToWorld needs to go back.
    return {(place.X * 0.5f + 0.5f) * size.X, (place.Y * 0.5f + 0.5f) * size.Y, seen.Z};
}

Vector3 Camera::ScreenToWorld(Vector3 screen) const {
    const Vector2 size = ScreenSize();
    // Half the height seen at that distance: with 50 degrees and a Z of 10, tan(25) * 10 is about
    // 4.66. An orthographic view has the same height at any distance.
    const float halfHeight = _isOrthographic ? _halfHeight : std::tan(_fieldOfView * 0.5f * DegToRad) * screen.Z;
    const Vector3 seen{(screen.X / size.X * 2.0f - 1.0f) * halfHeight * Aspect(),
                       (screen.Y / size.Y * 2.0f - 1.0f) * halfHeight, screen.Z};
    return Object().Position() + Object().Rotation() * seen;
}

Ray Camera::RayThrough(Vector2 screenPoint) const {
    const Vector3 near = ScreenToWorld({screenPoint.X, screenPoint.Y, _near});
    if (_isOrthographic) return {near, Object().Forward()};
    // A second point one unit deeper under the same screen point gives the direction.
    return {near, (ScreenToWorld({screenPoint.X, screenPoint.Y, _near + 1.0f}) - near).Normalized()};
}

void CameraRig::SetAnchors(SceneObject* follow, SceneObject* look) {
    _follow.Set(follow);
    _look.Set(look);
}

void CameraRig::Jump() {
    _isPlaced = false;
    OnLateStep();
}

void CameraRig::TurnTo(Vector3 ahead) {
    const float seconds = Time::Delta();
    if (!_isPlaced)
        _turnSpeed = 0.0f;
    else if (seconds > 0.0f)
        _turnSpeed = Lerp(_turnSpeed, SignedAngle(_ahead, ahead, Vector3::Up()) / seconds, seconds / TurnSmoothing);
    _ahead = ahead;
}

void CameraRig::OnLateStep() {
    if (!_follow) return;
    const Vector3 follow = _follow->Position();
    const Vector3 way = _look ? _look->Position() - follow : _follow->Forward();
    const Vector3 level{way.X, 0.0f, way.Z};
    // An almost vertical or empty way has no heading, so the last one is kept.
    if (level.SqrLength() > 1e-6f) TurnTo(level.Normalized());
    const Quaternion lead = Quaternion::AngleAxis(_turnSpeed * _turnLead, Vector3::Up());
    const Vector3 center = _center ? _center->Position() : follow;
    const Vector3 anchor = center + lead * (follow - center);
    const Vector3 target = anchor + lead * way;
    const Quaternion heading = lead * Quaternion::LookRotation(_ahead);
    const Vector3 goal = anchor + heading * _eyeOffset.Get();
    if (_isPlaced) {
        // What is still missing, measured along the heading's axes, so that each axis can have its
        // own damping.
        const Vector3 left = heading.Inverse() * (goal - _position);
        const auto caughtUp = [](float distance, float damping) {
            // After the damping time a hundredth is left. With 0.2 seconds and a step of 0.02,
            // 0.01 to the power 0.1 leaves about 0.63. Shorter steps multiply to the same
            // remainder, so the frame rate doesn't matter.
            return damping <= 0.0f ? distance : distance * (1.0f - std::pow(0.01f, Time::Delta() / damping));
        };
        _position += heading * Vector3{caughtUp(left.X, _damping->X), caughtUp(left.Y, _damping->Y),
                                       caughtUp(left.Z, _damping->Z)};
    } else {
        _position = goal;
        _isPlaced = true;
    }
    Object().SetPosition(_position);
    // Aims from the damped position, so the target stays in view while the camera lags.
    Object().SetRotation(Quaternion::LookRotation(target + heading * _lookOffset.Get() - _position));
}

}
