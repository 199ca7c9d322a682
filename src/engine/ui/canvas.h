#pragma once

#include <memory>

#include "engine/scene/behaviour.h"

namespace Engine {

class CanvasPicture;

// Draws the elements below it, later siblings on top. Until they stand in a canvas, elements aren't drawn.
class Canvas : public Behaviour {
public:
    Canvas();
    ~Canvas() override;

    int Order() const { return _order; }
    void SetOrder(int order) { _order = order; }
    bool IsAlwaysLive() const { return _isAlwaysLive; }
    void SetAlwaysLive(bool isAlwaysLive) { _isAlwaysLive = isAlwaysLive; }
    // For the engine's own use. One of order 0 inside another canvas is a part of that one.
    CanvasPicture& Picture() { return *_picture; }
    bool IsDrawnByItself() const;

protected:
    bool NeedsRect() const override { return true; }
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    std::unique_ptr<CanvasPicture> _picture;
    // Canvases with a higher one lie on top of all others. A nested canvas of order 0 stays in its place between its
    // siblings. Counters 100 or 510, overlays 500, the loading screen 1000, advertisements 2000.
    VALUE(int, _order, 0);
    // Its controls work also while input is switched off.
    VALUE(bool, _isAlwaysLive, false);
};

// Fades and switches everything below it.
class CanvasGroup : public Behaviour {
public:
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha) { _alpha = alpha; }
    bool IsInteractable() const { return _isInteractable; }
    void SetInteractable(bool isInteractable) { _isInteractable = isInteractable; }
    bool CatchesTaps() const { return _catchesTaps; }
    void SetCatchesTaps(bool catchesTaps) { _catchesTaps = catchesTaps; }

protected:
    bool NeedsRect() const override { return true; }
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    VALUE(float, _alpha, 1.0f);
    VALUE(bool, _isInteractable, true);
    VALUE(bool, _catchesTaps, true);  // false lets taps through to whatever lies behind the whole group
    bool _isShown = false;
    bool _wasInteractable = true;
};

// The size that the game is told, and where things are on it, in canvas units from the bottom left corner.
class Screen {
public:
    static Vector2 Size();
    static float Width() { return Size().X; }
    static float Height() { return Size().Y; }
    // All that the window shows: the canvas, and what lies around it.
    static Rect View();
    // The centre of an element's rectangle.
    static Vector2 PositionOf(const SceneObject& element);
};

}
