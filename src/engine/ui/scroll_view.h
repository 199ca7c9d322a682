#pragma once

#include <vector>

#include "engine/core/stream.h"
#include "engine/motion/tween.h"
#include "engine/scene/behaviour.h"
#include "engine/ui/pointer.h"

namespace Engine {

// Shows a part of its content, which the player drags. Where it stands is the content's anchored position: in a
// vertical one 0 shows the top and it grows towards the bottom; in a horizontal one 0 shows the left end and it falls
// towards the right. Anybody may write it, a tween for example.
class ScrollView : public Behaviour, public PointerReceiver {
public:
    SceneObject& Content() const { return *_content; }
    SceneObject& Viewport() const { return _viewport ? *_viewport : Object(); }

    Vector2 Offset() const { return _content->AnchoredPosition(); }
    void SetOffset(Vector2 offset) { _content->SetAnchoredPosition(offset); }
    // 0..1 on each axis, from the left and from the bottom.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    // The normalized position, once in each frame in which the content moved or changed its size, whoever did it.
    Stream<Vector2>& ChangeListener() { return _changeSubject; }

    Vector2 Velocity() const { return _velocity; }  // canvas units a second
    void StopMoving() { _velocity = {}; }
    // For a row that keeps its place in the canvas also in a wide window. What stands beside it is still seen.
    void StayInCanvas() { _staysInCanvas = true; }
    bool IsDragged() const { return _isDragged; }
    // Moves the content so that the child stands at the viewport's origin.
    void SnapTo(const SceneObject& child);
    // Moves the content so that the child stands in the middle, as far as there is content.
    void Center(const SceneObject& child);

    bool FillsRect() const override { return true; }
    bool KeepsPress(const PointerEvent& event) override;
    bool WantsDrag(Vector2 direction) const override;
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    bool OnWheel(Vector2 notches) override;

protected:
    bool NeedsRect() const override { return true; }
    void OnStep() override;
    void OnLateStep() override;
    void OnDisable() override;
    // How far the content would be from where it may rest; zero while all is well.
    virtual Vector2 Overshoot(Vector2 offset) const;
    Engine::Rect ContentRect() const;  // in the units of the viewport
    // A row that reaches from edge to edge of the canvas uses all of a wide window.
    bool IsWide() const;
    Engine::Rect ViewRect() const;
    Vector2 AlongAxes(Vector2 way) const { return {_isHorizontal ? way.X : 0.0f, _isVertical ? way.Y : 0.0f}; }

    FIELD(SceneObject, _content);
    OPTIONAL_FIELD(SceneObject, _viewport);  // what it is seen through, when that isn't the whole element
    VALUE(bool, _isVertical, true);
    VALUE(bool, _isHorizontal, false);
    VALUE(bool, _isScrollable, true);
    VALUE(bool, _hasInertia, true);
    VALUE(bool, _isElastic, true);    // gives way beyond its ends and comes back
    VALUE(bool, _centersFew, false);  // a row that is too short stands in the middle, as all do in a wide window

private:
    Subject<Vector2> _changeSubject;
    Vector2 _velocity;
    Vector2 _dragOffset;   // the content's when the drag began
    Vector2 _dragPointer;  // where the pointer was then, in the units of the viewport
    // When the content was where, in the last moments of a drag.
    std::vector<std::pair<double, Vector2>> _trail;
    Engine::Rect _toldRect;
    Vector2 _toldSize;
    Vector2 _wheelWay;  // that is still to go
    bool _isDragged = false;
    bool _isTouched = false;  // since it is shown
    bool _staysInCanvas = false;
};

// Stops at one child after another: pages, or a wheel of cards.
class PagingScrollView : public ScrollView {
public:
    PagingScrollView();

    int PageCount() const { return int(Pages().size()); }
    int Page() const { return _page; }
    void GoTo(int page, bool isAnimated = true);
    // Some pages on, or back. From the last one it goes on at the first when it wraps, else it stays.
    void Advance(int pages = 1);

    bool KeepsPress(const PointerEvent& event) override { return false; }
    void OnDragBegin(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    bool OnWheel(Vector2 notches) override;

protected:
    void OnLateStep() override;
    void OnDisable() override;
    Vector2 Overshoot(Vector2 offset) const override;

private:
    std::vector<SceneObject*> Pages() const;
    Vector2 OffsetOf(const SceneObject& page) const;

    OPTIONAL_FIELD(SceneObject, _marks);  // its toggles stand for the pages
    VALUE(bool, _wraps, false);
    VALUE(float, _seconds, 0.3f);  // of one step
    int _page = 0;
    Tween _move;
};
}
