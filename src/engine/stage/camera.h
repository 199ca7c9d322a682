#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/behaviour.h"

namespace Engine {

class RenderTarget;

enum class CameraClear { Sky, Color, Depth };
ENUM_NAMES(CameraClear, Sky, Color, Depth)

// Sees along its object's forward axis. Cameras draw before the screens, lower orders first.
//
// Screen points are canvas units from the bottom left corner, also the pointer's; for a camera that draws into a
// texture they are its pixels. Models that stand inside a screen are drawn there (engine/stage/stage.h), never by a
// camera.
class Camera : public Behaviour {
public:
    Camera();

    // The one on the first active object with the tag "MainCamera"; null when there is none.
    static Camera* Main();

    // X and Y on the screen, Z the distance along the view; negative behind the camera.
    Vector3 WorldToScreen(Vector3 world) const;
    Vector3 ScreenToWorld(Vector3 screen) const;
    // Begins at the near plane.
    Ray RayThrough(Vector2 screenPoint) const;

    LayerMask Layers() const { return _mask; }
    bool Sees(Engine::Layer layer) const { return (_mask >> unsigned(layer)) & 1u; }

    // Null draws into the window.
    void SetTarget(std::shared_ptr<RenderTarget> target) { _target = std::move(target); }
    const std::shared_ptr<RenderTarget>& Target() const { return _target; }
    Vector2 ScreenSize() const;
    float Aspect() const;  // width / height

    Matrix4 View() const;
    Matrix4 Projection() const;

    void SetFieldOfView(float degrees) { _fieldOfView = degrees; }
    float Size() const { return _halfHeight; }
    void SetSize(float halfHeight) { _halfHeight = halfHeight; }

    VALUE(float, _fieldOfView, 50.0f);  // vertical, in degrees
    VALUE(bool, _isOrthographic, false);
    VALUE(float, _halfHeight, 5.0f);  // half the height that an orthographic camera sees
    VALUE(float, _near, 0.1f);
    VALUE(float, _far, 500.0f);
    VALUE(float, _order, 0.0f);
    VALUE(CameraClear, _clear, CameraClear::Sky);
    VALUE(Color, _clearColor, Color::Clear());
    VALUE(bool, _drawsShadows, true);

private:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

    VALUE(std::vector<std::string>, _layers);  // none means all but PlayerFacePreview

    LayerMask _mask = ~MaskOf(Layer::PlayerFacePreview);
    std::shared_ptr<RenderTarget> _target;
};

// Carries the camera behind something, in the third person. It stands at the follow anchor plus an offset that turns
// with the direction from there to the look anchor, and looks at the look anchor.
class CameraRig : public Behaviour {
public:
    Vector3 Damping() const { return _damping; }
    void SetDamping(Vector3 seconds) { _damping = seconds; }
    void SetAnchors(SceneObject* follow, SceneObject* look);
    // What it turns ahead around, and so keeps in the middle of the picture; without it, the follow anchor.
    void SetCenter(SceneObject& center) { _center = center; }
    void Jump();  // to its place, without damping

    OPTIONAL_FIELD(SceneObject, _follow);
    OPTIONAL_FIELD(SceneObject, _look);
    VALUE(Vector3, _eyeOffset, {0.0f, 3.0f, -6.0f});  // right, up, ahead
    VALUE(Vector3, _lookOffset, {0.0f, 0.0f, 0.0f});
    // The time in which it catches up with all but a hundredth of a sudden move: sideways, up and down, along the way.
    VALUE(Vector3, _damping, {0.2f, 0.2f, 0.2f});
    // Seconds by which it turns ahead of its anchors, so that it looks into bends that they take late.
    VALUE(float, _turnLead, 0.0f);

private:
    void OnEnable() override { _isPlaced = false; }
    void OnLateStep() override;
    void TurnTo(Vector3 ahead);

    Handle<SceneObject> _center;
    Vector3 _position;
    Vector3 _ahead{0.0f, 0.0f, 1.0f};
    float _turnSpeed = 0.0f;  // degrees a second, smoothed
    bool _isPlaced = false;
};

}
